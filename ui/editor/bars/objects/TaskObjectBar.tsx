/*
 * Shows the buttons for a task, with icons and labels that reflect its due date, reminders and
 * flag. Each tap sends the kind together with the task as rendered, because
 * handleTaskObjectBarEvent passes that task on to the page. The bar holds no state of its own, so
 * a changed look needs a new task prop.
 */
import { textsOf } from '../../../i18n';
import {
  BellIcon,
  CalendarIcon,
  FlagIcon,
  FlagSetIcon,
  OverflowIcon,
  TrashIcon,
  useTheme,
} from '../../../kit';
import { MAX_REMINDERS } from '../../tasks/dueDates';
import { emitItem } from '../events';
import { AddDateIcon } from '../icons';
import { TaskObjectBarItemKind as Kind } from '../kinds';
import { ObjectBarView } from './ObjectBarView';

const text = textsOf('NoteEditor');

interface Props {
  owner: string;
  /**
   * Dates and reminders stay unknown because only their presence and number matter here.
   */
  task?: { dueDate?: unknown; reminders?: readonly unknown[]; flag?: boolean };
}
/**
 * Without a task the bar draws as if nothing were set: the add-date icon, an unset flag and a
 * reminder count of 0.
 */
export function TaskObjectBar({ owner, task = {} }: Props) {
  const { shortcutColor } = useTheme();
  const onPress = (kind: string) => emitItem(owner, { kind, task });
  return (
    <ObjectBarView
      barItems={[
        {
          identifier: Kind.DueDate,
          onPress,
          image: task.dueDate ? CalendarIcon : AddDateIcon,
          label: text('objectBarTaskDueDate'),
        },
        {
          identifier: Kind.Reminder,
          onPress,
          image: BellIcon,
          label: text('objectBarTaskReminder'),
          disabled: (task.reminders?.length ?? 0) >= MAX_REMINDERS,
        },
        {
          identifier: Kind.Flag,
          onPress,
          image: task.flag ? FlagSetIcon : FlagIcon,
          imageTintColor: task.flag ? shortcutColor : undefined,
          label: text(task.flag ? 'objectBarTaskUnflag' : 'objectBarTaskFlag'),
        },
        { identifier: Kind.Trash, onPress, image: TrashIcon, label: text('objectBarTaskDelete') },
        { identifier: Kind.Overflow, onPress, image: OverflowIcon, label: text('objectBarMore') },
      ]}
    />
  );
}
