/** Code that comes when it is needed: screens, and all that only signed-in people see. */
import { use } from 'react';

type Get<T> = () => T | Promise<T>;
const loaded = new WeakMap<Get<unknown>, unknown>();
/** Each piece is asked for once, when it is first shown. */
function load<T>(get: Get<T>): T | Promise<T> {
  if (!loaded.has(get)) {
    const piece = get();
    loaded.set(get, piece);
    // A failure stays until it has been shown: forgotten before, it would be asked for again without an end.
    // It stays the promise that React has seen: given the piece itself on its second try, React counts other hooks than on
    // its first. With these two fields it doesn't have to wait for it any more.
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

/** Waits, under the next `Suspense`, for a piece that hasn't come yet. */
export function useLoaded<T>(get: Get<T>): T {
  const piece = load(get);
  return piece instanceof Promise ? use(piece) : piece;
}
