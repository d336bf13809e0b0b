import type { EditorState, Selection, SelectionBookmark } from 'prosemirror-state';
import type { Mapping } from 'prosemirror-transform';

const maxBookmarks = 20;

/** Selections that the app comes back to after a dialog. They move with later edits and end with their text. */
export class Bookmarks {
  private readonly entries = new Map<
    string,
    { bookmark: SelectionBookmark; empty: boolean; isOld?: boolean }
  >();

  set(id: string, selection: Selection): void {
    this.entries.delete(id);
    this.entries.set(id, { bookmark: selection.getBookmark(), empty: selection.empty });
    if (this.entries.size > maxBookmarks) this.entries.delete(this.entries.keys().next().value!);
  }

  find(id: string, { doc }: EditorState): Selection | undefined {
    const entry = this.entries.get(id);
    const selection = entry?.bookmark.resolve(doc);
    return selection && (!selection.empty || entry!.empty) ? selection : undefined;
  }

  map(mapping: Mapping): void {
    for (const entry of this.entries.values()) {
      entry.bookmark = entry.bookmark.map(mapping);
      entry.isOld = true;
    }
  }

  /** The bookmark's place if the person has gone on since, by writing or elsewhere. */
  left(id: string, state: EditorState): Selection | undefined {
    const place = this.find(id, state);
    return place && (this.entries.get(id)!.isOld || !place.eq(state.selection)) ? place : undefined;
  }

  clear(): void {
    this.entries.clear();
  }
}
