import { createLogger } from '../../../core/logger';
import { type EditorNote, noteEditorDataQuery } from '../documents';
import { QUIET_MS } from '../session/session';
import type { Editor } from './Editor';
import { descriptorsOf, titleOf } from './opening';

const logger = createLogger('editor');

/**
 * Brings newer versions from elsewhere into the page while the user isn't writing. People who write by turns then go on
 * from each other's words.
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

  /** Call it whenever the note, or what is done here, has changed. */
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
      // What was told may be older than the last save: only the present state is news.
      const now = await noteEditorDataQuery.execute({ id: note.id });
      if (turn !== this.comparison) return;
      if (!isTitleKnown(now)) {
        editor.titleInPage = titleOf(now);
        page.send('setTitle', editor.titleInPage);
      }
      // A text that the service refused stays on the page, for it is in the journal alone.
      if (isKnown(now) || (await manager.isRefused(note.id, session.hash))) return;
      if (turn !== this.comparison || !this.isIdle) return;
      const { content, hash } = now.content;
      const files = Object.values(descriptorsOf(now));
      // A slow device takes long over a long text, but then has it: what is written next builds on that.
      const { savedRevision } = session;
      if (!(await page.askUntilGone('setContent', content!, 'qdml', files, false, savedRevision)))
        return lookLater();
      session.replaced(content!, hash);
      await manager.setLastNoteHash(note.id, hash);
    };
    update().catch((error) => logger.error(`Could not update the page: [${note.id}]:`, error));
  }
}
