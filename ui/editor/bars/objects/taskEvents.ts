import type { NoteTask } from '../../../../pages/editor/protocol';
import type { Editor } from '../../screen/Editor';
import { TaskObjectBarItemKind as Kind } from '../kinds';

export function handleTaskObjectBarEvent(
  { page }: Editor,
  { kind, task }: { kind: Kind; task: NoteTask },
): void {
  if (kind === Kind.DueDate) page?.send('taskSetDueDate', task);
  else if (kind === Kind.Reminder) page?.send('taskSetReminder', task);
  else if (kind === Kind.Flag) page?.send('taskSetFlag', task);
  else if (kind === Kind.Trash) page?.send('taskDelete', task);
}
