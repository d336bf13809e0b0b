/*
 * Sets up the development server and the browser build, which goes from index.html to dist/app.
 * The first screens get a file each, with priorities from 10 downwards, so what several of them
 * need goes to the earliest. Own modules that at least three others share go to `shared`. Imports
 * of React Native are led to the host's replacement, and the same list of extensions serves both
 * the app and the prepared dependencies.
 */
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { devService } from './tools/devService.ts';
import { editorPage } from './tools/editorPage.ts';
import { lateScripts } from './tools/lateScripts.ts';
import { quickStart } from './tools/quickStart.ts';
import { serviceWorker } from './tools/serviceWorkerPlugin.ts';
import { oneByte, workerOutput } from './tools/workerOutput.ts';

/**
 * The order decides: a `.web` variant is found before the plain file of the same name.
 */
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
/**
 * Relative to this config, not to the directory the command is run from.
 */
const pathOf = (file: string) => fileURLToPath(new URL(file, import.meta.url));

/** Home shows its first widgets at once, so they come with it. */
const home = process.env.VITE_FEATURES?.split(',').includes('home')
  ? ['home/(notes/NotesWidget|scratchPad/ScratchPadWidget|HomeScreen)']
  : [];
/**
 * What people come to first, in this order: one file each, with what those before it haven't. What many later screens share
 * is one more file.
 */
const firstShown = [
  'main.web',
  'app/windows',
  'app/VelloraInitialized',
  'app/LoggedIn',
  ...home,
  'notes/NoteListRoute',
  'editor/screen/NoteEditorRoute',
].map((file, i) => ({
  name: /\w+(?:\.web)?(?=\)?$)/.exec(file)![0],
  test: new RegExp(`/ui/${file}\\.tsx$`),
  priority: 10 - i,
}));
/**
 * Our own source folders. The lookahead rejects paths with `node_modules` anywhere, so a package's
 * `/core/` folder doesn't match.
 */
const ours = /^(?!.*node_modules).*\/(core|host|protocol|qdml|ui)\//;

/**
 * `define` puts in source text, so the boolean is written as a string: `false` in production mode,
 * `true` in others.
 */
export default defineConfig(({ mode }) => ({
  cacheDir: 'dist/vite',
  plugins: [react(), lateScripts(), editorPage(), serviceWorker(), quickStart(), devService()],
  define: { global: 'globalThis', __DEV__: JSON.stringify(mode !== 'production') },
  resolve: {
    alias: [
      { find: /^react-native$/, replacement: pathOf('./host/react-native.web.js') },
      {
        find: /^\.\/components\/Animated(Flat|Section)List\.js$/,
        replacement: pathOf('./host/web/unusedList.ts'),
      },
    ],
    extensions,
  },
  optimizeDeps: {
    exclude: ['@sqlite.org/sqlite-wasm'],
    include: ['@embedpdf/pdfium', '@mozilla/readability'],
    rolldownOptions: { resolve: { extensions } },
  },
  worker: { format: 'es', rolldownOptions: { output: workerOutput } },
  build: {
    target: 'es2022',
    outDir: 'dist/app',
    rolldownOptions: {
      input: ['index.html'],
      // Without it, whoever takes one control gets the whole kit.
      treeshake: {
        moduleSideEffects: [
          { test: /\.css$|\/(typeface|typedAhead)/, sideEffects: true },
          { test: ours, sideEffects: false },
          { test: /node_modules\/(react-native-svg|@react-navigation)\//, sideEffects: false },
        ],
      },
      output: {
        ...oneByte,
        codeSplitting: { groups: [...firstShown, { name: 'shared', test: ours, minShareCount: 3 }] },
      },
    },
  },
}));
