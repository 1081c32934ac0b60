/** The shell: a web server on this computer that shows the app to one page and works as its native host. */
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { release } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { ViteDevServer } from 'vite';
import { Admission } from './admission';
import { openInBrowser } from './browser';
import type { PageContext } from './calls/call';
import { Credentials } from './data/credentials';
import { Folders } from './data/folders';
import { Notices, type RecordsNotice } from './data/notices';
import { PageStorage } from './data/page-storage';
import { ReceivedFiles } from './data/received';
import { Saver } from './data/saver';
import { JoinedNetwork } from './net/joined';
import type { VirtualNetwork } from './network';
import { withHost } from './page-script';
import { Pages } from './pages';
import type { Hook } from './protocol';
import { serve } from './web';

export interface ShellOptions {
  /** The folder of the app's data; without it a temporary one that goes with the shell. */
  documents?: string;
  /** Any free port when missing. */
  port?: number;
  /** The simulated home; without it the app sees the real network only. */
  home?: VirtualNetwork;
  /** The folder of the built app. */
  app?: string;
  /** Serves the app from its sources, and renews it when they change. */
  dev?: boolean;
  /** Where this computer stands. */
  place?: { latitude: number; longitude: number };
  /** Opens an address in the user's browser. */
  openOutside?: PageContext['openOutside'];
}

export interface Shell {
  /** The address that admits a page, with the key of this start. One page at a time: a newer one takes the place. */
  readonly url: string;
  /** The address at which a browser reaches a web server of the simulated home. */
  simulated(host: string): string;
  /** Calls a lifecycle hook of the page and waits until it has completed. */
  callHook(hook: Hook): Promise<void>;
  /** Whether a page is connected. */
  hasPage(): boolean;
  /** The app has asked to end the program. */
  readonly exited: Promise<void>;
  close(): Promise<void>;
}

const APP = fileURLToPath(new URL('../dist', import.meta.url));

export async function startShell(options: ShellOptions = {}): Promise<Shell> {
  const { app = APP, home, place } = options;
  const folders = await Folders.open(options.documents);
  const { credentials, storage, saver, notices } = await openRecords(folders.own);

  const server = createServer();
  const admission = new Admission(await listen(server, options.port ?? 0));
  const received = new ReceivedFiles(folders.run, admission.origin);
  const network = new JoinedNetwork(home);

  let exit = (): void => {};
  const exited = new Promise<void>((resolve) => {
    exit = resolve;
  });
  /** A browser reaches the simulated home's web servers through this one only. */
  const openOutside = (url: string): void | Promise<void> => {
    const { hostname, pathname, search } = new URL(url);
    const open = options.openOutside ?? openInBrowser;
    return open(home?.owns(hostname) ? admission.simulated(hostname) + pathname.slice(1) + search : url);
  };
  const pages = new Pages({ network, folders, credentials, received, app, place, openOutside, exit, notices }, storage);

  const sources = options.dev ? await serveSources(server) : undefined;
  const startPage = async (): Promise<string> => {
    const page = await readFile(join(sources?.config.root ?? app, 'index.html'), 'utf8');
    const start = { osVersion: release(), documents: folders.documents, storage: storage.all() };
    return withHost((await sources?.transformIndexHtml('/', page)) ?? page, start);
  };
  const site = { admission, received, app, home, startPage, dev: sources?.middlewares };
  server.on('request', (request, response) => void serve(site, request, response));
  pages.accept(server, admission, Boolean(sources));

  return {
    url: admission.url,
    exited,
    simulated: (host) => admission.simulated(host),
    callHook: (hook) => pages.callHook(hook),
    hasPage: () => pages.any,
    async close() {
      await pages.callHook('applicationWillExit');
      pages.end();
      await sources?.close();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      if (!(await saver.close())) console.error('The last changes are lost: they could not be written.');
      await folders.close();
    },
  };
}

/** What the user has set up: plain records, and the passwords that belong to them. */
async function openRecords(folder: string) {
  const notices = new Notices();
  const events = (name: RecordsNotice) => ({ changed: () => saver.changed(), damaged: () => notices.add(name) });
  const credentials = await Credentials.open(folder, events('credentials'));
  const storage = await PageStorage.open(folder, events('storage'));
  const write = async (): Promise<void> => {
    // In this order a program that is killed in between leaves no record without its password.
    await credentials.saveNew();
    await storage.save();
    await credentials.save();
  };
  const saver = new Saver(write, ({ message }) => {
    console.error(`Changes can't be saved, and are tried again: ${message}`);
    notices.add('unsaved');
  });
  return { credentials, storage, saver, notices };
}

async function listen(server: Server, port: number): Promise<number> {
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/** The app as it stands in its sources; the page renews itself when they change. */
async function serveSources(server: Server): Promise<ViteDevServer> {
  const { createServer: createVite } = await import('vite');
  return createVite({ server: { middlewareMode: true, hmr: { server } } });
}
