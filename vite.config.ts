import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { devService } from './tools/devService.ts';
import { editorPage } from './tools/editorPage.ts';
import { serviceWorker } from './tools/serviceWorkerPlugin.ts';

const extensions = [
  '.web.tsx',
  '.web.ts',
  '.web.jsx',
  '.web.js',
  '.tsx',
  '.ts',
  '.jsx',
  '.js',
  '.mjs',
  '.json',
];
const reactNative = fileURLToPath(new URL('./host/react-native.web.js', import.meta.url));

export default defineConfig(({ mode }) => ({
  cacheDir: 'dist/vite',
  plugins: [react(), editorPage(), serviceWorker(), devService()],
  define: { global: 'globalThis', __DEV__: JSON.stringify(mode !== 'production') },
  resolve: { alias: [{ find: /^react-native$/, replacement: reactNative }], extensions },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'], rolldownOptions: { resolve: { extensions } } },
  worker: { format: 'es' },
  build: { target: 'es2022', outDir: 'dist/app', rolldownOptions: { input: ['index.html'] } },
}));
