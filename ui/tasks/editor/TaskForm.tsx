/*
 * Draws the editor of one task from a draft of which it keeps no copy. Each edit goes out through
 * `onChange` as a partial draft, and the owner must hand the merged draft back before the text,
 * pills or flag show it. Choosing a date, reminders or a note, and deleting, go through callbacks
 * of their own. `onSave` carries no data, so the owner's draft has to be current when it is
 * called.
 */
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { TaskStatus } from '../../data/schemaEnums.generated';
import { MAX_REMINDERS } from '../../editor/tasks/dueDates';
import { textsOf } from '../../i18n';
import {
  ArrowDownIcon,
  BellIcon,
  barMargin,
  CalendarIcon,
  FilterPill,
  FlagIcon,
  FlagSetIcon,
  HalcyonText,
  HalcyonTextInput,
  HeaderImageButton,
  HeaderTextButton,
  looks,
  NoteIcon,
  type PictureLike,
  space,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  TrashIcon,
  useIconScale,
  useKeyboardHeight,
  useTheme,
} from '../../kit';
import { TASK_MAX_CONTENT_LENGTH } from '../operations/limits';
import { ringSize, TaskCheckBox } from '../TaskCheckBox';
import { formatDueDateForPill, formatTaskReminder } from '../texts/dueDates';
import type { Draft } from './draft';
import { labelOf } from './saveTask';

const text = textsOf('Tasks');

interface Props {
  /**
   * Its label is the text as typed. `labelOf` tidies it for the checkbox and the save button,
   * which stays disabled while a label such as "  " comes down to an empty string.
   */
  draft: Draft;
  isNew: boolean;
  noteLabel: string;
  /**
   * Gets just the fields that change, such as `{ flag: true }`. Putting that in place of the draft
   * would lose the rest.
   */
  onChange(part: Partial<Draft>): void;
  onChooseDueDate(): void;
  /**
   * Clearing the date with a plain `onChange({ dueDate: null })` would leave the reminders as they
   * were for the old date. `withDueDate` works out both together.
   */
  onRemoveDueDate(): void;
  /**
   * Out of reach here once the draft has `MAX_REMINDERS`. Removing one doesn't come this way: its
   * pill sends the filtered list through `onChange`.
   */
  onChooseReminders(): void;
  onChooseNote(): void;
  onDelete(): void;
  /**
   * Called by the save button and by the keyboard's done key, which submits instead of breaking
   * the line because the `multiline` field also has `blurOnSubmit`.
   */
  onSave(): void;
}
/**
 * `on` gathers the callbacks that go straight to a button or pill. `useIconScale` is called amid
 * the JSX, so an early return before it would change the order of hooks between renders, which
 * React doesn't allow.
 */
export function TaskForm({ draft, isNew, noteLabel, onChange, onSave, ...on }: Props) {
  const { list, errorColor, shortcutColor } = useTheme();
  const { label, dueDate, dueDateUIOption, timeZone, flag, status, reminders } = draft;
  const isDone = status === TaskStatus.Completed;
  // Becomes the bottom margin of the tools: a keyboard 300 high lifts them by 300, and the scroll
  // view gives up the room because its style lets it shrink.
  const keyboardHeight = useKeyboardHeight();
  return (
    <>
      <View style={styles.head}>
        <TooltipAnchor tooltipLocation={TooltipLocation.TasksEditorDefaultTaskNote} style={styles.anchor}>
          <Pressable
            role="button"
            accessibilityLabel={text('chooseNote', { NOTE: noteLabel })}
            onPress={on.onChooseNote}
            style={styles.note}
          >
            <NoteIcon size={16} />
            <HalcyonText
              look="detail"
              numberOfLines={1}
              style={[styles.noteName, { color: list.subtitleColor }]}
            >
              {noteLabel}
            </HalcyonText>
            <ArrowDownIcon size={16} />
          </Pressable>
        </TooltipAnchor>
        <HeaderTextButton isBold disabled={!labelOf(draft)} onPress={onSave}>
          {text('saveTask')}
        </HeaderTextButton>
      </View>
      <ScrollView keyboardShouldPersistTaps="always" style={styles.content} bounces={false}>
        <View style={styles.words}>
          <TaskCheckBox
            label={labelOf(draft) || text('taskPlaceholder')}
            isChecked={isDone}
            onPress={
              isNew ? undefined : () => onChange({ status: isDone ? TaskStatus.Open : TaskStatus.Completed })
            }
          />
          <HalcyonTextInput
            autoFocus={isNew}
            multiline
            blurOnSubmit
            returnKeyType="done"
            accessibilityLabel={text('taskPlaceholder')}
            placeholder={text('taskPlaceholder')}
            placeholderTextColor={list.subtitleColor}
            maxLength={TASK_MAX_CONTENT_LENGTH}
            value={label}
            onChangeText={(next) => onChange({ label: next })}
            onSubmitEditing={onSave}
            style={styles.field}
          />
        </View>
        <View style={[styles.pills, { paddingStart: space.lg + ringSize * useIconScale() + space.md }]}>
          {dueDate !== null && (
            <SetPill
              icon={CalendarIcon}
              label={formatDueDateForPill(dueDate, timeZone, dueDateUIOption)}
              onPress={on.onChooseDueDate}
              onRemove={on.onRemoveDueDate}
            />
          )}
          {reminders.map((reminder) => (
            <SetPill
              key={`${reminder.reminderDateUIOption} ${reminder.reminderDate}`}
              icon={BellIcon}
              label={formatTaskReminder(reminder, dueDate)}
              onRemove={() => onChange({ reminders: reminders.filter((one) => one !== reminder) })}
            />
          ))}
        </View>
      </ScrollView>
      <TooltipAnchor
        tooltipLocation={TooltipLocation.TasksEditorMetadata}
        position={TooltipPosition.TopLeft}
        style={styles.anchor}
      >
        <View style={[styles.tools, { marginBottom: keyboardHeight }]}>
          <HeaderImageButton
            image={CalendarIcon}
            accessibilityLabel={text('dueDateTitle')}
            onPress={on.onChooseDueDate}
          />
          <HeaderImageButton
            image={BellIcon}
            accessibilityLabel={text('remindersTitle')}
            disabled={reminders.length >= MAX_REMINDERS}
            onPress={on.onChooseReminders}
          />
          <HeaderImageButton
            image={flag ? FlagSetIcon : FlagIcon}
            tintColor={flag ? shortcutColor : undefined}
            accessibilityLabel={text('flagTask')}
            aria-pressed={flag}
            isRepeatable
            onPress={() => onChange({ flag: !flag })}
          />
          {!isNew && (
            <HeaderImageButton
              image={TrashIcon}
              tintColor={errorColor}
              accessibilityLabel={text('deleteTask')}
              onPress={on.onDelete}
              style={styles.last}
            />
          )}
        </View>
      </TooltipAnchor>
    </>
  );
}

interface PillProps {
  icon: PictureLike;
  label: string;
  onPress?: () => void;
  onRemove(): void;
}
/**
 * The label doubles as the pill's `id`, so the id changes with the text, for instance when another
 * due date is chosen.
 */
function SetPill({ icon, label, onPress, onRemove }: PillProps) {
  const { pill } = useTheme();
  return (
    <FilterPill
      id={label}
      icon={icon}
      label={label}
      labelColor={pill.filterLabelColor}
      background={pill.filterBackgroundColor}
      closeButtonColor={pill.filterCloseBtnColor}
      textStyles={looks.detail}
      onPress={onPress}
      onPressDelete={onRemove}
    />
  );
}

/**
 * The start padding of `pills` is set in the form because it depends on the icon scale. It adds up
 * the side padding of `words`, the ring and the gap, so that the pills line up with the text; a
 * change to those spaces in `words` is needed there, too. In `last`, the automatic margin takes
 * the free room and moves the delete button to the far end.
 */
const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingEnd: barMargin,
  },
  note: {
    minHeight: 44,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.lg,
  },
  noteName: { flexShrink: 1 },
  content: { flexShrink: 1 },
  words: {
    flexDirection: 'row',
    gap: space.md,
    minHeight: 56,
    paddingHorizontal: space.lg,
    paddingTop: space.sm,
    paddingBottom: space.md,
  },
  field: { flex: 1, ...looks.name },
  pills: { flexDirection: 'row', flexWrap: 'wrap', paddingEnd: space.lg },
  tools: { flexDirection: 'row', gap: space.sm, paddingHorizontal: barMargin },
  anchor: { flex: 0 },
  last: { marginStart: 'auto' },
});
