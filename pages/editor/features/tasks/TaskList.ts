import type { Node as PMNode } from 'prosemirror-model';
import { type EditorState, TextSelection, type Transaction } from 'prosemirror-state';
import type { NoteTaskGroup } from '../../protocol';
import { dataOf, groupNode, groupsIn, taskOf, tasksOf } from './groups';

/**
 * The note's tasks beside its text. They are part of the document, so that they are written and undone like everything
 * else, and reported on their own, since the text doesn't change with them.
 */
export class TaskList {
  /** Otherwise a notice stands in their place. */
  isOn = false;
  private given = new Map<string, NoteTaskGroup>();
  private reported: readonly PMNode[] = [];
  /** Counts the reports: an update that doesn't know of the last one is too old. */
  private revision = 0;

  setUp(isOn: boolean, groups: readonly NoteTaskGroup[] = []): void {
    this.isOn = isOn;
    this.given = new Map(groups.map((group) => [group.noteLevelID, group]));
  }
  /** What the markup of a group is read as. */
  read(id: string, source: string): PMNode | null {
    if (!this.isOn || !id) return null;
    const group = this.given.get(id);
    return groupNode(id, source, group ? tasksOf(group) : []);
  }
  /** The document was loaded, which is no change. */
  start(doc: PMNode): void {
    this.reported = this.in(doc);
  }
  private in(doc: PMNode): PMNode[] {
    return this.isOn ? groupsIn(doc).map(({ node }) => node) : [];
  }
  all(doc: PMNode): NoteTaskGroup[] {
    return this.isOn ? dataOf(this.in(doc)) : [...this.given.values()];
  }

  /** Null when nothing has changed since the last report. */
  takeChanges(doc: PMNode): { revision: number; taskGroups: NoteTaskGroup[] } | null {
    const groups = this.in(doc);
    const isSame =
      groups.length === this.reported.length && groups.every((group, i) => group === this.reported[i]);
    if (isSame) return null;
    this.reported = groups;
    return { revision: ++this.revision, taskGroups: dataOf(groups) };
  }

  /** Takes in what others have changed; null when the page has gone on meanwhile, or has it already. */
  update(state: EditorState, groups: readonly NoteTaskGroup[], revision: number): Transaction | null {
    if (revision !== this.revision || this.takeChanges(state.doc)) {
      // The app doesn't know the last words yet; it hears of them now and compares again.
      return null;
    }
    for (const group of groups) this.given.set(group.noteLevelID, group);
    const { tr } = state;
    for (const { node, pos } of groupsIn(state.doc).reverse()) {
      const group = groups.find(({ noteLevelID }) => noteLevelID === node.attrs.id);
      const tasks = group ? tasksOf(group) : [];
      if (!tasks.length || isSame(node, tasks)) continue;
      const next = groupNode(node.attrs.id, node.attrs.source, tasks);
      const caret = caretIn(state, pos, node);
      tr.replaceWith(pos, pos + node.nodeSize, next);
      if (caret) setCaret(tr, pos, next, caret);
    }
    return tr.docChanged ? tr.setMeta('addToHistory', false) : null;
  }
  /** An update is in the document now, and nobody needs to hear of it. */
  updated(doc: PMNode): void {
    this.reported = this.in(doc);
  }
}

const isSame = (group: PMNode, tasks: readonly PMNode[]): boolean =>
  group.childCount === tasks.length &&
  tasks.every((task, i) => JSON.stringify(taskOf(task)) === JSON.stringify(taskOf(group.child(i))));

interface Caret {
  task: string;
  offset: number;
}
function caretIn({ selection }: EditorState, pos: number, group: PMNode): Caret | null {
  const { $head } = selection;
  const isInside = $head.pos > pos && $head.pos < pos + group.nodeSize;
  return isInside ? { task: $head.parent.attrs.id, offset: $head.parentOffset } : null;
}
function setCaret(tr: Transaction, pos: number, group: PMNode, { task, offset }: Caret): void {
  group.forEach((node, at) => {
    if (node.attrs.id !== task) return;
    const place = pos + 2 + at + Math.min(offset, node.content.size);
    tr.setSelection(TextSelection.create(tr.doc, place));
  });
}
