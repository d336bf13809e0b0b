/*
 * Plays the sending and the receiving side of the list diffs against each other. A seeded random
 * course changes two lists in many ways, and after each update the listener's answer must read the
 * same as the teller's, compared as JSON text. The other tests fix how small a change of one row
 * is, which rows keep their identity, and what happens after a lost update.
 */
import { expect, test } from 'vitest';
import { chanceOf } from '../core/chance';
import type { Answer } from './bridge';
import { Listener, Teller, type Update } from './updates';

/**
 * Besides making new objects, the round trip drops undefined properties and turns undefined array
 * entries into null, so the listener sees what real messages would hold.
 */
const overTheWire = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T;

test.each(Array.from({ length: 40 }, (_, seed) => seed))('any course of answers arrives, %i', (seed) => {
  const { below: roll } = chanceOf(seed);
  const row = (): unknown =>
    [
      { id: roll(60), label: `Title ${roll(9)}`, tags: [roll(3)], at: undefined },
      { id: roll(60), notes: { list: Array.from({ length: roll(40) }, () => roll(9)) } },
      roll(5),
      null,
      undefined,
      [roll(3)],
    ][roll(4) ? 0 : roll(6)];
  const rows = (count: number) => Array.from({ length: count }, row);
  let list = rows(roll(80));
  let other = rows(roll(30));
  const steps: (() => void)[] = [
    () => {},
    () => void (list[roll(list.length)] = row()),
    () => void list.splice(roll(list.length), roll(4), ...rows(roll(4))),
    () => void list.unshift(...list.splice(roll(list.length), 1 + roll(3))),
    // Data that the store changes in place.
    () => void Object.assign((list[roll(list.length)] ?? {}) as object, { label: `New ${roll(9)}` }),
    () => void list.reverse(),
    () => void (list = rows(roll(80))),
    () => void ([list, other] = [other, list]),
  ];
  // Of twelve kinds, one is an error without data, one has the list directly under `Notes`, one
  // has null there and the rest nest it, so long lists appear, vanish and change their path
  // between answers.
  const answer = (): Answer => {
    const kind = roll(12);
    if (kind === 0) return { data: null, errors: [{ name: 'Error', message: 'No' }], isStale: false };
    const Notes = kind === 1 ? list : kind === 2 ? null : { count: list.length, list };
    return { data: { Notes, Note: { 'a.b': { list: other } } }, isStale: roll(9) === 0 };
  };
  const teller = new Teller();
  const listener = new Listener();
  let now = answer();
  teller.start(now);
  listener.start(overTheWire(now));
  let shown = JSON.stringify(now);
  for (let i = 0; i < 200; i++) {
    steps[roll(steps.length)]!();
    now = answer();
    const news = teller.next(now);
    // Null must come exactly when the JSON text is unchanged, even if a step has put equal rows
    // into new objects.
    expect(news === null).toBe(JSON.stringify(now) === shown);
    if (!news) continue;
    const heard = listener.next(overTheWire(news.update));
    shown = JSON.stringify(heard);
    expect(shown).toBe(JSON.stringify(now));
    // A screen may do with its list what it likes.
    (heard!.data?.Notes as { list?: unknown[] } | null)?.list?.reverse();
  }
});

const notes = (labels: readonly string[]): Answer => ({
  data: { Notes: { list: labels.map((label, id) => ({ id, label })) } },
  isStale: false,
});
const labels = Array.from({ length: 500 }, (_, i) => `Note ${i}`);
const listOf = (answer: Answer | null) => (answer!.data!.Notes as { list: unknown[] }).list;

test('of a long list only the changed row is sent, and the others stay the same objects', () => {
  const teller = new Teller();
  const listener = new Listener();
  const first = notes(labels);
  teller.start(first);
  // Not sent over the wire here: the listener has to hold the very row objects of `first` for the
  // identity check below.
  listener.start(first);
  // Three runs come of this: 7 rows from place 0, one new row, and 492 rows from place 8.
  const { update, length } = teller.next(notes(labels.with(7, 'Changed')))!;
  expect(JSON.stringify(update).length).toBeLessThan(250);
  expect(length).toBeLessThan(250);
  const rows = listOf(listener.next(overTheWire(update)));
  expect(rows.flatMap((row, i) => (row === listOf(first)[i] ? [] : [i]))).toEqual([7]);
});

test('an update after a missing one is refused, and a whole answer never', () => {
  const teller = new Teller();
  const listener = new Listener();
  teller.start(notes(labels));
  listener.start(notes(labels));
  // This update is dropped, so the next one says `after: 1` while the listener has counted 0.
  teller.next(notes(labels.with(1, 'Missed')));
  const update: Update = teller.next(notes(labels.with(2, 'Later')))!.update;
  expect(listener.next(overTheWire(update))).toBeNull();
  // A whole answer has no `lists`, so its place in the count isn't checked.
  expect(listener.next(notes(['One']))).toEqual(notes(['One']));
});
