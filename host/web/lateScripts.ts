const files = new Map<string, Promise<void>>();

async function fetchFile(address: string): Promise<void> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
  await answer.arrayBuffer();
}

/**
 * When a script can't be fetched, browsers remember that until the page is reloaded. So scripts that may come from the
 * network are first fetched as plain files. If that fails, it can be tried again.
 */
export async function fetchScripts(names: readonly string[] = []): Promise<void> {
  // The service worker has all scripts, except for some single files that are stored when they are first used.
  if (navigator.serviceWorker?.controller && names.length > 1) return;
  await Promise.all(
    names.map((name) => {
      const address = `/${name}`;
      // Scripts that the page itself names were loaded with it.
      if (document.querySelector(`link[href="${address}"]`)) return undefined;
      const file = files.get(address) ?? fetchFile(address);
      files.set(address, file);
      file.catch(() => files.delete(address));
      return file;
    }),
  );
}
