import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Plugin, Rollup } from 'vite';
import { singleScript } from './singleScript.ts';

/**
 * Files that only some people need. They are fetched when they are first used, and kept from then on. Each pattern matches
 * the path of such a file within the project or a package; the program of a worker is known only by its own name.
 */
const fetchedOnFirstUse = [
  /@embedpdf\/pdfium\/|\/pdf\.worker/,
  /\/world-atlas\//,
  /\/i18n\/catalogues\/(?!en\/|index)/,
  /virtual:clipper-page/,
  /@fontsource\/(?!source-sans-pro\/)/,
];
/** Comes with a library and is never used. */
const superfluous = /\/sqlite3-worker1-/;

type Output = Rollup.OutputBundle[string];
function isForLater(file: Output): boolean {
  const sources = file.type === 'chunk' ? file.moduleIds : file.originalFileNames;
  const places = sources.length ? sources : [`/${file.fileName}`];
  return places.every((place) => fetchedOnFirstUse.some((pattern) => pattern.test(place)));
}

const digestOf = (source: string | Uint8Array) =>
  `sha256-${createHash('sha256').update(source).digest('base64')}`;

const program = fileURLToPath(new URL('../host/serviceWorker/main.ts', import.meta.url));

/** Builds the service worker, and puts in the list of the files that it keeps on the device. */
export function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    // Only then does the bundle have the page.
    enforce: 'post',
    async generateBundle(_options, bundle) {
      // Every browser that runs this app uses the smaller form of the typefaces.
      const files = Object.keys(bundle).filter(
        (file) => !/\.(map|woff)$/.test(file) && !superfluous.test(file) && file !== 'index.html',
      );
      const later = files.filter((file) => isForLater(bundle[file]!));
      const page = bundle['index.html'];
      if (page?.type !== 'asset') throw new Error('The bundle has no page yet');
      const version = createHash('sha256')
        .update(files.join())
        .update(page.source)
        .digest('hex')
        .slice(0, 12);
      // A report of a fault names the build.
      const versions = `${version}\n`;
      this.emitFile({ type: 'asset', fileName: 'versions.txt', source: versions });
      const named = new Map<string, string | Uint8Array>([
        ['', page.source],
        ['versions.txt', versions],
      ]);
      for (const name of ['manifest.webmanifest', 'icon.svg', 'icon-192.png', 'icon-180.png', 'legal.html'])
        named.set(name, readFileSync(`public/${name}`));
      for (const name of files) {
        const file = bundle[name]!;
        if (file.type === 'asset' && !name.startsWith('assets/')) named.set(name, file.source);
      }
      const kept = new Set([...named.keys(), ...files.filter((file) => !later.includes(file))]);
      const build = {
        cacheName: `app-${version}`,
        files: [...kept].map((file) => `/${file}`),
        filesForLater: later.map((file) => `/${file}`),
        digests: Object.fromEntries([...named].map(([name, source]) => [`/${name}`, digestOf(source)])),
      };
      const { code } = await singleScript(program, { define: { BUILD: JSON.stringify(build) } });
      this.emitFile({ type: 'asset', fileName: 'sw.js', source: code });
    },
  };
}
