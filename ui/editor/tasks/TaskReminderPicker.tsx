/*
 * Collects new reminders for a task, from a list of suggestions or from a calendar with a time.
 * The suggestions are relative to the due date while that lies ahead, and otherwise count from
 * now. The ticked options and the calendar's moment become reminders anew on each render, and the
 * sheet gets them as one list. Whether there is a moment also decides which of the two steps is
 * shown. Reminders that the task already has appear as ticked, but aren't in the answer.
 */
import { useRef, useState } from 'react';
import { View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import {
  ActionSheetRowTitle,
  Band,
  MonthCalendar,
  PickerSheet,
  useFocusOfSteps,
  useNavigation,
} from '../../kit';
import { AddDateIcon } from '../bars/icons';
import { atTimeOf, type ChosenReminder, deviceTimeZone, MAX_REMINDERS, nextHour } from './dueDates';
import {
  getMomentFromReminderOption,
  getRelativeReminderOptionFromMoment,
  getReminderOptionFromMoment,
  isOptionDisabled,
  ReminderOptions,
  ReminderRelativeOptions,
  type TaskReminder,
} from './reminderOptions';
import { TimeRow } from './TimeRow';

const text = textsOf('Tasks');
type Option = ReminderOptions | ReminderRelativeOptions;

/** When a task is to be remembered; several times can be chosen. */
export const TaskReminderPicker: Screen = () => {
  useBar(null);
  const { dueDate: due, reminders = [] } = useNavigation<'TaskReminderPicker'>().getParam('task');
  /** What the choices count from. Once that has passed, they count from now. */
  const [dueDate] = useState(due && due > Date.now() ? due : null);
  const [chosen, setChosen] = useState<readonly Option[]>([]);
  /** Chosen in the calendar, while that is open. */
  const [moment, setMoment] = useState<Date>();

  // The filter drops null and undefined dates. The cast is needed because the pick's type still
  // allows them.
  const set = reminders.filter(({ reminderDate }) => reminderDate != null) as readonly TaskReminder[];
  const options: Option[] = Object.values(dueDate ? ReminderRelativeOptions : ReminderOptions);
  // Finds the suggestion that an existing reminder matches, within the kind now listed. With a due
  // date ahead, an absolute reminder gives undefined and ticks nothing, even if it falls on the
  // same minute as a suggestion.
  const optionOf = ({ reminderDate, reminderDateUIOption }: TaskReminder) => {
    if (dueDate && reminderDateUIOption === 'relative_to_due')
      return getRelativeReminderOptionFromMoment(reminderDate, dueDate);
    return dueDate || reminderDateUIOption !== 'date_time'
      ? undefined
      : getReminderOptionFromMoment(reminderDate);
  };
  // Three existing reminders and two ticked ones make five, which is full. The moment needn't be
  // counted: the calendar opens only while there is room for one more.
  const isFull = reminders.length + chosen.length >= MAX_REMINDERS;
  // The offset is negative before the due date: two hours earlier is -7,200,000. A relative
  // reminder needs a dueDate, which both callers below ensure.
  const reminderAt = (date: Date, isRelative: boolean): ChosenReminder => ({
    reminderDate: date.getTime(),
    reminderDateUIOption: isRelative ? 'relative_to_due' : 'date_time',
    timeZone: deviceTimeZone(),
    dueDateOffset: isRelative ? date.getTime() - dueDate! : null,
  });
  const wanted = chosen.map((option) =>
    reminderAt(getMomentFromReminderOption(option, dueDate), Boolean(dueDate)),
  );
  // A moment from the calendar is absolute, even for a task with a due date.
  if (moment) wanted.push(reminderAt(moment, false));

  // Both steps put this ref on their part, the calendar or the row that opens it, so the focus can
  // follow the change.
  const step = useRef<View>(null);
  useFocusOfSteps(step, moment !== undefined);

  const toggle = (option: Option) =>
    setChosen(chosen.includes(option) ? chosen.filter((one) => one !== option) : [...chosen, option]);
  return (
    <PickerSheet
      title={text('remindersTitle')}
      value={wanted}
      isDoneDisabled={moment !== undefined && moment.getTime() <= Date.now()}
      onBack={moment && (() => setMoment(undefined))}
    >
      {() =>
        moment ? (
          <View ref={step}>
            <MonthCalendar value={moment} onChange={(day) => setMoment(atTimeOf(day, moment))} />
            <TimeRow value={moment} hasTime onChange={setMoment} />
          </View>
        ) : (
          <>
            {options.map((option) => {
              // Kept apart from isSet, because a ticked option must stay enabled when the list is
              // full. Otherwise it couldn't be taken back.
              const isChosen = chosen.includes(option);
              const isSet = set.some((reminder) => optionOf(reminder) === option);
              return (
                <ActionSheetRowTitle
                  key={option}
                  role="checkbox"
                  title={text(option)}
                  isSelected={isChosen || isSet}
                  isDisabled={isOptionDisabled(option, dueDate, set) || (isFull && !isChosen)}
                  onPress={() => toggle(option)}
                />
              );
            })}
            <Band />
            <View ref={step}>
              <ActionSheetRowTitle
                title={text('chooseDateAndTime')}
                image={AddDateIcon}
                isDisabled={isFull}
                onPress={() => setMoment(nextHour())}
              />
            </View>
          </>
        )
      }
    </PickerSheet>
  );
};
