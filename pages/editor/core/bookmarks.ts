import type { Mark, Node as PMNode } from 'prosemirror-model';
import { type EditorState, Selection } from 'prosemirror-state';
import type { Mapping } from 'prosemirror-transform';
import { MovingSelection } from './MovingSelection';

const maxBookmarks = 20;
/** The caret's place when the note got the focus. It moves behind whatever is inserted there. */
export const FOCUS_PLACE = 'focus';

/** What was selected in a title. */
export interface TitlePlace {
  title: string;
  start: number;
  end: number;
}

interface Entry {
  place: MovingSelection;
  isLineEmpty: boolean;
  /** Whether the note has changed since, even if the change was undone. */
  isOld?: boolean;
  /** The selection in the title, if that had the focus. */
  title: TitlePlace | undefined;
  /** The formatting that was chosen for the next letters. */
  marks: readonly Mark[] | null;
}

/** Selections to which the app returns after a dialog, or after reading a file. They are lost when their text is deleted. */
export class Bookmarks {
  private readonly entries = new Map<string, Entry>();

  set(id: string, selection: Selection, title?: TitlePlace, marks: Entry['marks'] = null): void {
    this.entries.delete(id);
    const isLineEmpty = !selection.$from.parent.content.size;
    this.entries.set(id, { place: new MovingSelection(selection), isLineEmpty, title, marks });
    if (this.entries.size > maxBookmarks) this.entries.delete(this.entries.keys().next().value!);
  }

  /** Moves a bookmark behind what was inserted there. Text that the user has written meanwhile stays behind the bookmark. */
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
   * Where to insert something that took a while: in place of the selected words, or in front of them if they have changed.
   * Undefined if the caret is still there. For letters that were typed before the page had the focus, the formatting that is
   * chosen for the next ones must be the same, too.
   */
  left(id: string | undefined, { doc, selection, storedMarks }: EditorState): Selection | undefined {
    if (id === undefined) return undefined;
    const entry = this.entries.get(id);
    // The page may have got a newer text. The present selection has nothing to do with the old one.
    if (!entry) return Selection.near(selection.$to, -1);
    const place = this.words(id, doc) ?? Selection.near(doc.resolve(entry.place.ranges[0]!.from));
    const isSameFormat = id !== FOCUS_PLACE || storedMarks === entry.marks;
    return !entry.isOld && place.eq(selection) && isSameFormat ? undefined : place;
  }

  /** The text between the bookmark and the caret. Empty if there is anything but letters. */
  lettersSince(id: string, { doc, selection }: EditorState): string {
    const entry = this.entries.get(id);
    if (!entry?.isOld || entry.title || !selection.empty || this.words(id, doc)) return '';
    const { from } = entry.place.ranges[0]!;
    if (selection.from <= from) return '';
    const { content } = doc.slice(from, selection.from);
    const letters = content.textBetween(0, content.size);
    return letters.length === content.size ? letters : '';
  }

  /** Whether the line was empty when the bookmark was set. */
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
