/*
 * Checks when planEventNotifications reminds of an event, with which payload, and what it does
 * with notifications that were scheduled before. The time is passed in as a number, so no clock is
 * faked. The later tests feed the result of one call into the next, as the app does with what it
 * has stored.
 */
import { expect, test } from 'vitest';
import { type CalendarSettings, defaultSettings, UserPreferenceKeys } from '../../data';
import { type EventToRemindOf, planEventNotifications } from './eventReminders';

const { [UserPreferenceKeys.CalendarConfig]: initialCalendarSettings } = defaultSettings;
const minute = 60_000;
const start = Date.UTC(2026, 11, 23, 9);
const event: EventToRemindOf = {
  id: 'a',
  title: 'Interviews',
  start,
  end: start + 60 * minute,
  isAllDay: false,
  isDeclined: false,
  noteIds: [],
};
const withNote = { ...event, noteIds: ['n1', 'n2'] };
/**
 * Sets the mobile time for events without a note and leaves the other defaults alone, among them
 * the time for events with one.
 */
const take = (mobileCreateNoteReminderMins: CalendarSettings['mobileCreateNoteReminderMins']) => ({
  ...initialCalendarSettings,
  mobileCreateNoteReminderMins,
});

// Each row expects minutes counted from the start of the event. It lasts 60 minutes, so AT_END
// gives 60 and FIVE_AFTER gives 60 + 5 = 65. In the row that is too late, the reminder is due
// exactly now, and that no longer counts as ahead.
test.each<[string, EventToRemindOf, CalendarSettings, number, [minutes: number, payload: string] | null]>([
  ['to take notes, which is off at first', event, initialCalendarSettings, 0, null],
  ['to take notes', event, take('THIRTY_BEFORE'), 0, [-30, String(start)]],
  ['at the end', event, take('AT_END'), 0, [60, String(start)]],
  ['after the end', event, take('FIVE_AFTER'), 0, [65, String(start)]],
  ['to open the first note', withNote, take('AT_START'), 0, [-5, 'n1']],
  ['too late', withNote, initialCalendarSettings, start - 5 * minute, null],
  ['a whole day', { ...withNote, isAllDay: true }, initialCalendarSettings, 0, null],
  ['declined', { ...withNote, isDeclined: true }, initialCalendarSettings, 0, null],
])('%s', (_, one, settings, now, expected) => {
  const { a } = planEventNotifications([one], settings, now);
  expect(a ? [(a.sendAt - start) / minute, a.payload] : null).toEqual(expected);
});

test('a desktop has reminders of its own', () => {
  const settings: CalendarSettings = { useTemplateForNewNote: false, desktopOpenNoteReminderMins: 'AT_END' };
  // Without the desktop flag the mobile field is read, which isn't set here.
  expect(planEventNotifications([withNote], settings, 0)).toEqual({});
  expect(planEventNotifications([withNote], settings, 0, true)).toMatchObject({ a: { sendAt: event.end } });
});

test('what has rung stays in sight as long as its event is there, but not if that comes later', () => {
  const settings = take('FIVE_BEFORE');
  // Due five minutes before the start. The calls below plan at the start itself, when it has
  // already rung.
  const scheduled = planEventNotifications([event], settings, 0);
  const planned = (events: readonly EventToRemindOf[]) =>
    planEventNotifications(events, settings, start, false, scheduled);
  expect(planned([event])).toEqual(scheduled);
  // The new time is 60 - 5 = 55 minutes ahead, so a new notification replaces the one that rang.
  expect(planned([{ ...event, start: start + 60 * minute }])).toMatchObject({
    a: { sendAt: start + 55 * minute },
  });
  // Nothing was scheduled under this id and its time has passed, so there is nothing to keep.
  expect(planned([{ ...event, id: 'b' }])).toEqual({});
});

test('an event that was moved so close that its time has passed is told at once, and once', () => {
  const settings = take('AT_END');
  // The event has a note, so the default of five minutes before applies, not AT_END.
  const scheduled = planEventNotifications([withNote], settings, 0);
  const now = start - 120 * minute;
  // Starts in 3 minutes, so its reminder was due 3 - 5 = 2 minutes ago, while the scheduled one
  // still lay ahead.
  const moved = { ...withNote, start: now + 3 * minute, end: now + 63 * minute };
  const told = planEventNotifications([moved], settings, now, false, scheduled);
  expect(told).toMatchObject({ a: { payload: 'n1', sendAt: now } });
  // What was told at `now` is due by this time and is kept as it was, so it doesn't get a new time
  // with every plan.
  expect(planEventNotifications([moved], settings, now + minute, false, told)).toEqual(told);
  // Yesterday's, and one that only got its note now, aren't news.
  const passed = { ...moved, start: now - 1440 * minute, end: now - 1380 * minute };
  // Its reminder would have been due 1445 minutes ago, far beyond the 30 that are still told late.
  expect(planEventNotifications([passed], settings, now, false, scheduled)).toEqual({});
  const before = planEventNotifications([{ ...moved, noteIds: [] }], settings, now);
  expect(before).toMatchObject({ a: { sendAt: moved.end } });
  // The scheduled one asked to take a note and the new one would open it. As the types differ, it
  // isn't told late.
  expect(planEventNotifications([moved], settings, now, false, before)).toEqual({});
});
