/** Files received for the page in this run, which it reads back by their addresses. */
import { copyFile, mkdir, rm, stat, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { token } from './folders';

const PREFIX = '/received/';
/** A camera's preview is fetched every few seconds: only the newest files are kept. */
const MOST_FILES = 300;
/** Room for the largest file that is received. */
const MOST_BYTES = 256 * 1024 * 1024;

export class ReceivedFiles {
  private readonly files = new Map<string, { type: string; size: number }>();

  constructor(
    private readonly folder: string,
    private readonly origin: string,
  ) {}

  add(data: Uint8Array, type = ''): Promise<string> {
    return this.keep(token(), { type: harmless(type), size: data.length }, (path) => writeFile(path, data));
  }

  async addCopy(source: string): Promise<string> {
    const { size } = await stat(source);
    return this.keep(token() + extname(source), { type: harmless(''), size }, (path) => copyFile(source, path));
  }

  /** Makes room for the records, which are saved afterwards, and saved also when this fails. */
  async clear(): Promise<void> {
    this.files.clear();
    await rm(this.folder, { recursive: true, force: true }).catch(() => {});
  }

  /** The file behind an address that `add` gave out, or null. */
  find(address: string): { path: string; type: string } | null {
    const way = address.startsWith(this.origin) ? address.slice(this.origin.length) : address;
    const name = way.startsWith(PREFIX) ? way.slice(PREFIX.length) : '';
    const file = this.files.get(name);
    return file ? { path: join(this.folder, name), type: file.type } : null;
  }

  private async keep(
    name: string,
    file: { type: string; size: number },
    write: (path: string) => Promise<void>,
  ): Promise<string> {
    this.files.set(name, file);
    await this.makeRoom(name);
    try {
      await mkdir(this.folder, { recursive: true });
      await write(join(this.folder, name));
      // Newer ones may have taken its place while it was written.
      if (!this.files.has(name)) await this.remove(name);
    } catch (error) {
      await this.remove(name);
      throw error;
    }
    return this.origin + PREFIX + name;
  }

  private async makeRoom(newest: string): Promise<void> {
    let bytes = 0;
    const names = [...this.files.keys()].reverse();
    for (const [place, name] of names.entries()) {
      bytes += this.files.get(name)?.size ?? 0;
      if (name !== newest && (place >= MOST_FILES || bytes > MOST_BYTES)) await this.remove(name);
    }
  }
  private async remove(name: string): Promise<void> {
    this.files.delete(name);
    await rm(join(this.folder, name), { force: true });
  }
}

/** A peer's file must not become a page or a script of the app's own origin. */
function harmless(type: string): string {
  return /^(image\/(?!svg)|audio\/|video\/)[\w.+-]+/.exec(type.toLowerCase())?.[0] ?? 'text/plain; charset=utf-8';
}
