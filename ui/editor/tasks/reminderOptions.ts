/*
 * Turns reminder options into moments, finds the option that a moment stands for, and tells which
 * options can't be chosen. All three go through getMomentFromReminderOption, which reads the clock
 * at each call, so the answers change as time passes. Moments are compared by whole minutes, since
 * the computed ones carry the seconds of the present time. The same table of spans also gives the
 * offsets that the settings offer as defaults, and the hook at the end reads which of them a new
 * task gets.
 */
import { useMemo } from 'react';
import { MILLIS_IN_ONE_MINUTE } from '../../../core/time';
import {
  addDaysToDate,
  addHoursToDate,
  addMinutesToDate,
  ReminderReminderDateUIOption,
  taskUserSettingsQuery,
  useSubscription,
} from '../../data';
import { textsOf } from '../../i18n';
import { getMillisecondsFromType, RelativeTimeType } from '../../kit';
import { MORNING } from './dueDates';

const text = textsOf('Tasks');

/** Quick choices for a reminder of a task; each value is also the key of its title. */
export const ReminderOptions = {
  InAnHour: 'editorReminderOptionInAnHour',
  InFourHours: 'editorReminderOptionInFourHours',
  Tomorrow: 'editorDueDateOptionTomorrow',
  InAWeek: 'editorDueDateOptionInAWeek',
} as const;
export type ReminderOptions = (typeof ReminderOptions)[keyof typeof ReminderOptions];

/** Options relative to the due date. */
export const ReminderRelativeOptions = {
  AtDueTime: 'editorReminderOptionAtDueTime',
  FiveMinsBefore: 'editorReminderOptionFiveMinsBefore',
  TenMinsBefore: 'editorReminderOptionTenMinsBefore',
  ThirtyMinsBefore: 'editorReminderOptionThirtyMinsBefore',
  AnHourBefore: 'editorReminderOptionAnHourBefore',
  TwoHoursBefore: 'editorReminderOptionTwoHoursBefore',
  ADayBefore: 'editorReminderOptionADayBefore',
  AWeekBefore: 'editorReminderOptionAWeekBefore',
} as const;
export type ReminderRelativeOptions = (typeof ReminderRelativeOptions)[keyof typeof ReminderRelativeOptions];
type AnyOption = ReminderOptions | ReminderRelativeOptions;

export interface TaskReminder {
  /** In milliseconds. */
  reminderDate: number;
  /** How it was chosen. */
  reminderDateUIOption: ReminderReminderDateUIOption;
}
type DueDate = number | null | undefined;

const { Minutes, Hours, Days } = RelativeTimeType;
/**
 * Amounts are positive here; whoever reads them turns them into a time before the due date.
 */
const spans: Record<ReminderRelativeOptions, { amount: number; type: RelativeTimeType }> = {
  editorReminderOptionAtDueTime: { amount: 0, type: Minutes },
  editorReminderOptionFiveMinsBefore: { amount: 5, type: Minutes },
  editorReminderOptionTenMinsBefore: { amount: 10, type: Minutes },
  editorReminderOptionThirtyMinsBefore: { amount: 30, type: Minutes },
  editorReminderOptionAnHourBefore: { amount: 1, type: Hours },
  editorReminderOptionTwoHoursBefore: { amount: 2, type: Hours },
  editorReminderOptionADayBefore: { amount: 1, type: Days },
  editorReminderOptionAWeekBefore: { amount: 7, type: Days },
};
/** Days keep the time of day, even if the clocks change in between. */
const move = { [Minutes]: addMinutesToDate, [Hours]: addHoursToDate, [Days]: addDaysToDate };

/**
 * Works on a copy, since setHours changes its date in place. Seconds and milliseconds stay as they
 * were: 14:20:35 becomes 9:00:35 if MORNING is 9.
 */
const inTheMorning = (date: Date): Date => new Date(new Date(date).setHours(MORNING, 0));
const absoluteDates: Record<ReminderOptions, (now: Date) => Date> = {
  editorReminderOptionInAnHour: (now) => addHoursToDate(now, 1),
  editorReminderOptionInFourHours: (now) => addHoursToDate(now, 4),
  editorDueDateOptionTomorrow: (now) => inTheMorning(addDaysToDate(now, 1)),
  editorDueDateOptionInAWeek: (now) => inTheMorning(addDaysToDate(now, 7)),
};
/**
 * Object.hasOwn leaves out inherited names such as "toString", which the "in" operator would take
 * for options.
 */
const isAbsolute = (option: string): option is ReminderOptions => Object.hasOwn(absoluteDates, option);
const isRelative = (option: string): option is ReminderRelativeOptions => Object.hasOwn(spans, option);

/** Without a due date, the relative options count from now. */
export function getMomentFromReminderOption(option: AnyOption, dueDate?: DueDate): Date {
  // Read once, so that one result never mixes two readings of the clock.
  const now = new Date();
  if (isAbsolute(option)) return absoluteDates[option](now);
  if (!isRelative(option)) throw new Error(`Option not supported: ${option}`);
  const { amount, type } = spans[option];
  // Only null and undefined mean that there is no due date; 0 is a valid time. With a due date of
  // 16:00, an hour before gives 1 and Hours, so the date moves by -1 hour to 15:00.
  return move[type](dueDate == null ? now : new Date(dueDate), -amount);
}

/**
 * Rounds down, so 14:20:00 and 14:20:59 are the same minute.
 */
const minuteOf = (date: Date | number): number => Math.floor(Number(date) / MILLIS_IN_ONE_MINUTE);
/**
 * Makes the way back from a moment to an option: it computes the moment of each option anew and
 * takes the first that falls in the same minute, or undefined if none does. Options that count
 * from now match a given date only while the clock is in the right minute.
 */
const matching =
  <O extends AnyOption>(options: Record<string, O>) =>
  (date: Date | number, dueDate?: DueDate): O | undefined =>
    Object.values(options).find(
      (option) => minuteOf(getMomentFromReminderOption(option, dueDate)) === minuteOf(date),
    );
export const getReminderOptionFromMoment = matching(ReminderOptions);
export const getRelativeReminderOptionFromMoment = matching(ReminderRelativeOptions);

/** Whether an option can't be chosen, because its time has passed or the same reminder exists. */
export function isOptionDisabled(
  option: AnyOption,
  dueDate: DueDate,
  reminders: readonly TaskReminder[],
): boolean {
  // For an hour before a due date of 16:00 this is the minute of 15:00.
  const minute = minuteOf(getMomentFromReminderOption(option, dueDate));
  const { DateTime, RelativeToDue } = ReminderReminderDateUIOption;
  // A reminder counts as the same only if it was chosen in this way too. With a due date, one set
  // for 15:00 as a plain date doesn't rule out an hour before 16:00.
  const way = dueDate == null ? DateTime : RelativeToDue;
  // The present minute counts as passed: at 14:20:35 an option for 14:20 is disabled, one for
  // 14:21 isn't.
  return (
    minuteOf(Date.now()) >= minute ||
    reminders.some(
      ({ reminderDate, reminderDateUIOption }) =>
        reminderDateUIOption === way && minuteOf(reminderDate) === minute,
    )
  );
}

interface DefaultReminderOption {
  key: ReminderRelativeOptions;
  /** From the due date, in milliseconds; a day always has 24 hours here. */
  offset: number;
  title: string;
}
/**
 * Filled by the first call and shared by later ones, so the titles stay as they were looked up
 * then.
 */
let defaultOptions: readonly DefaultReminderOption[] | undefined;
/** What the settings offer as reminders that every new task gets. */
export const TasksDefaultReminderOptions = (): readonly DefaultReminderOption[] =>
  (defaultOptions ??= Object.values(ReminderRelativeOptions).map((key) => {
    const { amount, type } = spans[key];
    // Subtracting from 0 gives a plain 0 for the due time itself, where a negated amount would
    // give -0. Five minutes before gives 0 - 5 * 60,000 = -300,000.
    return { key, offset: 0 - amount * getMillisecondsFromType(type)!, title: text(key) };
  }));

const DEFAULT_REMINDER = false;
/**
 * A single reminder at the due time itself.
 */
const DEFAULT_REMINDERS_OFFSETS: readonly number[] = [0];

/** The reminders that a new task with a due date gets. */
export function useDefaultRemindersPreference() {
  const { data: settings, loading: defaultRemindersLoading } = useSubscription(taskUserSettingsQuery);
  // The memo keeps the copied array the same between renders until the settings change. The
  // defaults stand in while nothing is loaded, but a stored false or an empty list is kept.
  const preference = useMemo(
    () => ({
      defaultRemindersEnabled: settings?.defaultReminder ?? DEFAULT_REMINDER,
      defaultRemindersOffsets: settings?.defaultRemindersOffsets
        ? [...settings.defaultRemindersOffsets]
        : DEFAULT_REMINDERS_OFFSETS,
    }),
    [settings],
  );
  return { ...preference, defaultRemindersLoading };
}
