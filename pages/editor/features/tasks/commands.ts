import type { Node as PMNode, ResolvedPos } from 'prosemirror-model';
import {
  type Command,
  type EditorState,
  Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { followDueDate } from '../../../../core/dueDates';
import { after, insertBlocks } from '../../core/blocks';
import type { NoteTask } from '../../protocol';
import { N, schema } from '../../schema';
import { groupsIn, newGroup, newTask, type TaskData } from './groups';

/** The task that contains a position. */
export function taskAt($pos: ResolvedPos): { node: PMNode; pos: number } | null {
  return $pos.parent.type === N.task ? { node: $pos.parent, pos: $pos.before() } : null;
}
function findTask(doc: PMNode, id: string): { node: PMNode; pos: number } | null {
  for (const group of groupsIn(doc)) {
    let at = group.pos + 1;
    for (const node of group.node.content.content) {
      if (node.attrs.id === id) return { node, pos: at };
      at += node.nodeSize;
    }
  }
  return null;
}

/** Inserts a task below the one with the caret, or else a new group. */
export const insertTask: Command = (state, dispatch) => {
  const task = taskAt(state.selection.$from);
  if (!task) return insertBlocks([newGroup()], true)(state, dispatch);
  const at = task.pos + task.node.nodeSize;
  const tr = state.tr.insert(at, newTask());
  dispatch?.(tr.setSelection(TextSelection.create(tr.doc, at + 1)).scrollIntoView());
  return true;
};

/**
 * Deletes a task, and its group if it was the last one. `caret` says in which direction the caret moves; null leaves it
 * where it is.
 */
function removeTask(tr: Transaction, pos: number, caret: -1 | 1 | null): Transaction {
  const $pos = tr.doc.resolve(pos);
  const { nodeSize } = $pos.nodeAfter!;
  const isLast = $pos.parent.childCount === 1;
  if (isLast) tr.replaceWith($pos.before(), $pos.after(), N.paragraph.create());
  else tr.delete(pos, pos + nodeSize);
  if (caret === null) return tr;
  const at = isLast ? $pos.before() + 1 : pos;
  return tr.setSelection(
    Selection.near(tr.doc.resolve(Math.min(at, tr.doc.content.size)), isLast ? 1 : caret),
  );
}

/** Enter in a task moves the text behind the caret to a new task. In an empty task, it ends the group. */
export const splitTask: Command = (state, dispatch) => {
  const { $from, $to } = state.selection;
  const task = taskAt($from);
  if (!task) return false;
  if (!dispatch) return true;
  const { tr } = state;
  if ($from.node(-1) !== $to.node(-1)) {
    const split = after(state, tr.deleteSelection(), splitTask);
    if (split) dispatch(split);
    return split !== null;
  }
  if (!$from.sameParent($to)) {
    // Each of the two tasks keeps its own date.
    tr.delete($to.start(), $to.pos).delete($from.after(), $to.before()).delete($from.pos, $from.end());
    dispatch(tr.setSelection(TextSelection.create(tr.doc, $from.pos + 2)).scrollIntoView());
    return true;
  }
  const { node, pos } = task;
  if (!node.content.size) {
    const group = $from.node(-1);
    if (group.childCount > 1) {
      const end = $from.after(-1);
      tr.insert(end, N.paragraph.create());
      tr.setSelection(TextSelection.create(tr.doc, end + 1)).delete(pos, pos + node.nodeSize);
    } else removeTask(tr, pos, 1);
    dispatch(tr.scrollIntoView());
    return true;
  }
  tr.delete($from.pos, $to.pos);
  const words = tr.doc.nodeAt(pos)!.textContent;
  const before = words.slice(0, $from.parentOffset);
  const rest = words.slice($from.parentOffset);
  if (!before) {
    // The task with its date moves down, and an empty one is added above it.
    tr.insert(pos, newTask());
    dispatch(tr.scrollIntoView());
    return true;
  }
  tr.delete($from.pos, $from.pos + rest.length);
  const at = $from.pos + 1;
  tr.insert(at, newTask(rest));
  dispatch(tr.setSelection(TextSelection.create(tr.doc, at + 1)).scrollIntoView());
  return true;
};

/** Backspace at the start of a task joins its text to the task above. An empty task is deleted. */
export const joinTaskBackward: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  const task = taskAt($from);
  if (!task || !empty || $from.parentOffset) return false;
  const { node, pos } = task;
  const before = state.doc.resolve(pos).nodeBefore;
  const { tr } = state;
  if (!node.content.size) removeTask(tr, pos, -1);
  else if (before) {
    tr.delete(pos, pos + node.nodeSize).insert(pos - 1, schema.text(node.textContent));
    tr.setSelection(TextSelection.create(tr.doc, pos - 1));
  }
  if (tr.docChanged) dispatch?.(tr.scrollIntoView());
  return true;
};
export const joinTaskForward: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  const task = taskAt($from);
  if (!task || !empty || $from.parentOffset < $from.parent.content.size) return false;
  const at = task.pos + task.node.nodeSize;
  const next = state.doc.resolve(at).nodeAfter;
  if (!next) return true;
  const { tr } = state;
  tr.delete(at, at + next.nodeSize);
  if (next.content.size) tr.insert($from.pos, schema.text(next.textContent));
  dispatch?.(tr.setSelection(TextSelection.create(tr.doc, $from.pos)).scrollIntoView());
  return true;
};

/**
 * Deletes the selected text if it reaches from a task beyond its group. Otherwise only one of several pasted lines would fit
 * in. Null for any other selection.
 */
export function leaveTasks({ selection, tr }: EditorState): Transaction | null {
  const { $from, $to } = selection;
  if (!taskAt($from) || $from.node(-1) === $to.node(-1)) return null;
  tr.deleteSelection();
  return tr.setSelection(Selection.near(tr.doc.resolve(Math.min($from.pos, tr.doc.content.size))));
}

/** Pastes each line as a task. */
export function pasteTasks(state: EditorState, text: string): Transaction {
  const { tr } = state;
  const [first = '', ...lines] = text.split(/\s*\n\s*/).filter((line, i) => line.trim() || i === 0);
  tr.insertText(first);
  const { $head } = tr.selection;
  if (lines.length && $head.parent.type === N.task) {
    tr.insert(
      $head.after(),
      lines.map((line) => newTask(line)),
    );
    const end = $head.after() + lines.reduce((size, line) => size + line.length + 2, 0);
    tr.setSelection(TextSelection.create(tr.doc, end - 1));
  }
  return tr.scrollIntoView();
}

const change =
  (id: string, what: (data: TaskData) => Partial<TaskData>): Command =>
  (state, dispatch) => {
    const task = findTask(state.doc, id);
    if (!task) return false;
    const data = { ...task.node.attrs.data, ...what(task.node.attrs.data) };
    dispatch?.(state.tr.setNodeMarkup(task.pos, null, { ...task.node.attrs, data }));
    return true;
  };

export const tickTask = (id: string): Command =>
  change(id, ({ status }) => ({ status: status === 'open' ? 'completed' : 'open' }));
export const flagTask = (id: string): Command => change(id, ({ flag }) => ({ flag: !flag }));
export const deleteTask =
  (id: string): Command =>
  (state, dispatch) => {
    const task = findTask(state.doc, id);
    if (task) dispatch?.(removeTask(state.tr, task.pos, -1).scrollIntoView());
    return task !== null;
  };

export type DueDate = Pick<NoteTask, 'dueDate' | 'dueDateUIOption' | 'timeZone'>;
export const setDueDate = (id: string, due: DueDate): Command =>
  change(id, ({ reminders = [], ...before }) => ({
    ...due,
    reminders: reminders.flatMap((reminder) => {
      if (reminder.reminderDateUIOption !== 'relative_to_due') return reminder;
      const reminderDate = followDueDate(reminder, before, due);
      return reminderDate === null ? [] : { ...reminder, reminderDate };
    }),
  }));
export const addReminders = (id: string, more: NonNullable<NoteTask['reminders']>): Command =>
  change(id, ({ reminders = [] }) => ({ reminders: [...reminders, ...more] }));
export const removeReminder = (id: string, reminderID: string): Command =>
  change(id, ({ reminders = [] }) => ({
    reminders: reminders.filter(({ noteLevelID }) => noteLevelID !== reminderID),
  }));

/** Moves the caret to the next task. Browsers don't always find it, since there are dates in between. */
export const toNextTask =
  (direction: 'up' | 'down'): Command =>
  (state, dispatch, view) => {
    const { $head, empty } = state.selection;
    if (!empty || !$head.depth || !view?.endOfTextblock(direction)) return false;
    const isUp = direction === 'up';
    const $edge = state.doc.resolve(isUp ? $head.before() : $head.after());
    const beside = isUp ? $edge.nodeBefore : $edge.nodeAfter;
    const group = beside?.type === N.task_group ? beside : null;
    const next = group ? (isUp ? group.lastChild! : group.firstChild!) : beside;
    if (next?.type !== N.task) return false;
    // Also cross the edge of the group.
    const start = $edge.pos + (isUp ? -next.nodeSize - (group ? 1 : 0) : group ? 1 : 0) + 1;
    const at = start + Math.min($head.parentOffset, next.content.size);
    dispatch?.(state.tr.setSelection(TextSelection.create(state.doc, at)).scrollIntoView());
    return true;
  };
