/*
 * Checks the helpers of this folder through what they export: errors that cross a message bridge,
 * digests, ranks, the growing delay, immutable updates, field types, spans of time and links. Each
 * test builds its own data, so they can run in any order. Digests are compared with Node's crypto
 * module over random bytes, while the ranks use a seeded sequence that repeats in each run.
 */
import { createHash, randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { ExponentialBackoffManager } from './backoff';
import {
  AuthError,
  deserializeError,
  isLoadFailure,
  MultiError,
  NotFoundError,
  ServiceError,
  serializeError,
} from './errors';
import { misfit } from './fieldTypes';
import { toHex } from './hex';
import { deepUpdateImmutable, deleteImmutable, isEqual, replaceImmutable } from './immutable';
import { Md5, md5 } from './md5';
import { LexoRankEndWeight, LexoRankHandler, lexoRank } from './ranks';
import { sha256 } from './sha256';
import { addSpan, spanBetween } from './time';
import { completeAddress, isMistyped, isSafeAddress, toQueryString } from './urls';

test('errors of every kind cross the bridge with their fields, and no token does', () => {
  // Going through JSON text loses the prototype, so deserializeError has to find the class again
  // by its name.
  const cross = (error: Error) => deserializeError(JSON.parse(JSON.stringify(serializeError(error))));
  // A single argument is the message, and the id stays empty.
  const missing = cross(new NotFoundError('No valid container'));
  expect(missing).toBeInstanceOf(NotFoundError);
  expect(missing).toMatchObject({ id: '', message: 'No valid container' });
  const limit = cross(new ServiceError('LIMIT_REACHED', '', undefined, 6));
  expect(limit).toMatchObject({
    name: 'ServiceError',
    errorType: 'LIMIT_REACHED',
    errorKey: '',
    errorCode: 6,
  });
  const auth = new AuthError('AUTH_EXPIRED', 'S=s1:secret', 'authenticationToken');
  expect(JSON.stringify(serializeError(auth))).not.toContain('secret');
  const both = cross(new MultiError([auth, new TypeError('odd')])) as MultiError;
  // The message comes from the first error in the list, and an AuthError has its code as its
  // message.
  expect(both.message).toBe('MultiError: AUTH_EXPIRED');
  expect(both.errorList[0]).toBeInstanceOf(AuthError);
  expect(both.errorList[0]).toMatchObject({ errorCode: 'AUTH_EXPIRED', parameter: 'authenticationToken' });
  // TypeError isn't among the registered kinds, so serializeError reduces it to a plain Error with
  // the same message.
  expect(both.errorList[1]).toMatchObject({ name: 'Error', message: 'odd' });
});

test.each([
  // What Chromium, Safari and Firefox say.
  [new TypeError('Failed to fetch dynamically imported module: /a.js'), true],
  [new TypeError('Load failed'), true],
  [new TypeError('Importing a module script failed.'), true],
  [new TypeError('NetworkError when attempting to fetch resource.'), true],
  [new TypeError("Cannot read properties of undefined (reading 'load')"), false],
])('a file that hasn’t come is told from other failures: %s', (error, isExpected) => {
  // The wording decides, not the class: the last case is a TypeError too, and even contains the
  // word "load".
  expect(isLoadFailure(error)).toBe(isExpected);
});

test('digests agree with the platform for every length around a block', () => {
  // Both digests pad to blocks of 64 bytes and keep the last 8 for the length, so 55 bytes still
  // fit into one block and 56 need a second. Lengths up to 199 go past three whole blocks.
  for (let n = 0; n < 200; n++) {
    const data = new Uint8Array(randomBytes(n));
    expect(md5(data)).toBe(createHash('md5').update(data).digest('hex'));
    expect(sha256(data)).toBe(createHash('sha256').update(data).digest('hex'));
    // Two updates must give the digest of one, wherever the cut falls. For n = 100 the parts have
    // 33 and 67 bytes, and the second runs across the end of the first block.
    const cut = Math.floor(n / 3);
    expect(toHex(new Md5().update(data.subarray(0, cut)).update(data.subarray(cut)).digest())).toBe(
      md5(data),
    );
  }
  expect(md5('Grüße 🌍')).toBe(createHash('md5').update('Grüße 🌍').digest('hex'));
});

test('there is always room between two ranks', () => {
  const ranks = new LexoRankHandler(100).distribute(50);
  // The default sort compares as text, which is also how ranks are ordered.
  expect([...ranks].sort()).toEqual(ranks);
  expect(new Set(ranks).size).toBe(50);
  let seed = 1;
  const random = (n: number) => {
    // A fixed seed repeats the same insertions in each run. The product stays below 2^53, so it is
    // exact.
    seed = (seed * 48271) % 2147483647;
    return seed % n;
  };
  for (let i = 0; i < 2000; i++) {
    // About a quarter go to the front, a quarter to the end and the rest anywhere, as repeated
    // insertions at one edge use up the room there fastest.
    const at = random(4) === 0 ? 0 : random(3) === 0 ? ranks.length : random(ranks.length + 1);
    // At the end of the list, odd turns pass an empty upper bound and even ones LexoRankEndWeight.
    // Either way the rank must stay below LexoRankEndWeight.
    const rank = lexoRank(ranks[at - 1] ?? '', ranks[at] ?? (i % 2 ? '' : LexoRankEndWeight));
    expect(rank > (ranks[at - 1] ?? '')).toBe(true);
    expect(rank < (ranks[at] ?? LexoRankEndWeight)).toBe(true);
    // A rank may not end in 0, since no digits sort between "1" and "10".
    expect(rank).toMatch(/^\d*[1-9]$/);
    ranks.splice(at, 0, rank);
  }
  const ranker = new LexoRankHandler(2);
  const [low, high] = [ranker.totalMin(), ranker.totalMax()];
  const only = ranker.between(low, high);
  expect(low < ranker.between(low, only) && ranker.between(only, high) < high).toBe(true);
  // With 2 digits nothing fits between 11 and 12, so the handler must throw. Equal bounds leave
  // lexoRank no room either.
  expect(() => ranker.between('11', '12')).toThrow('2 digits');
  expect(() => lexoRank('5', '5')).toThrow();
  expect(lexoRank(LexoRankEndWeight, '') > '').toBe(true);
});

test('the gate opens by itself, doubles and resets', () => {
  let now = 0;
  const gate = new ExponentialBackoffManager(3000, () => now);
  expect(gate.getDelayDuration()).toBe(0);
  const lengths = [1, 2, 3].map(() => {
    gate.bumpDelayTime();
    const length = gate.getDelayDuration();
    // Moves the clock exactly to the end of the delay, where the gate must already be open.
    now += length;
    expect(gate.getDelayDuration()).toBe(0);
    return length;
  });
  // The second delay doubles 1000 to 2000; the third would be 4000 and is cut to the maximum of
  // 3000.
  expect(lengths).toEqual([1000, 2000, 3000]);
  gate.resetDelay();
  gate.bumpDelayTime();
  expect(gate.getDelayDuration()).toBe(1000);
});

test('copies share what a change does not touch', () => {
  const base = { a: { b: 1, c: [1] }, d: { e: 2 } };
  const next = replaceImmutable(base, ['a', 'b'], 5);
  expect(next).toEqual({ a: { b: 5, c: [1] }, d: { e: 2 } });
  // Compares identity, not content: the branch beside the changed path must be the same object.
  expect(next.d).toBe(base.d);
  expect(base.a.b).toBe(1);
  // Null is written as a value, while undefined leaves the old one, so d keeps its content.
  expect(deepUpdateImmutable(base, { a: { b: null }, d: undefined })).toEqual({
    a: { b: null, c: [1] },
    d: { e: 2 },
  });
  // Removing a key that isn't there must return the very same object, not an equal copy.
  expect(deleteImmutable(base, ['a', 'x'])).toBe(base);
  // Each side reads as undefined under the other's key, so comparing values without checking the
  // keys would call them equal.
  expect(isEqual({ a: undefined }, { b: undefined })).toBe(false);
});

test.each([
  ['string', 'x', true],
  ['string', null, false],
  ['string?', null, true],
  ['int', 1.5, false],
  ['ID[]', ['a', 1], false],
  ['map<string>?', { a: 'b' }, true],
  ['map<string>?', { a: 1 }, false],
  [['A', '?'], null, true],
  [['A'], null, false],
  [['A'], 'B', false],
  [{ a: { b: 'number' } }, { a: { b: 'x' } }, false],
] as const)('%j takes %j: %s', (type, value, fits) => {
  // Null from misfit means that the value fits. A "?" lets null through, both at the end of a
  // type's name and as an entry in a list of allowed values.
  expect(misfit(type, 'value', value) === null).toBe(fits);
});

test('a day before is the same time of the day, also when the clocks change in between', () => {
  // In Berlin they go back an hour on October 25.
  const [due, before] = [Date.UTC(2026, 9, 25, 8), Date.UTC(2026, 9, 24, 7)];
  const [day, hour] = [86_400_000, 3_600_000];
  // Both times are 9:00 in Berlin, at UTC+1 on the 25th and UTC+2 on the 24th, so this day has 25
  // hours.
  expect(addSpan(due, -day, 'Europe/Berlin')).toBe(before);
  expect(addSpan(due, -hour, 'Europe/Berlin')).toBe(due - hour);
  expect(spanBetween(due, before, 'Europe/Berlin')).toBe(-day);
  expect(spanBetween(due, due - hour, 'Europe/Berlin')).toBe(-hour);
});

test.each([
  ['tel:0301234567', 'tel:0301234567', true],
  ['geo:52.5,13.4', 'geo:52.5,13.4', true],
  [' ferries.example/a', 'https://ferries.example/a', true],
  ['ferries.example:8080', 'https://ferries.example:8080', true],
  ['lena@ferries.example', 'mailto:lena@ferries.example', true],
  ['zotero://select/items/1', 'zotero://select/items/1', true],
  ['facetime:0301234567', 'facetime:0301234567', true],
  ['#top', '#top', false],
  ['', '', false],
])('the link %j leads to %j', (written, address, isSafe) => {
  // The colon before a port must not be taken for the end of a scheme, or ferries.example:8080
  // would stay without https.
  expect(completeAddress(written)).toBe(address);
  expect(isSafeAddress(address)).toBe(isSafe);
});

test.each([
  'javascript:alert(1)',
  ' \n JavaScript:alert(1)',
  'java\tscript:alert(1)',
  'java\r\nscript:alert(1)',
  'javascript\n:alert(1)',
  '\u0001javascript:alert(1)',
  'data:text/html,<script>alert(1)</script>',
  'blob:https://notes.example/1',
  'file:///etc/passwd',
  'C:\\Users\\ann\\plan.txt',
  'intent://scan/#Intent;scheme=zxing;end',
  'chrome-extension://a/b.html',
  'view-source:https://notes.example',
])('nothing is run or read by the link %j', (address) => {
  // Browsers drop tabs and line breaks within an address and control characters before it, so
  // these spellings still read as javascript. A drive letter reads as a scheme of one letter.
  expect(isSafeAddress(address)).toBe(false);
});

test.each([
  ['htps://ferries.example', true],
  ['ttps://ferries.example', true],
  ['see: page 3', true],
  ['msteams:/l/chat/0', false],
  ['https://ferries.example/my file', false],
  ['ferries.example:8080', false],
])('that %j was mistyped is %j', (address, isSlip) => {
  // Neither an app's own scheme, nor a space in a path, nor a port counts as a slip.
  expect(isMistyped(address)).toBe(isSlip);
});

test('a name that was cut within an emoji has a place in an address', () => {
  // encodeURIComponent throws for half of a surrogate pair, so the half is expected as U+FFFD,
  // whose UTF-8 bytes are EF BF BD.
  expect(toQueryString({ name: '🗺 map \ud83d' })).toBe('name=%F0%9F%97%BA%20map%20%EF%BF%BD');
});
