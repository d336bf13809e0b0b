/*
 * Checks the exact markup of one message, and that three come back unchanged from escaping and
 * decoding.
 */
import { expect, test } from 'vitest';
import { decodeXML, escapeXML } from './text';

test('what is typed comes back as it was, also when it looks like markup', () => {
  expect(escapeXML('a<b\n"c"')).toBe('a&lt;b&lt;br/&gt;&quot;c&quot;');
  for (const text of ['a<b\n"c"', '&lt; isn’t <', "'&amp;'"]) expect(decodeXML(escapeXML(text))).toBe(text);
});
