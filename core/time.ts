export const MILLIS_IN_ONE_SECOND = 1000;
export const MILLIS_IN_ONE_MINUTE = 60_000;
export const MILLIS_IN_ONE_HOUR = 3_600_000;
export const MILLIS_IN_ONE_DAY = 86_400_000;
export const MILLIS_IN_SEVEN_DAYS = 604_800_000;
export const MILLIS_IN_THIRTY_DAYS = 2_592_000_000;

/** The last time that a `Date` can hold. Formatting a later one fails, and with it the list that shows it. */
export const LAST_TIME = 8.64e15;

const SESSION_BLOCK_MS = 30 * MILLIS_IN_ONE_MINUTE;
/** Activity within one block counts as one session. */
export const getSessionBlock = (time: number): number => Math.floor(time / SESSION_BLOCK_MS);

/**
 * A clock for pauses and time limits, which the user can't set. It starts anew with each run of the app, so never store its
 * times.
 */
export const steadyNow = (): number => performance.now();

const clocks = new Map<string, Intl.DateTimeFormat | null>();
function clockOf(timeZone: string): Intl.DateTimeFormat | null {
  let clock = clocks.get(timeZone);
  if (clock === undefined) {
    try {
      // Sweden writes times as 2026-12-24 09:00.
      clock = new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'short' });
    } catch {
      // The time zone comes from another device, and this one may not know its name.
      clock = null;
    }
    clocks.set(timeZone, clock);
  }
  return clock;
}
/**
 * What clocks in a time zone show, or the device's own if that is unknown: to the minute, and as if it were UTC, so that
 * days always have 24 hours.
 */
export function clockIn(time: number, timeZone?: string | null): number {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return Number.NaN;
  const clock = timeZone ? clockOf(timeZone) : null;
  if (clock) return Date.parse(`${clock.format(date).replace(' ', 'T')}Z`);
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate(), date.getHours(), date.getMinutes());
}
/** The number of the day in a time zone. It grows by one each day, regardless of the ends of months. */
export const dayIn = (time: number, timeZone?: string | null): number =>
  Math.floor(clockIn(time, timeZone) / MILLIS_IN_ONE_DAY);
/** The moment that long after a time. Whole days keep the time of the day, also when the clocks change in between. */
export function addSpan(time: number, span: number, timeZone?: string | null): number {
  const moment = time + span;
  if (span % MILLIS_IN_ONE_DAY !== 0) return moment;
  return moment + (clockIn(time, timeZone) + span - clockIn(moment, timeZone));
}
/** The reverse: days between equal times of the day are whole, whatever the clocks did. */
export function spanBetween(from: number, to: number, timeZone?: string | null): number {
  const byClock = clockIn(to, timeZone) - clockIn(from, timeZone);
  return byClock % MILLIS_IN_ONE_DAY === 0 && from % MILLIS_IN_ONE_MINUTE === to % MILLIS_IN_ONE_MINUTE
    ? byClock
    : to - from;
}
