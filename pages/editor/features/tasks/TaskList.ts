import type { Node as PMNode } from 'prosemirror-model';
import { type EditorState, type Selection, TextSelection, type Transaction } from 'prosemirror-state';
import { uuid } from '../../../../core/ids';
import { keyOfTask, type NoteTaskGroup } from '../../protocol';
import { taskAt } from './commands';
import { dataOf, groupNode, groupsIn, newTask, taskOf, tasksOf } from './groups';

/** Whoever has written a letter so long ago is still writing. */
export const WRITING_MS = 3000;

/**
 * The tasks of the note. They are part of the document, so that they are edited and undone like everything else. They are
 * reported separately, since the note's text doesn't contain them.
 */
export class TaskList {
  /** Whether tasks are shown. If not, there is a notice in their place. */
  isOn = false;
  /** The last known tasks, which are used when the text is loaded again. */
  private known = new Map<string, NoteTaskGroup>();
  private reported: readonly PMNode[] = [];
  private written = { id: '', time: 0 };
  /** Goes on from a deleted task. If it vanishes as well, the note takes no more tasks. */
  private lastKept = '';
  /** The number of reports so far. An update that is based on an earlier one is too old. */
  private revision = 0;

  setUp(isOn: boolean, groups: readonly NoteTaskGroup[] = []): void {
    this.isOn = isOn;
    this.known = new Map(groups.map((group) => [group.noteLevelID, group]));
  }
  /** Returns the node for the markup of a group. */
  read(id: string, source: string): PMNode | null {
    if (!this.isOn || !id) return null;
    const group = this.known.get(id);
    return groupNode(id, source, group ? tasksOf(group) : []);
  }
  /** Call it when a document was loaded, which doesn't count as a change. */
  start(doc: PMNode): void {
    this.reported = this.in(doc);
  }
  private in(doc: PMNode): PMNode[] {
    return this.isOn ? groupsIn(doc).map(({ node }) => node) : [];
  }
  all(doc: PMNode): NoteTaskGroup[] {
    return this.isOn ? dataOf(this.in(doc)) : [...this.known.values()];
  }

  /** Null when nothing has changed since the last report. */
  takeChanges({ doc, selection }: EditorState): { revision: number; taskGroups: NoteTaskGroup[] } | null {
    const groups = this.in(doc);
    const isSame =
      groups.length === this.reported.length && groups.every((group, i) => group === this.reported[i]);
    if (isSame) return null;
    this.reported = groups;
    this.written = { id: selection.$head.parent.attrs.id, time: performance.now() };
    const taskGroups = dataOf(groups);
    this.keep(taskGroups);
    return { revision: ++this.revision, taskGroups };
  }
  /** Remembers the tasks of groups that are about to be added to the text. */
  keep(groups: readonly NoteTaskGroup[]): void {
    for (const group of groups) this.known.set(group.noteLevelID, group);
  }

  /**
   * The task in which somebody is writing just now. The next letters must not land in the words of others. Whoever has left the
   * page may have changed the task beside it.
   */
  private writtenIn({ selection }: EditorState): ReturnType<typeof taskAt> {
    const { id, time } = this.written;
    const isWriting = document.hasFocus() && performance.now() - time < WRITING_MS;
    const task = isWriting ? taskAt(selection.$head) : null;
    return task?.node.attrs.id === id && task?.node.textContent.trim() ? task : null;
  }
  /** Whether others have reworded it. */
  isOvertaken(state: EditorState, groups: readonly NoteTaskGroup[]): boolean {
    const written = this.writtenIn(state)?.node;
    return groups.some(({ children }) =>
      children.some(
        ({ noteLevelID, label }) => noteLevelID === written?.attrs.id && label !== written?.textContent,
      ),
    );
  }
  /** If others have deleted it, it goes on as a new one. */
  keepWritten(state: EditorState, groups: readonly NoteTaskGroup[], revision: number): Transaction | null {
    const task = this.writtenIn(state);
    if (task?.node.attrs.id === this.lastKept) return null;
    const group = state.selection.$head.node(-1)?.attrs.id;
    const others = groups.find(({ noteLevelID }) => noteLevelID === group)?.children;
    const isThere = ({ noteLevelID }: { noteLevelID: string }) => noteLevelID === task?.node.attrs.id;
    if (!task || !others || others.some(isThere) || revision !== this.revision) return null;
    this.lastKept = uuid();
    const tr = state.tr.setNodeMarkup(task.pos, null, { ...task.node.attrs, id: this.lastKept });
    return tr.setMeta('addToHistory', false);
  }
  /**
   * Takes over changes by others, which were made on the basis of the report with this revision. Null if the page has
   * reported something newer. The app then compares again.
   */
  update(
    state: EditorState,
    groups: readonly NoteTaskGroup[],
    revision: number,
    isWriting: boolean,
  ): Transaction | null {
    if (revision !== this.revision) return null;
    this.keep(groups);
    const { tr } = state;
    const line = isWriting ? state.selection.$head.parent : null;
    for (const { node, pos } of groupsIn(state.doc).reverse()) {
      const group = groups.find(({ noteLevelID }) => noteLevelID === node.attrs.id);
      if (group) replaceTasks(tr, pos, node, withEmptyLines(tasksOf(group), node, line));
    }
    return tr.setMeta('addToHistory', false);
  }
  /** Call it when an update was applied, so that it isn't reported back. */
  updated(doc: PMNode): void {
    this.reported = this.in(doc);
  }
}

/**
 * Keeps empty lines, which aren't reported as tasks, since the user may be about to write in them. A group without tasks also
 * shows one, which only stays if it is `written`, the line with the caret.
 */
function withEmptyLines(tasks: readonly PMNode[], group: PMNode, written: PMNode | null): PMNode[] {
  if (tasks.length && group.childCount === 1 && group.firstChild !== written) return [...tasks];
  const result = [...tasks];
  const places = new Map(tasks.map((task, i) => [task.attrs.id, i]));
  let at = 0;
  group.forEach((line) => {
    const place = places.get(line.attrs.id);
    if (place !== undefined) at = result.indexOf(tasks[place]!) + 1;
    else if (!line.textContent.trim()) result.splice(at++, 0, line);
  });
  return result.length ? result : [newTask()];
}

const isSame = (a: PMNode, b: PMNode): boolean => keyOfTask(taskOf(a)) === keyOfTask(taskOf(b));

/** Replaces only the range of tasks that differ, so that the caret stays and the rest can still be undone. */
function replaceTasks(tr: Transaction, pos: number, group: PMNode, tasks: readonly PMNode[]): void {
  const old = group.content.content;
  let start = 0;
  while (start < old.length && start < tasks.length && isSame(old[start]!, tasks[start]!)) start++;
  let end = 0;
  const rest = Math.min(old.length, tasks.length) - start;
  while (end < rest && isSame(old.at(-1 - end)!, tasks.at(-1 - end)!)) end++;
  const next = tasks.slice(start, tasks.length - end);
  const sizeOf = (nodes: readonly PMNode[]) => nodes.reduce((size, { nodeSize }) => size + nodeSize, 0);
  const from = pos + 1 + sizeOf(old.slice(0, start));
  const to = from + sizeOf(old.slice(start, old.length - end));
  if (from === to && !next.length) return;
  const caret = caretIn(tr.selection, from, to);
  tr.replaceWith(from, to, next);
  if (caret) setCaret(tr, from, next, caret);
}

/** The caret between the words of a task. */
interface Caret {
  task: string;
  before: string;
  behind: string;
}
function caretIn(
  { $head: { parent, parentOffset, pos } }: Selection,
  from: number,
  to: number,
): Caret | null {
  if (pos <= from || pos >= to) return null;
  const words = parent.textContent;
  return { task: parent.attrs.id, before: words.slice(0, parentOffset), behind: words.slice(parentOffset) };
}
function setCaret(tr: Transaction, from: number, tasks: readonly PMNode[], caret: Caret): void {
  const { task, before, behind } = caret;
  let at = from;
  // The empty line that a group without tasks shows. Otherwise the next letters would go into the text below.
  if (tasks.length === 1 && !tasks[0]!.childCount) tr.setSelection(TextSelection.create(tr.doc, at + 1));
  for (const { attrs, nodeSize, textContent: words } of tasks) {
    const offset = words.startsWith(before) ? before.length : Math.max(0, words.length - behind.length);
    if (attrs.id === task) tr.setSelection(TextSelection.create(tr.doc, at + 1 + offset));
    at += nodeSize;
  }
}
