/*
 * Runs texts through an English formatter to pin down values, plural forms, choices by position,
 * gaps for missing values, and texts with unbalanced braces, which come back unchanged.
 */
import { expect, test } from 'vitest';
import { MessageFormatter } from './MessageFormatter';

/**
 * The bar inside the inner braces belongs to the plural, so the outer selection has three options.
 * N = 2 picks the third, where the plural reads N again and gives "2 unknown users".
 */
const people =
  '{N:{PERSON1}|{PERSON1} and an unknown user|{PERSON1} + {N_PLURAL:{N} unknown user|{N} unknown users}}';

test.each<[text: string, params: Record<string, unknown>, result: string]>([
  ['Take [a] <b>break</b>, 100 %', {}, 'Take [a] <b>break</b>, 100 %'],
  ['Moved to “{NAME}”', { NAME: '<b>{N}|</b>', N: 1 }, 'Moved to “<b>{N}|</b>”'],
  ['{tag_name}, {tagName}', { tag_name: 'a', tagName: 'b' }, 'a, b'],
  ['{N}{N_PLURAL: clip left.| clips left.}', { N: 1 }, '1 clip left.'],
  ['{N}{N_PLURAL: clip left.| clips left.}', { N: 0 }, '0 clips left.'],
  ['{N} {N_PLURAL:note|notes}', { N: '1' }, '1 note'],
  ['{N} {N_PLURAL:note|notes}', { N: '1,001' }, '1,001 notes'],
  ['{KIND:note|notebook|space}', { KIND: 0 }, 'note'],
  ['{KIND:note|notebook|space}', { KIND: 7 }, 'space'],
  ['{UNIT:Mt:n|Gt:n}', { UNIT: 1 }, 'Gt:n'],
  [people, { N: 0, PERSON1: 'Ada' }, 'Ada'],
  [people, { N: 1, PERSON1: 'Ada' }, 'Ada and an unknown user'],
  [people, { N: 2, PERSON1: 'Ada' }, 'Ada + 2 unknown users'],
  ['Sent to {EMAIL}.', {}, 'Sent to .'],
  ['{toString}', {}, ''],
  ['Open { or {N', { N: 1 }, 'Open { or {N'],
  ['Close } {N}', { N: 1 }, 'Close } {N}'],
])('%s with %o', (text, params, result) => {
  expect(new MessageFormatter('en').format(text, params)).toBe(result);
});
