/** The page's own files. Its colours and letters are the app's. */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { HttpReply } from '../../shell/network';
import { own } from '../../www/script/core/own';
import { notFound } from '../web';

const HERE = fileURLToPath(import.meta.url);
const PAGE = join(HERE, '../page');
const APP = join(HERE, '../../../www/app');

let script: Uint8Array | undefined;
async function bundle(): Promise<Uint8Array> {
  // Only here: it refuses to load in the tests' stand-in for a browser.
  const { build } = await import('esbuild');
  const entryPoints = [join(PAGE, 'main.ts')];
  const result = await build({ entryPoints, bundle: true, write: false, format: 'iife', target: 'es2022' });
  return result.outputFiles[0]!.contents;
}

const CSS = 'text/css; charset=utf-8';
const ofPage = (name: string) => (): Promise<Uint8Array> => readFile(join(PAGE, name));

/** By the name that the page asks for; the fonts' is the one in the app's styles. */
const FILES: Record<string, readonly [type: string, read: () => Promise<Uint8Array>]> = {
  'index.html': ['text/html; charset=utf-8', ofPage('index.html')],
  ...Object.fromEntries(
    ['page', 'controls', 'cards', 'gateways', 'notes'].map((name) => [
      `styles/${name}.css`,
      [CSS, ofPage(`${name}.css`)],
    ]),
  ),
  'styles/tokens.css': [CSS, () => readFile(join(APP, 'styles/tokens.css'))],
  'fonts/figtree-latin.woff2': ['font/woff2', () => readFile(join(APP, 'fonts/figtree-latin.woff2'))],
  'fonts/figtree-latin-ext.woff2': ['font/woff2', () => readFile(join(APP, 'fonts/figtree-latin-ext.woff2'))],
  'main.js': [
    'text/javascript; charset=utf-8',
    async () => {
      script ??= await bundle();
      return script;
    },
  ],
};

export async function fileOf(name: string): Promise<HttpReply> {
  const [type, read] = own(FILES, name) ?? [];
  return type && read ? { status: 200, headers: { 'content-type': type }, body: await read() } : notFound();
}
