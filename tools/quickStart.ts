import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

type Change = readonly [old: string, next: string];
const CARD = 'stack/lib/module/views/Stack/CardContent.js';
/**
 * On browsers with an address bar that can disappear, opening a card changes the page's height, and all styles are worked
 * out again. Here the page never scrolls. Saves 35 ms.
 */
const WITHOUT_HEIGHT: Change = ['if (isFullHeight && navigator.maxTouchPoints > 0)', 'if (false)'];
const LOGO = '<img src="/icon.svg" alt="" />';

/** Replaces a text that must be there, so that the build fails if an update of a package changes it. */
export function exchange(code: string, [old, next]: Change, file: string): string {
  if (!code.includes(old)) throw new Error(`${file} doesn't have ${old} any more`);
  return code.replace(old, next);
}

/**
 * Removes detours from the start of the app. Times were measured until the list of notes is there, on a processor slowed
 * down 4 times. Leave out what saves less than 20 ms.
 */
export function quickStart(): Plugin {
  return {
    name: 'quick-start',
    apply: 'build',
    transform(code, id) {
      return id.endsWith(CARD) ? exchange(code, WITHOUT_HEIGHT, id) : undefined;
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle }) {
        const files = Object.keys(bundle ?? {}).filter((name) =>
          /\/(windows|rolldown-runtime)-[^/]+\.js$/.test(name),
        );
        if (bundle && files.length !== 2) throw new Error(`The start needs two files, not ${files.join()}`);
        // The logo is drawn with the page, while a picture file would be loaded like another page. Saves 20 ms.
        const logo = readFileSync('public/icon.svg', 'utf8').replace('<svg ', '<svg aria-hidden="true" ');
        return {
          html: exchange(html, [LOGO, logo], 'index.html'),
          // Starts loading what the first script will ask for. Saves 30 ms.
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
