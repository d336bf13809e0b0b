import { existsSync } from 'node:fs';
import { defineConfig } from 'vite';

/** The programs that run in Node: the server of the app, and the tools that need the data layer. */
const programs = ['serve', 'bench', 'soak', 'schema'].filter((name) => existsSync(`tools/${name}.ts`));

export default defineConfig({
  publicDir: false,
  build: {
    ssr: true,
    target: 'node20',
    outDir: 'dist/server',
    rolldownOptions: {
      input: Object.fromEntries(programs.map((name) => [name, `tools/${name}.ts`])),
      output: { entryFileNames: '[name].js' },
    },
  },
});
