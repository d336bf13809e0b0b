const files = new Map<string, Promise<void>>();

async function fetchFile(address: string): Promise<void> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
  await answer.arrayBuffer();
}

/**
 * Browsers remember that a script couldn't be fetched until the page is loaded anew. So one that may have to come through the
 * network is fetched as a mere file first: if that fails, the next try finds nothing spoilt.
 */
export async function fetchScripts(names: readonly string[] = []): Promise<void> {
  // The service worker has them all, but for some that stand alone and are kept once they were used.
  if (navigator.serviceWorker?.controller && names.length > 1) return;
  await Promise.all(
    names.map((name) => {
      const address = `/${name}`;
      // What the page itself names came with it.
      if (document.querySelector(`link[href="${address}"]`)) return undefined;
      const file = files.get(address) ?? fetchFile(address);
      files.set(address, file);
      file.catch(() => files.delete(address));
      return file;
    }),
  );
}
