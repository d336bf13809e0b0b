export const MILLIS_IN_ONE_SECOND = 1000;
export const MILLIS_IN_ONE_MINUTE = 60_000;
export const MILLIS_IN_ONE_HOUR = 3_600_000;
export const MILLIS_IN_ONE_DAY = 86_400_000;
export const MILLIS_IN_SEVEN_DAYS = 604_800_000;
export const MILLIS_IN_FOURTEEN_DAYS = 1_209_600_000;
export const MILLIS_IN_THIRTY_DAYS = 2_592_000_000;

const SESSION_BLOCK = 30 * MILLIS_IN_ONE_MINUTE;
/** Activity within one block counts as one session. */
export const getSessionBlock = (time: number): number => Math.floor(time / SESSION_BLOCK);

/** For pauses and time limits: nobody can set it back or forward. It begins anew with each start, so it is never stored. */
export const steadyNow = (): number => performance.now();
