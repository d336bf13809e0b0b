/*
 * Draws a row for the day and one for the time, with at most one of them open and its picker below
 * it. The parent owns the date: a pick is handed up through onDateChanged and comes back as the
 * date prop. While there is no date the rows show placeholders, and the time field starts from the
 * moment the view was first drawn.
 */
import { type ReactNode, useContext, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { PasscodeContext } from '../../account/lock/PasscodeContext';
import { calendarDaysFromNow, formatLongDateForLocale, formatShortTimeForLocale } from '../../data';
import { textsOf } from '../../i18n';
import {
  animateNextLayout,
  CalendarIcon,
  ClockIcon,
  GrowingIcons,
  HalcyonText,
  looks,
  MonthCalendar,
  type PictureLike,
  space,
  TimeField,
  TintedPicture,
  textAlignEnd,
  useTheme,
} from '../../kit';
import { recordReminderEvent } from './events';

const text = textsOf('Reminders');

/**
 * The object gives the values, and the type of the same name is their union, 0 | 1.
 */
const ReminderRowTypes = { Date: 0, Time: 1 } as const;
type ReminderRowTypes = (typeof ReminderRowTypes)[keyof typeof ReminderRowTypes];

interface RowProps {
  icon: PictureLike;
  rowName: string;
  /**
   * Undefined while no date is set; the row then shows its placeholder.
   */
  value: string | undefined;
  rowType: ReminderRowTypes;
  hasBorder?: boolean;
  isOpen: boolean;
  onPress(rowName: string): void;
}
function ReminderRow({ icon, rowName, value, rowType, hasBorder, isOpen, onPress }: RowProps) {
  const { addReminder, primaryColor, list } = useTheme();
  const placeholder = text(rowType === ReminderRowTypes.Date ? 'addDateRowLabel' : 'addTimeRowLabel');
  return (
    <Pressable
      role="button"
      aria-expanded={isOpen}
      onPress={() => onPress(rowName)}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: list.highlightColor }]}
    >
      <GrowingIcons>
        <TintedPicture picture={icon} tint={addReminder.iconColor} style={styles.icon} />
      </GrowingIcons>
      <View
        style={[
          styles.body,
          hasBorder && { borderBottomWidth: 1, borderBottomColor: addReminder.dividerColor },
        ]}
      >
        <HalcyonText style={[looks.name, styles.name, { color: addReminder.titleColor }]}>
          {rowName}
        </HalcyonText>
        <HalcyonText style={[looks.name, styles.value, { color: primaryColor }]}>
          {value ?? placeholder}
        </HalcyonText>
      </View>
    </Pressable>
  );
}

/** Today and tomorrow by their names. */
function dayText(date: Date): string {
  // Only 0 and 1 have names; every other count, past days included, gives the long date.
  const days = calendarDaysFromNow(date.getTime());
  return days === 0 ? text('today') : days === 1 ? text('tomorrow') : formatLongDateForLocale(date);
}

/** Scrolls to the picker, which on a low screen opens below the edge. */
const bringIntoSight = (picker: View | null): void =>
  (picker as Partial<HTMLElement> | null)?.scrollIntoView?.({ block: 'nearest', behavior: 'smooth' });

interface Props {
  date: Date | undefined;
  onDateChanged(date: Date): void;
  hasReminder: boolean;
}
/** The day and the time, each with what it is chosen with below it. */
export function ReminderCollapsibleView({ date, onDateChanged, hasReminder }: Props) {
  const { addReminder } = useTheme();
  // While this is false no picker is drawn, but the row stays open in state, so the picker returns
  // once it turns true.
  const { isAuthorized } = useContext(PasscodeContext);
  // The name of the open row, undefined when both are closed. The names serve as keys, so the two
  // translations have to differ.
  const [open, setOpen] = useState<string>();
  // Taken once, so that the time doesn't move on with each redraw while no date is set.
  const [now] = useState(() => new Date());
  const shown = date ?? now;
  /** The time's field passes through others on its way to the one that is meant. */
  const isTold = useRef(false);
  const toggle = (rowName: string) => {
    // Opening or closing a row starts a new choice, which may be recorded again.
    isTold.current = false;
    // Comes before setOpen, whose redraw is the layout to animate.
    animateNextLayout();
    setOpen(open === rowName ? undefined : rowName);
  };
  const choose = (chosen: Date) => {
    // One event for each opening, however many values follow: a time field that reports 1:00,
    // 10:00 and 10:30 calls onDateChanged three times but records once.
    if (!isTold.current) recordReminderEvent('set-reminder', hasReminder);
    isTold.current = true;
    onDateChanged(chosen);
  };
  const chooseDay = (day: Date) => {
    // A picked day closes the calendar. The time field calls choose directly and stays open, as
    // its value may still be incomplete.
    setOpen(undefined);
    // A copy, because setHours changes the object in place and this one came from the calendar.
    const chosen = new Date(day);
    // Keeps the hour and minute shown and drops the rest: with 5 March, 14:37:20 shown, picking 9
    // March gives 9 March, 14:37:00. Without a date, the time comes from `now`.
    chosen.setHours(shown.getHours(), shown.getMinutes(), 0, 0);
    choose(chosen);
  };
  // Called as a function, not used as a component: a component defined in here would be a new type
  // at each draw, and its open picker would be mounted afresh. `date && value` holds back texts
  // that were worked out from `now` alone.
  const row = (
    rowType: ReminderRowTypes,
    rowName: string,
    icon: PictureLike,
    value: string,
    picker: ReactNode,
  ) => (
    <>
      <ReminderRow
        {...{ icon, rowName, rowType }}
        value={date && value}
        hasBorder={rowType === ReminderRowTypes.Date}
        isOpen={open === rowName}
        onPress={toggle}
      />
      {open === rowName && isAuthorized ? <View ref={bringIntoSight}>{picker}</View> : null}
    </>
  );
  return (
    <View>
      {row(
        ReminderRowTypes.Date,
        text('dateRowName'),
        CalendarIcon,
        dayText(shown),
        <MonthCalendar value={date} onChange={chooseDay} />,
      )}
      {row(
        ReminderRowTypes.Time,
        text('timeRowName'),
        ClockIcon,
        formatShortTimeForLocale(shown),
        <TimeField
          opensAtOnce
          accessibilityLabel={text('timeRowName')}
          value={shown}
          onChange={choose}
          style={{
            alignSelf: 'center',
            color: addReminder.titleColor,
            fontSize: looks.title.fontSize,
            minHeight: 50,
          }}
        />,
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 50, flexDirection: 'row', gap: space.lg, paddingStart: space.lg },
  icon: { alignSelf: 'center' },
  // The line under it begins below the name, as in every list.
  body: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingEnd: space.lg,
    paddingVertical: space.sm,
  },
  name: { flex: 1 },
  value: { flexShrink: 1, textAlign: textAlignEnd },
});
