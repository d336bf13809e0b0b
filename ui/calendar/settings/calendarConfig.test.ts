/*
 * Checks that a reminder choice survives the way from settings to choice and back. Each row reads
 * the choice, lays a change over it, writes it back and compares the whole settings, so fields of
 * the other kind of reminder must come through untouched.
 */
import { expect, test } from 'vitest';
import { type CalendarSettings, defaultSettings, UserPreferenceKeys } from '../../data';
import {
  CalendarNotificationScreenType,
  type ReminderChoice,
  reminderChoiceOf,
  withReminderChoice,
} from './calendarConfig';

const { [UserPreferenceKeys.CalendarConfig]: initialCalendarSettings } = defaultSettings;
const { TakeNote, OpenNote } = CalendarNotificationScreenType;
/**
 * Settings without any reminder field, which means that every reminder is off.
 */
const off = { useTemplateForNewNote: true };

// In the first row the desktop already has FIVE_BEFORE, so the phone gets it too. The empty change
// in the second shows that writing alone evens out the times: the desktop's AT_END replaces
// AT_START.
test.each<[string, CalendarSettings, 0 | 1, Partial<ReminderChoice>, CalendarSettings]>([
  [
    'the second device takes the time of the first',
    initialCalendarSettings,
    TakeNote,
    { isOnMobile: true },
    { ...initialCalendarSettings, mobileCreateNoteReminderMins: 'FIVE_BEFORE' },
  ],
  [
    'times that differ become one with the first change',
    { ...off, desktopOpenNoteReminderMins: 'AT_END', mobileOpenNoteReminderMins: 'AT_START' },
    OpenNote,
    {},
    { ...off, desktopOpenNoteReminderMins: 'AT_END', mobileOpenNoteReminderMins: 'AT_END' },
  ],
  ['a time without a device is no reminder', off, OpenNote, { time: 'AT_END' }, off],
  [
    'both off',
    initialCalendarSettings,
    OpenNote,
    { isOnDesktop: false, isOnMobile: false },
    { useTemplateForNewNote: false, desktopCreateNoteReminderMins: 'FIVE_BEFORE' },
  ],
])('%s', (_, settings, type, change, expected) => {
  expect(withReminderChoice(settings, type, { ...reminderChoiceOf(settings, type), ...change })).toEqual(
    expected,
  );
});
