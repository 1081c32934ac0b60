/** Files received for the page in this run, which it reads back by their addresses. */
import { copyFile, mkdir, rm, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { token } from './folders';

const PREFIX = '/received/';
/** A camera's preview is fetched every few seconds: only the newest files are kept. */
const KEPT = 300;

export class ReceivedFiles {
  private readonly types = new Map<string, string>();

  constructor(
    private readonly folder: string,
    private readonly origin: string,
  ) {}

  async add(data: Uint8Array, type = ''): Promise<string> {
    const name = token();
    await writeFile(await this.place(name), data);
    return this.register(name, type);
  }

  async addCopy(source: string): Promise<string> {
    const name = token() + extname(source);
    await copyFile(source, await this.place(name));
    return this.register(name, '');
  }

  private async place(name: string): Promise<string> {
    await mkdir(this.folder, { recursive: true });
    return join(this.folder, name);
  }

  /** The file behind an address that `add` gave out, or null. */
  find(address: string): { path: string; type: string } | null {
    const way = address.startsWith(this.origin) ? address.slice(this.origin.length) : address;
    const name = way.startsWith(PREFIX) ? way.slice(PREFIX.length) : '';
    const type = this.types.get(name);
    return type === undefined ? null : { path: join(this.folder, name), type };
  }

  private async register(name: string, type: string): Promise<string> {
    this.types.set(name, harmless(type));
    for (const oldest of [...this.types.keys()].slice(0, -KEPT)) {
      this.types.delete(oldest);
      await rm(join(this.folder, oldest), { force: true });
    }
    return this.origin + PREFIX + name;
  }
}

/** A peer's file must not become a page or a script of the app's own origin. */
function harmless(type: string): string {
  return /^(image\/(?!svg)|audio\/|video\/)[\w.+-]+/.exec(type.toLowerCase())?.[0] ?? 'text/plain; charset=utf-8';
}
