import type { Mark, Node as PMNode } from 'prosemirror-model';
import { type EditorState, Selection } from 'prosemirror-state';
import type { Mapping } from 'prosemirror-transform';
import type { TitlePlace } from '../features/head/Head';
import { MovingSelection } from './MovingSelection';

const maxBookmarks = 20;
/** Where the caret was when the note got the focus, and behind what was brought there since. */
export const FOCUS_PLACE = 'focus';

interface Entry {
  place: MovingSelection;
  isLineEmpty: boolean;
  /** Whether anything in the note has changed since, if only to be changed back. */
  isOld?: boolean;
  /** Absent when the text had the caret. */
  title: TitlePlace | undefined;
  /** What a button or shortcut had just chosen for the next letters. */
  marks: readonly Mark[] | null;
}

/** Selections that the app comes back to after a dialog or the reading of a file. They end with their text. */
export class Bookmarks {
  private readonly entries = new Map<string, Entry>();

  set(id: string, selection: Selection, title?: TitlePlace, marks: Entry['marks'] = null): void {
    this.entries.delete(id);
    const isLineEmpty = !selection.$from.parent.content.size;
    this.entries.set(id, { place: new MovingSelection(selection), isLineEmpty, title, marks });
    if (this.entries.size > maxBookmarks) this.entries.delete(this.entries.keys().next().value!);
  }

  /** Behind what has come there. Whatever was written meanwhile stays behind the bookmark. */
  moveTo(id: string, selection: Selection, state: EditorState): void {
    this.set(id, selection);
    this.entries.get(id)!.isOld = !selection.eq(state.selection);
  }

  find(id: string, { doc }: EditorState): Selection | undefined {
    return this.entries.get(id)?.place.in(doc);
  }

  map(mapping: Mapping): void {
    for (const entry of this.entries.values()) {
      entry.place.map(mapping);
      entry.isOld = true;
    }
  }

  /** What was selected, as long as nobody has changed it. Absent if there was only a caret. */
  words(id: string, doc: PMNode): Selection | undefined {
    const place = this.entries.get(id)?.place;
    return place?.isWhole && !place.wasEmpty ? place.in(doc) : undefined;
  }

  /**
   * Where something belongs that took a while to come: in place of the selected words, or in front of them once they were
   * changed. Absent if the caret is still there.
   */
  left(id: string | undefined, { doc, selection }: EditorState): Selection | undefined {
    if (id === undefined) return undefined;
    const entry = this.entries.get(id);
    // A newer text may have come into the page. What is selected there is another matter.
    if (!entry) return Selection.near(selection.$to, -1);
    const place = this.words(id, doc) ?? Selection.near(doc.resolve(entry.place.ranges[0]!.from));
    return !entry.isOld && place.eq(selection) ? undefined : place;
  }

  /** What has been written from there to the caret, if it is letters alone. */
  lettersSince(id: string, { doc, selection }: EditorState): string {
    const entry = this.entries.get(id);
    if (!entry?.isOld || entry.title || !selection.empty || this.words(id, doc)) return '';
    const { from } = entry.place.ranges[0]!;
    if (selection.from <= from) return '';
    const { content } = doc.slice(from, selection.from);
    const letters = content.textBetween(0, content.size);
    return letters.length === content.size ? letters : '';
  }

  /** Whether there was nothing in its line, which may have been written in since. */
  wasLineEmpty(id: string | undefined): boolean {
    return id !== undefined && this.entries.get(id)?.isLineEmpty === true;
  }

  marks(id: string): Entry['marks'] {
    return this.entries.get(id)?.marks ?? null;
  }

  titlePlace(id: string): TitlePlace | undefined {
    return this.entries.get(id)?.title;
  }

  clear(): void {
    this.entries.clear();
  }
}
