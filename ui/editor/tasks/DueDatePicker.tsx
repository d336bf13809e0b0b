/*
 * Lets the user set, change or take off a task's due date in a sheet. One Date in state holds the
 * day and the time together, and the day buttons, the calendar and the time row all read and
 * replace it. Each render derives from it the value that the sheet gets, so the task itself isn't
 * touched here. Removing the date goes past that value and finishes with a choice made of nulls.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { addDaysToDate } from '../../data';
import { textsOf } from '../../i18n';
import {
  CloseIcon,
  corners,
  fonts,
  HalcyonText,
  looks,
  MonthCalendar,
  PickerSheet,
  space,
  useNavigation,
  useTheme,
} from '../../kit';
import { atTimeOf, type ChosenDueDate, deviceTimeZone, firstTimeOn, MORNING, shownDueDate } from './dueDates';
import { DueDateOptions, daysAhead } from './newTaskEvent';
import { TimeRow } from './TimeRow';

const text = textsOf('Tasks');
const noDate: ChosenDueDate = { dueDate: null, dueDateUIOption: null, timeZone: null };

/** When a task is to be done: on a day, or at a time of it. */
export const DueDatePicker: Screen = () => {
  useBar(null);
  const task = useNavigation<'DueDatePicker'>().getParam('task');
  // What the task came with. The remove button depends on this dueDate and not on the state, so
  // picking a first date doesn't bring it up.
  const { dueDate, dueDateUIOption } = task;
  // A task without a date starts at the present moment. One for a whole day starts at 9:00 of its
  // day on this device, whatever zone it was set in.
  const [date, setDate] = useState(() => shownDueDate(task));
  const [hasTime, setHasTime] = useState(Boolean(dueDate) && dueDateUIOption === 'date_time');
  const { actionMenu, selectionColor, pill } = useTheme();

  // A copy, because setHours changes a Date in place and would alter the state. With 18:00 in the
  // state and no time wanted, the value is 9:00 of the same day.
  const wholeDay = new Date(date);
  wholeDay.setHours(MORNING, 0, 0, 0);
  const chosen: ChosenDueDate = {
    dueDate: (hasTime ? date : wholeDay).getTime(),
    dueDateUIOption: hasTime ? 'date_time' : 'date_only',
    timeZone: deviceTimeZone(),
  };
  // Only the day is taken from the argument. Going from the 3rd at 18:30 to the 5th gives the 5th
  // at 18:30.
  const changeDay = (day: Date) => setDate(atTimeOf(day, date));
  const toggleTime = (isWanted: boolean) => {
    // Adding a time starts from a useful one for the chosen day. Taking it away leaves the state
    // alone, since wholeDay then sets the hour.
    if (isWanted) setDate(firstTimeOn(date));
    setHasTime(isWanted);
  };
  return (
    <PickerSheet title={text('dueDateTitle')} value={chosen}>
      {(finish) => (
        <>
          <View style={styles.days}>
            {Object.values(DueDateOptions).map((option) => {
              const day = addDaysToDate(new Date(), daysAhead[option]);
              // Compared as calendar days, since the two dates usually differ in their time.
              const isChosen = day.toDateString() === date.toDateString();
              return (
                <Pressable
                  key={option}
                  role="button"
                  aria-pressed={isChosen}
                  onPress={() => changeDay(day)}
                  style={[
                    styles.day,
                    isChosen
                      ? { backgroundColor: pill.backgroundColor, borderColor: pill.backgroundColor }
                      : { borderColor: actionMenu.dividerColor },
                  ]}
                >
                  <HalcyonText
                    numberOfLines={1}
                    maxFontSizeMultiplier={1.3}
                    style={[looks.body, isChosen && [fonts.main.semiBold, { color: selectionColor }]]}
                  >
                    {text(option)}
                  </HalcyonText>
                </Pressable>
              );
            })}
          </View>
          <MonthCalendar value={date} onChange={changeDay} />
          <TimeRow value={date} hasTime={hasTime} onChange={setDate} onToggle={toggleTime} />
          {dueDate ? (
            <Pressable role="button" onPress={() => finish(noDate)} style={styles.remove}>
              <CloseIcon color={actionMenu.destructiveTextColor} />
              <HalcyonText style={[looks.name, styles.label, { color: actionMenu.destructiveTextColor }]}>
                {text('removeDueDate')}
              </HalcyonText>
            </Pressable>
          ) : null}
        </>
      )}
    </PickerSheet>
  );
};

const styles = StyleSheet.create({
  days: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.sm,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
  },
  day: {
    flexGrow: 1,
    minHeight: 44,
    paddingHorizontal: space.sm,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: corners.round,
  },
  remove: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingHorizontal: space.lg,
  },
  label: { flexShrink: 1 },
});
