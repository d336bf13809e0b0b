/*
 * Checks how CalendarStore reads days, keeps them for later and lets go of them when the calendar
 * is disconnected, and how it links notes to events. The queries are replaced by spies, whose
 * answers beforeEach sets to a connected account with one calendar and one event. A second store
 * built on the same preferences plays the part of the app after a restart.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MultiError, NotFoundError, RetryError, ServiceError } from '../../../core/errors';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { noteInTrashQuery, UserPreferences } from '../../data';
import { getGoogleApiCredential } from '../../services/google/connection';
import { CalendarStore, dayKeyOf } from './CalendarStore';
import { calendarAccountsQuery, calendarEventsQuery } from './events';
import { testEvent } from './testEvent';

const today = new Date();
/**
 * Two kinds of failure that the store must tell apart: `offline` leaves what is known in place,
 * while `unlinked` means that the credential is gone and the calendar is disconnected.
 */
const offline = new MultiError([new RetryError('http.503', 1)]);
const unlinked = new MultiError([new ServiceError('QDRSNotFoundException', 'OAuthCredential.scope')]);
const credential = vi.spyOn(getGoogleApiCredential, 'execute');
const accounts = vi.spyOn(calendarAccountsQuery, 'execute');
const events = vi.spyOn(calendarEventsQuery, 'execute');
const inTrash = vi.spyOn(noteInTrashQuery, 'execute');

let preferences: UserPreferences;
/**
 * Reads the state directly, because `use` is a hook and would need a component.
 */
const stateOf = (store: CalendarStore) =>
  (store as unknown as { state: { get(): ReturnType<CalendarStore['use']> } }).state.get();
/**
 * Undefined for a day without events to show for it, which differs from the empty list of a day
 * that was read and has none.
 */
const eventsOf = (store: CalendarStore) => stateOf(store).days[dayKeyOf(today)]?.events?.map(({ id }) => id);
/**
 * An event as the query answers it, in the calendar that the mocked account has.
 */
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
  inTrash.mockResolvedValue(false);
});

test('today can be read without a network, also after a restart, and a failed day is no empty one', async () => {
  events.mockResolvedValueOnce([sent('GOOGLE;home;a')] as never);
  const before = new CalendarStore(preferences);
  await before.refresh();
  await before.readDay(today);

  // From here on every query fails, so whatever the second store knows must come from the
  // preferences.
  for (const query of [credential, accounts, events]) query.mockRejectedValue(offline);
  const after = new CalendarStore(preferences);
  await expect(after.refresh()).resolves.toBe(true);
  await after.readDay(today);
  expect(eventsOf(after)).toEqual(['GOOGLE;home;a']);
  // The id was sent as GOOGLE;home;a, and its last part is enough to find the event.
  expect(after.eventWith('a')).toBeDefined();
  expect(after.eventWith('b')).toBeUndefined();
  // Twenty days on, so nothing was kept for that day and the failure must show.
  const other = new Date(today.getTime() + 20 * 86_400_000);
  await after.readDay(other);
  expect(stateOf(after).days[dayKeyOf(other)]).toMatchObject({ hasFailed: true });
  expect(stateOf(after).days[dayKeyOf(other)]).not.toHaveProperty('events');
});

test('a day is read again after five minutes, and when the clock was set back', async () => {
  const store = new CalendarStore(preferences);
  await store.refresh();
  // Forgets the calls made so far but keeps the mocked answer, so the counts below begin at zero.
  events.mockClear();
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now');
  const reads: number[] = [];
  // Minutes from now. 0 reads; 4 is within five minutes and doesn't; 6 reads again; -60 lies
  // before the last read and so reads; -58 is just two minutes after that one and doesn't.
  for (const minutes of [0, 4, 6, -60, -58]) {
    clock.mockReturnValue(now + minutes * 60_000);
    await store.readDay(today);
    reads.push(events.mock.calls.length);
  }
  clock.mockRestore();
  expect(reads).toEqual([1, 1, 2, 3, 3]);
});

// The last two values are the events left and the number of reads. The first read takes one call
// and the forced one two, which makes 3. After a failure the day isn't taken as fresh, so the last
// readDay adds a fourth.
test.each([
  ['stay while it can’t be read, which is soon tried again', () => Promise.reject(offline), ['a', 'b'], 4],
  ['are gone once it is empty', () => Promise.resolve([]), ['a'], 3],
])('a calendar’s events %s, though the others answer', async (_, answer, expected, reads) => {
  const calendars = ['home', 'work'].map((userCalendarExternalId) => ({ userCalendarExternalId, data: {} }));
  accounts.mockResolvedValue([{ calendars }] as never);
  events.mockResolvedValueOnce([sent('a'), { ...sent('b'), userCalendarExternalId: 'work' }] as never);
  const store = new CalendarStore(preferences);
  await store.refresh();
  events.mockClear();
  await store.readDay(today);
  // Answers are used up in order: the first brings no event of `work`, and the second belongs to
  // the call that asks for that calendar by itself.
  events.mockResolvedValueOnce([sent('a')] as never).mockImplementationOnce(answer as never);
  // `true` forces the read, which would otherwise be skipped so soon after the last.
  await store.readDay(today, true);
  expect(events).toHaveBeenLastCalledWith(expect.objectContaining({ calendar: 'work' }));
  expect(eventsOf(store)).toEqual(expected);
  events.mockRejectedValue(offline);
  await store.readDay(today);
  expect(events).toHaveBeenCalledTimes(reads);
});

test('what arrives after the calendar was disconnected is nobody’s', async () => {
  const store = new CalendarStore(preferences);
  await store.refresh();
  // Not awaited on purpose: the calendar is disconnected while this read is still under way.
  const reading = store.readDay(today);
  credential.mockRejectedValue(unlinked);
  await store.refresh();
  await reading;
  expect(stateOf(store)).toMatchObject({ isConnected: false, days: {}, calendars: [] });
  expect(new CalendarStore(preferences).noteIdsOf(testEvent('a', '9:00', '10:00'))).toEqual([]);
  // Nor may the late answer have reached the preferences, or it would be back after a restart.
  expect(stateOf(new CalendarStore(preferences)).days).toEqual({});
});

test('a note for a series is found from its next event', () => {
  const first = testEvent('a', '9:00', '10:00', { recurrentEventId: 's' });
  const next = { ...first, id: 'b' };
  const store = new CalendarStore(preferences);
  store.attachNoteToEvent(first, 'own', false);
  // The last argument links the note to the whole series, while `own` belongs to the first event
  // alone. Linking `shared` again from the next event doesn't list it twice.
  store.attachNoteToEvent(first, 'shared', true);
  store.attachNoteToEvent(next, 'shared', true);
  const restarted = new CalendarStore(preferences);
  expect(restarted.noteIdsOf(first)).toEqual(['own', 'shared']);
  expect(restarted.noteIdsOf(next)).toEqual(['shared']);
  // The same series in another calendar is another one.
  expect(restarted.noteIdsOf({ ...next, iCalendarUid: 'work' })).toEqual([]);
});

test.each([
  ['in the trash', () => Promise.resolve(true)],
  // After a sign-in the calendar may be read before the notes have come.
  ['not on the device', () => Promise.reject(new MultiError([new NotFoundError('own', 'Note')]))],
])('an event has no note while that is %s', async (_, answer) => {
  const event = testEvent('a', '9:00', '10:00');
  const store = new CalendarStore(preferences);
  store.attachNoteToEvent(event, 'own', false);
  store.attachNoteToEvent(event, 'other', false);
  await store.refresh();
  // The check for `other` fails for want of a network, which proves nothing, so that note stays.
  inTrash.mockImplementation(({ id }) => (id === 'own' ? answer() : Promise.reject(offline)));
  await store.readDay(today);
  // Waits, as the notes may still be being checked when readDay is done.
  await vi.waitFor(() => expect(store.noteIdsOf(event)).toEqual(['other']));

  inTrash.mockResolvedValue(false);
  // The link was hidden, not deleted: once the note is found again it is back in its old place,
  // also after a restart.
  await store.lookForNotes();
  expect(store.noteIdsOf(event)).toEqual(['own', 'other']);
  expect(new CalendarStore(preferences).noteIdsOf(event)).toEqual(['own', 'other']);
});

test('a calendar that another device has disconnected is gone here, with its events', async () => {
  const store = new CalendarStore(preferences);
  await store.refresh();
  await store.readDay(today);
  expect(eventsOf(store)).toEqual(['a']);
  credential.mockRejectedValue(unlinked);
  // No refresh is called after the credential is gone, so `follow` has to notice that itself.
  await store.follow(today);
  expect(stateOf(store)).toMatchObject({ isConnected: false, days: {} });
});
