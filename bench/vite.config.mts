import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { earlyWorker } from '../tools/earlyWorker.ts';
import { editorPage } from '../tools/editorPage.ts';
import { oneByte, workerOutput } from '../tools/workerOutput.ts';

/** The page alone: what it adds to the app's own document isn't for this one. */
const { transformIndexHtml: _, generateBundle: __, ...page } = editorPage();

/** The start that the app's own document has, for our store alone: it would slow the others down. */
const earlyStart: Plugin = {
  name: 'early-start',
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle }) {
      if (!bundle) return;
      const { script } = earlyWorker(Object.keys(bundle));
      return [
        { tag: 'script', children: `if(location.hash==='#quilldex')${script}`, injectTo: 'head-prepend' },
      ];
    },
  },
};

export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  publicDir: false,
  plugins: [page, earlyStart],
  define: { global: 'globalThis', __DEV__: 'false', 'process.env.NODE_ENV': '"production"' },
  worker: { format: 'es', rolldownOptions: { output: workerOutput } },
  build: {
    target: 'es2022',
    outDir: '../dist/bench',
    emptyOutDir: true,
    chunkSizeWarningLimit: 5000,
    rolldownOptions: { output: oneByte },
  },
});
