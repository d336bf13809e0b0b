/** Days and times in searches, on the clock of the side that answers. */

const shift = (at: Date, days: number): Date => {
  at.setDate(at.getDate() + days);
  return at;
};
/** "20260131", "20260131T0930", "day-7", "week", "month-1", "year": where that begins, or null for another text. */
function momentOf(text: string, now: number): Date | null {
  const [, year, month, day, hours = '0', minutes = '0'] =
    /^(\d{4})-?(\d\d)-?(\d\d)(?:T(\d\d):?(\d\d)\d*Z?)?$/.exec(text) ?? [];
  if (year) return new Date(+year, +month! - 1, +day!, +hours, +minutes);
  const [, unit, back = '0'] = /^(day|week|month|year)(?:-(\d+))?$/.exec(text) ?? [];
  const at = new Date(new Date(now).setHours(0, 0, 0, 0));
  if (unit === 'day') return shift(at, -back);
  if (unit === 'week') return shift(at, -at.getDay() - 7 * +back);
  if (unit === 'month') at.setMonth(at.getMonth() - +back, 1);
  else if (unit === 'year') at.setFullYear(at.getFullYear() - +back, 0, 1);
  else return null;
  return at;
}

/** From the first moment on, up to the second, which isn't in it. */
export interface TimeRange {
  from: number | null;
  to: number | null;
}
/** Since a moment; "20260101-20260131" from the first to the last of these days; "month-1..month" up to the second. */
export function timeRangeOf(text: string, now: number): TimeRange {
  const [, first, last] = /^(\d{8})-(\d{8})$/.exec(text) ?? [];
  const [start = '', end = ''] = text.split('..');
  const from = momentOf(first ?? start, now);
  const until = momentOf(last ?? end, now);
  const to = until && last ? shift(until, 1) : until;
  return { from: from?.getTime() ?? null, to: to?.getTime() ?? null };
}
