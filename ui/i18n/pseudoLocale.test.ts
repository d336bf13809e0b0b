/*
 * Checks the brackets and the filler that pseudoText adds to texts of different lengths.
 */
import { expect, test } from 'vitest';
import { pseudoText } from './pseudoLocale';

// 'Get your reminders' has 18 characters, so 12 are added: a space, ten x and another space.
test.each([
  ['OK', '[OK x]'],
  ['Yesterday', '[Yesterday xxxxxxxx]'],
  ['Need help?', '[Need help? xxxxxx]'],
  ['Get your reminders', '[Get your reminders xxxxxxxxxx ]'],
  ['Enter name or email', '[Enter name or email xxxxxxxxxx x]'],
  ['Add optional subject', '[Add optional subject xxxxxxxxx]'],
  ['Start {DATE}', '[Start {DATE} xxxxxxx]'],
])('%s', (english, pseudo) => {
  expect(pseudoText(english)).toBe(pseudo);
});
