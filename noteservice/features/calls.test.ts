/*
 * Puts freeWeight under collisions, first between two fixed keys and then with one wanted key.
 */
import { expect, test } from 'vitest';
import { lexoRank } from '../../core/ranks';
import { freeWeight } from './calls';

test('two devices that insert at one place a thousand times always find room there, and agree', () => {
  const ranks = ['1', '2'];
  for (let i = 0; i < 1000; i++) {
    // Both devices see the same neighbours, alternately at the beginning and at the end.
    const [low, high] = i % 2 ? [ranks[0]!, ranks[1]!] : ranks.slice(-2);
    const wanted = lexoRank(low!, high!);
    for (let device = 0; device < 2; device++) ranks.push(freeWeight(wanted, ranks));
    // The next round takes its neighbours from the two ends, so the order must be restored here.
    ranks.sort();
  }
  // Two starting keys and 1000 rounds with two devices make 2002, and none may occur twice.
  expect(new Set(ranks).size).toBe(2002);
  expect([ranks[0], ranks.at(-1)]).toEqual(['1', '2']);
});

test('the keys of thousands at one place don’t grow with each', () => {
  const ranks: string[] = [];
  for (let i = 0; i < 2000; i++) ranks.push(freeWeight('5', ranks));
  // Above 300 characters freeWeight gives back the wanted '5', so later keys repeat instead of
  // growing.
  expect(Math.max(...ranks.map(({ length }) => length))).toBe(300);
});
