import type { PDFPageSize } from '../../../host/types';

/** All pages have this width, whatever their real size. The view enlarges them to fill the screen. */
const SHEET = 400;
const MARGIN = 8;
export const PAGE_WIDTH = SHEET - 2 * MARGIN;

export interface PagePlace {
  page: number;
  top: number;
  height: number;
}
/** The pages below each other, and how much room they take. */
export function layOut(pages: readonly PDFPageSize[]) {
  let end = MARGIN;
  const places = pages.map(({ width, height }, page): PagePlace => {
    const place = { page, top: end, height: (height * PAGE_WIDTH) / width };
    end += place.height + MARGIN;
    return place;
  });
  return { places, content: { width: SHEET, height: end } };
}

/** The page that fills most of what is seen. */
export function pageInSight(places: readonly PagePlace[], top: number, height: number): number {
  const seen = ({ top: start, height: length }: PagePlace) =>
    Math.min(start + length, top + height) - Math.max(start, top);
  return places.reduce((best, place) => (seen(place) > seen(places[best]!) ? place.page : best), 0);
}
export const pageMargin = MARGIN;
