/*
 * Checks the greeting on both sides of each change of the time of day, and without a name.
 */
import { expect, test } from 'vitest';
import { greetingAt } from './greeting';

test.each([
  ['02:59', 'Good evening, Ann!'],
  ['03:00', 'Good morning, Ann!'],
  ['11:59', 'Good morning, Ann!'],
  ['12:00', 'Good afternoon, Ann!'],
  ['16:59', 'Good afternoon, Ann!'],
  ['17:00', 'Good evening, Ann!'],
])('%s', (time, greeting) => {
  // Without a zone the string is read as local time, which getHours returns, so the test passes in
  // any time zone.
  expect(greetingAt(new Date(`2026-12-23T${time}:00`), 'Ann Lee')).toBe(greeting);
});

test('somebody without a name is greeted, too', () => {
  expect(greetingAt(new Date('2026-12-23T09:00:00'), '')).toBe('Good morning!');
});
