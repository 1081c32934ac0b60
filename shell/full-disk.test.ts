/** The disk takes nothing more: the app starts all the same, tells it, and saves as soon as there is room. */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { StartPages } from './browser';
import { type Claim, claim } from './data/owner';
import { FakePage } from './fake-page';
import { type Shell, startShell } from './shell';

const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock('node:fs/promises', async (importOriginal) => {
  const fs = await importOriginal<Record<string, (...args: unknown[]) => unknown>>();
  const refusing =
    (name: string) =>
    async (...args: unknown[]): Promise<unknown> => {
      const writes = name !== 'open' || args[1] !== undefined;
      if (disk.isFull && writes) throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' });
      return fs[name]!(...args);
    };
  const writing = ['mkdir', 'mkdtemp', 'writeFile', 'copyFile', 'open'];
  return { ...fs, ...Object.fromEntries(writing.map((name) => [name, refusing(name)])) };
});

let documents: string;
beforeEach(async () => {
  const folder = await mkdtemp(join(tmpdir(), 'full-disk-'));
  documents = join(folder, 'data');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(async () => {
    disk.isFull = false;
    await rm(folder, { recursive: true });
  });
});

/** As the program does it. */
async function start(): Promise<{ shell: Shell; page: FakePage; claimed: Claim; end(): Promise<void> }> {
  const claimed = await claim(documents);
  if (!claimed) throw new Error('taken');
  const shell = await startShell({ app: documents, documents, claim: claimed });
  const page = await FakePage.open(shell.url);
  const end = async (): Promise<void> => {
    await shell.close();
    claimed.release();
  };
  return { shell, page, claimed, end };
}

const stored = async (): Promise<string> =>
  readFile(join(documents, 'private', 'storage.json'), 'utf8').catch(() => '');

it.each(['a home that is set up', 'the first start'])('starts with %s', async (which) => {
  if (which !== 'the first start') {
    const { page, end } = await start();
    page.send({ stored: { system: 'home' } });
    await page.ask('credentials', 'write', { key: 'gateway', value: 'password' });
    await end();
  }
  disk.isFull = true;
  const { page, end } = await start();
  const notices = page.start('records', 'watch');
  await page.until(notices, ({ notice }) => notice === 'unsaved');
  if (which !== 'the first start') {
    expect(await page.ask('credentials', 'load')).toMatchObject({ entries: { gateway: 'password' } });
  }
  page.send({ stored: { theme: 'dark' } });
  await page.ask('SYSTEM', 'getIP');
  disk.isFull = false;
  await end();
  expect(await stored()).toContain('dark');
  expect(notices).toHaveLength(1);
});

it('writes nothing to a folder that another program has taken meanwhile', async () => {
  disk.isFull = true;
  const late = await start();
  disk.isFull = false;
  const owner = await start();
  owner.page.send({ stored: { system: 'of the owner' } });
  late.page.send({ stored: { system: 'too late' } });
  await owner.page.ask('SYSTEM', 'getIP');
  await owner.end();
  await late.page.until(late.page.start('records', 'watch'), ({ notice }) => notice === 'unsaved');
  expect(await stored()).toContain('of the owner');
  await late.end();
});

it('tells when no browser can be opened', async () => {
  disk.isFull = true;
  const pages = await StartPages.open(documents);
  await expect(pages.write('http://127.0.0.1/?key=secret')).rejects.toThrow('disk');
  expect(await readdir(tmpdir())).not.toContainEqual(expect.stringContaining(`start-${process.pid}`));
});
