/** Starts the app on this computer: builds it when needed, serves it, and opens its window. */
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import type { KeptHome } from '../simulator/keeping';
import { buildIfStale } from './build';
import { defaultFolder } from './data/folders';
import { claim } from './data/owner';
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
  const documents = options.documents ?? defaultFolder();
  const claimed = await claim(documents);
  if (!claimed) {
    console.log('The app is open already. Close it first, or keep other data with --documents DIR.');
    process.exitCode = 1;
    return;
  }
  await buildIfStale({ onlyMissing: options.dev });
  const kept = options.real ? undefined : await simulatedHome(documents);
  const shell = await startShell({
    documents,
    claim: claimed,
    port: Number(options.port ?? 0),
    home: kept?.home,
    dev: options.dev,
    place: readPlace(process.env.LOCATION),
  });
  console.log(`The app is at ${shell.url}`);
  if (!options.real) console.log(`The simulated home is changed at ${shell.simulated('home.sim')}`);
  console.log('Ctrl+C ends the program.');
  await Promise.race([shell.exited, interrupted(), options['no-open'] ? forever : closedWindow(shell)]);
  await shell.close();
  await kept?.close();
  claimed.release();
}

const forever = new Promise<never>(() => {});

function interrupted(): Promise<void> {
  return new Promise((resolve) => {
    for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => resolve());
  });
}

/** Opens the app's window and lasts until the user closes it. A browser's tab may rest unseen, so it ends nothing. */
async function closedWindow(shell: Shell): Promise<void> {
  const isOwn = await shell.openWindow().catch((error: Error) => {
    console.log(`${error.message} Open the address yourself.`);
    return false;
  });
  if (!isOwn) return forever;
  while (!shell.hasPage()) await sleep(500);
  for (let lastSeen = Date.now(); Date.now() - lastSeen < RELOAD_TIME; await sleep(500)) {
    if (shell.hasPage()) lastSeen = Date.now();
  }
}

async function simulatedHome(documents: string): Promise<KeptHome> {
  const { openHome } = await import('../simulator/keeping');
  return openHome(join(documents, 'private'));
}

function readPlace(text: string | undefined): ShellOptions['place'] {
  if (!text) return undefined;
  const [latitude, longitude] = text.split(',').map(Number);
  if (!(Math.abs(latitude!) <= 90 && Math.abs(longitude!) <= 180)) throw new Error(`LOCATION is no place: ${text}`);
  return { latitude: latitude!, longitude: longitude! };
}

main().then(
  () => process.exit(),
  (error: Error) => {
    console.error(error.message);
    process.exit(1);
  },
);
