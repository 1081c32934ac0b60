/** Builds the app when there is no build, or one that is older than the sources. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const SOURCES = ['www', 'tools', 'vite.config.ts', 'package-lock.json'];

export async function buildIfStale({ onlyMissing = false } = {}): Promise<void> {
  const built = await newest(join(ROOT, 'dist', 'index.html'));
  if (built && onlyMissing) return;
  const changed = await Promise.all(SOURCES.map((source) => newest(join(ROOT, source))));
  if (built > Math.max(...changed)) return;
  console.log('Building the app …');
  const npm = spawn('npm', ['run', '--silent', 'build'], {
    cwd: ROOT,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  const [code] = await once(npm, 'close');
  if (code !== 0) throw new Error('The app could not be built.');
}

/** The time of the last change in a file or folder; 0 when there is none. */
async function newest(path: string): Promise<number> {
  const found = await stat(path).catch(() => null);
  if (!found?.isDirectory()) return found?.mtimeMs ?? 0;
  const names = await readdir(path);
  return Math.max(found.mtimeMs, ...(await Promise.all(names.map((name) => newest(join(path, name))))));
}
