import { beforeEach, expect, test, vi } from 'vitest';
import { MultiError, NotFoundError, RetryError, ServiceError } from '../../../core/errors';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { noteLabelQuery, UserPreferences } from '../../data';
import { getGoogleApiCredential } from '../../services/google/connection';
import { CalendarStore, dayKeyOf } from './CalendarStore';
import { calendarAccountsQuery, calendarEventsQuery } from './events';
import { testEvent } from './testEvent';

const today = new Date();
const offline = new MultiError([new RetryError('http.503', 1)]);
const unlinked = new MultiError([new ServiceError('QDRSNotFoundException', 'OAuthCredential.scope')]);
const credential = vi.spyOn(getGoogleApiCredential, 'execute');
const accounts = vi.spyOn(calendarAccountsQuery, 'execute');
const events = vi.spyOn(calendarEventsQuery, 'execute');
const label = vi.spyOn(noteLabelQuery, 'execute');

let preferences: UserPreferences;
const stateOf = (store: CalendarStore) =>
  (store as unknown as { state: { get(): ReturnType<CalendarStore['use']> } }).state.get();
const eventsOf = (store: CalendarStore) => stateOf(store).days[dayKeyOf(today)]?.events?.map(({ id }) => id);
const sent = (id: string) => ({
  id,
  userCalendarExternalId: 'home',
  recurrentEventId: 's',
  start: today.getTime(),
  end: today.getTime() + 1000,
});

beforeEach(() => {
  setHost(testHost().host);
  preferences = new UserPreferences();
  credential.mockResolvedValue({ accessToken: 'a' } as never);
  accounts.mockResolvedValue([{ calendars: [{ userCalendarExternalId: 'home', data: {} }] }] as never);
  events.mockResolvedValue([sent('a')] as never);
  label.mockResolvedValue('Note' as never);
});

test('today can be read without a network, also after a restart, and a failed day is no empty one', async () => {
  events.mockResolvedValueOnce([sent('GOOGLE;home;a')] as never);
  const before = new CalendarStore(preferences);
  await before.refresh();
  await before.readDay(today);

  for (const query of [credential, accounts, events]) query.mockRejectedValue(offline);
  const after = new CalendarStore(preferences);
  await expect(after.refresh()).resolves.toBe(true);
  await after.readDay(today);
  expect(eventsOf(after)).toEqual(['GOOGLE;home;a']);
  expect(after.eventWith('a')).toBeDefined();
  expect(after.eventWith('b')).toBeUndefined();
  const other = new Date(today.getTime() + 20 * 86_400_000);
  await after.readDay(other);
  expect(stateOf(after).days[dayKeyOf(other)]).toMatchObject({ hasFailed: true });
  expect(stateOf(after).days[dayKeyOf(other)]).not.toHaveProperty('events');
});

test('a day is read again after five minutes, and when the clock was set back', async () => {
  const store = new CalendarStore(preferences);
  await store.refresh();
  events.mockClear();
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now');
  const reads: number[] = [];
  for (const minutes of [0, 4, 6, -60, -58]) {
    clock.mockReturnValue(now + minutes * 60_000);
    await store.readDay(today);
    reads.push(events.mock.calls.length);
  }
  clock.mockRestore();
  expect(reads).toEqual([1, 1, 2, 3, 3]);
});

test('what arrives after the calendar was disconnected is nobody’s', async () => {
  const store = new CalendarStore(preferences);
  await store.refresh();
  const reading = store.readDay(today);
  credential.mockRejectedValue(unlinked);
  await store.refresh();
  await reading;
  expect(stateOf(store)).toMatchObject({ isConnected: false, days: {}, calendars: [] });
  expect(new CalendarStore(preferences).noteIdsOf(testEvent('a', '9:00', '10:00'))).toEqual([]);
  expect(stateOf(new CalendarStore(preferences)).days).toEqual({});
});

test('a note for a series is found from its next event, except while the note is missing', async () => {
  const first = testEvent('a', '9:00', '10:00', { recurrentEventId: 's' });
  const next = { ...first, id: 'b' };
  const store = new CalendarStore(preferences);
  store.attachNoteToEvent(first, 'own', false);
  store.attachNoteToEvent(first, 'shared', true);
  store.attachNoteToEvent(next, 'shared', true);
  const restarted = new CalendarStore(preferences);
  expect(restarted.noteIdsOf(first)).toEqual(['own', 'shared']);
  expect(restarted.noteIdsOf(next)).toEqual(['shared']);
  // The same series in another calendar is another one.
  expect(restarted.noteIdsOf({ ...next, iCalendarUid: 'work' })).toEqual([]);

  label.mockImplementation((({ id }: { id: string }) =>
    id === 'own'
      ? Promise.reject(new MultiError([new NotFoundError('own', 'Note')]))
      : Promise.reject(offline)) as never);
  await restarted.refresh();
  await restarted.readDay(today);
  await vi.waitFor(() => expect(restarted.noteIdsOf(first)).toEqual(['shared']));

  // After a sign-in the calendar may be read before the notes have come.
  label.mockResolvedValue('Note' as never);
  await restarted.readDay(today, true);
  await vi.waitFor(() => expect(restarted.noteIdsOf(first)).toEqual(['own', 'shared']));
  expect(new CalendarStore(preferences).noteIdsOf(first)).toEqual(['own', 'shared']);
});

test('a calendar that another device has disconnected is gone here, with its events', async () => {
  const store = new CalendarStore(preferences);
  await store.refresh();
  await store.readDay(today);
  expect(eventsOf(store)).toEqual(['a']);
  credential.mockRejectedValue(unlinked);
  await store.follow(today);
  expect(stateOf(store)).toMatchObject({ isConnected: false, days: {} });
});
