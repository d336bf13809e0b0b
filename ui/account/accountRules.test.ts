/*
 * Checks which rule an address and password break first, and how input is split into an address
 * and a short service host.
 */
import { expect, test } from 'vitest';
import { brokenRule } from './accountRules';
import { extractEmailAndServiceHostFromInput } from './hostSuffix';

// Rows that break two rules pin the order: 'a@example' with 'short' must report the address, which
// is tested before the length. Passwords of 64 and 65 letters stand on both sides of the upper
// limit.
test.each([
  ['a@example.com', 'secret', null],
  [' a.b+c@mail.example.org ', 'x'.repeat(64), null],
  ['a@-x.example.com', 'secret', null],
  ['a@example', 'short', 'errorTitleMustEnterValidEmail'],
  ['a..b@example.com', 'secret1', 'errorTitleMustEnterValidEmail'],
  ['.a@example.com', 'secret1', 'errorTitleMustEnterValidEmail'],
  ['a@example-.com', 'secret1', 'errorTitleMustEnterValidEmail'],
  ['a@example.c0m', 'secret1', 'errorTitleMustEnterValidEmail'],
  ['a@example.com', 'short', 'errorTitleMinPasswordLength'],
  ['a@example.com', 'x'.repeat(65), 'errorTitleMaxPasswordLength'],
  ['a@example.com', 'with space', 'errorTitleMustEnterValidPassword'],
  ['a@example.com', 'say "yes"', 'errorTitleMustEnterValidPassword'],
  ['a@example.com', 'pässword', 'errorTitleMustEnterValidPassword'],
])('%s with %s', (email, password, title) => {
  // brokenRule gives null when nothing is broken, and the optional chain turns that into
  // undefined, which toBe(null) would refuse.
  expect(brokenRule(email, password)?.title ?? null).toBe(title);
});

test.each([
  [' a@example.com ', 'a@example.com', ''],
  ['a@example.com #test.example#2', 'a@example.com', 'test.example#2'],
  ['a@example.com#', 'a@example.com', ''],
])('the service in %s', (input, email, serviceHostShort) => {
  expect(extractEmailAndServiceHostFromInput(input)).toMatchObject({ email, serviceHostShort });
});
