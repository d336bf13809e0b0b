import type { Plugin } from 'vite';

/** The control library's rule for old Firefox versions. */
const DEAD_RULE = '"button::-moz-focus-inner,input::-moz-focus-inner{border:0;padding:0;}",';

/** The navigation library sets the page's height anew where an address bar may go away. Here the page itself never scrolls. */
const HEIGHT_OF_PAGE = 'if (isFullHeight && navigator.maxTouchPoints > 0)';

/** Styles are compiled when something is first drawn with them: most of what is loaded at the start is drawn later, if at all. */
const STYLES: readonly (readonly [string, string])[] = [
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
];

/** Replaces a text that has to be there, so that an update of a package can't undo it unseen. */
function exchange(code: string, old: string, next: string, file: string): string {
  if (!code.includes(old)) throw new Error(`${file} doesn't have ${old} any more`);
  return code.replace(old, next);
}

/**
 * Takes three detours out of the start. Chromium keeps the compiled form of scripts, but not for those that come by
 * `modulepreload`: it compiles them anew each time. And no browser of today knows one of the rules that the control
 * library begins with: the browser reads the whole file again to find the line number for the error. The last one makes
 * it work out all styles a second time.
 */
export function quickStart(): Plugin {
  return {
    name: 'quick-start',
    apply: 'build',
    transform(code, id) {
      if (id.includes('vite/preload-helper')) return exchange(code, "'modulepreload'", "'preload'", id);
      if (id.endsWith('react-native-web/dist/exports/StyleSheet/dom/index.js'))
        return exchange(code, DEAD_RULE, '', id);
      if (id.endsWith('react-native-web/dist/exports/StyleSheet/index.js'))
        return STYLES.reduce((changed, [old, next]) => exchange(changed, old, next, id), code);
      if (id.endsWith('stack/lib/module/views/Stack/CardContent.js'))
        return exchange(code, HEIGHT_OF_PAGE, 'if (false)', id);
      return undefined;
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle }) {
        const files = Object.keys(bundle ?? {}).filter((name) =>
          /\/(windows|rolldown-runtime)-[^/]+\.js$/.test(name),
        );
        if (bundle && files.length !== 2) throw new Error(`The start needs two files, not ${files.join()}`);
        return {
          html: html.replaceAll('rel="modulepreload"', 'rel="preload" as="script"'),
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
