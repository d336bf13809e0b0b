/** The page's first script, whose name is different in each build. */
const firstScript = () => document.querySelector<HTMLScriptElement>('script[src]')!.src;

/** As long as the page is open, the service worker keeps what else belongs to its build (`host/serviceWorker/appFiles.ts`). */
export const holdBuild = (): void =>
  void navigator.locks.request(firstScript(), { mode: 'shared' }, () => new Promise(() => {}));

/**
 * Has the service worker keep the app on the device. Without it only a start without a network fails, so nobody has to hear of
 * that: the next start tries again.
 */
export function keepApp(): void {
  if (import.meta.env.PROD) navigator.serviceWorker?.register('/sw.js').catch(() => {});
}

export async function hasNewerBuild(): Promise<boolean> {
  const { status } = await fetch(firstScript(), { method: 'HEAD', cache: 'no-store' });
  return status === 404;
}
