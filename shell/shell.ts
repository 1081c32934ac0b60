/** The shell: a web server on this computer that shows the app to one page and works as its native host. */
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { release } from 'node:os';
import { fileURLToPath } from 'node:url';
import type { ViteDevServer } from 'vite';
import { Admission } from './admission';
import { openInBrowser } from './browser';
import type { PageContext } from './calls/call';
import { Credentials } from './data/credentials';
import { Folders } from './data/folders';
import { PageStorage } from './data/page-storage';
import { ReceivedFiles } from './data/received';
import { JoinedNetwork } from './net/joined';
import type { VirtualNetwork } from './network';
import { hostScript } from './page-script';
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
  /** The address that admits a page, with the secret of this start. One page at a time: a newer one takes the place. */
  readonly url: string;
  /** An address that admits only once. */
  ticketUrl(): string;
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
  const { app = APP, home, place, openOutside = openInBrowser } = options;
  const folders = await Folders.open(options.documents);
  const credentials = await Credentials.open(folders.own);
  const storage = new PageStorage(folders.own);

  const server = createServer();
  const admission = new Admission(await listen(server, options.port ?? 0));
  const received = new ReceivedFiles(folders.run, admission.origin);
  const network = new JoinedNetwork(home);

  let exit = (): void => {};
  const exited = new Promise<void>((resolve) => {
    exit = resolve;
  });
  const pages = new Pages({ network, folders, credentials, received, app, place, openOutside, exit }, storage);

  const start = () => ({ osVersion: release(), documents: folders.documents, storage: storage.all() });
  const sources = options.dev ? await serveSources(server) : undefined;
  const site = { admission, received, app, home, hostScript: () => hostScript(start()), dev: sources?.middlewares };
  server.on('request', (request, response) => void serve(site, request, response));
  pages.accept(server, admission, Boolean(sources));

  return {
    url: admission.url,
    exited,
    ticketUrl: () => admission.ticketUrl(),
    callHook: (hook) => pages.callHook(hook),
    hasPage: () => pages.any,
    async close() {
      await pages.callHook('applicationWillExit');
      pages.end();
      await sources?.close();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await storage.flush();
      await folders.close();
    },
  };
}

async function listen(server: Server, port: number): Promise<number> {
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/** The app as it stands in its sources; the page renews itself when they change. */
async function serveSources(server: Server): Promise<ViteDevServer> {
  const { createServer: createVite } = await import('vite');
  const script = { tag: 'script', attrs: { src: '/host.js' }, injectTo: 'head-prepend' } as const;
  return createVite({
    server: { middlewareMode: true, hmr: { server } },
    plugins: [{ name: 'host-script', transformIndexHtml: () => [script] }],
  });
}
