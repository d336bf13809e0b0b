/*
 * Checks and converts drawn sheets between objects and their stored form. Writing goes through
 * `plain`, which keeps size, view and marks and drops everything else; reading goes through
 * `asSheet`, which accepts a sheet whole or not at all. `sheetsOf` does this for each page, so a
 * bad page doesn't cost the others.
 */
import { safeParse } from '../../../core/json';
import { type DrawnBox, type Mark, type PictureView, type Sheet, stamps } from '../../../host/types';

export const LONGEST_SIDE = 10_000;
/**
 * Both ends are allowed, and NaN fails the comparisons.
 */
const isSize = (value: unknown): boolean => typeof value === 'number' && value >= 1 && value <= LONGEST_SIDE;
/**
 * More than two values are fine, as in [1.5, 2, 0.25], if all are finite. JSON writes Infinity as
 * null, which fails here.
 */
const isPoint = (point: unknown): boolean =>
  Array.isArray(point) && point.length >= 2 && point.every((value) => Number.isFinite(value));
const isQuarter = (turn: unknown): boolean => [0, 1, 2, 3].includes(turn as number);
const isBox = (box: Partial<DrawnBox> | null | undefined): boolean =>
  !!box && [box.x, box.y, box.width, box.height].every((value) => Number.isFinite(value));
/**
 * The keys tell the kind, and `hidden` is looked at first. A mark with neither `hidden`, `text`
 * nor `stamp` has to be a line with at least one point.
 */
const isMark = (mark: Mark | null): boolean => {
  if (typeof mark !== 'object' || !mark) return false;
  if ('hidden' in mark) return isBox(mark.hidden);
  if ('text' in mark || 'stamp' in mark) {
    const isKnown =
      'text' in mark
        ? typeof mark.text === 'string' && typeof mark.color === 'string'
        : stamps.includes(mark.stamp);
    // A mark may lack its turn, which then counts as 0. A view may not.
    return isKnown && isSize(mark.size) && isPoint(mark.at) && isQuarter(mark.turn ?? 0);
  }
  return (
    typeof mark.color === 'string' &&
    isSize(mark.width) &&
    Array.isArray(mark.points) &&
    mark.points.length > 0 &&
    mark.points.every(isPoint)
  );
};
const isView = (view: PictureView | null): boolean => isBox(view?.crop) && isQuarter(view?.turn);

/** The stored part of a sheet. The picture below has a file of its own. */
const plain = ({ width, height, view, marks }: Sheet) => ({ width, height, ...(view && { view }), marks });
export const writeSheet = (sheet: Sheet): string => JSON.stringify(plain(sheet));
/** Returns null unless everything in it can be drawn, since the file may come from anywhere. */
function asSheet(value: Partial<Sheet> | null): Sheet | null {
  // For null all four are undefined, and the size check refuses it.
  const { width, height, view, marks } = value ?? {};
  if (!isSize(width) || !isSize(height) || !Array.isArray(marks) || !marks.every(isMark)) return null;
  if (view !== undefined && !isView(view)) return null;
  return { width, height, marks, ...(view && { view }) } as Sheet;
}
export const parseSheet = (text: string): Sheet | null => asSheet(safeParse<Partial<Sheet>>(text));

/** What is drawn on each page that was drawn on. */
export type Sheets = ReadonlyMap<number, Sheet>;
/** As `sheetsOf` reads them. */
export const plainSheets = (sheets: Sheets) =>
  [...sheets].map(([page, sheet]) => [page, plain(sheet)] as const);
export function sheetsOf(written: unknown): Sheets {
  // A single sheet, not in a list, belongs to page 0.
  const entries = Array.isArray(written) ? written : [[0, written]];
  const sheets = new Map<number, Sheet>();
  for (const [page, value] of entries as [number, Partial<Sheet> | null][]) {
    const sheet = asSheet(value);
    // If a page comes twice, the later proper sheet wins.
    if (sheet && Number.isInteger(page)) sheets.set(page, sheet);
  }
  return sheets;
}
