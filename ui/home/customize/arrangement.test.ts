/*
 * Checks the order, the weights and the set of changed ids after a widget is moved, hidden or
 * shown. A short word stands for an arrangement: each letter is an id, and its case tells the
 * state. The table runs every case through the same two comparisons, and a last test looks at the
 * weights themselves.
 */
import { expect, test } from 'vitest';
import { type Arrangement, arrange, hide, moveTo, type Place, show } from './arrangement';

/** Names in small letters are hidden. */
const from = (text: string, weights: readonly string[] = ['2', '4', '6', '8']): Arrangement =>
  arrange([...text].map((id, i): Place => ({ id, weight: weights[i]!, isEnabled: id < 'a' })));
/**
 * The case follows the present state and not the id, so A reads as a once it is hidden.
 */
const order = ({ places }: Arrangement) =>
  places.map(({ id, isEnabled }) => (isEnabled ? id.toUpperCase() : id.toLowerCase())).join('');
const changed = (one: Arrangement) => [...one.changed].sort().join('');

// Where no weight fits, D should go between B and C, which both weigh 4. So all four get new
// weights and count as changed.
test.each<[string, Arrangement, string, string]>([
  ['to the top', moveTo(from('ABCD'), 'C', 0), 'CABD', 'C'],
  ['to the end', moveTo(from('ABCD'), 'A', 3), 'BCDA', 'A'],
  ['up', moveTo(from('ABCD'), 'D', 1), 'ADBC', 'D'],
  ['down', moveTo(from('ABCD'), 'A', 2), 'BCAD', 'A'],
  ['beyond the end', moveTo(from('ABCD'), 'B', 9), 'ACDB', 'B'],
  ['nowhere', moveTo(from('ABCD'), 'B', 1), 'ABCD', ''],
  ['one is hidden', hide(from('ABCd'), 'A'), 'BCad', 'A'],
  ['the last shown one is hidden', hide(from('ABcd'), 'B'), 'Abcd', 'B'],
  ['the only one is hidden', hide(from('Abcd'), 'A'), 'abcd', 'A'],
  ['one is shown', show(from('ABcd'), 'd'), 'ABDc', 'd'],
  ['one is shown where none was', show(from('abcd'), 'c'), 'Cabd', 'c'],
  ['no weight fits', moveTo(from('ABCD', ['2', '4', '4', '8']), 'D', 2), 'ABDC', 'ABCD'],
  [
    'a hidden one weighs less than those shown',
    hide(from('aBCD', ['1', '2', '3', '4']), 'B'),
    'CDba',
    'BCDa',
  ],
  ['one that weighed less is shown', show(from('aBCD', ['1', '2', '3', '4']), 'a'), 'BCDA', 'a'],
])('%s', (_, moved, expected, changes) => {
  expect([order(moved), changed(moved)]).toEqual([expected, changes]);
  // What the board will make of it: it knows the weights alone.
  const touched = moved.places.filter(({ isEnabled }) => isEnabled).map(({ weight }) => weight);
  expect(touched).toEqual([...touched].sort());
});

test('only what must change is sent: to hide the last one leaves all weights', () => {
  expect(hide(from('ABcd'), 'B').places.map(({ weight }) => weight)).toEqual(['2', '4', '6', '8']);
});
