/** Milliseconds, of many runs. */
export interface Times {
  median: number;
  worst: number;
}

export const round = (time: number): number => Math.round(time * 10) / 10;
export function summary(times: readonly number[]): Times {
  if (times.length === 0) throw new Error('Nothing was measured');
  // Sorts a copy with a numeric comparison, as the default order would put 10 before 9.
  const sorted = [...times].sort((a, b) => a - b);
  // With an even count this takes the upper of the two middle values: 3 of 1, 2, 3, 4.
  return { median: round(sorted[sorted.length >> 1]!), worst: round(sorted.at(-1)!) };
}
export async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}
export const pause = (milliseconds: number): Promise<void> =>
  new Promise((done) => setTimeout(done, milliseconds));
