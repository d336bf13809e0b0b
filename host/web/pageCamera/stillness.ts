import type { CameraVisit } from '../../types';
import { distance, type Quad } from './geometry';

const STILL_MS = 1000;
/** A page may not be found for this long, and still count as there. */
const GAP_MS = 400;
/** How far corners move in a steady hand, and how far for it to be another page. Both are shares of the picture's size. */
const TREMBLE = 0.03;
const ELSEWHERE = 0.15;

const farthest = (one: Quad, other: Quad): number =>
  Math.max(...one.map((corner, i) => distance(corner, other[i]!)));

/**
 * Tells once when a page has been held still for a second. Corners are shares of the picture. The same page counts again
 * only after it has gone or was moved far away. While the camera is hidden, the hand that holds it moves: what is seen first
 * after that is still the page that was taken before.
 */
export function stillness(visit: CameraVisit) {
  let start: { page: Quad; at: number } | undefined;
  let lastSeen: number | undefined;
  let taken: Quad | undefined;
  const take = (page: Quad | undefined) => {
    taken = page;
    visit.isTakenThere = page !== undefined;
  };
  return {
    isStill(page: Quad | null, now: number): boolean {
      lastSeen ??= now;
      if (!page) {
        if (now - lastSeen > GAP_MS) {
          start = undefined;
          take(undefined);
        }
        return false;
      }
      lastSeen = now;
      if (visit.isTakenThere) taken ??= page;
      if (taken && farthest(taken, page) > ELSEWHERE) take(undefined);
      if (!start || farthest(start.page, page) > TREMBLE) start = { page, at: now };
      if (taken || now - start.at < STILL_MS) return false;
      take(page);
      return true;
    },
    /** A picture was taken by hand: the page in it is done. */
    take: (page: Quad | null): void => take(page ?? undefined),
  };
}
