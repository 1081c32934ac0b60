/** The folders of the app's data: what the page may read and write, and what only the shell does. */
import { randomBytes } from 'node:crypto';
import { lstat, mkdir, mkdtemp, open, readdir, readFile, realpath, rename, rm } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

export class Folders {
  private constructor(
    /** The documents folder that the page knows. */
    readonly documents: string,
    /** Credentials and settings; lies beside the documents, so that no path of the page leads there. */
    readonly own: string,
    /** Received files of this run. */
    readonly run: string,
    /** What goes when the shell closes. */
    private readonly passing: string,
  ) {}

  static async open(given?: string): Promise<Folders> {
    const root = given ?? (await mkdtemp(join(tmpdir(), 'shell-')));
    await tryTo(() => mkdir(root, { recursive: true, mode: 0o700 }));
    const real = await placeOf(resolve(root));
    const documents = join(real, 'files');
    const run = join(documents, 'tmp', `run-${process.pid}-${token()}`);
    const folders = new Folders(documents, join(real, 'private'), run, given === undefined ? real : run);
    await tryTo(() => mkdir(folders.own, { recursive: true, mode: 0o700 }));
    await removeOfEnded(join(documents, 'tmp'), /^run-(\d+)-/);
    for (const folder of [documents, folders.own]) await removeUnfinished(folder);
    await tryTo(() => mkdir(folders.run, { recursive: true }));
    return folders;
  }

  async close(): Promise<void> {
    await rm(this.passing, { recursive: true, force: true });
  }

  /** The file that the page means, relative to the documents folder or with its full path. */
  async resolve(file: unknown): Promise<string> {
    if (typeof file !== 'string' || file.includes('\0')) throw new Error('invalid path');
    const path = resolve(this.documents, file);
    if (!isInside(this.documents, path)) throw new Error('path outside the documents folder');
    await refuseLinksOut(this.documents, path);
    return path;
  }
}

/** A disk that takes nothing at the start doesn't keep the app from starting: whoever writes makes what is missing. */
const tryTo = (work: () => Promise<unknown>): Promise<unknown> => work().catch(() => {});

/** Where a folder lies, or will lie when it is made. */
const placeOf = (path: string): Promise<string> =>
  realpath(path).catch(async () =>
    path === dirname(path) ? path : join(await placeOf(dirname(path)), basename(path)),
  );

export function isInside(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** Follows the path as far as it exists. A link to nowhere is refused too: writing would create its target. */
async function refuseLinksOut(folder: string, path: string): Promise<void> {
  for (let part = path; part !== folder; part = dirname(part)) {
    if (!(await lstat(part).catch(() => null))) continue;
    const real = await realpath(part).catch(() => null);
    if (real === null || !isInside(folder, real)) throw new Error('path outside the documents folder');
    return;
  }
}

/** A program that was killed leaves what bears its number behind. */
export async function removeOfEnded(folder: string, numbered: RegExp): Promise<void> {
  for (const name of await readdir(folder).catch(() => [])) {
    const pid = Number(numbered.exec(name)?.[1]);
    const isLeft = pid === process.pid || (pid && !isRunning(pid));
    if (isLeft) await tryTo(() => rm(join(folder, name), { recursive: true, force: true }));
  }
}

export function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

export function token(): string {
  return randomBytes(9).toString('base64url');
}

const UNFINISHED = /(^|[\\/])\.[^\\/]+\.[\w-]{12}\.part$/;

/** Where something is made that then takes its place at once. */
export function passingName(path: string): string {
  return join(dirname(path), `.${basename(path)}.${token()}.part`);
}

async function removeUnfinished(folder: string): Promise<void> {
  const names = await readdir(folder, { recursive: true }).catch(() => []);
  for (const name of names.filter((given) => UNFINISHED.test(given))) {
    await tryTo(() => rm(join(folder, name), { recursive: true, force: true }));
  }
}

/** Windows moves nothing that somebody holds open, and virus scanners look into each new file for a moment. */
export async function move(from: string, to: string): Promise<void> {
  for (let pause = 10; ; pause *= 2) {
    try {
      return await rename(from, to);
    } catch (error) {
      const isHeld = ['EPERM', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '');
      if (!isHeld || pause > LONGEST_PAUSE) throw error;
      await sleep(pause);
    }
  }
}
/** In milliseconds: all of them take about three seconds. */
const LONGEST_PAUSE = 1500;

/** The old content stays until the new one is complete on the disk. */
export async function replaceFile(path: string, data: string | Uint8Array, mode = 0o666): Promise<void> {
  const fresh = passingName(path);
  try {
    const file = await open(fresh, 'wx', mode);
    try {
      await file.writeFile(data);
      await file.sync();
    } finally {
      await file.close();
    }
    await move(fresh, path);
  } catch (error) {
    await rm(fresh, { force: true });
    throw error;
  }
}

/** Null when there is no such file. One that can't be opened is another matter: it may hold the user's whole home. */
export async function readIfThere(path: string): Promise<Buffer | null> {
  try {
    return await readFile(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw new Error(`The app's data can't be opened. ${path}: ${(error as Error).message}`);
  }
}

/** A damaged file is kept, since it may be all that is left. */
export async function setAside(path: string): Promise<void> {
  await rename(path, asideName(path));
}

export const asideName = (path: string): string => `${path}.damaged-${Date.now()}`;

/** Where each system keeps the data of its programs. */
export function defaultFolder(): string {
  const name = 'smart-home-control';
  if (process.platform === 'win32') return join(process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming'), name);
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support', name);
  return join(process.env.XDG_DATA_HOME ?? join(homedir(), '.local', 'share'), name);
}
