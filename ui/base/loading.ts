/** Code that is loaded when it is needed: screens, and everything that only signed-in users see. */
import { use } from 'react';

type Get<T> = () => T | Promise<T>;
const loaded = new WeakMap<Get<unknown>, unknown>();
/** Each piece is asked for once, when it is first shown. */
function load<T>(get: Get<T>): T | Promise<T> {
  if (!loaded.has(get)) {
    const piece = get();
    loaded.set(get, piece);
    // Keep a failure until it was shown. Otherwise the code would be fetched again without end. Also keep the promise that
    // React has seen: if it got the loaded code itself the second time, it would count a different number of hooks. With
    // these two fields, React doesn't wait for the promise again.
    if (piece instanceof Promise)
      piece.then(
        (value) => Object.assign(piece, { status: 'fulfilled', value }),
        () => {},
      );
  }
  return loaded.get(get) as T | Promise<T>;
}

/** Fetches what will soon be shown. */
export function loadAhead(get: Get<unknown>): void {
  const piece = load(get);
  if (piece instanceof Promise) piece.catch(() => loaded.delete(get));
}
/** The next request fetches it again. */
export const forgetLoaded = (get: Get<unknown>): void => void loaded.delete(get);

/** Waits for the code under the next `Suspense`. */
export function useLoaded<T>(get: Get<T>): T {
  const piece = load(get);
  return piece instanceof Promise ? use(piece) : piece;
}
