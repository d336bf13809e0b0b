/*
 * Checks how calendar answers become events and in what order those events are listed. The first
 * tests feed raw answers to toCalendarEvent and look at the resulting day, participation and
 * description. The later ones skip that step: they build finished events with testEvent and pass
 * them to the two list functions. Dates are built from local time, so the results have to hold in
 * whatever zone the machine uses.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type AnsweredEvent, isOnDay, toCalendarEvent } from './events';
import { getCurrentAndUpcomingListViewEvents, sortListViewEvents } from './order';
import { at, testEvent } from './testEvent';

// Puts TZ back, so that the zone of one case doesn't leak into the next test.
afterEach(() => vi.unstubAllEnvs());

test.each(['America/Los_Angeles', 'UTC', 'Asia/Tokyo', 'Pacific/Auckland'])(
  'a whole day is its own day in %s, and no other',
  (zone) => {
    // Must come before the event and the days are made, since both are built from local midnights.
    vi.stubEnv('TZ', zone);
    const event = toCalendarEvent(
      { isAllDay: true, start: Date.UTC(2026, 11, 23), end: Date.UTC(2026, 11, 24) } as AnsweredEvent,
      undefined,
    );
    // The event runs from local midnight on the 23rd to 23:59. The 22nd fails because the start
    // isn't before its end, the 24th because 23:59 isn't after its midnight.
    const days = [22, 23, 24].filter((day) => isOnDay(event, new Date(2026, 11, day)));
    expect(days).toEqual([23]);
  },
);

test.each([
  ['DECLINED', 'Cancelled'],
  ['TENTATIVE', 'Tentative'],
  ['ACCEPTED', 'Confirmed'],
  ['NEEDSACTION', 'Confirmed'],
])('%s by this person counts, not what others say', (responseStatus, expected) => {
  const guest = (email: string, status: string) => ({ contact: { email }, responseStatus: status });
  // The address is written as "Ann" here and looked up as "ann", so the match has to ignore case.
  // Bo's refusal must not count.
  const attendees = JSON.stringify([
    guest('bo@example.com', 'DECLINED'),
    guest('Ann@example.com', responseStatus),
  ]);
  const sent = { attendees, start: 0, end: 0 } as unknown as AnsweredEvent;
  expect(toCalendarEvent(sent, 'ann@example.com').participationStatus).toBe(expected);
  // Someone who isn't among the attendees has no answer of their own, which counts as confirmed.
  expect(toCalendarEvent(sent, 'eve@example.com').participationStatus).toBe('Confirmed');
});

// In the first case "<" isn't followed by a letter, so the text isn't taken for HTML and is
// returned unchanged.
test.each([
  ['Tea at 5 < 6\nBring cups', 'Tea at 5 < 6\nBring cups'],
  ['<b>Tea</b> &amp; cake<br>at <a href="https://a.example">ours</a>', 'Tea & cake\nat ours'],
  ['<p>Bring</p><ul><li>cups</li><li>spoons</li></ul>', 'Bring\ncups\nspoons'],
])('%s is read as words', (description, expected) => {
  expect(toCalendarEvent({ description, start: 0, end: 0 } as AnsweredEvent, undefined).description).toBe(
    expected,
  );
});

const linked = (...ids: string[]) => ({ linkedNotes: ids.map((noteGuid) => ({ noteGuid })) });
test.each([
  ['the earlier first', [testEvent('b', '10:00', '11:00'), testEvent('a', '9:00', '11:00')]],
  [
    'whole days first, as they were written',
    [
      testEvent('c', '0:00', '1:00'),
      testEvent('b', '0:00', '23:59', { isAllDay: true, created: 2 }),
      testEvent('a', '0:00', '23:59', { isAllDay: true, created: 1 }),
    ],
  ],
  [
    'together: what is sure, what has notes, what is long, what is new',
    [
      testEvent('f', '9:00', '10:00', { participationStatus: 'Cancelled' }),
      testEvent('e', '9:00', '10:00', { participationStatus: 'Tentative' }),
      testEvent('d', '9:00', '9:15', { created: 9 }),
      testEvent('c', '9:00', '9:16'),
      testEvent('b', '9:00', '9:16', { created: 1 }),
      testEvent('a', '9:00', '9:16', linked('n')),
    ],
  ],
])('listed: %s', (_, events) => {
  // The ids name the expected order alphabetically, and each case lists them in reverse, so a sort
  // that does nothing fails.
  const expected = events.map(({ id }) => id).sort();
  expect(sortListViewEvents(events).map(({ id }) => id)).toEqual(expected);
});

/**
 * At 10:00 the limit of 61 minutes lies at 8:59: e1 is just too old and e2 just recent enough. e4
 * ends exactly at 10:00, so it is neither current nor ended.
 */
const ended = [
  testEvent('e1', '8:00', '8:58'),
  testEvent('e2', '8:10', '8:59'),
  testEvent('e3', '8:20', '9:30'),
  testEvent('e4', '8:30', '10:00'),
];
const coming = Array.from({ length: 7 }, (_, i) => testEvent(`c${i}`, `${10 + i}:00`, `${11 + i}:00`));
test.each([
  ['ended within 61 minutes', coming.slice(0, 1), 5, ['e2', 'e3', 'c0'], 0],
  ['the last ones that have room', coming.slice(0, 4), 5, ['e3', 'c0', 'c1', 'c2', 'c3'], 0],
  ['too many', coming, 5, ['c0', 'c1', 'c2', 'c3', 'c4'], 2],
])('on Home: %s', (_, events, rows, expected, left) => {
  const [shown, more] = getCurrentAndUpcomingListViewEvents(
    new Date(at('10:00')),
    [...ended, ...events],
    rows,
  );
  expect([shown.map(({ id }) => id), more]).toEqual([expected, left]);
});
