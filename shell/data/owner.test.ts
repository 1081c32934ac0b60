import { rmSync } from 'node:fs';
import { mkdir, mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { claim } from './owner';

/** As Windows does while another program looks into the folder. */
vi.mock('node:fs/promises', async (importOriginal) => ({
  ...(await importOriginal<typeof import('node:fs/promises')>()),
  rm: async () => {
    throw Object.assign(new Error('EPERM'), { code: 'EPERM' });
  },
}));

it('counts though the claim of an ended program cannot be removed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'owner-test-'));
  await mkdir(join(folder, 'private', 'owner-1'), { recursive: true });
  await writeFile(join(folder, 'private', 'owner-1', 'owner'), JSON.stringify({ pid: 2 ** 22 + 1, port: 1 }));
  const claimed = await claim(folder);
  await claimed?.secure();
  expect([claimed, await claim(folder)]).toEqual([expect.anything(), null]);
  claimed?.release();
  rmSync(folder, { recursive: true });
});
