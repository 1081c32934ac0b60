/** Starts the app on this computer: builds it when needed, serves it, and opens its window. */
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import type { KeptHome } from '../simulator/keeping';
import { buildIfStale } from './build';
import { defaultFolder } from './data/folders';
import { type Claim, claim } from './data/owner';
import { interrupted } from './ending';
import { type Shell, type ShellOptions, startShell } from './shell';

const HELP = `npm start -- [options]
  --real             work with the gateways of your own network; without it, a simulated home answers
  --documents DIR    keep the app's data in this folder
  --port N           serve the app on this port
  --no-open          open no window, only tell the address
  --dev              serve the app from its sources and renew it when they change
  --help             show this text
Settings: CHROMIUM (the browser for the app's window), LOCATION (this computer's place: latitude,longitude)`;

/** A page that loads itself again is back within this time; else its window was closed. */
const RELOAD_TIME = 5000;
const LOOK = 500;
/** By then a slow computer has opened its browser. */
const OPENING = 30_000;
/** By then an app whose window was just closed has saved and ended. */
const CLOSING = RELOAD_TIME + 3000;

function readOptions() {
  return parseArgs({
    options: {
      real: { type: 'boolean', default: false },
      documents: { type: 'string' },
      port: { type: 'string' },
      'no-open': { type: 'boolean', default: false },
      dev: { type: 'boolean', default: false },
      help: { type: 'boolean', default: false },
    },
  }).values;
}

async function main(): Promise<void> {
  const options = readOptions();
  if (options.help) return console.log(HELP);
  const port = readPort(options.port);
  const place = readPlace(process.env.LOCATION);
  const ended = interrupted();
  // A real home begins without the rooms and devices of the simulated one.
  const documents = options.documents ?? defaultFolder() + (options.real ? '-real' : '');
  const claimed = await Promise.race([claimSoon(documents), ended]);
  if (claimed === null) {
    console.log('The app is open already. Close it first, or keep other data with --documents DIR.');
    process.exitCode = 1;
  }
  if (!claimed) return;
  const isBuilt = buildIfStale({ onlyMissing: options.dev }).then(() => true);
  if (!(await Promise.race([isBuilt, ended]))) return claimed.release();
  const second = join(documents, 'second-phone');
  const kept = options.real ? undefined : await simulatedHome(documents, second);
  const common = { claim: claimed, dev: options.dev, place };
  const shell = await startShell({ ...common, documents, port, home: kept?.home });
  const other = kept && (await startShell({ ...common, documents: second, home: kept.home.phones[1], isOther: true }));
  console.log(`The app is at ${shell.url}`);
  if (other) {
    console.log(`The simulated home is changed at ${shell.simulated('home.sim')}`);
    console.log(`A second phone in that home is at ${other.url}`);
  }
  console.log('Ctrl+C ends the program.');
  const isOpen = (): boolean => shell.hasPage() || !!other?.hasPage();
  await Promise.race([shell.exited, ended, options['no-open'] ? forever : closedWindow(shell, isOpen)]);
  await Promise.all([shell.close(), other?.close()]);
  await kept?.close();
  claimed.release();
}

/** Waits a moment for an app that is just ending. */
async function claimSoon(folder: string): Promise<Claim | null> {
  let claimed = await claim(folder);
  if (!claimed) console.log('Waiting for the open app to end …');
  for (let waited = 0; !claimed && waited < CLOSING; waited += LOOK) {
    await sleep(LOOK);
    claimed = await claim(folder);
  }
  return claimed;
}

const forever = new Promise<never>(() => {});

/**
 * Opens the app's window and lasts until the user has closed it, and that of the second phone. A browser's tab may rest
 * unseen, so it ends nothing.
 */
async function closedWindow(shell: Shell, isOpen: () => boolean): Promise<void> {
  const isOwn = await shell.openWindow().catch((error: Error) => {
    console.log(`${error.message} Open the address yourself.`);
    return false;
  });
  if (!isOwn) return forever;
  for (const start = Date.now(); !shell.hasPage(); await sleep(500)) {
    if (Date.now() - start < OPENING) continue;
    console.log('No window has opened yet. Open the address yourself.');
    return forever;
  }
  // Looks are counted, as the clock also runs while the computer sleeps.
  for (let gone = 0; gone < RELOAD_TIME; gone = isOpen() ? 0 : gone + LOOK) await sleep(LOOK);
  console.log("The app's window has gone, so the program ends. Open it again with npm start.");
}

async function simulatedHome(first: string, second: string): Promise<KeptHome> {
  const { openHome } = await import('../simulator/keeping');
  return openHome(join(first, 'private'), join(second, 'private'));
}

function readPort(text = '0'): number {
  if (!/^\d{1,5}$/.test(text) || Number(text) > 65_535)
    throw new Error(`--port takes a number up to 65535, not ${text}.`);
  return Number(text);
}

function readPlace(text: string | undefined): ShellOptions['place'] {
  if (!text) return undefined;
  const [latitude, longitude] = text.split(',').map(Number);
  if (!(Math.abs(latitude!) <= 90 && Math.abs(longitude!) <= 180)) throw new Error(`LOCATION is no place: ${text}`);
  return { latitude: latitude!, longitude: longitude! };
}

/** Why a server can't start. */
const CAUSES: Record<string, string> = {
  EADDRINUSE: 'Another program uses this port. Choose another one with --port N.',
  EACCES: 'This port is kept for the system. Choose one from 1024 on.',
  EADDRNOTAVAIL: 'The app is served at 127.0.0.1, and this computer has switched IPv4 off.',
};

main().then(
  () => process.exit(),
  ({ message, code, syscall }: NodeJS.ErrnoException) => {
    console.error((syscall === 'listen' && CAUSES[code ?? '']) || message);
    process.exit(1);
  },
);
