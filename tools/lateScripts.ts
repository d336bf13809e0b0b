import { resolve } from 'node:path';
import type { Plugin } from 'vite';
import { exchange } from './quickStart.ts';

const FILE = resolve('host/web/lateScripts.ts');

/** Makes sure before each `import()` of the built app that its files can be fetched (`host/web/lateScripts.ts`). */
export function lateScripts(): Plugin {
  /** Scripts that would only load styles. Vite leaves them out, and names the styles themselves. */
  const onlyStyles = new Set<string>();
  return {
    name: 'late-scripts',
    apply: 'build',
    config: () => ({
      build: {
        // Vite doesn't tell the name of a script that needs no others.
        modulePreload: {
          resolveDependencies: (file, needed) => (needed.length || onlyStyles.has(file) ? needed : [file]),
        },
      },
    }),
    generateBundle: {
      order: 'pre',
      handler(_options, bundle) {
        for (const file of Object.values(bundle))
          if (
            file.type === 'chunk' &&
            file.moduleIds.length &&
            file.moduleIds.every((id) => id.endsWith('.css'))
          )
            onlyStyles.add(file.fileName);
      },
    },
    transform(code, id) {
      if (!id.endsWith('vite/preload-helper.js')) return undefined;
      return `import { fetchScripts } from ${JSON.stringify(FILE)};
${exchange(code, ['export const __vitePreload =', 'const preload ='], id)};
export const __vitePreload = (get, files) => fetchScripts(files).then(() => preload(get, files));`;
    },
  };
}
