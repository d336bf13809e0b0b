import { createLogger } from '../../../core/logger';
import { type EditorNote, noteEditorDataQuery } from '../documents';
import { QUIET_MS } from '../session/session';
import type { Editor } from './Editor';
import { descriptorsOf, titleOf } from './opening';

const logger = createLogger('editor');

/**
 * Brings newer versions from elsewhere into the page while the user isn't typing. So people who write by turns continue each
 * other's text.
 */
export class EditorUpdates {
  private readonly editor: Editor;
  private comparison = 0;
  private nextComparison: ReturnType<typeof setTimeout> | undefined;

  constructor(editor: Editor) {
    this.editor = editor;
  }

  private get isIdle(): boolean {
    const { state, session, manager, isInFront } = this.editor;
    const isWriting = state.phase !== 'reading' && isInFront && !session?.isQuiet;
    return (
      !isWriting &&
      !state.isUploading &&
      !state.isRecording &&
      !session?.hasUnsettledChanges &&
      state.noteID !== undefined &&
      !manager.getNoteQueueLength(state.noteID)
    );
  }

  /** Call it whenever the note has changed, or what the user does with it. */
  compare(): void {
    const turn = ++this.comparison;
    clearTimeout(this.nextComparison);
    const { editor } = this;
    const { page, session, manager } = editor;
    const { note } = editor.state;
    if (!page || !session || !note) return;
    const isKnown = ({ content: { content, hash } }: EditorNote) => content === null || hash === session.hash;
    const isTitleKnown = (version: EditorNote) =>
      titleOf(version) === editor.titleInPage || editor.isTitleFocused || session.hasUnsettledTitle;
    const lookLater = () => {
      this.nextComparison = setTimeout(() => this.compare(), QUIET_MS);
    };
    if (!isKnown(note) && !this.isIdle) lookLater();
    if ((isKnown(note) || !this.isIdle) && isTitleKnown(note)) return;
    const update = async () => {
      // The reported state may be older than the last save, so read the present one.
      const now = await noteEditorDataQuery.execute({ id: note.id });
      if (turn !== this.comparison) return;
      if (!isTitleKnown(now)) {
        editor.titleInPage = titleOf(now);
        page.send('setTitle', editor.titleInPage);
      }
      // If the service has refused the text in the page, keep it there. Otherwise it would only be in the journal.
      if (isKnown(now) || (await manager.isRefused(note.id, session.hash))) return;
      if (turn !== this.comparison) return;
      // A change of tasks, for example, may just be being saved.
      if (!this.isIdle) return lookLater();
      const { content, hash } = now.content;
      const files = Object.values(descriptorsOf(now));
      // Wait however long it takes: the page will show this text, and later changes build on it.
      const { savedRevision } = session;
      if (!(await page.askUntilGone('setContent', content!, 'qdml', files, false, savedRevision)))
        return lookLater();
      session.replaced(content!, hash);
      await manager.setLastNoteHash(note.id, hash);
    };
    update().catch((error) => logger.error(`Could not update the page: [${note.id}]:`, error));
  }
}
