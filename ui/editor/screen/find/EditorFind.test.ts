import { expect, test } from 'vitest';
import type { Editor } from '../Editor';
import { EditorFind } from './EditorFind';

test.each([
  ['plum pear', 'a plum and a pear', 'plum'],
  ['plum pear', 'plum pear', 'plum pear'],
  ['plum pear', 'a pear', 'pear'],
  ['tag:fruit plum', 'a plum', 'plum'],
  ['plum pear', 'apples', 'plum pear'],
  ['', 'a plum', ''],
])('after a search for “%s”, finding in “%s” begins with “%s”', async (searchRequest, text, expected) => {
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
