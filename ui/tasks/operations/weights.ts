/** The order of the tasks in a group: by rising weight, equal ones by id, as on the editor's page. */
import { LexoRankHandler } from '../../../core/ranks';
import type { Weighted } from './types';

/** The editor's page has no limit, so a list that grows at its end for years mustn't be written anew each time. */
const LONGEST_WEIGHT = 500;
export const taskRanker = new LexoRankHandler(LONGEST_WEIGHT);

const isBefore = (a: Weighted, b: Weighted) =>
  a.sortWeight < b.sortWeight || (a.sortWeight === b.sortWeight && a.id < b.id);
export const byWeight = (a: Weighted, b: Weighted): number => (isBefore(a, b) ? -1 : isBefore(b, a) ? 1 : 0);

/** The weights between which a task comes at that place. */
export function getNewWeightAtIndex(tasks: readonly Weighted[], index: number): [string, string] {
  if (index < 0 || index > tasks.length) throw new Error('Index out of bounds');
  return [
    tasks[index - 1]?.sortWeight ?? taskRanker.totalMin(),
    tasks[index]?.sortWeight ?? taskRanker.totalMax(),
  ];
}
export const getDefaultWeight = (): string =>
  taskRanker.between(taskRanker.totalMin(), taskRanker.totalMax());

/** The first of equal ones. */
export const getHeaviest = <T extends Weighted>(tasks: readonly T[]): T | undefined =>
  tasks.reduce<T | undefined>(
    (best, task) => (!best || task.sortWeight > best.sortWeight ? task : best),
    undefined,
  );

export const filterNullValues = <T>(list: readonly (T | null | undefined)[] | null | undefined): T[] =>
  (list ?? []).filter((entry) => entry !== null && entry !== undefined) as T[];
