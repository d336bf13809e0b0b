export const smallestTagPill = 27;
const margin = 2;
const smallest = smallestTagPill + margin;
/** A smaller pill would show one letter at most. */
const smallestCutPill = 38;

interface TagLine {
  /** How many pills are shown in full. */
  count: number;
  /** The width to which the next pill is cut. */
  cutTo?: number;
  overflow: number;
  /** The width of some tag isn't known yet. The line takes its room, but is invisible. */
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
