/** Bundles the host script and puts in front of it what the page must know from the start. */
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import type { StartData } from './protocol';

let bundle: Promise<string> | undefined;

export async function hostScript(start: StartData): Promise<string> {
  bundle ??= bundleScript();
  return `(function (start) {\n${await bundle}\n})(${JSON.stringify(start)});\n`;
}

async function bundleScript(): Promise<string> {
  const entry = fileURLToPath(new URL('page/host.ts', import.meta.url));
  const result = await build({ entryPoints: [entry], bundle: true, write: false, format: 'iife', target: 'es2022' });
  return result.outputFiles[0]!.text;
}
