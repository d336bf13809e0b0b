/**
 * Time in a storm. It passes faster than real time, so that a device's own pauses can be waited out, and the clock can
 * be set back and forward, as people do.
 */
const outside = {
  date: Date.now,
  uptime: performance.now.bind(performance),
  setTimeout: globalThis.setTimeout,
  setInterval: globalThis.setInterval,
};
const SPEED = 20;
/**
 * Shorter delays aren't sped up: they only give others a turn, and there would be no time left to do anything in
 * between.
 */
const SHORTEST_MS = 50;
let ahead = 0;

/** Speeds up time for the whole thread. Returns a function that restores it. */
export function hastenTime(): () => void {
  const [firstDate, firstUptime] = [outside.date(), outside.uptime()];
  const elapsed = () => (outside.uptime() - firstUptime) * SPEED;
  const shortened = (milliseconds = 0) =>
    milliseconds <= SHORTEST_MS ? milliseconds : Math.max(SHORTEST_MS, milliseconds / SPEED);
  performance.now = () => firstUptime + elapsed();
  Date.now = () => Math.round(firstDate + elapsed() + ahead);
  const hastened = (set: typeof setTimeout) =>
    ((work: () => void, time?: number, ...args: []) =>
      set(work, shortened(time), ...args)) as typeof setTimeout;
  globalThis.setTimeout = hastened(outside.setTimeout);
  globalThis.setInterval = hastened(outside.setInterval);
  return () => {
    performance.now = outside.uptime;
    Date.now = outside.date;
    globalThis.setTimeout = outside.setTimeout;
    globalThis.setInterval = outside.setInterval;
    ahead = 0;
  };
}
/** Sets the clock that many milliseconds ahead of the true time. */
export const setClock = (milliseconds: number): void => {
  ahead = milliseconds;
};
/** Waits in real time. */
export const pause = (milliseconds: number) =>
  new Promise<void>((done) => outside.setTimeout(done, milliseconds));
export const uptime = outside.uptime;
