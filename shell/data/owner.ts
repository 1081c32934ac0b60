/** One program for a data folder: two of them would overwrite each other's settings and logins. */
import { mkdir, readFile, rm } from 'node:fs/promises';
import { connect } from 'node:net';
import { join } from 'node:path';
import { replaceFile } from './folders';

const fileOf = (folder: string): string => join(folder, 'private', 'port');

/** A program that was killed leaves its port behind, but doesn't answer there. */
export async function isInUse(folder: string): Promise<boolean> {
  const port = Number(await readFile(fileOf(folder), 'utf8').catch(() => 0));
  if (!port) return false;
  return new Promise((resolve) => {
    const socket = connect({ port, host: '127.0.0.1' });
    const answer = (isOpen: boolean) => () => {
      socket.destroy();
      resolve(isOpen);
    };
    socket.once('connect', answer(true)).once('error', answer(false)).setTimeout(1000, answer(false));
  });
}

/** The result gives the folder free again. */
export async function claim(folder: string, address: string): Promise<() => Promise<void>> {
  await mkdir(join(folder, 'private'), { recursive: true, mode: 0o700 });
  await replaceFile(fileOf(folder), new URL(address).port, 0o600);
  return () => rm(fileOf(folder), { force: true });
}
