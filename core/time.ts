export const MILLIS_IN_ONE_SECOND = 1000;
export const MILLIS_IN_ONE_MINUTE = 60_000;
export const MILLIS_IN_ONE_HOUR = 3_600_000;
export const MILLIS_IN_ONE_DAY = 86_400_000;
export const MILLIS_IN_SEVEN_DAYS = 604_800_000;
export const MILLIS_IN_FOURTEEN_DAYS = 1_209_600_000;
export const MILLIS_IN_THIRTY_DAYS = 2_592_000_000;

const SESSION_BLOCK_MS = 30 * MILLIS_IN_ONE_MINUTE;
/** Activity within one block counts as one session. */
export const getSessionBlock = (time: number): number => Math.floor(time / SESSION_BLOCK_MS);

/**
 * A clock for pauses and time limits, which nobody can set. It starts anew with each run of the app, so never store its
 * times.
 */
export const steadyNow = (): number => performance.now();

/**
 * The number of the day in a time zone, or in the device's own if that is unknown. It grows by one each day, regardless
 * of the ends of months and changes of the clock.
 */
export function dayIn(time: number, timeZone?: string | null): number {
  // Sweden writes days as 2026-12-24.
  const write = (zone?: string) =>
    new Intl.DateTimeFormat('sv-SE', { timeZone: zone, dateStyle: 'short' }).format(time);
  let day: string;
  try {
    day = write(timeZone || undefined);
  } catch {
    // The time zone comes from another device, and this one may not know its name.
    day = write();
  }
  return Date.parse(day) / MILLIS_IN_ONE_DAY;
}
