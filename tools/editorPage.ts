import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';
import { earlyWorker } from './earlyWorker.ts';
import { singleScript } from './singleScript.ts';

const pageFile = (path: string) => fileURLToPath(new URL(`../pages/${path}`, import.meta.url));
const typeface = (file: string) =>
  fileURLToPath(new URL(`../node_modules/@fontsource/source-sans-pro/files/${file}.woff2`, import.meta.url));

/** Each is a module of its own, `virtual:NAME-page`. */
const pages = ['editor', 'clipper'] as const;
type Page = (typeof pages)[number];
const idOf = (name: Page) => `\0virtual:${name}-page`;

async function bundle(name: Page, minify: boolean) {
  const { moduleIds, code } = await singleScript(pageFile(`${name}/main.ts`), { minify });
  // Within a page, these characters would end the script or change how it is read.
  return { files: moduleIds, script: code.replace(/<(?=\/script|!--)/gi, '\\x3C') };
}

/** The letters of western Europe; `pages/editor/core/typefaces.ts` tells how others come. */
async function faces() {
  const styles = [400, 600, 700].flatMap((weight) =>
    ['normal', 'italic'].map((style) => ({ weight, style })),
  );
  const rules = styles.map(async ({ weight, style }) => {
    const data = await readFile(typeface(`source-sans-pro-latin-${weight}-${style}`), 'base64');
    return `@font-face{font-family:'Source Sans Pro';font-weight:${weight};font-style:${style};font-display:block;src:url(data:font/woff2;base64,${data}) format('woff2')}`;
  });
  return (await Promise.all(rules)).join('');
}

const appPolicy = (...hashes: string[]) =>
  [
    "default-src 'self'",
    "frame-src 'self' blob:",
    `script-src 'self' 'wasm-unsafe-eval' ${hashes.map((hash) => `'${hash}'`).join(' ')}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' blob: data:",
    "media-src 'self' blob:",
    "font-src 'self' data:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join(';');

/**
 * The pages for notes and for clips as modules. Each is one text for a frame's `srcdoc`, together with the hash of its
 * script. So it needs no file of its own, and works without a network.
 */
export function editorPage(): Plugin {
  let minify = false;
  const scriptHashes = new Map<Page, string>();
  return {
    name: 'editor-page',
    configResolved(config) {
      minify = config.command === 'build';
    },
    /** Frames without an address follow the app's policy, too, so the policy has to name the pages' scripts. */
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle: built }) {
        if (!built) return;
        const { script, hash } = earlyWorker(Object.keys(built));
        const policy = {
          'http-equiv': 'Content-Security-Policy',
          content: appPolicy(...scriptHashes.values(), hash),
        };
        return [
          { tag: 'meta', attrs: policy, injectTo: 'head-prepend' },
          { tag: 'script', children: script, injectTo: 'head-prepend' },
        ];
      },
    },
    generateBundle() {
      const hash = scriptHashes.get('editor') ?? '';
      this.emitFile({ type: 'asset', fileName: 'ce.txt', source: `${hash.slice(7, 19)}\n` });
    },
    resolveId(source) {
      const name = pages.find((name) => source === idOf(name).slice(1));
      return name && idOf(name);
    },
    async load(source) {
      const name = pages.find((name) => source === idOf(name));
      if (!name) return undefined;
      const css = pageFile(`${name}/page.css`);
      const [{ files, script }, fonts, styles] = await Promise.all([
        bundle(name, minify),
        faces(),
        readFile(css, 'utf8'),
      ]);
      for (const file of [...files, css]) if (!file.startsWith('\0')) this.addWatchFile(file);
      const hash = `sha256-${createHash('sha256').update(script).digest('base64')}`;
      scriptHashes.set(name, hash);
      const policy = `default-src 'none';script-src '${hash}';style-src 'unsafe-inline';font-src data:;img-src blob: data:`;
      const html =
        '<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Quilldex</title>' +
        '<meta name="viewport" content="width=device-width,initial-scale=1">' +
        `<meta http-equiv="Content-Security-Policy" content="${policy}">` +
        `<style>${fonts}${styles}</style></head><body><main></main><script>${script}</script></body></html>`;
      return `export default ${JSON.stringify(html)};\nexport const scriptHash = ${JSON.stringify(hash)};`;
    },
  };
}
