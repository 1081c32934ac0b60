/** One program for a data folder: two of them would overwrite each other's settings and logins. */
import { once } from 'node:events';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { type AddressInfo, connect, createServer } from 'node:net';
import { join } from 'node:path';
import { isRunning, move, passingName } from './folders';

/** Where an owner can be seen to live. After a crash another program may have its number or its port, but not both. */
interface Owner {
  pid: number;
  port: number;
}

export interface Claim {
  /**
   * To be awaited before anything is written to the folder: on a full disk the program starts without a written claim,
   * and another one may have come since. Throws as long as the folder isn't this program's.
   */
  secure(): Promise<void>;
  /** Gives the folder free again. */
  release(): void;
}

/**
 * Gives the folder to this program, or null when another one has it.
 *
 * Claims are numbered, and the highest counts. Whoever finds it dead makes the next one, which only one program can do,
 * and removes the older ones after that: so there is no moment without a claim, in which two could begin anew.
 */
export async function claim(folder: string): Promise<Claim | null> {
  const own = join(folder, 'private');
  const last = await highestIn(own);
  if (last && (await isAlive(placeIn(own, last)))) return null;
  const sign = createServer((socket) => socket.destroy()).unref();
  await once(sign.listen(0, '127.0.0.1'), 'listening');
  const owner = { pid: process.pid, port: (sign.address() as AddressInfo).port };
  const release = (): void => void sign.close();
  let isWritten = false;
  const secure = async (): Promise<void> => {
    isWritten ||= await take(own, last + 1, owner);
    if (!isWritten) throw new TakenError(`Another program has changed the data in ${folder}.`);
  };
  try {
    await secure();
  } catch (error) {
    if (error instanceof TakenError) {
      release();
      return null;
    }
    console.error(`The app's data can't be written at the moment: ${(error as Error).message}`);
  }
  return { secure, release };
}

class TakenError extends Error {}

/** False when somebody else has made this claim, or a later one. Throws when the disk takes nothing. */
async function take(folder: string, next: number, owner: Owner): Promise<boolean> {
  if ((await highestIn(folder)) >= next) return false;
  const place = placeIn(folder, next);
  const prepared = passingName(place);
  try {
    await mkdir(prepared, { recursive: true, mode: 0o700 });
    await writeFile(fileIn(prepared), JSON.stringify(owner));
    // A folder with something in it is never replaced.
    await move(prepared, place);
  } catch (error) {
    await rm(prepared, { recursive: true, force: true });
    if ((await highestIn(folder)) >= next) return false;
    throw error;
  }
  const claims = await claimsIn(folder);
  const isHighest = Math.max(...claims) === next;
  const gone = isHighest ? claims.filter((number) => number < next) : [next];
  // Windows removes none that somebody looks into. It does no harm: the highest counts.
  for (const number of gone) await rm(placeIn(folder, number), { recursive: true, force: true }).catch(() => {});
  return isHighest;
}

const placeIn = (folder: string, number: number): string => join(folder, `owner-${number}`);
const fileIn = (place: string): string => join(place, 'owner');

const highestIn = async (folder: string): Promise<number> => Math.max(0, ...(await claimsIn(folder)));

async function claimsIn(folder: string): Promise<number[]> {
  const names = await readdir(folder).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return [];
    throw new Error(`The app's data can't be opened. ${folder}: ${error.message}`);
  });
  return names.flatMap((name) => Number(/^owner-(\d+)$/.exec(name)?.[1]) || []);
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
