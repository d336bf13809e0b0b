/** One note in one editor page: what is shown, what was changed, and when it is saved. */
import { createLogger } from '../../core/logger';
import type { BlockChanges } from '../../pages/editor/protocol';
import type { EditorPage } from './EditorPage';
import { isNotFoundError, isQuotaError } from './failures';
import type { NoteEditorManager } from './NoteEditorManager';

const logger = createLogger('editor');
/** After the last change, and at the latest while somebody goes on typing. */
const PAUSE = 1000;
const LONGEST = 5000;

export class EditorSession {
  readonly noteID: string;
  private readonly page: EditorPage;
  private readonly manager: NoteEditorManager;
  private readonly onFailure: (error: Error) => void;
  /** The text that the journal's changes build on. */
  private base: string;
  private changedRevision = 0;
  private savedRevision = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private firstChange = 0;
  private saving: Promise<void> | null = null;

  constructor(
    noteID: string,
    page: EditorPage,
    manager: NoteEditorManager,
    text: string,
    onFailure: (error: Error) => void,
  ) {
    this.noteID = noteID;
    this.page = page;
    this.manager = manager;
    this.base = text;
    this.onFailure = onFailure;
  }

  get hasUnsettledChanges(): boolean {
    return this.changedRevision > this.savedRevision;
  }
  /** Another text was put into the page. */
  replaced(text: string): void {
    this.base = text;
  }
  blocksChanged(changes: BlockChanges): void {
    this.changedRevision = Math.max(this.changedRevision, changes.revision);
    this.manager
      .keepDraft(this.noteID, changes, this.base)
      .catch((error) => logger.error(`What was typed into ${this.noteID} isn't on the disk yet`, error));
  }
  contentChanged(revision: number): void {
    this.changedRevision = Math.max(this.changedRevision, revision);
    const now = Date.now();
    if (!this.timer) this.firstChange = now;
    clearTimeout(this.timer);
    const wait = Math.max(0, Math.min(PAUSE, this.firstChange + LONGEST - now));
    this.timer = setTimeout(() => void this.save(), wait);
  }

  /** Saves what is in the page now; resolves when the data layer has it, and never fails. */
  async save(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    // A save that is under way may have read the page before the last change.
    while (this.saving) await this.saving;
    if (!this.hasUnsettledChanges || this.page.isClosed) return;
    this.saving = this.write().finally(() => {
      this.saving = null;
    });
    await this.saving;
  }
  private async write(): Promise<void> {
    const { noteID } = this;
    try {
      const { qdml, resources, revision } = await this.page.ask('snapshot');
      if (!qdml) return;
      this.base = qdml;
      const activeAttachments = resources.flatMap(({ hash }) => (hash ? [hash] : []));
      const update = { noteID, qdml, activeAttachments, revision };
      await this.manager.updateNoteContent(update, 'NoteEditor');
      this.savedRevision = Math.max(this.savedRevision, revision);
    } catch (error) {
      const failure = error as Error;
      logger.error(`Unable to save qdml: [${noteID}]: ->`, failure);
      if (isNotFoundError(failure) || isQuotaError(failure)) this.onFailure(failure);
    }
  }

  /** The page goes away. What it didn't hand over any more is in the journal. */
  end(): void {
    clearTimeout(this.timer);
    if (!this.hasUnsettledChanges) return;
    const late = this.saving ?? Promise.resolve();
    void late.then(async () => {
      if (!this.hasUnsettledChanges) return;
      await this.manager
        .saveDraft(this.noteID)
        .catch((error) => logger.error(`Note has unsettled changes: [${this.noteID}]:`, error));
    });
  }
}
