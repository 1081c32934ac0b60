/** Files that the app asks for at run time by their path: pictures drawn by the build, shipped pages, sounds. */
import { cpSync, createReadStream, existsSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const PICTURES = join(ROOT, '.cache/pictures');
const SHIPPED = ['about', 'eula', 'help', 'imprint', 'privacy', 'whatsnew', 'sounds'];

/**
 * `output` starts as "dist", but the build hands Vite a folder of its own. `configResolved`
 * therefore sets it before `writeBundle` copies anything there.
 */
export function assetsPlugin(): Plugin {
  let output = join(ROOT, 'dist');
  return {
    name: 'assets',
    configResolved(config) {
      output = resolve(config.root, config.build.outDir);
    },
    configureServer(server) {
      // The server strips "/images" from the address before this handler sees it, so
      // "/images/light/a.png?v=1" looks up "light/a.png".
      server.middlewares.use('/images', (request, response, next) => {
        const file = join(PICTURES, decodeURIComponent((request.url ?? '').split('?')[0] ?? ''));
        if (!file.startsWith(PICTURES) || !existsSync(file) || !statSync(file).isFile()) return next();
        response.setHeader('Content-Type', 'image/png');
        createReadStream(file).pipe(response);
      });
    },
    writeBundle() {
      cpSync(PICTURES, join(output, 'images'), { recursive: true });
      for (const folder of SHIPPED) {
        const from = join(ROOT, 'www/app', folder);
        // A folder that isn't there is skipped, since copying it would throw. The pictures above
        // have no such check: they must be drawn first.
        if (existsSync(from)) cpSync(from, join(output, folder), { recursive: true });
      }
    },
  };
}
