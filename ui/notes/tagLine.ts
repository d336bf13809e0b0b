export const smallestTagPill = 27;
const margin = 2;
const smallest = smallestTagPill + margin;
/** Less would show a letter or none. */
const smallestCutPill = 38;

interface TagLine {
  /** So many pills stand in full. */
  count: number;
  /** The next one is cut to this width. */
  cutTo?: number;
  overflow: number;
  /** Some width isn't known yet: the line is laid out, but not shown. */
  isMeasuring: boolean;
}

/** Fits as many tags into a line as it holds, and counts the rest. The first is always shown. */
export function fitTags(
  widths: readonly (number | undefined)[],
  lineWidth: number,
  counterWidth: number,
  textScale = 1,
): TagLine {
  const room = lineWidth - counterWidth;
  const tried = Math.min(Math.floor(room / smallest), widths.length);
  let used = 0;
  let last = 0;
  let isMeasuring = false;
  for (let i = 0; i < tried; i++) {
    const width = widths[i];
    if (width === undefined) isMeasuring = true;
    else if (used + width + margin >= room) break;
    else used += width + margin;
    last = i;
  }
  const left = room - used;
  const isCutShown = left - margin >= smallestCutPill * textScale && last + 1 < widths.length;
  return {
    count: last + 1,
    ...(isCutShown && { cutTo: left - margin }),
    overflow: Math.max(0, widths.length - last - 1 - (isCutShown ? 1 : 0)),
    isMeasuring,
  };
}
