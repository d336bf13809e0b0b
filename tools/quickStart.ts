import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

type Change = readonly [old: string, next: string];
const CARD = 'stack/lib/module/views/Stack/CardContent.js';
/**
 * Where an address bar may go away, a card sets the page's height anew, and with it all styles. Here the page never scrolls.
 * Saves 35 ms.
 */
const WITHOUT_HEIGHT: Change = ['if (isFullHeight && navigator.maxTouchPoints > 0)', 'if (false)'];
const LOGO = '<img src="/icon.svg" alt="" />';

/** Replaces a text that has to be there, so that an update of a package can't undo it unseen. */
export function exchange(code: string, [old, next]: Change, file: string): string {
  if (!code.includes(old)) throw new Error(`${file} doesn't have ${old} any more`);
  return code.replace(old, next);
}

/**
 * Takes detours out of the start. The gains were measured until the list of notes is there, on a processor slowed 4 times; what
 * saves less than 20 ms isn't worth its code.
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
        // As a part of the page it is drawn with it; as a picture it would be a page of its own. Saves 20 ms.
        const logo = readFileSync('public/icon.svg', 'utf8').replace('<svg ', '<svg aria-hidden="true" ');
        return {
          html: exchange(html, [LOGO, logo], 'index.html'),
          // What the first piece sends for is on its way before that runs. Saves 30 ms.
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
