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

/** For pauses and time limits: nobody can set it back or forward. It begins anew with each start, so it is never stored. */
export const steadyNow = (): number => performance.now();

/**
 * The day that a calendar in the time zone shows, else one on this device. It grows by one each day, across the ends of
 * months and changes of the clock.
 */
export function dayIn(time: number, timeZone?: string | null): number {
  // Sweden writes days as 2026-12-24.
  const write = (zone?: string) =>
    new Intl.DateTimeFormat('sv-SE', { timeZone: zone, dateStyle: 'short' }).format(time);
  let day: string;
  try {
    day = write(timeZone || undefined);
  } catch {
    // Zones come from elsewhere, and a device knows only its own names.
    day = write();
  }
  return Date.parse(day) / MILLIS_IN_ONE_DAY;
}
