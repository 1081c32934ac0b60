/** Opens windows outside the shell: the app's own, and addresses in the user's browser. */
import { spawn } from 'node:child_process';
import { access, constants } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { findChromium } from '../tools/chromium.mjs';
import { removeOfEnded, replaceFile } from './data/folders';

const CACHE = fileURLToPath(new URL('../.cache', import.meta.url));

/**
 * A file that leads to the app, as an address. Other users of the computer can read a browser's command line, but not
 * this file, so the app's own address with its key is in here.
 */
export async function writeStartPage(url: string, privateFolder: string): Promise<string> {
  // Browsers of some Linux systems are kept out of the hidden folders in which programs store their data.
  const folder = process.platform === 'linux' && (await isWritable(CACHE)) ? CACHE : privateFolder;
  await removeOfEnded(folder, /^start-(\d+)\.html$/);
  const file = join(folder, `start-${process.pid}.html`);
  await replaceFile(file, `<!doctype html><meta http-equiv="refresh" content="0; url=${url}">`, 0o600);
  return pathToFileURL(file).href;
}

const isWritable = (folder: string): Promise<boolean> =>
  access(folder, constants.W_OK).then(
    () => true,
    () => false,
  );

/** A window without a browser's bars where there is a Chromium (true), else a tab of the default browser. */
export async function openWindow(url: string): Promise<boolean> {
  const chromium = findChromium();
  // Chromium refuses to run as root.
  const isOwn = chromium !== null && process.getuid?.() !== 0;
  await (isOwn ? run(chromium, [`--app=${url}`, '--window-size=420,860']) : openInBrowser(url));
  return isOwn;
}

/** The address is an argument of its own and never part of a command line. */
export async function openInBrowser(url: string): Promise<void> {
  if (process.platform === 'darwin') await run('open', [url]);
  else if (process.platform === 'win32') await run('rundll32', ['url.dll,FileProtocolHandler', url]);
  else await run('xdg-open', [url]);
}

function run(program: string, args: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: 'ignore', detached: true });
    child.once('error', () => reject(new Error('No browser was found.')));
    child.once('spawn', () => {
      child.unref();
      resolve();
    });
  });
}
