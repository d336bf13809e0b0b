import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { isLate } from '../../../core/dueDates';
import { useSubscription } from '../../data/client';
import { useListedName } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import {
  BellIcon,
  CalendarIcon,
  FlagSetIcon,
  HalcyonText,
  type IconComponent,
  isTypeLarge,
  looks,
  NoteIcon,
  space,
  useFontScale,
  useTheme,
} from '../../kit';
import { VIEW_ONLY_OPACITY } from '../operations/limits';
import { ringSize, TaskCheckBox } from '../TaskCheckBox';
import { formatDueDateForKingdom, formatTaskReminder } from '../texts/dueDates';
import { type ListedTask, mayChangeQuery } from './documents';
import { nameLines } from './nameLines';
import { type Detail, isOpen, type Row } from './rows';

const text = textsOf('Tasks');

/** The next one that will ring. */
const nextReminder = ({ reminders }: ListedTask) =>
  (reminders ?? [])
    .flatMap(({ reminderDate, ...reminder }) =>
      reminderDate && reminderDate > Date.now() ? { ...reminder, reminderDate } : [],
    )
    .sort((a, b) => a.reminderDate - b.reminderDate)[0];

interface Shown {
  icon: IconComponent;
  text(): string;
  isLate?(): boolean;
  /** A name may be cut, a date never. */
  isName?: boolean;
}
/**
 * The parts of the second line. To measure thousands of rows only their number is needed, so their texts are written later.
 */
function detailsOf(task: ListedTask, hides: readonly Detail[], noteName = ''): Shown[] {
  const { dueDate, timeZone, dueDateUIOption } = task;
  const reminder = isOpen(task) && !hides.includes('reminder') ? nextReminder(task) : undefined;
  const details: (Shown | false)[] = [
    dueDate !== null &&
      !hides.includes('date') && {
        icon: CalendarIcon,
        text: () => formatDueDateForKingdom(dueDate, timeZone, dueDateUIOption),
        isLate: () => isOpen(task) && isLate({ dueDate, timeZone, dueDateUIOption }),
      },
    reminder !== undefined && { icon: BellIcon, text: () => formatTaskReminder(reminder, dueDate) },
    !hides.includes('note') && { icon: NoteIcon, text: () => noteName, isName: true },
  ];
  return details.filter((detail) => detail !== false);
}

const { lineHeight } = looks.body;
const detailHeight = space.xs + looks.detail.lineHeight;
const flagSize = 20;
/** The room above and below the texts. A row with only a name has more, so that a finger can hit it. */
const roomAround = (hasDetails: boolean): number => (hasDetails ? 10.5 : 14.5);

/** In a list of this width. */
export function taskRowHeight(
  { task, hides }: Extract<Row, { kind: 'task' }>,
  fontScale: number,
  width: number,
): number {
  const details = detailsOf(task, hides).length;
  const detailLines = isTypeLarge(fontScale) ? details : Math.min(1, details);
  const beside = 2 * space.lg + space.md + (task.flag ? space.sm : 0);
  const room = width - beside - (ringSize + (task.flag ? flagSize : 0)) * fontScale;
  const name = nameLines(task.label, { look: 'body', room, fontScale }) * lineHeight;
  return Math.max(1, fontScale) * (name + detailLines * detailHeight + 2 * roomAround(details > 0));
}

interface Props {
  task: ListedTask;
  hides: readonly Detail[];
  isLast: boolean;
  /** It was ticked or reopened a moment ago. */
  isTurned: boolean;
  /** Only there to redraw the row every minute, since its date may have become overdue. */
  minute: number;
  onTick(task: ListedTask): void;
  onPress(task: ListedTask): void;
}
export const TaskRow = memo(function TaskRow({ task, hides, isLast, isTurned, onTick, onPress }: Props) {
  const { list, errorColor, shortcutColor } = useTheme();
  const { data: mayChange = true } = useSubscription(mayChangeQuery, { id: task.parent.id });
  const fontScale = useFontScale();
  const isDone = isOpen(task) === isTurned;
  const details = detailsOf(task, hides, useListedName(task.parent));
  /** With large letters each detail has a line of its own, so that no date is cut. */
  const isStacked = isTypeLarge(fontScale);
  const paddingTop = Math.max(1, fontScale) * roomAround(details.length > 0);
  return (
    <View style={[styles.row, !mayChange && { opacity: VIEW_ONLY_OPACITY }]}>
      {/* Level with the first line. */}
      <View style={[styles.box, { marginTop: paddingTop, height: lineHeight * fontScale }]}>
        <TaskCheckBox
          label={task.label}
          isChecked={isDone}
          onPress={mayChange ? () => onTick(task) : undefined}
        />
      </View>
      <Pressable
        role="button"
        disabled={!mayChange}
        onPress={() => onPress(task)}
        style={({ pressed }) => [
          styles.content,
          { paddingTop },
          pressed && { backgroundColor: list.highlightColor },
        ]}
      >
        <View style={styles.title}>
          <HalcyonText
            look="body"
            numberOfLines={isStacked ? 2 : 1}
            style={{ flex: 1, color: isDone ? list.subtitleColor : list.titleColor }}
          >
            {task.label}
          </HalcyonText>
          {task.flag && (
            <View role="img" accessibilityLabel={text('flagged')}>
              <FlagSetIcon size={flagSize} color={shortcutColor} />
            </View>
          )}
        </View>
        {details.length > 0 && (
          <View style={isStacked ? styles.stacked : styles.details}>
            {details.map(({ icon: Icon, text: write, isLate: isRed, isName }, i) => {
              const detail = write();
              const color = !isDone && isRed?.() ? errorColor : list.subtitleColor;
              return (
                // If there isn't enough room, the last part is cut.
                <View key={detail} style={[styles.detail, i === details.length - 1 && styles.last]}>
                  <Icon size={16} color={color} />
                  <HalcyonText
                    look="detail"
                    numberOfLines={1}
                    adjustsFontSizeToFit={isStacked && !isName}
                    style={[isStacked ? { flex: 1 } : styles.words, { color }]}
                  >
                    {detail}
                  </HalcyonText>
                </View>
              );
            })}
          </View>
        )}
        {!isLast && <View style={[styles.divider, { borderBottomColor: list.dividerColor }]} />}
      </Pressable>
    </View>
  );
});

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', paddingStart: space.lg },
  box: { alignSelf: 'flex-start', justifyContent: 'center', marginEnd: space.sm },
  // The ring that shows the keyboard's focus has room beside the words. The line begins below these.
  content: { flex: 1, gap: space.xs, paddingStart: space.xs, paddingEnd: space.lg },
  divider: { position: 'absolute', start: space.xs, end: 0, bottom: 0, borderBottomWidth: 1 },
  title: { flexDirection: 'row', gap: space.sm },
  details: { flexDirection: 'row', gap: space.md },
  stacked: { gap: space.xs },
  detail: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  last: { flexShrink: 1 },
  words: { flexShrink: 1 },
});
