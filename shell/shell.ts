/** The shell: a web server on this computer that shows the app to one page and works as its native host. */
import { once } from 'node:events';
import { readdir, readFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { release } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { ViteDevServer } from 'vite';
import { Admission } from './admission';
import { openInBrowser, openWindow, StartPages } from './browser';
import type { PageContext } from './calls/call';
import { Folders } from './data/folders';
import { Notices } from './data/notices';
import type { Claim } from './data/owner';
import { ReceivedFiles } from './data/received';
import { Records } from './data/records';
import { Saver } from './data/saver';
import { JoinedNetwork } from './net/joined';
import type { VirtualNetwork } from './network';
import { withHost } from './page-script';
import { Pages } from './pages';
import type { Ending, Hook } from './protocol';
import { serve } from './web';

export interface ShellOptions {
  /** The folder of the app's data; without it a temporary one that goes with the shell. */
  documents?: string;
  /** That folder belongs to this program. */
  claim?: Claim;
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
  /** Another phone of a simulated home: when its app ends, the program goes on, and its page may be opened again. */
  isOther?: boolean;
  /** Opens an address in the user's browser. */
  openOutside?: PageContext['openOutside'];
}

export interface Shell {
  /** The address that admits a page, with the key of this start. One page at a time: a newer one takes the place. */
  readonly url: string;
  /** The address at which a browser reaches a web server of the simulated home. */
  simulated(host: string): string;
  /** Opens the app: in a window of its own (true), or in a tab of the user's browser. */
  openWindow(): Promise<boolean>;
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
  const { records, saver, notices } = await openRecords(folders.own, options.claim);
  const { storage, credentials } = records;

  const server = createServer();
  const admission = new Admission(await listen(server, options.port ?? 0));
  const received = new ReceivedFiles(folders.run, admission.origin);
  const network = new JoinedNetwork(home);

  const endPage = async (why: Ending): Promise<void> => {
    await pages.callHook('applicationWillExit');
    pages.end(why);
    credentials.ofRun.clear();
  };
  let exit = (): void => void endPage('app');
  const exited = new Promise<void>((resolve) => {
    if (!options.isOther) exit = resolve;
  });
  const startPages = await StartPages.open(folders.own);
  const open = options.openOutside ?? ((url) => openInBrowser(url, startPages));
  /** A browser reaches the simulated home's web servers through this one only. */
  const openOutside = (url: string): void | Promise<void> => {
    const { hostname, pathname, search } = new URL(url);
    return open(home?.owns(hostname) ? admission.simulated(hostname) + pathname.slice(1) + search : url);
  };
  const scripts = options.dev ? new Map<string, Buffer>() : await readScripts(app);
  const pages = new Pages({ network, folders, credentials, received, app, place, openOutside, exit, notices }, storage);

  const sources = options.dev ? await serveSources(server) : undefined;
  const startPage = async (): Promise<string> => {
    const page = scripts.get('/index.html') ?? (await readFile(join(sources?.config.root ?? app, 'index.html')));
    const start = {
      osVersion: release(),
      documents: folders.documents,
      storage: storage.all(),
      lastPage: pages.last,
      isSimulated: !!home,
    };
    return withHost((await sources?.transformIndexHtml('/', `${page}`)) ?? `${page}`, start);
  };
  const site = { admission, received, app, scripts, home, startPage, dev: sources?.middlewares };
  server.on('request', (request, response) => void serve(site, request, response));
  pages.accept(server, admission, Boolean(sources));

  return {
    url: admission.url,
    exited,
    simulated: (host) => admission.simulated(host),
    openWindow: () => openWindow(admission.url, startPages),
    callHook: (hook) => pages.callHook(hook),
    hasPage: () => pages.any,
    async close() {
      await endPage('program');
      await sources?.close();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await received.clear();
      await saver.close();
      if (!records.isSaved) console.error('The last changes are lost: they could not be written.');
      await startPages.close();
      await folders.close();
    },
  };
}

/** What the user has set up, written soon after each change. */
async function openRecords(folder: string, claim?: Claim) {
  const notices = new Notices();
  const records = await Records.open(folder, {
    changed: () => saver.changed(),
    damaged: (what) => notices.add(what),
  });
  const write = async (): Promise<void> => {
    await claim?.secure();
    await records.save();
  };
  const saver = new Saver(write, ({ message }) => {
    console.error(`Changes can't be saved, and are tried again: ${message}`);
    notices.add('unsaved');
  });
  // Whoever starts on a full disk learns it now, not after the first change.
  saver.changed();
  return { records, saver, notices };
}

/**
 * The start page and what it loads by names that change with each build: a newer build takes these files away while the
 * program runs.
 */
async function readScripts(app: string): Promise<Map<string, Buffer>> {
  const namesIn = async (folder: string): Promise<string[]> =>
    (await readdir(join(app, folder)).catch(() => [])).map((name) => folder + name);
  const paths = [...(await namesIn('/')), ...(await namesIn('/assets/'))].filter((path) =>
    /\.(html|js|css|woff2)$/.test(path),
  );
  const files = paths.map(async (path) => [path, await readFile(join(app, path))] as const);
  return new Map(await Promise.all(files));
}

async function listen(server: Server, port: number): Promise<number> {
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/** The app as it stands in its sources; the page renews itself when they change. */
async function serveSources(server: Server): Promise<ViteDevServer> {
  const { createServer: createVite } = await import('vite');
  const allow = ['../www', '../node_modules'].map((folder) => fileURLToPath(new URL(folder, import.meta.url)));
  return createVite({ server: { middlewareMode: true, hmr: { server }, fs: { allow } } });
}
