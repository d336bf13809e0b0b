/*
 * Holds the calendar settings and translates between their stored form and the one that the
 * screens show. Stored are four optional times, one for each kind of reminder and device, and a
 * field that isn't there means off. reminderChoiceOf turns a pair of them into one time and two
 * switches; withReminderChoice does the reverse and returns new settings, which the caller has to
 * save.
 */
import {
  type CalendarSettings,
  createUserStorage,
  NotificationOptions,
  UserPreferenceKeys,
} from '../../data';
import type { TextKey } from '../../i18n';

/** When a reminder comes, seen from the event, in order. */
export const reminderTexts: Readonly<Record<NotificationOptions, TextKey<'CalendarWidget'>>> = {
  THIRTY_BEFORE: 'calendarNotificationSettingsRemind30MinutesBefore',
  TEN_BEFORE: 'calendarNotificationSettingsRemind10MinutesBefore',
  FIVE_BEFORE: 'calendarNotificationSettingsRemind5MinutesBefore',
  AT_START: 'calendarNotificationSettingsRemindAtStart',
  AT_END: 'calendarNotificationSettingsRemindAtEnd',
  FIVE_AFTER: 'calendarNotificationSettingsRemind5MinutesAfter',
};

/**
 * The time that is offered while neither device has one.
 */
const { FiveBefore: FIVE_BEFORE } = NotificationOptions;
const useStored = createUserStorage(UserPreferenceKeys.CalendarConfig);
/** The person's settings and how to change them; they stay on this device. */
export const useCalendarConfig = (): readonly [CalendarSettings, (settings: CalendarSettings) => void] =>
  useStored();

/**
 * The numbers are also the indexes into `fields`, so both have to keep the same order.
 */
export const CalendarNotificationScreenType = { TakeNote: 0, OpenNote: 1 } as const;
export type CalendarNotificationScreenType =
  (typeof CalendarNotificationScreenType)[keyof typeof CalendarNotificationScreenType];
/**
 * Desktop comes first in each pair; both functions below take the pairs apart by position.
 */
const fields = [
  ['desktopCreateNoteReminderMins', 'mobileCreateNoteReminderMins'],
  ['desktopOpenNoteReminderMins', 'mobileOpenNoteReminderMins'],
] as const;

export interface ReminderChoice {
  /** One time serves both kinds of device. */
  time: NotificationOptions;
  isOnDesktop: boolean;
  isOnMobile: boolean;
}
export function reminderChoiceOf(
  settings: CalendarSettings,
  type: CalendarNotificationScreenType,
): ReminderChoice {
  // With AT_END on the desktop and AT_START on mobile the time is AT_END and both are on: the
  // desktop's time wins.
  const [desktop, mobile] = fields[type].map((field) => settings[field]);
  return { time: desktop ?? mobile ?? FIVE_BEFORE, isOnDesktop: !!desktop, isOnMobile: !!mobile };
}
export function withReminderChoice(
  settings: CalendarSettings,
  type: CalendarNotificationScreenType,
  { time, isOnDesktop, isOnMobile }: ReminderChoice,
): CalendarSettings {
  const [desktop, mobile] = fields[type];
  // Takes both fields out first, so that a device that was switched off leaves no time behind. The
  // settings passed in stay unchanged.
  const { [desktop]: _, [mobile]: __, ...others } = settings;
  // Spreading `false` adds nothing, so a device that is off gets no field. With both off the time
  // is dropped.
  return { ...others, ...(isOnDesktop && { [desktop]: time }), ...(isOnMobile && { [mobile]: time }) };
}
