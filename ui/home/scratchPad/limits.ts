export const ScratchPadConstants = { CHAR_LIMIT: 300, NEAR_THRESHOLD_RATIO: 0.83 } as const;
const { CHAR_LIMIT, NEAR_THRESHOLD_RATIO } = ScratchPadConstants;

export const isFull = (text: string): boolean => text.length >= CHAR_LIMIT;
export const isNearLimit = (text: string): boolean =>
  !isFull(text) && text.length > CHAR_LIMIT * NEAR_THRESHOLD_RATIO;

/** Splits the text into the part for which the pad has room, and the rest. */
export function splitAtLimit(text: string): [kept: string, rest: string] {
  const isHalfLetter = /[\uD800-\uDBFF]/.test(text.charAt(CHAR_LIMIT - 1));
  const end = isHalfLetter && text.length > CHAR_LIMIT ? CHAR_LIMIT - 1 : CHAR_LIMIT;
  return [text.slice(0, end), text.slice(end)];
}

/** If the pad isn't full any more, the rest begins on a new line. */
export const wholeText = (kept: string, rest: string): string =>
  kept + (kept && rest && kept.length < CHAR_LIMIT - 1 ? '\n' : '') + rest;

/** Which limit the last change has reached, if any. */
export function limitEntered(previous: string, next: string): 'reach' | 'near' | null {
  if (isFull(next)) return isFull(previous) ? null : 'reach';
  return isNearLimit(next) && !isNearLimit(previous) ? 'near' : null;
}
