import { type EditorState, Selection, type SelectionBookmark, TextSelection } from 'prosemirror-state';
import { CellSelection } from 'prosemirror-tables';
import type { Mapping } from 'prosemirror-transform';
import type { TitlePlace } from '../features/head/Head';

const maxBookmarks = 20;

interface Entry {
  bookmark: SelectionBookmark;
  empty: boolean;
  isLineEmpty: boolean;
  /** The selected words, without what is typed beside them. Once they are changed, the place in front of them. */
  from: number;
  to: number;
  isOld?: boolean;
  /** Absent when the text had the caret. */
  title: TitlePlace | undefined;
}

/** Selections that the app comes back to after a dialog. They move with later edits and end with their text. */
export class Bookmarks {
  private readonly entries = new Map<string, Entry>();

  set(id: string, selection: Selection, title?: TitlePlace): void {
    this.entries.delete(id);
    const { from, to, empty } = selection;
    const isLineEmpty = !selection.$from.parent.content.size;
    this.entries.set(id, { bookmark: selection.getBookmark(), empty, isLineEmpty, from, to, title });
    if (this.entries.size > maxBookmarks) this.entries.delete(this.entries.keys().next().value!);
  }

  find(id: string, { doc }: EditorState): Selection | undefined {
    const entry = this.entries.get(id);
    const selection = entry?.bookmark.resolve(doc);
    return selection && (!selection.empty || entry!.empty) ? selection : undefined;
  }

  map(mapping: Mapping): void {
    for (const entry of this.entries.values()) {
      const { from, to } = entry;
      let [start, end, isChanged] = [from, to, from === to];
      for (const map of mapping.maps) {
        // New words may be as long as the old ones.
        map.forEach((first, last) => {
          isChanged ||= first < end && last > start;
        });
        [start, end] = [map.map(start, 1), map.map(end, -1)];
      }
      entry.from = isChanged ? mapping.map(from, -1) : start;
      entry.to = isChanged ? entry.from : end;
      entry.bookmark = entry.bookmark.map(mapping);
      entry.isOld = true;
    }
  }

  /** Where something belongs that took a while to come. Absent if the caret is still there. */
  left(id: string | undefined, { doc, selection }: EditorState): Selection | undefined {
    if (id === undefined) return undefined;
    const entry = this.entries.get(id);
    // A newer text may have come into the page. What is selected there is another matter.
    if (!entry) return Selection.near(selection.$to);
    const { from, to, isOld } = entry;
    const place = entry.bookmark.resolve(doc);
    if (!isOld && place.eq(selection)) return undefined;
    // Rows and words may have come between selected cells since.
    if (from === to || (isOld && place instanceof CellSelection)) return Selection.near(doc.resolve(from));
    return place instanceof TextSelection ? TextSelection.between(doc.resolve(from), doc.resolve(to)) : place;
  }

  /** Whether there was nothing in its line, which may have been written in since. */
  wasLineEmpty(id: string | undefined): boolean {
    return id !== undefined && this.entries.get(id)?.isLineEmpty === true;
  }

  titlePlace(id: string): TitlePlace | undefined {
    return this.entries.get(id)?.title;
  }

  clear(): void {
    this.entries.clear();
  }
}
