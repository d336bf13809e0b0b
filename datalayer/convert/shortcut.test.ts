/*
 * Tests the check of shortcut entries and the reconciling of a local list with the service's. For
 * the latter, reconcile keeps a map as the store, lets each write change it, and at the end sorts
 * it by key. What is compared is thus the order that a reader of the store would see, with the
 * number of writes beside it.
 */
import { expect, test } from 'vitest';
import { LogLevel, setLogLevel } from '../../core/logger';
import { lexoRank } from '../../core/ranks';
import type { NodeRecord } from '../contracts/graph';
import { nodeFromService } from './shared';
import { reconcileIncomingShortcuts, validateShortCutEntry } from './shortcut';

setLogLevel(LogLevel.OFF);

test.each([
  [['Trash'], true],
  [['Note', 'n'], true],
  [['Tag', 't', 'more'], true],
  [['Trash', 'x'], false],
  [['Note'], false],
  [['Notebook', 'a', 'b'], false],
  [['Folder', 'a'], false],
  [['constructor', 'a'], false],
  [[], false],
])('the entry %j is valid: %s', (entry, isValid) => {
  expect(validateShortCutEntry(entry)).toBe(isValid);
});

const node = (id: string, sortOrder: string): NodeRecord =>
  nodeFromService({ id, type: 'Shortcut' }, { label: id, NodeFields: { sortOrder } });
const list = (nodes: NodeRecord[]) => ({ nodes, nodeMap: new Map(nodes.map(({ id }, i) => [id, i])) });
const keyOf = (of: NodeRecord) => of.NodeFields.sortOrder as string;

/**
 * The local pairs have to be sorted by key, as reconciling expects. Incoming nodes have no key,
 * since only their position counts.
 */
async function reconcile(incoming: string[], local: [string, string][]) {
  const stored = new Map(local.map(([id, key]) => [id, node(id, key)]));
  let writes = 0;
  const apply = async (id: string, made?: NodeRecord) => {
    writes++;
    if (made) stored.set(id, made);
    else stored.delete(id);
  };
  await reconcileIncomingShortcuts(
    list(incoming.map((id) => node(id, ''))),
    list([...stored.values()]),
    apply,
  );
  const shown = [...stored.values()].sort((a, b) => (keyOf(a) < keyOf(b) ? -1 : keyOf(a) > keyOf(b) ? 1 : 0));
  return { writes, order: shown.map(({ id }) => id), keys: shown.map(keyOf) };
}

test('what has kept its place keeps its key', async () => {
  const a = lexoRank('', '');
  const b = lexoRank(a, '');
  const c = lexoRank(b, '');
  const local: [string, string][] = [
    ['a', a],
    ['b', b],
    ['c', c],
  ];
  expect(await reconcile(['a', 'b', 'c'], local)).toMatchObject({ writes: 0 });
  // b and a exchange their keys, so no new one is needed.
  expect(await reconcile(['b', 'a', 'c'], local)).toEqual({
    writes: 2,
    order: ['b', 'a', 'c'],
    keys: [a, b, c],
  });
  expect(await reconcile(['a', 'x', 'b', 'c'], local)).toMatchObject({
    writes: 1,
    order: ['a', 'x', 'b', 'c'],
  });
  expect(await reconcile([], local)).toMatchObject({ writes: 3, order: [] });
});

/**
 * Puts each item first in turn, before every order of the rest. No items give one empty order, on
 * which the recursion ends.
 */
function* orders<T>(items: readonly T[]): Iterable<T[]> {
  if (items.length === 0) yield [];
  for (const [i, item] of items.entries())
    for (const rest of orders([...items.slice(0, i), ...items.slice(i + 1)])) yield [item, ...rest];
}
test('every order of the service is shown, equal keys included', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e'];
  const keys: string[] = [];
  for (const _ of ids) keys.push(lexoRank(keys.at(-1) ?? '', ''));
  // With count at 2 and equal at 1, a is new, and b and c share the first key. With equal at 0
  // there is no earlier key to take, so that round has distinct keys.
  for (let count = 1; count <= 4; count++)
    for (const incoming of orders(ids.slice(0, count + 1)))
      for (let equal = 0; equal < count; equal++) {
        // One that is new, one that goes, and two with the same key.
        const local = ids
          .slice(1, count + 1)
          .map((id, i): [string, string] => [id, keys[i === equal ? i - 1 : i] ?? keys[0]!]);
        // The other local ids use the first four keys at most, so this one comes last.
        const { order, keys: shown } = await reconcile(incoming, [...local, ['gone', keys[4]!]]);
        expect(order).toEqual(incoming);
        expect(new Set(shown).size).toBe(shown.length);
      }
});
