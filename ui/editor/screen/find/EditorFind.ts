import type { FindOptions, FindResults } from '../../../../pages/editor/protocol';
import { plainWordsOf } from '../../../../protocol/search';
import type { Editor } from '../Editor';

export const noResults: FindResults = { total: 0, readwrite: 0, readonly: 0, index: 0 };

/** The search within the open note. */
export class EditorFind {
  private readonly editor: Editor;
  private wanted = '';
  /** What the field begins with. */
  beginning = '';
  /** Whether the search field is about to appear. */
  isOpening = false;

  constructor(editor: Editor) {
    this.editor = editor;
  }

  /**
   * Begins with the words of the search that led to the note: all of them if the note contains them together, or else the
   * first that it contains.
   */
  async open(): Promise<void> {
    const words = plainWordsOf(this.editor.searchRequest);
    const whole = words.join(' ');
    this.beginning = whole;
    let findResults = noResults;
    this.isOpening = true;
    // Without such words, the field appears at once.
    for (const wanted of new Set(whole ? [whole, ...words] : [])) {
      findResults = await this.resultsOf(wanted);
      if (!findResults.total) continue;
      this.beginning = wanted;
      break;
    }
    this.isOpening = false;
    this.editor.set({ isFinding: true, findResults });
  }
  private async resultsOf(wanted: string): Promise<FindResults> {
    const { page } = this.editor;
    if (wanted) page?.send('findText', wanted);
    return (await page?.ask('getFindResults').catch(() => undefined)) ?? noResults;
  }
  find(wanted: string, options: FindOptions): void {
    this.wanted = wanted;
    this.editor.page?.send('findText', wanted, options);
  }
  found(findResults: FindResults): void {
    this.editor.set({ findResults, hasFoundNothing: this.wanted !== '' && findResults.total === 0 });
  }
  close(): void {
    this.wanted = '';
    this.editor.page?.send('endFind');
    this.editor.set({ isFinding: false, hasFoundNothing: false, findResults: noResults });
    this.editor.goOnWriting();
  }
}
