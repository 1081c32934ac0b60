/** Opens windows outside the shell: the app's own, and addresses in the user's browser. */
import { spawn } from 'node:child_process';
import { findChromium } from '../tools/chromium.mjs';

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
