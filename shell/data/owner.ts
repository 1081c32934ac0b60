/** One program for a data folder: two of them would overwrite each other's settings and logins. */
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { type AddressInfo, connect, createServer } from 'node:net';
import { join } from 'node:path';
import { isRunning, passingName } from './folders';

/** Where an owner can be seen to live. After a crash another program may have its number or its port, but not both. */
interface Owner {
  pid: number;
  port: number;
}

/**
 * Gives the folder to this program, or null when another one has it. The result gives it free again.
 *
 * Claims are numbered, and the highest counts. Whoever finds it dead makes the next one, which only one program can do,
 * and removes the older ones after that: so there is no moment without a claim, in which two could begin anew.
 */
export async function claim(folder: string): Promise<(() => void) | null> {
  const own = join(folder, 'private');
  await mkdir(own, { recursive: true, mode: 0o700 });
  const sign = createServer((socket) => socket.destroy()).unref();
  await new Promise<void>((resolve) => sign.listen(0, '127.0.0.1', resolve));
  const release = (): void => void sign.close();
  if (await takeNext(own, { pid: process.pid, port: (sign.address() as AddressInfo).port })) return release;
  release();
  return null;
}

async function takeNext(folder: string, owner: Owner): Promise<boolean> {
  const place = (number: number): string => join(folder, `owner-${number}`);
  const last = Math.max(0, ...(await claimsIn(folder)));
  if (last && (await isAlive(place(last)))) return false;
  const next = last + 1;
  const prepared = passingName(place(next));
  await mkdir(prepared);
  await writeFile(fileIn(prepared), JSON.stringify(owner));
  try {
    // A folder with something in it is never replaced.
    await rename(prepared, place(next));
  } catch (error) {
    await rm(prepared, { recursive: true, force: true });
    if (Math.max(0, ...(await claimsIn(folder))) > last) return false;
    throw error;
  }
  const claims = await claimsIn(folder);
  const isHighest = Math.max(...claims) === next;
  const gone = isHighest ? claims.filter((number) => number && number < next) : [next];
  for (const number of gone) await rm(place(number), { recursive: true, force: true });
  return isHighest;
}

const fileIn = (place: string): string => join(place, 'owner');

async function claimsIn(folder: string): Promise<number[]> {
  const names = await readdir(folder);
  return names.map((name) => Number(/^owner-(\d+)$/.exec(name)?.[1] ?? 0));
}

async function isAlive(place: string): Promise<boolean> {
  const owner = await readFile(fileIn(place), 'utf8').then(
    (text) => JSON.parse(text) as Owner,
    () => null,
  );
  if (!owner || !isRunning(owner.pid)) return false;
  return new Promise((resolve) => {
    const socket = connect({ port: owner.port, host: '127.0.0.1' });
    const answer = (isOpen: boolean) => () => {
      socket.destroy();
      resolve(isOpen);
    };
    socket.once('connect', answer(true)).once('error', answer(false)).setTimeout(1000, answer(false));
  });
}
