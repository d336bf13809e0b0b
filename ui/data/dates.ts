/** Dates in the device's time zone. */
import {
  MILLIS_IN_ONE_DAY,
  MILLIS_IN_ONE_HOUR,
  MILLIS_IN_ONE_MINUTE,
  MILLIS_IN_ONE_SECOND,
} from '../../core/time';

export const oneMinuteInMs = MILLIS_IN_ONE_MINUTE;

export const getDayStartDate = (date: Date): Date =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate());
export const getNextDayStartDate = (date: Date): Date =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1);

const move = (unit: number) => (date: Date, n: number) => new Date(date.getTime() + n * unit);
export const addMinutesToDate = move(MILLIS_IN_ONE_MINUTE);
export const addHoursToDate = move(MILLIS_IN_ONE_HOUR);
/** Whole days keep the time of day, also over a change of the clock. */
export function addDaysToDate(date: Date, n: number): Date {
  const days = Math.trunc(n);
  const moved = new Date(date);
  moved.setDate(date.getDate() + days);
  return addHoursToDate(moved, (n - days) * 24);
}

/** Days from midnight to midnight: 0 for today, 1 for tomorrow. */
export const calendarDaysFromNow = (time: number, now = Date.now()): number =>
  Math.round((new Date(time).setHours(0, 0, 0, 0) - new Date(now).setHours(0, 0, 0, 0)) / MILLIS_IN_ONE_DAY);
export const dateIsToday = (time: number): boolean => calendarDaysFromNow(time) === 0;
export const millisecondsToNextMinute = (): number =>
  MILLIS_IN_ONE_MINUTE - (Date.now() % MILLIS_IN_ONE_MINUTE);

/** A begun day counts. */
export const daysUntil = (date: Date | number): number =>
  Math.ceil((Number(date) - Date.now()) / MILLIS_IN_ONE_DAY);

/** Returns a date that reads the same in UTC as the given one does here. */
export const getUTCDateWithoutTimezoneOffset = (date: Date): Date =>
  addMinutesToDate(date, -date.getTimezoneOffset());

/** The local time in a time zone, as if it were UTC. */
function wallClock(instant: number, timeZone: string): number {
  const parts = new Intl.DateTimeFormat('en-US', {
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    second: 'numeric',
  }).formatToParts(instant);
  const at = (type: string) => Number(parts.find((part) => part.type === type)?.value);
  return (
    Date.UTC(at('year'), at('month') - 1, at('day'), at('hour'), at('minute'), at('second')) +
    (instant % MILLIS_IN_ONE_SECOND)
  );
}
/** Finds the moment when clocks in the time zone show what `dateTime` shows in UTC. */
export function adjustUtcTimestampForCurrentTimezone(dateTime: number, timeZone: string): number {
  const first = 2 * dateTime - wallClock(dateTime, timeZone);
  // The clock may have changed between the two.
  return first + dateTime - wallClock(first, timeZone);
}

const two = (n: number) => String(Math.floor(n)).padStart(2, '0');
export const secondsToHHMMSS = (seconds: number) => ({
  hoursString: two(seconds / 3600),
  minutesString: two((seconds % 3600) / 60),
  secondsString: two(seconds % 60),
});
