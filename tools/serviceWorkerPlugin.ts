import { createHash } from 'node:crypto';
import type { Plugin, Rollup } from 'vite';
import { sharedInWorker } from './sharedInWorker.ts';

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

/**
 * Writes the service worker, which keeps the app's own files on the device. The page itself comes from the network if there
 * is one, so one reload shows a new build if its files arrive soon. All other files have names that change with their
 * contents.
 */
export function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    generateBundle(_options, bundle) {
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
      const list = [
        '/',
        ...[...own, ...files.filter((file) => !later.includes(file))].map((file) => `/${file}`),
      ];
      this.emitFile({
        type: 'asset',
        fileName: 'sw.js',
        source: `const CACHE = 'app-${version}';
const FILES = ${JSON.stringify(list)};
const FILES_FOR_LATER = ${JSON.stringify(later.map((file) => `/${file}`))};
// Without the part that changes with the content.
const nameOf = (file) => file.replace(/-[\\w-]{8}\\./, '.');
// What was used in the last build is there in this one, too.
async function filesInUse() {
  const used = new Set();
  for (const name of await caches.keys())
    for (const { url } of await (await caches.open(name)).keys()) used.add(nameOf(new URL(url).pathname));
  return FILES_FOR_LATER.filter((file) => used.has(nameOf(file)));
}
// A public network may answer with its own page. Kept as a program, that would keep people from their notes for good.
const isFile = (file, answer) =>
  answer.ok && /\\.html$|^\\/$/.test(file) === /^text\\/html/.test(answer.headers.get('content-type'));
async function keepNew(cache, file) {
  const answer = await fetch(file, { cache: 'reload' });
  if (!isFile(file, answer)) throw new Error('Somebody else has answered for ' + file);
  await cache.put(file, answer);
}
self.addEventListener('install', (event) => {
  event.waitUntil(caches.open(CACHE).then(async (cache) => {
    await Promise.all([...FILES, ...(await filesInUse())].map(async (file) => {
      const kept = file.startsWith('/assets/') ? await caches.match(file) : undefined;
      if (kept && isFile(file, kept)) await cache.put(file, kept);
      else await keepNew(cache, file);
    }));
    await self.skipWaiting();
  }));
});
// A page that is still open fetches the rest of its own build, which the server may not have any more. It holds a lock that is
// named after a file of that build.
self.addEventListener('activate', (event) => {
  event.waitUntil((async () => {
    const { held } = await navigator.locks.query();
    for (const cacheName of await caches.keys()) {
      const files = await Promise.all(held.map(({ name }) => caches.match(name, { cacheName })));
      if (cacheName !== CACHE && !files.some(Boolean)) await caches.delete(cacheName);
    }
    await self.clients.claim();
  })());
});
// The program for a file that has come is kept before somebody opens the file, who may have no network then.
self.addEventListener('message', (event) => {
  const wanted = FILES_FOR_LATER.filter((file) => event.data.soonUsed && file.includes(event.data.soonUsed));
  event.waitUntil(caches.open(CACHE).then((cache) =>
    Promise.all(wanted.map(async (file) => (await cache.match(file)) ?? keepNew(cache, file)))).catch(() => {}));
});
// A page asks in vain for the store, since the one that has it sleeps. What was typed there is on the device.
self.addEventListener('message', (event) => {
  if (!event.data.isOwnerAsleep) return;
  const maySleep = ({ id, url, visibilityState }) =>
    id !== event.source.id && visibilityState === 'hidden' && new URL(url).pathname === '/';
  event.waitUntil(clients.matchAll({ type: 'window' }).then((pages) =>
    Promise.all(pages.filter(maySleep).map((page) => page.navigate('/')))));
});
// The app looks up by its id what was tapped.
self.addEventListener('notificationclick', (event) => {
  const id = event.notification.data;
  event.notification.close();
  event.waitUntil((async () => {
    const pages = await clients.matchAll({ type: 'window', includeUncontrolled: true });
    const page = pages.find(({ url }) => new URL(url).pathname === '/');
    if (!page) return clients.openWindow('/#notification=' + encodeURIComponent(id));
    page.postMessage({ notification: id });
    await page.focus();
  })());
});
// Whether a new build is on the device within three seconds. On a slow line, people would else look at the logo until it is.
async function comesSoon() {
  const { registration } = self;
  const late = new Promise((done) => setTimeout(done, 3000, false));
  const coming = (async () => {
    if (!registration.installing) await registration.update();
    const next = registration.installing;
    return !next || new Promise((done) => next.addEventListener('statechange', () => done(next.state !== 'redundant')));
  })();
  return Promise.race([late, coming]);
}
self.addEventListener('fetch', (event) => {
  const { request } = event;
  const url = new URL(request.url);
  if (request.method !== 'GET' || url.origin !== location.origin || url.pathname.startsWith('/service')) return;
  if (request.mode === 'navigate') {
    event.respondWith((async () => {
      const page = FILES.includes(url.pathname) ? url.pathname : '/';
      const kept = await caches.match(page, { cacheName: CACHE });
      try {
        const timeout = new AbortController();
        const timer = setTimeout(() => timeout.abort(), 1500);
        const answer = await fetch(request, { signal: timeout.signal });
        if (answer.ok) {
          const text = await answer.clone().text();
          // It would break off the answer that is shown once the new files are there.
          clearTimeout(timer);
          if (!kept || text === (await kept.clone().text()) || (await comesSoon())) return answer;
          // The new build waits for this, and doesn't clear away the files of a page that has yet to take its lock.
          event.waitUntil(new Promise((done) => setTimeout(done, 10_000)));
        }
      } catch {}
      return kept ?? Response.error();
    })());
    return;
  }
  // Names under assets change with the content, so any build's will do.
  const isAsset = url.pathname.startsWith('/assets/');
  if (isAsset || FILES.includes(url.pathname))
    event.respondWith((async () => {
      const kept = await caches.match(url.pathname, isAsset ? {} : { cacheName: CACHE });
      if (kept) return kept;
      const answer = await fetch(request);
      if (isFile(url.pathname, answer) && FILES_FOR_LATER.includes(url.pathname)) {
        const copy = answer.clone();
        event.waitUntil(caches.open(CACHE).then((cache) => cache.put(url.pathname, copy)).catch(() => {}));
      }
      return answer;
    })());
});
${sharedInWorker}`,
      });
    },
  };
}
