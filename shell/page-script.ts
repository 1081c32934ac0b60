/** What the shell puts into the start page: the host script, and in front of it what that must know from the start. */
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import type { StartData } from './protocol';

/** Only once it is complete: a page whose script has failed may be loaded again. */
let bundle: string | undefined;

export async function hostScript(): Promise<string> {
  bundle ??= await bundleScript();
  return bundle;
}

async function bundleScript(): Promise<string> {
  const entry = fileURLToPath(new URL('page/host.ts', import.meta.url));
  const result = await build({ entryPoints: [entry], bundle: true, write: false, format: 'iife', target: 'es2022' });
  return result.outputFiles[0]!.text;
}

/** The app finds its host object when its first script runs. */
export function withHost(page: string, start: StartData): string {
  // No text in the records may end the element.
  const data = JSON.stringify(start).replaceAll('<', '\\u003c');
  const scripts = `<script type="application/json" id="host-start">${data}</script><script src="/host.js"></script>`;
  return page.replace(/<head[^>]*>/i, (head) => head + scripts);
}
