import type { FindOptions, FindResults } from '../../../../pages/editor/protocol';
import type { Editor } from '../Editor';

export const noResults: FindResults = { total: 0, readwrite: 0, readonly: 0, index: 0 };

/** What is looked for in the open note. */
export class EditorFind {
  private readonly editor: Editor;
  private wanted = '';

  constructor(editor: Editor) {
    this.editor = editor;
  }

  async open(): Promise<void> {
    const findResults = await this.editor.page?.ask('getFindResults').catch(() => noResults);
    this.editor.set({ isFinding: true, findResults: findResults ?? noResults });
  }
  find(wanted: string, options: FindOptions): void {
    this.wanted = wanted;
    this.editor.page?.send('findText', wanted, options);
    this.found(wanted ? this.editor.state.findResults : noResults);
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
