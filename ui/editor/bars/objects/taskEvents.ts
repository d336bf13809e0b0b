import type { NoteTask } from '../../../../pages/editor/protocol';
import { textsOf } from '../../../i18n';
import { type ActionSheetOption, BellIcon, CalendarIcon, FlagIcon, TrashIcon } from '../../../kit';
import type { Editor } from '../../screen/Editor';
import { TaskObjectBarItemKind as Kind } from '../kinds';
import { showSections } from './objectEvents';
import { MAX_REMINDERS } from './TaskObjectBar';

const text = textsOf('NoteEditor');

const functions = {
  [Kind.DueDate]: 'taskSetDueDate',
  [Kind.Reminder]: 'taskSetReminder',
  [Kind.Flag]: 'taskSetFlag',
  [Kind.Trash]: 'taskDelete',
} as const;

export function handleTaskObjectBarEvent(
  editor: Editor,
  { kind, task }: { kind: Kind; task: NoteTask },
): void {
  if (kind === Kind.Overflow)
    showSections(editor, [{ key: 'task', title: null, data: inWords(editor, task) }]);
  else editor.page?.send(functions[kind], task);
}

/** What the bar has, for those who would rather read it. */
function inWords({ page }: Editor, task: NoteTask): ActionSheetOption[] {
  const row = (kind: keyof typeof functions, title: string, image: ActionSheetOption['image']) => ({
    key: kind,
    title,
    image,
    onDismissAfterPress: () => page?.send(functions[kind], task),
  });
  return [
    row(Kind.DueDate, text('objectBarTaskDueDate'), CalendarIcon),
    {
      ...row(Kind.Reminder, text('objectBarTaskReminder'), BellIcon),
      isDisabled: (task.reminders?.length ?? 0) >= MAX_REMINDERS,
    },
    row(Kind.Flag, text(task.flag ? 'objectBarTaskUnflag' : 'objectBarTaskFlag'), FlagIcon),
    { ...row(Kind.Trash, text('objectBarTaskDelete'), TrashIcon), isDestructive: true },
  ];
}
