import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  publicDir: false,
  define: { global: 'globalThis', __DEV__: 'false', 'process.env.NODE_ENV': '"production"' },
  worker: { format: 'es' },
  build: { target: 'es2022', outDir: '../dist/bench', emptyOutDir: true, chunkSizeWarningLimit: 5000 },
});
