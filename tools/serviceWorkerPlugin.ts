import { createHash } from 'node:crypto';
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

const program = fileURLToPath(new URL('../host/serviceWorker/main.ts', import.meta.url));

/** Builds the service worker, and puts in the list of the files that it keeps on the device. */
export function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    async generateBundle(_options, bundle) {
      // Every browser that runs this app uses the smaller form of the typefaces.
      const files = Object.keys(bundle).filter(
        (file) => !/\.(map|woff)$/.test(file) && !superfluous.test(file) && file !== 'index.html',
      );
      const later = files.filter((file) => isForLater(bundle[file]!));
      const html = bundle['index.html'];
      const version = createHash('sha256')
        .update(files.join())
        .update(html?.type === 'asset' ? html.source : '')
        .digest('hex')
        .slice(0, 12);
      // A report of a fault names the build.
      this.emitFile({ type: 'asset', fileName: 'versions.txt', source: `${version}\n` });
      const own = [
        'manifest.webmanifest',
        'icon.svg',
        'icon-192.png',
        'icon-180.png',
        'legal.html',
        'versions.txt',
      ];
      const build = {
        cacheName: `app-${version}`,
        files: ['', ...own, ...files.filter((file) => !later.includes(file))].map((file) => `/${file}`),
        filesForLater: later.map((file) => `/${file}`),
      };
      const { code } = await singleScript(program, { define: { BUILD: JSON.stringify(build) } });
      this.emitFile({ type: 'asset', fileName: 'sw.js', source: code });
    },
  };
}
