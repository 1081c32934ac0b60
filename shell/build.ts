/** Builds the app when there is no complete build, or one that was made from other sources. */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { move, removeOfEnded } from './data/folders';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const SOURCES = ['www', 'tools', 'vite.config.ts', 'package-lock.json', '.env'];
/** Stands in each complete build and says from which sources it was made. */
const NOTE = 'sources.txt';

export async function buildIfStale({ onlyMissing = false } = {}): Promise<void> {
  if (await isBuilt(ROOT, onlyMissing)) return;
  console.log('Building the app …');
  const child = spawn(process.execPath, ['tools/setup.mjs', 'tools/build.ts'], { cwd: ROOT, stdio: 'inherit' });
  const stop = (): boolean => child.kill();
  process.once('exit', stop);
  const [code] = await once(child, 'close');
  process.off('exit', stop);
  if (code !== 0) throw new Error('The app could not be built.');
}

export async function isBuilt(root: string, fromAnySources = false): Promise<boolean> {
  const note = await readFile(join(root, 'dist', NOTE), 'utf8').catch(() => null);
  return note !== null && (fromAnySources || note === (await sourcesIn(root)));
}

/**
 * Lets `make` fill a new folder, which becomes the build once it is complete. Whatever ends the work before that, the
 * build that was there stays as it is.
 */
export async function replaceBuild(make: (folder: string) => Promise<unknown>, root = ROOT): Promise<void> {
  const [dist, cache] = [join(root, 'dist'), join(root, '.cache')];
  const fresh = join(cache, `build-${process.pid}`);
  const old = join(cache, `build-${process.pid}-old`);
  const sources = await sourcesIn(root);
  await removeOfEnded(cache, /^build-(\d+)/);
  await mkdir(fresh, { recursive: true });
  try {
    await make(fresh);
    await writeFile(join(fresh, NOTE), sources);
    await move(dist, old).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') throw error;
    });
    await move(fresh, dist).catch(async (error) => {
      await move(old, dist).catch(() => {});
      throw error;
    });
  } finally {
    for (const folder of [fresh, old]) await rm(folder, { recursive: true, force: true, maxRetries: 7 });
  }
}

const sourcesIn = async (root: string): Promise<string> =>
  (await Promise.all(SOURCES.map((name) => hashOf(join(root, name))))).join(' ');

/** Of the content alone: unpacked files bear the times of the computer that packed them. */
async function hashOf(path: string): Promise<string> {
  const found = await stat(path).catch(() => null);
  if (!found) return '';
  const hash = createHash('sha256');
  if (found.isFile()) return hash.update(await readFile(path)).digest('hex');
  const names = (await readdir(path)).filter((name) => !name.endsWith('.test.ts')).sort();
  for (const name of names) hash.update(`${name} ${await hashOf(join(path, name))}\n`);
  return hash.digest('hex');
}
