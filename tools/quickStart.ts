import type { Plugin } from 'vite';

/** The control library's rule for old Firefox versions. */
const DEAD_RULE = '"button::-moz-focus-inner,input::-moz-focus-inner{border:0;padding:0;}",';

/** Replaces a text that has to be there, so that an update of a package can't undo it unseen. */
function exchange(code: string, old: string, next: string, file: string): string {
  if (!code.includes(old)) throw new Error(`${file} doesn't have ${old} any more`);
  return code.replace(old, next);
}

/**
 * Takes two detours out of the start. Chromium keeps the compiled form of scripts, but not for those that come by
 * `modulepreload`: it compiles them anew each time. And no browser of today knows one of the rules that the control
 * library begins with: the browser reads the whole file again to find the line number for the error.
 */
export function quickStart(): Plugin {
  return {
    name: 'quick-start',
    apply: 'build',
    transform(code, id) {
      if (id.includes('vite/preload-helper')) return exchange(code, "'modulepreload'", "'preload'", id);
      if (id.endsWith('react-native-web/dist/exports/StyleSheet/dom/index.js'))
        return exchange(code, DEAD_RULE, '', id);
      return undefined;
    },
    transformIndexHtml: {
      order: 'post',
      handler: (html) => html.replaceAll('rel="modulepreload"', 'rel="preload" as="script"'),
    },
  };
}
