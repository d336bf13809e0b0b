/*
 * Checks which words the search field begins with after a note was opened from a search, and when
 * the editor is told that nothing was found. Plain objects with just the members that EditorFind
 * uses on these paths take the place of the editor and its page.
 */
import { expect, test } from 'vitest';
import type { Editor } from '../Editor';
import { EditorFind, noResults } from './EditorFind';

test.each([
  ['plum pear', 'a plum and a pear', 'plum'],
  ['plum pear', 'plum pear', 'plum pear'],
  ['plum pear', 'a pear', 'pear'],
  ['tag:fruit plum', 'a plum', 'plum'],
  ['plum pear', 'apples', 'plum pear'],
  ['', 'a plum', ''],
])('after a search for “%s”, finding in “%s” begins with “%s”', async (searchRequest, text, expected) => {
  // The page answers for the words sent last, so open() has to send before it asks. For “a pear”,
  // “plum pear” and “plum” both count 0, then “pear” counts 1 and wins.
  let wanted = '';
  const page = {
    send: (_: 'findText', words: string) => {
      wanted = words;
    },
    ask: async () => ({ total: wanted && text.includes(wanted) ? 1 : 0 }),
  };
  const find = new EditorFind({ searchRequest, page, set() {} } as unknown as Editor);
  await find.open();
  expect(find.beginning).toBe(expected);
});

test('the note darkens only once its page has found nothing', () => {
  const state = { hasFoundNothing: false };
  const set = (change: object) => Object.assign(state, change);
  const find = new EditorFind({ page: { send() {} }, state, set } as unknown as Editor);
  find.find('p', { matchCase: false });
  expect(state.hasFoundNothing).toBe(false);
  find.found(noResults);
  expect(state.hasFoundNothing).toBe(true);
});
