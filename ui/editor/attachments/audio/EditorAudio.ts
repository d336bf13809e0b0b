import { toError } from '../../../../core/errors';
import { uuid } from '../../../../core/ids';
import { createLogger } from '../../../../core/logger';
import { type CommonEditorResource, CommonEditorResourceState } from '../../../../pages/editor/protocol';
import { textsOf } from '../../../i18n';
import { host } from '../../../kit';
import type { EditorPage } from '../../page/EditorPage';
import type { Editor } from '../../screen/Editor';
import { attachWithResourcesInfo } from '../insertFiles';
import type { PlaybackBarHandle } from './PlaybackBar';
import type { RecorderBarHandle } from './RecorderBar';
import { forgetRecording, type Recording, rememberNote, requestOf, rescue } from './recordings';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

/** Recordings of an open note: where they stand in its text, and what becomes of them. */
export class EditorAudio {
  /** Null while the bars aren't drawn. */
  recorderBar: RecorderBarHandle | null = null;
  playbackBar: PlaybackBarHandle | null = null;
  private readonly editor: Editor;
  /** The place in the page for the recording. If the page was loaded again, it doesn't have one yet. */
  private placeholder: { page: EditorPage; reference: string } | undefined;
  /** The editor is closing, and somebody else takes care of the recording. */
  private isHandedOver = false;
  /** The recorder has stopped, and the note is storing the recording. */
  private isTakingIn = false;
  /** The latest one. */
  private identifier = '';
  /** The recording is finished, and waits for room on the disk. */
  private isWaitingForRoom = false;
  private waiting: (() => void)[] = [];

  constructor(editor: Editor) {
    this.editor = editor;
  }

  private get about(): string {
    const { noteID, note } = this.editor.state;
    return `[${noteID ?? 'new'}] ${note?.label ?? ''}`;
  }

  private get recordingReferenceId(): string | undefined {
    return this.placeholder?.page === this.editor.page ? this.placeholder?.reference : undefined;
  }

  readonly recorderStart = (identifier: string): void => {
    this.identifier = identifier;
    this.editor.set({ isRecording: true });
    const { owner } = this.editor.manager;
    void this.editor.whenMade().then((noteID) => rememberNote(identifier, noteID, owner));
  };

  /** Adds a placeholder for the recording as soon as the page can show it. */
  async createRecordingPlaceholderIfNeeded(): Promise<void> {
    const { page, state } = this.editor;
    const { isRecording, isContentLoaded, phase } = state;
    if (
      !page?.isReady ||
      !isContentLoaded ||
      phase !== 'writing' ||
      !isRecording ||
      this.recordingReferenceId
    )
      return;
    const reference = uuid();
    this.placeholder = { page, reference };
    const placeholder: CommonEditorResource = {
      reference,
      mime: 'audio/*',
      filename: text('noteEditorAudioClip'),
      state: CommonEditorResourceState.Capturing,
    };
    try {
      if (!(await page.askUntilGone('execCommand', 'resources', [{ ...placeholder, action: 'insert' }])))
        throw new Error('The note takes none now');
    } catch (error) {
      logger.error(`Unable to create recording placeholder: ${this.about}`, toError(error));
      if (this.placeholder?.reference === reference) this.placeholder = undefined;
    }
  }

  private async deletePlaceholder(): Promise<void> {
    const { page } = this.editor;
    if (!page || !this.recordingReferenceId) return;
    try {
      await page.ask('deleteResourcesByReference', [this.recordingReferenceId]);
    } catch (error) {
      logger.warn(`The recording’s place is still there: ${this.about}`, toError(error));
    }
  }
  private reset(): void {
    this.placeholder = undefined;
    this.isTakingIn = false;
    this.editor.set({ isRecording: false });
    for (const goOn of this.waiting.splice(0)) goOn();
  }

  readonly recorderCancel = async (isWaitingForRoom: boolean): Promise<void> => {
    this.isWaitingForRoom = isWaitingForRoom;
    await this.deletePlaceholder();
    this.reset();
  };

  readonly recorderFinish = async (recording: Recording): Promise<void> => {
    if (this.isHandedOver) return;
    this.isTakingIn = true;
    this.isWaitingForRoom = false;
    const { recordingReferenceId: reference } = this;
    try {
      const file = requestOf(recording, reference ?? uuid());
      const places = { areShown: reference !== undefined };
      if ((await attachWithResourcesInfo(this.editor, [file], places)).length)
        throw new Error('It wasn’t taken in');
      logger.info('Attachment succeeded');
      this.editor.considerRating((appRater) => appRater.triggerForFileAttach());
      if (reference) await this.tellLength(reference, recording.path);
      await forgetRecording(recording);
    } catch (error) {
      logger.error(`Unable to insert audio attachment: ${this.about}`, toError(error));
      await this.deletePlaceholder();
      await rescue(recording);
    }
    this.reset();
    await this.editor.session?.save();
  };

  /** The page can't ask for the length, since the file has no address at the service yet. */
  private async tellLength(reference: string, path: string): Promise<void> {
    try {
      const seconds = await host().audio.lengthOf(path);
      this.editor.page?.send('updateExistingResourceInfo', [{ reference, seconds }]);
    } catch (error) {
      logger.warn('The recording doesn’t say how long it is', toError(error));
    }
  }

  /** Returns the identifier of the current recording, if there is one. The caller must then attach it to the note. */
  handOver(): string | null {
    this.isHandedOver = (this.editor.state.isRecording || this.isWaitingForRoom) && !this.isTakingIn;
    // Nothing may wait here for its end any more, such as the next note.
    if (this.isHandedOver) this.reset();
    return this.isHandedOver ? this.identifier : null;
  }

  /** Ends the recording and resolves when the note has it. */
  async waitForRecorderFinish(): Promise<void> {
    if (!this.editor.state.isRecording) return;
    const isOver = new Promise<void>((resolve) => this.waiting.push(resolve));
    this.recorderBar?.stopRecording();
    await isOver;
  }
}
