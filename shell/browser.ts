/** Opens windows outside the shell: the app's own, and addresses in the user's browser. */
import { spawn } from 'node:child_process';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { findChromium } from '../tools/chromium.mjs';
import { removeOfEnded, replaceFile, token } from './data/folders';

const CACHE = fileURLToPath(new URL('../.cache', import.meta.url));
/** By then the slowest browser has read its page. */
const KEPT = 120_000;

/**
 * Files that lead to addresses. Other users of the computer can read a browser's command line, but not these files, so
 * an address with a key or a login in it is in here.
 */
export class StartPages {
  private readonly files = new Set<string>();

  private constructor(private readonly folders: string[]) {}

  static async open(privateFolder: string): Promise<StartPages> {
    // Browsers of some Linux systems are kept out of the hidden folders in which programs store their data. The last
    // folders lie in memory on most computers, where there is room when the disk is full.
    const cache = process.platform === 'linux' ? [CACHE] : [];
    const folders = [...cache, privateFolder, process.env.XDG_RUNTIME_DIR ?? tmpdir(), tmpdir()];
    for (const folder of folders) await removeOfEnded(folder, /^smart-home-start-(\d+)-/);
    return new StartPages(folders);
  }

  /** The address of a new page, whose file goes after a while. */
  async write(url: string): Promise<string> {
    const name = `smart-home-start-${process.pid}-${token()}.html`;
    const way = url.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
    const page = `<!doctype html><meta name="referrer" content="no-referrer"><meta http-equiv="refresh" content="0; url=${way}">`;
    for (const folder of this.folders) {
      const file = join(folder, name);
      const isWritten = await replaceFile(file, page, 0o600).then(
        () => true,
        () => false,
      );
      if (!isWritten) continue;
      this.files.add(file);
      setTimeout(() => void this.remove(file), KEPT).unref();
      const { href } = pathToFileURL(file);
      // Windows takes a coded umlaut, as in a user's name, for two letters, and finds no file.
      return process.platform === 'win32' ? href.replace(/(%[89A-F][\dA-F])+/g, decodeURIComponent) : href;
    }
    throw new Error('No browser can be opened, since the disk takes no file.');
  }

  async close(): Promise<void> {
    await Promise.all([...this.files].map((file) => this.remove(file)));
  }

  private async remove(file: string): Promise<void> {
    this.files.delete(file);
    await rm(file, { force: true }).catch(() => {});
  }
}

/** A window without a browser's bars where there is a Chromium (true), else a tab of the default browser. */
export async function openWindow(url: string, startPages: StartPages): Promise<boolean> {
  const chromium = findChromium();
  // Chromium refuses to run as root.
  const isOwn = chromium !== null && process.getuid?.() !== 0;
  if (isOwn) await run(chromium, [`--app=${await startPages.write(url)}`, '--window-size=420,860']);
  else await openInBrowser(url, startPages);
  return isOwn;
}

/** What the system is told is an argument of its own and never part of a command line. */
export async function openInBrowser(url: string, startPages: StartPages): Promise<void> {
  const address = url.startsWith('mailto:') ? url : await startPages.write(url);
  if (process.platform === 'darwin') await run('open', [address]);
  else if (process.platform === 'win32') await run('rundll32', ['url.dll,FileProtocolHandler', address]);
  else await run('xdg-open', [address]);
}

/** A program that finds no screen or no browser has ended by then. */
const FAILING = 3000;

function run(program: string, args: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: 'ignore', detached: true });
    child.unref();
    const opened = setTimeout(resolve, FAILING);
    child.once('error', () => reject(new Error('No browser was found.')));
    child.once('exit', (code) => {
      clearTimeout(opened);
      if (code === 0) resolve();
      else reject(new Error('No window can be opened here.'));
    });
  });
}
