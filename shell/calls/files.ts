/** "file": files of the documents folder, and copies of those shipped with the app. */
import { copyFile, mkdir, open, readFile, realpath, rename, rm, stat, unlink } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { isInside, replaceFile } from '../data/folders';
import { toText } from '../text';
import type { HostFunction, PageContext } from './call';

/** A file by its path in the documents folder, or by the address under which the page received it. */
export async function locate(file: unknown, page: PageContext): Promise<string> {
  // Addresses given out for received files are looked up first. Anything else counts as a path,
  // and resolve throws when that leads out of the documents folder.
  return page.received.find(String(file))?.path ?? page.folders.resolve(file);
}

/**
 * For targets of writing: the missing folders above the file are made first, since writing,
 * copying and renaming fail without them. The file itself isn't made here.
 */
async function withFolder(file: unknown, page: PageContext): Promise<string> {
  const path = await locate(file, page);
  await mkdir(dirname(path), { recursive: true });
  return path;
}

const read: HostFunction = async ({ file, encoding, line, offset, bytes }, page) => {
  const path = await locate(file, page);
  // A line number wins over a byte range, and an offset counts only together with bytes.
  if (line !== undefined) return { data: await readLine(path, Number(line)) };
  if (bytes !== undefined) return { data: toText(await readPart(path, Number(offset) || 0, Number(bytes)), encoding) };
  return { data: toText(await readFile(path), encoding) };
};

/** Lines count from 0. */
async function readLine(path: string, wanted: number): Promise<string> {
  const file = await open(path);
  try {
    let number = 0;
    // Compares before it counts up, so 2 gives the third line. A negative number or NaN matches no
    // line and ends in the error below.
    for await (const line of file.readLines()) if (number++ === wanted) return line;
  } finally {
    await file.close();
  }
  throw new Error('end of file');
}

async function readPart(path: string, offset: number, length: number): Promise<Uint8Array> {
  const file = await open(path);
  try {
    // Cut to what the file holds, so that a large length allocates no more than that: of 100
    // bytes, offset 90 and length 50 give 10, and offset 120 gives 0.
    const size = Math.max(0, Math.min(length, (await file.stat()).size - offset));
    const { buffer, bytesRead } = await file.read(Buffer.alloc(size), 0, size, offset);
    // A read may bring fewer bytes than asked for; the unfilled rest of the buffer must not reach
    // the page as zeros.
    return buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}

const remove: HostFunction = async ({ file }, page) => {
  const path = await page.folders.resolve(file);
  // A path such as "." resolves to the folder itself, which resolve allows. Without this line all
  // documents would go, and the received files in them.
  if (path === page.folders.documents) throw new Error('the documents folder stays');
  await rm(path, { recursive: true, force: true });
};

const copyAppFile: HostFunction = async ({ file }, page) => {
  // Links are followed before the check, so one that leads out of the app is refused. The app's
  // own folder is resolved too, or the comparison would fail where it is reached through a link.
  const path = await realpath(resolve(page.app, String(file)));
  if (!isInside(await realpath(page.app), path)) throw new Error('no file of the app');
  return { data: await page.received.addCopy(path) };
};

export const file: Record<string, HostFunction> = {
  read,
  write: async ({ file, data }, page) => replaceFile(await withFolder(file, page), String(data ?? '')),
  stat: async ({ file }, page) => {
    const found = await stat(await locate(file, page));
    return {
      data: { size: found.size, mtime: found.mtimeMs, isFile: found.isFile(), isDirectory: found.isDirectory() },
    };
  },
  copyAppFileToTmp: copyAppFile,
  // Unlike remove, this throws when the file is missing.
  unlinkSync: async ({ file }, page) => unlink(await locate(file, page)),
  mkdirSync: async ({ file }, page) => {
    await mkdir(await page.folders.resolve(file), { recursive: true });
  },
  rmdirSync: remove,
  // The source is located first: when its path is refused, no folder is made for the target.
  copySync: async ({ file, newFile }, page) => copyFile(await locate(file, page), await withFolder(newFile, page)),
  renameSync: async ({ file, newFile }, page) => rename(await locate(file, page), await withFolder(newFile, page)),
};
