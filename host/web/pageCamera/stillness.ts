import { distance, type Quad } from './geometry';

const STILL_MS = 1000;
/** A page that isn't found for a moment hasn't gone. */
const GAP_MS = 400;
/** As shares of the picture: how far corners tremble in a still hand, and from where on it is another page. */
const TREMBLE = 0.03;
const ELSEWHERE = 0.15;

const farthest = (one: Quad, other: Quad): number =>
  Math.max(...one.map((corner, i) => distance(corner, other[i]!)));

/**
 * Tells once when a page has been held still for a second. Corners are shares of the picture. The same page counts again
 * only after it has gone or was moved far away.
 */
export function stillness() {
  let start: { page: Quad; at: number } | undefined;
  let lastSeen = -Infinity;
  let taken: Quad | undefined;
  return {
    isStill(page: Quad | null, now: number): boolean {
      if (!page) {
        if (now - lastSeen > GAP_MS) start = taken = undefined;
        return false;
      }
      lastSeen = now;
      if (taken && farthest(taken, page) > ELSEWHERE) taken = undefined;
      if (!start || farthest(start.page, page) > TREMBLE) start = { page, at: now };
      if (taken || now - start.at < STILL_MS) return false;
      taken = page;
      return true;
    },
    /** A picture was taken by hand: the page in it is done. */
    take(page: Quad | null): void {
      taken = page ?? undefined;
    },
  };
}
