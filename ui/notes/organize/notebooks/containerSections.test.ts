/*
 * Checks placesOf and rowsOf together by writing the resulting rows as one short string per case.
 */
import { expect, test } from 'vitest';
import { placesOf, rowsOf } from './containerSections';

const named = (label: string) => ({ id: label, label });
const notebook = (label: string, stackID: string | null = null) => ({
  ...named(label),
  type: 'Notebook',
  stackID,
});
/**
 * Rota and Keys lie in Office, so they are dropped from the rest. That leaves Old empty, and it
 * goes too, which leaves Home and Travel.
 */
const { spaces, others } = placesOf({
  spaces: [{ ...named('Office'), childNotebooks: { list: [named('Rota'), named('Keys')] } }],
  stackedNotebooks: [
    { ...named('Home'), type: 'Stack' },
    notebook('Garden', 'Home'),
    notebook('Recipes', 'Home'),
    { ...named('Old'), type: 'Stack' },
    notebook('Rota', 'Old'),
    notebook('Keys'),
    notebook('Travel'),
  ],
});

test.each([
  ['a notebook of a space stands there alone', '', [], 'Office+ Home+ Travel'],
  [
    'what is open shows what it holds',
    '',
    ['Office', 'Home'],
    'Office- /Keys /Rota Home- /Garden /Recipes Travel',
  ],
  ['a match in a stack opens it and leaves its neighbours out', 'rec', [], 'Home- /Recipes'],
  ['a stack found by its own name keeps what it holds', 'home', ['Home'], 'Home+'],
])('%s', (_, searchText, open: string[], expected) => {
  // In a search the open list is ignored. "home" matches no notebook inside Home, so startsOpen is
  // false and the stack stays closed even though it is listed.
  const isExpanded = (id: string, startsOpen: boolean) => (searchText ? startsOpen : open.includes(id));
  const rows = rowsOf([...spaces, ...others], { searchText, selectedID: undefined, isExpanded });
  // A slash marks a nested notebook, "+" a closed place and "-" an open one; a place that holds
  // nothing gets no sign.
  const drawn = rows.map(
    ({ label, nestedValue, canExpand, isExpanded }) =>
      `${nestedValue ? '/' : ''}${label}${canExpand ? (isExpanded ? '-' : '+') : ''}`,
  );
  expect(drawn.join(' ')).toBe(expected);
});
