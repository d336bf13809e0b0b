import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { editorPage } from '../tools/editorPage.ts';

/** The page alone: what it adds to the app's own document isn't for this one. */
const { transformIndexHtml: _, generateBundle: __, ...page } = editorPage();

export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  publicDir: false,
  plugins: [page],
  define: { global: 'globalThis', __DEV__: 'false', 'process.env.NODE_ENV': '"production"' },
  worker: { format: 'es' },
  build: { target: 'es2022', outDir: '../dist/bench', emptyOutDir: true, chunkSizeWarningLimit: 5000 },
});
