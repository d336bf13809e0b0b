import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

type Change = readonly [old: string, next: string];
/** What the packages do at each start and needn't, by the end of the file's path. */
const CHANGES: Readonly<Record<string, readonly Change[]>> = {
  // Chromium keeps the compiled form of scripts, but not for those that come by `modulepreload`: it compiles them anew.
  'vite/preload-helper.js': [["'modulepreload'", "'preload'"]],
  // No browser of today knows this rule, and the browser reads the whole file again to find the line for the error.
  'react-native-web/dist/exports/StyleSheet/dom/index.js': [
    ['"button::-moz-focus-inner,input::-moz-focus-inner{border:0;padding:0;}",', ''],
  ],
  // Styles are compiled when something is first drawn with them: most of what is loaded at the start is drawn later. That
  // saves 30 ms of the page's thread before the sign-in is there.
  'react-native-web/dist/exports/StyleSheet/index.js': [
    [
      'const staticStyleMap = new WeakMap();',
      `const staticStyleMap = new WeakMap();
const waitingStyles = new WeakSet();
function compiledStyleOf(style) {
  if (waitingStyles.delete(style)) staticStyleMap.set(style, compileAndInsertAtomic(style));
  return staticStyleMap.get(style);
}`,
    ],
    ['const compiledStyle = staticStyleMap.get(style) ??', 'const compiledStyle = compiledStyleOf(style) ??'],
    ['compiledStyles = compileAndInsertAtomic(styleObj);', 'waitingStyles.add(styleObj);\n\t\t\t\treturn;'],
  ],
  // Sets the page's height anew where an address bar may go away, and with it all styles. Here the page never scrolls.
  'stack/lib/module/views/Stack/CardContent.js': [
    ['if (isFullHeight && navigator.maxTouchPoints > 0)', 'if (false)'],
  ],
};
const LOGO = '<img src="/icon.svg" alt="" />';

/** Replaces a text that has to be there, so that an update of a package can't undo it unseen. */
function exchange(code: string, [old, next]: Change, file: string): string {
  if (!code.includes(old)) throw new Error(`${file} doesn't have ${old} any more`);
  return code.replace(old, next);
}

/** Takes detours out of the start. */
export function quickStart(): Plugin {
  return {
    name: 'quick-start',
    apply: 'build',
    transform(code, id) {
      const changes = Object.entries(CHANGES).find(([end]) => id.endsWith(end))?.[1];
      return changes?.reduce((changed, change) => exchange(changed, change, id), code);
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle }) {
        const files = Object.keys(bundle ?? {}).filter((name) =>
          /\/(windows|rolldown-runtime)-[^/]+\.js$/.test(name),
        );
        if (bundle && files.length !== 2) throw new Error(`The start needs two files, not ${files.join()}`);
        // As a part of the page it is drawn with it; as a picture it would be a page of its own.
        const logo = readFileSync('public/icon.svg', 'utf8').replace('<svg ', '<svg aria-hidden="true" ');
        return {
          html: exchange(html, [LOGO, logo], 'index.html').replaceAll(
            'rel="modulepreload"',
            'rel="preload" as="script"',
          ),
          // What the first piece sends for is on its way before that runs.
          tags: files.map((name) => ({
            tag: 'link',
            attrs: { rel: 'preload', as: 'script', crossorigin: true, href: `/${name}` },
            injectTo: 'head',
          })),
        };
      },
    },
  };
}
