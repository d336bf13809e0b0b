/*
 * Checks the pure functions behind the side navigation, without drawing anything. The first test
 * takes shortcuts through row building, flattening and the decoding of keys. The second covers
 * which notebooks may be left out, and the last the order and abilities of the sections for two
 * kinds of account.
 */
import { expect, test } from 'vitest';
import { idFromCollectionListKey, shortcutStackKey } from './keys';
import { flattenWithExpandedChildren, notebookRows, shortcutRows } from './rows';
import { buildCollectionListSections } from './sections';

/**
 * Has a percent sign and a full stop, the two characters that keys must escape. Inside a key it
 * reads `Stack:100 %25 v1%2E2`.
 */
const stackID = 'Stack:100 % v1.2';
const notebook = (id: string) => ({ id, type: 'Notebook', label: id });

test('a stack among the shortcuts opens by itself, whatever its name', () => {
  // `a.%2E` already looks escaped. It becomes `a%2E%252E` in the key and must come back unchanged.
  const source = { id: stackID, type: 'Stack', notebooks: [notebook('a.%2E'), notebook('b')] };
  const rows = shortcutRows([
    { id: '1', sortOrder: '1', source },
    { id: '2', sortOrder: '2', source: null },
    { id: '3', sortOrder: '3', source: { id: 'note', type: 'Note' } },
  ]);
  const shown = (expanded: object) =>
    flattenWithExpandedChildren(rows, expanded as Record<string, unknown>).map(
      ({ id, nestingLevel }) => `${nestingLevel} ${idFromCollectionListKey(id)}`,
    );
  // The stack's plain id is the key it has among the notebooks, so opening it there must leave the
  // shortcut closed. The shortcut without a source has no row at all.
  expect(shown({ [stackID]: 1 })).toEqual([`1 ${stackID}`, '0 note']);
  expect(shown({ [shortcutStackKey(stackID)]: true })).toEqual([`1 ${stackID}`, '0 note']);
  expect(shown({ [shortcutStackKey(stackID)]: 1 })).toEqual([`1 ${stackID}`, '2 a.%2E', '2 b', '0 note']);
  // Two parts mean a single full stop, the separator. One left unescaped in either id would make a
  // third.
  expect(rows[0]!.children!.every(({ id }) => id.split('.').length === 2)).toBe(true);
});

test('a notebook of a space can be left out, but for one in a stack', () => {
  const entries = [
    { id: 'Empty', type: 'Stack', label: 'Empty', notebooksCount: 0 },
    notebook('keys'),
    { id: 'Home', type: 'Stack', label: 'Home', notebooksCount: 2 },
    notebook('garden'),
    notebook('rota'),
    notebook('travel'),
  ];
  // `rota` is left out by this test as much as `keys` is, but it stands within the two entries
  // that `Home` claims and so stays.
  const inSpace = new Set(['keys', 'rota']);
  const rows = notebookRows(entries, (id) => inSpace.has(id));
  expect(rows.map(({ id, children }) => [id, children?.map((child) => child.id)])).toEqual([
    ['Empty', undefined],
    ['Home', ['garden', 'rota']],
    ['travel', undefined],
  ]);
});

test.each([
  ['a person', false, 'Shortcuts Notes Notebooks+ Tags+ Shared Trash'],
  ['a business', true, 'Shortcuts Notes Notebooks+ Tags Shared Spaces+ Trash'],
])('the sections of %s', (_, isBusiness, expected) => {
  // Neither Home nor Tasks is expected below, so this relies on both features being switched off.
  const sections = buildCollectionListSections({
    rows: {},
    badges: {},
    isBusiness,
    isWorkChatOn: false,
    hasGoals: false,
  });
  const names: Record<string, string> = { allNotes: 'Notes', sharedWithMe: 'Shared' };
  const drawn = sections.map(({ title, createsInstance, expandable }) => {
    // With no rows given, a section can only open to show its creation row.
    expect(expandable).toBe(createsInstance);
    const name = names[title] ?? title[0]!.toUpperCase() + title.slice(1);
    return name + (createsInstance ? '+' : '');
  });
  expect(drawn.join(' ')).toBe(expected);
});
