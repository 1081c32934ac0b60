/** Builds the app into "dist". */
import { build } from 'vite';
import { replaceBuild } from '../shell/build';
import { missingPictures } from './pictures/check';
import { drawPictures } from './pictures/draw';

// The app is the same one whatever this computer is set to.
process.env.NODE_ENV = 'production';
const missing = missingPictures().map(({ file, line, path }) => `${file}:${line}: no picture for ${path}`);
if (missing.length) throw new Error(missing.join('\n'));
await drawPictures();
await replaceBuild((outDir) => build({ logLevel: 'warn', build: { outDir, emptyOutDir: true } }));
