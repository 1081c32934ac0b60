import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { assetsPlugin } from './tools/assets.ts';
import { textsPlugin } from './tools/texts.ts';

export default defineConfig({
  root: 'www/app',
  base: './',
  publicDir: false,
  envDir: '../..',
  envPrefix: 'APP_',
  // The scripts lie beside the root: the development server has to be told, the build finds them itself.
  resolve: { alias: [{ find: /^\/script\//, replacement: fileURLToPath(new URL('./www/script/', import.meta.url)) }] },
  plugins: [textsPlugin(), assetsPlugin()],
  build: {
    outDir: '../../dist',
    emptyOutDir: true,
    target: 'es2022',
    sourcemap: true,
    reportCompressedSize: false,
    // The player of camera streams is one script, which is loaded with the first camera.
    chunkSizeWarningLimit: 700,
    // Slow computers are nothing to warn of.
    rolldownOptions: { checks: { bundlerTimings: false } },
  },
});
