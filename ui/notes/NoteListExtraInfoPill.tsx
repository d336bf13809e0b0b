/*
 * Draws the small pills that go with a note in a list: one for its reminder, one for how many
 * tasks are done. InfoPills puts both on a wrapping line and draws nothing for a note that has
 * neither. ReminderPill and TasksPill choose text and colours from the row's data and the theme,
 * then leave the drawing to NoteListExtraInfoPill. NoteTextRow also uses TasksPill alone, when the
 * tasks have to move beside the date.
 */
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { getReminderDate, getShortReminderDate } from '../data/dateTexts';
import { useClock } from '../data/lifecycle';
import { I18NTable, translate } from '../i18n';
import {
  corners,
  HalcyonText,
  type IconComponent,
  looks,
  ReminderIcon,
  space,
  TaskIcon,
  useFontScale,
  useTheme,
} from '../kit';
import type { RowPresentation } from './presentation';

interface Props {
  colorBackground: string;
  colorText: string;
  /** The label is cut when there is no room for it. */
  ellipsis?: boolean;
  Icon: IconComponent;
  label: string;
  lineThrough?: boolean;
  numberOfLines?: number;
  style?: StyleProp<ViewStyle>;
}
/**
 * The caller's style comes last in the array, so it wins over the background and flexShrink set
 * here. With flexShrink 0 the pill keeps its full width in a row and its neighbours have to give
 * way.
 */
export const NoteListExtraInfoPill = ({
  colorBackground,
  colorText,
  ellipsis = true,
  Icon,
  label,
  lineThrough = false,
  numberOfLines = 1,
  style,
}: Props) => (
  <View style={[styles.pill, { flexShrink: ellipsis ? 1 : 0, backgroundColor: colorBackground }, style]}>
    <Icon size={13} color={colorText} />
    <HalcyonText
      numberOfLines={numberOfLines}
      style={[styles.label, { color: colorText, textDecorationLine: lineThrough ? 'line-through' : 'none' }]}
    >
      {label}
    </HalcyonText>
  </View>
);

type Reminder = Pick<
  RowPresentation,
  'reminderTime' | 'isReminderExist' | 'isReminderDone' | 'isDueTodayReminder'
>;
/**
 * A reminder can exist without a time, so either sign is enough. The time is compared with null,
 * not tested for truth, so a time of 0 still counts.
 */
export const hasReminder = ({ reminderTime, isReminderExist }: Reminder): boolean =>
  reminderTime !== null || isReminderExist;

function ReminderPill({
  reminderTime,
  isReminderDone,
  isDueTodayReminder,
  isShort,
}: Reminder & { isShort: boolean }) {
  const { notelist, pill, list } = useTheme();
  // Done wins over due: a reminder for today that has been ticked off gets the plain tag
  // background, the subtitle colour and a line through it.
  const isDue = isDueTodayReminder && !isReminderDone;
  const isLarge = useFontScale() > 1;
  // A null time gets here only when isReminderExist is set, since InfoPills asks hasReminder
  // first. Such a reminder shows the "no due date" text in place of a date.
  const date = useClock(() =>
    reminderTime === null
      ? translate(I18NTable.ReminderList, 'noDueDateTitle')
      : (isShort ? getShortReminderDate : getReminderDate)(reminderTime),
  );
  return (
    <NoteListExtraInfoPill
      Icon={ReminderIcon}
      label={date}
      // A date is never cut: on a narrow card, large type needs a second line.
      numberOfLines={isLarge ? 2 : 1}
      lineThrough={isReminderDone}
      colorBackground={isDue ? pill.backgroundColor : notelist.tagBackgroundColor}
      colorText={isReminderDone ? list.subtitleColor : isDue ? pill.labelColor : notelist.tagTextColor}
    />
  );
}

type Tasks = Pick<RowPresentation, 'tasksCompleted' | 'tasksTotal'>;
export function TasksPill({ tasksCompleted, tasksTotal }: Tasks) {
  const { notelist, list } = useTheme();
  // A total of 0 also serves as a switch: NoteTextRow passes tasksTotal 0 to InfoPills when it
  // draws this pill beside the date, so the count isn't shown twice. With 3 of 3 done the text is
  // "3/3" in the subtitle colour; "2/3" keeps the tag colour.
  if (tasksTotal === 0) return null;
  return (
    <NoteListExtraInfoPill
      Icon={TaskIcon}
      label={`${tasksCompleted}/${tasksTotal}`}
      ellipsis={false}
      colorBackground={notelist.tagBackgroundColor}
      colorText={tasksCompleted === tasksTotal ? list.subtitleColor : notelist.tagTextColor}
    />
  );
}

/** One line with a note's reminder and how many of its tasks are done. */
export function InfoPills({ isShort = false, ...row }: Reminder & Tasks & { isShort?: boolean }) {
  // Without this an empty View would remain, and the gap of the column around it would still leave
  // room for it.
  if (!hasReminder(row) && row.tasksTotal === 0) return null;
  return (
    <View style={styles.pills}>
      {hasReminder(row) && <ReminderPill {...row} isShort={isShort} />}
      <TasksPill {...row} />
    </View>
  );
}

/** A pill is as high as its line. */
export const pillLook = { ...looks.small, lineHeight: looks.detail.lineHeight };
const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space.xs,
    paddingHorizontal: space.sm,
    borderRadius: corners.round,
  },
  /** What has no room on one line breaks between day and time. */
  label: { ...pillLook, flexShrink: 1, textWrap: 'balance' } as TextStyle,
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: space.xs },
});
