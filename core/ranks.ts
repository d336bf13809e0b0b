/**
 * Fractional indexing: sort keys that always leave room for another one in between. They consist only of digits and are
 * compared by code unit, since some languages sort mixed letters and digits differently. A key never ends in "0".
 */
import { InternalError } from './errors';

export const LexoRankMinChar = '0';
export const LexoRankMaxChar = '9';
/** The smallest digit that may end a key. */
export const LexoRankSafeMinChar = '1';
/** Sorts after all keys. */
export const LexoRankEndWeight = '~';

const digit = (text: string, at: number, end: number) => (at < text.length ? text.charCodeAt(at) - 48 : end);

/**
 * Returns a key between `low` and `high`. An empty text or the end weight means that there is no limit on that side.
 */
export function lexoRank(low: string, high: string): string {
  const from = low === LexoRankEndWeight ? '' : low;
  const to = high === LexoRankEndWeight ? '' : high;
  if (to && from >= to) throw new InternalError(`No rank fits between "${low}" and "${high}"`);
  let rank = '';
  let isBounded = to !== '';
  for (let at = 0; ; at++) {
    const a = digit(from, at, 0);
    const b = isBounded ? digit(to, at, 0) : 10;
    if (b - a > 1) {
      // With an open end go up by one step only, so that keys stay short when everything is added at the end.
      const next = isBounded || at >= from.length ? (a + b) >> 1 : a + 1;
      return rank + String(next);
    }
    rank += String(a);
    if (b > a) isBounded = false;
  }
}

export class LexoRankHandler {
  private readonly max: number;
  constructor(maximumLength: number) {
    this.max = maximumLength;
  }
  maxLength(): number {
    return this.max;
  }
  /** These limits are compared like keys, but aren't keys themselves. */
  totalMin(): string {
    return '';
  }
  totalMax(): string {
    return LexoRankEndWeight;
  }
  /** `n` keys in ascending order, spread over the whole range. */
  distribute(n: number): string[] {
    const width = Math.max(2, String(n + 1).length + 1);
    const step = 10 ** width / (n + 1);
    return Array.from({ length: n }, (_, i) =>
      String(Math.floor(step * (i + 1)))
        .padStart(width, '0')
        .replace(/0+$/, ''),
    );
  }
  between(a: string, b: string): string {
    const rank = lexoRank(a, b);
    if (rank.length > this.max) throw new InternalError(`No rank of ${this.max} digits fits here`);
    return rank;
  }
}

/** Ranks the widgets of a board. What exceeds its length is spread anew. */
export const DefaultWidgetRanker = new LexoRankHandler(50);
