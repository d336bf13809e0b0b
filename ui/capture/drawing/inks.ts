import { type Ink, isStamp, Tool } from './tools';

/** What the colours of a drawing are written as; they don't follow the theme, for paper is white in both. */
export const inkColors = [
  'rgb(234, 70, 67)',
  'rgb(245, 176, 65)',
  'rgb(250, 227, 86)',
  'rgb(122, 229, 113)',
  'rgb(91, 26, 123)',
  'rgb(0, 0, 0)',
  'rgb(183, 183, 186)',
  'rgb(229, 229, 229)',
  'rgb(50, 143, 246)',
  'rgb(116, 221, 251)',
] as const;
/** Seen on any photo. */
export const annotationColors = [
  'rgb(0, 0, 0)',
  'rgb(255, 255, 255)',
  'rgb(240, 78, 152)',
  'rgb(50, 143, 246)',
  'rgb(46, 174, 79)',
  'rgb(255, 221, 51)',
  'rgb(250, 140, 32)',
  'rgb(230, 46, 46)',
] as const;

/** In points, from the finest to the broadest. */
const lineWidths = [1.5, 2.5, 4, 7, 12] as const;
const highlighterWidths = [8, 12, 18, 26, 36] as const;
const textSizes = [14, 18, 24, 32, 44] as const;
const stampSizes = [24, 32, 44, 60, 84] as const;
/** What stands for each of them where one is chosen. */
export const dotSizes = [6, 12, 18, 24, 32] as const;

/** A colour, and which of the five sizes. */
export interface Choice {
  color: string;
  size: number;
}
export function inkOf(tool: Tool, { color, size }: Choice): Ink {
  const special = { [Tool.Highlighter as string]: highlighterWidths, [Tool.Text as string]: textSizes }[tool];
  const widths = special ?? (isStamp(tool) ? stampSizes : lineWidths);
  return { color, width: widths[size]! };
}
