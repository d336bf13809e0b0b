/*
 * Checks that ticksSince accepts a change only if nothing but ticks differs, and that tickAgain
 * finds lines by their content, wherever they stand now.
 */
import { expect, test } from 'vitest';
import { tickAgain, ticksSince } from './ticks';

const list = (...items: [label: string, isChecked: boolean][]) =>
  `<qd-note><ul>${items.map(([label, is]) => `<li><qd-todo checked="${is}"/><div>${label}</div></li>`).join('')}</ul></qd-note>`;

test('ticks are made again on a newer text, as long as their lines are there once', () => {
  const before = list(['Milk', false], ['Tea', true], ['Jam', false]);
  // Jam is equal in both, so only Milk as true and Tea as false are recorded.
  const ticks = ticksSince(before, list(['Milk', true], ['Tea', false], ['Jam', false]))!;
  const newer = list(['Bread', true], ['Tea', true], ['Milk', false]);
  expect(tickAgain(newer, ticks)).toBe(list(['Bread', true], ['Tea', false], ['Milk', true]));
  expect(tickAgain(list(['Tea', true]), ticks)).toBeNull();
  // Three boxes match but have only two different lines, so it's unclear which Milk is meant.
  expect(tickAgain(list(['Tea', true], ['Milk', false], ['Milk', false]), ticks)).toBeNull();
  expect(ticksSince(before, list(['Milk', true], ['Tea', true]))).toBeNull();
  expect(ticksSince(before, before)).toBeNull();
});

test('many blanks in a box, as a stranger may write, cost no time', { timeout: 10_000 }, () => {
  // The labels differ anyway, so null comes from comparing the texts, after the blanks have been
  // searched.
  const before = `<qd-note><qd-todo${' '.repeat(400_000)}x/>a</qd-note>`;
  expect(ticksSince(before, list(['a', true]))).toBeNull();
});
