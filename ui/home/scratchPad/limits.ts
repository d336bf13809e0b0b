export const ScratchPadConstants = { CHAR_LIMIT: 300, NEAR_THRESHOLD_RATIO: 0.83 } as const;
const { CHAR_LIMIT, NEAR_THRESHOLD_RATIO } = ScratchPadConstants;

export const isFull = (text: string): boolean => text.length >= CHAR_LIMIT;
export const isNearLimit = (text: string): boolean =>
  !isFull(text) && text.length > CHAR_LIMIT * NEAR_THRESHOLD_RATIO;

/** What a change has just led to. */
export function limitEntered(previous: string, next: string): 'reach' | 'near' | null {
  if (isFull(next)) return isFull(previous) ? null : 'reach';
  return isNearLimit(next) && !isNearLimit(previous) ? 'near' : null;
}
