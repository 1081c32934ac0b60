import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { isBuilt, replaceBuild } from './build';
import { startShell } from './shell';

/** As Windows does while another program holds the new folder open. */
const refusals = vi.hoisted(() => ({ left: 0 }));
vi.mock('node:fs/promises', async (importOriginal) => {
  const fs = await importOriginal<typeof import('node:fs/promises')>();
  const rename = async (from: string, to: string): Promise<void> => {
    if (/build-\d+$/.test(from) && refusals.left-- > 0) throw Object.assign(new Error('EPERM'), { code: 'EPERM' });
    await fs.rename(from, to);
  };
  return { ...fs, rename };
});

let root: string;
const page = (): Promise<string> => readFile(join(root, 'dist', 'index.html'), 'utf8');
const source = (text: string): Promise<void> => writeFile(join(root, 'www', 'main.ts'), text);
const build = (text: string): Promise<void> =>
  replaceBuild(async (folder) => {
    await mkdir(join(folder, 'assets'));
    await writeFile(join(folder, 'index.html'), `<head></head>${text}`);
    await writeFile(join(folder, 'assets', `${text}.js`), text);
  }, root);

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'build test ü-'));
  await mkdir(join(root, 'www'));
  await source('one');
});
afterEach(() => rm(root, { recursive: true }));

it('is made anew from other sources, whatever their times say', async () => {
  expect(await isBuilt(root)).toBe(false);
  await build('one');
  expect(await isBuilt(root)).toBe(true);
  await source('two');
  expect([await isBuilt(root), await isBuilt(root, true)]).toEqual([false, true]);
  await build('two');
  expect([await isBuilt(root), await page()]).toEqual([true, '<head></head>two']);
});

it('leaves the build that was there when a new one breaks off', async () => {
  await build('one');
  const full = async (folder: string): Promise<void> => {
    await writeFile(join(folder, 'index.html'), 'half');
    throw new Error('ENOSPC');
  };
  await expect(replaceBuild(full, root)).rejects.toThrow('ENOSPC');
  expect([await isBuilt(root), await page()]).toEqual([true, '<head></head>one']);
  expect(await readdir(join(root, '.cache'))).toEqual([]);
});

it('leaves the build that was there when the new one cannot take its place', async () => {
  await build('one');
  refusals.left = Number.POSITIVE_INFINITY;
  await expect(build('two')).rejects.toThrow('EPERM');
  expect([await isBuilt(root), await page()]).toEqual([true, '<head></head>one']);
  refusals.left = 3;
  await build('two');
  expect(await page()).toBe('<head></head>two');
});

it('takes nothing away from an app that is running', async () => {
  await build('one');
  const shell = await startShell({ app: join(root, 'dist') });
  try {
    await build('two');
    const headers = { 'sec-fetch-site': 'same-origin' };
    expect(await (await fetch(new URL('/assets/one.js', shell.url), { headers })).text()).toBe('one');
    expect(await (await fetch(shell.url)).text()).toMatch(/one$/);
  } finally {
    await shell.close();
  }
});
