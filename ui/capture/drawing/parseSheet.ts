/*
 * Writes a sheet as JSON and reads it back, checking its size and each mark before the cast to
 * `Sheet`. One mark that fails makes the whole result null.
 */
import { safeParse } from '../../../core/json';
import type { Mark, Sheet } from '../../../host/types';

const isSize = (value: unknown): boolean => typeof value === 'number' && value >= 1 && value <= 10_000;
/**
 * A third value, the pressure, may be absent, but has to be finite if it is there.
 */
const isPoint = (point: unknown): boolean =>
  Array.isArray(point) && point.length >= 2 && point.every((value) => Number.isFinite(value));
const isMark = (mark: Mark | null): boolean => {
  if (typeof mark !== 'object' || typeof mark?.color !== 'string') return false;
  if ('text' in mark) return typeof mark.text === 'string' && isSize(mark.size) && isPoint(mark.at);
  return (
    isSize(mark.width) && Array.isArray(mark.points) && mark.points.length > 0 && mark.points.every(isPoint)
  );
};

/**
 * Only these three fields are written; a `view` is left out.
 */
export const writeSheet = ({ width, height, marks }: Sheet): string =>
  JSON.stringify({ width, height, marks });
/** Anybody may have written it: null unless all of it can be drawn. */
export function parseSheet(text: string): Sheet | null {
  // Without the empty object, null would throw here; with it, the missing width fails `isSize`.
  const { width, height, marks } = safeParse<Partial<Sheet>>(text) ?? {};
  if (!isSize(width) || !isSize(height) || !Array.isArray(marks) || !marks.every(isMark)) return null;
  return { width, height, marks } as Sheet;
}
