/**
 * Keeps the app's own files on the device. The page itself comes from the network if there is one, so one reload shows a new
 * build if its files arrive soon. All other files have names that change with their contents.
 */

declare const self: ServiceWorkerGlobalScope;

/** What the build has written; `tools/serviceWorkerPlugin.ts` puts it in. */
declare const BUILD: {
  cacheName: string;
  files: string[];
  filesForLater: string[];
  /** For files whose names are the same in all builds: `fetch` compares what it gets with these. */
  digests: Record<string, string>;
};
const { cacheName, files, filesForLater, digests } = BUILD;

/** Names under assets change with the content, so any build's will do. */
const isAsset = (path: string) => path.startsWith('/assets/');
/** Without the part that changes with the content. */
const nameOf = (file: string) => file.replace(/-[\w-]{8}\./, '.');
/** What was used in the last build is there in this one, too. */
async function filesInUse(): Promise<string[]> {
  const used = new Set<string>();
  for (const name of await caches.keys())
    for (const { url } of await (await caches.open(name)).keys()) used.add(nameOf(new URL(url).pathname));
  return filesForLater.filter((file) => used.has(nameOf(file)));
}

/** A public network may answer with its own page. Kept as a program, that would keep people from their notes for good. */
const isFile = (file: string, answer: Response) =>
  answer.ok && /\.html$|^\/$/.test(file) === /^text\/html/.test(answer.headers.get('content-type') ?? '');
async function keepNew(cache: Cache, file: string, integrity = ''): Promise<void> {
  // What the browser has of the page is taken, unless it still has such an answer there.
  for (const from of isAsset(file) ? (['default', 'reload'] as const) : (['reload'] as const)) {
    const answer = await fetch(file, { cache: from, priority: 'low', integrity });
    if (isFile(file, answer)) return cache.put(file, answer);
  }
  throw new Error(`Somebody else has answered for ${file}`);
}

export async function keepBuild(): Promise<void> {
  const cache = await caches.open(cacheName);
  await Promise.all(
    [...files, ...(await filesInUse())].map(async (file) => {
      const kept = isAsset(file) ? await caches.match(file) : undefined;
      if (kept && isFile(file, kept)) await cache.put(file, kept);
      else await keepNew(cache, file);
    }),
  );
}

/**
 * A page that is still open fetches the rest of its own build, which the server may not have any more. It holds a lock that is
 * named after a file of that build.
 */
export async function dropOldBuilds(): Promise<void> {
  const { held = [] } = await navigator.locks.query();
  for (const name of await caches.keys()) {
    const used = await Promise.all(held.map((lock) => caches.match(lock.name!, { cacheName: name })));
    if (name !== cacheName && !used.some(Boolean)) await caches.delete(name);
  }
}

/** The program for a file that has come is kept before somebody opens the file, who may have no network then. */
export async function keepForLater(part: string): Promise<void> {
  const cache = await caches.open(cacheName);
  const wanted = filesForLater.filter((file) => file.includes(part));
  await Promise.all(wanted.map(async (file) => (await cache.match(file)) ?? keepNew(cache, file)));
}

/** Whether a new build is on the device within three seconds. On a slow line, people would look at the logo until it is. */
async function comesSoon(): Promise<boolean> {
  const { registration } = self;
  const late = new Promise<boolean>((done) => setTimeout(done, 3000, false));
  const coming = async () => {
    if (!registration.installing) await registration.update();
    const next = registration.installing;
    if (!next) return true;
    return new Promise<boolean>((done) =>
      next.addEventListener('statechange', () => done(next.state !== 'redundant')),
    );
  };
  return Promise.race([late, coming()]);
}

/** Keeps a file that was missing. The server may have a newer build by now, of which nothing belongs here. */
function keepMissing(event: FetchEvent, file: string, answer: Response): void {
  if (!files.includes(file) && !filesForLater.includes(file)) return;
  const copy = isAsset(file) && answer.clone();
  const keep = async () => {
    const cache = await caches.open(cacheName);
    await (copy ? cache.put(file, copy) : keepNew(cache, file, digests[file]));
  };
  event.waitUntil(keep().catch(() => {}));
}

export async function answerPage(event: FetchEvent, path: string): Promise<Response> {
  const file = files.includes(path) ? path : '/';
  const kept = await caches.match(file, { cacheName });
  try {
    const timeout = new AbortController();
    const timer = kept && setTimeout(() => timeout.abort(), 1500);
    const answer = await fetch(event.request, { signal: timeout.signal });
    if (answer.ok) {
      const text = await answer.clone().text();
      // It would break off the answer that is shown once the new files are there.
      clearTimeout(timer);
      if (!kept) keepMissing(event, file, answer);
      if (!kept || text === (await kept.clone().text()) || (await comesSoon())) return answer;
      // The new build waits for this, and doesn't clear away the files of a page that has yet to take its lock.
      event.waitUntil(new Promise((done) => setTimeout(done, 10_000)));
    }
  } catch {}
  return kept ?? Response.error();
}

export const isOwnFile = (path: string): boolean => isAsset(path) || files.includes(path);
export async function answerFile(event: FetchEvent, path: string): Promise<Response> {
  const kept = await caches.match(path, isAsset(path) ? {} : { cacheName });
  if (kept) return kept;
  const answer = await fetch(event.request);
  if (isFile(path, answer)) keepMissing(event, path, answer);
  return answer;
}
