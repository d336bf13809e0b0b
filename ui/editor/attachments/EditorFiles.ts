import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { host } from '../../kit';
import type { EditorPage } from '../page/EditorPage';
import type { Editor } from '../screen/Editor';
import { noteRecognitionQuery } from './documents';
import type { GoogleCredential } from './drive/googleDrive';
import { NoteEditorResourceManager, type ResourceUploadInfo } from './NoteEditorResourceManager';
import { decodeRecognition } from './recognition';

const logger = createLogger('editor');
const LONGEST_HOLD_MS = 30_000;

/** The attachments of the open note, as long as its editor lives. */
export class EditorFiles {
  /** Each page has its own. Undefined while there is no page. */
  manager: NoteEditorResourceManager | undefined;
  /** The last one that the editor obtained. */
  googleApiCredential: GoogleCredential | undefined;
  readonly previewDirectory = uuid();
  private readonly editor: Editor;
  /** Pictures that couldn't be loaded. They are requested again when the network is back. */
  private readonly missing = new Map<string, CommonEditorResource>();
  /** The hashes of files whose download failed. */
  private readonly failed = new Set<string>();
  /** Files that the page shows as refused, by their references there. */
  readonly refused = new Map<string, ResourceUploadInfo>();
  private stopNetwork: (() => void) | undefined;
  private uploads = 0;
  private afterUploads: (() => void)[] = [];

  constructor(editor: Editor) {
    this.editor = editor;
  }

  connect(page: EditorPage): void {
    this.disconnect();
    const noteID = this.editor.whenMade();
    const manager = new NoteEditorResourceManager({ noteID, listenToCache: true, reportsLimitErrors: true });
    manager.downloadProgressUpdateHandler = (update) => {
      page.send('updateExistingResourceInfo', [update]);
      if (update.state === 'error') this.failed.add(update.hash);
      if (update.state !== 'loaded') return;
      this.failed.delete(update.hash);
      for (const picture of this.missing.values())
        if (picture.hash === update.hash) void this.show(picture, page);
    };
    this.manager = manager;
    this.stopNetwork = host().network.onChange((isReachable) => {
      if (!isReachable) return;
      const again = [...this.failed].map((hash) => ({ hash, state: 'unloaded' as const }));
      this.failed.clear();
      page.send('updateExistingResourceInfo', again);
      for (const picture of [...this.missing.values()]) void this.show(picture, page);
    });
  }
  disconnect(): void {
    this.stopNetwork?.();
    this.missing.clear();
    this.failed.clear();
    this.refused.clear();
    this.manager?.removeEmitterListener();
    this.manager = undefined;
  }

  /** Sends the page a picture that has come into view. */
  async show(picture: CommonEditorResource, page: EditorPage): Promise<void> {
    const { url, hash = '' } = picture;
    if (!url || !this.manager) return;
    this.missing.delete(url);
    try {
      await this.manager.downloadResource(picture);
      const blob = await host().resourceCache.getBlob(url);
      page.send('updateExistingResourceInfo', [{ hash, blob, state: 'loaded' }]);
    } catch (error) {
      if (page.isClosed) return;
      logger.warn(`Could not load the attachment ${hash}`, error as Error);
      this.missing.set(url, picture);
      page.send('updateExistingResourceInfo', [{ hash, state: 'error' }]);
    }
  }

  /** Tells the page the length of a sound that is on the device. */
  async tellLength({ hash, url }: { hash: string; url: string }, page: EditorPage): Promise<void> {
    const { resourceCache, audio } = host();
    if (!(await resourceCache.isItemCachedForURL(url))) return;
    const seconds = await audio.lengthOf(await resourceCache.resolvedPathForURL(url));
    page.send('updateExistingResourceInfo', [{ hash, seconds }]);
  }

  /** Lets the page mark the searched words in pictures, once their text is shown. */
  async showWords(noteID: string, page: EditorPage): Promise<void> {
    const attachments = await noteRecognitionQuery.execute({ id: noteID });
    const read = attachments.flatMap(({ data: { hash }, recognition: { content } }) => {
      const recognition = content && decodeRecognition(content);
      return recognition ? { hash, recognition } : [];
    });
    if (read.length) page.send('updateExistingResourceInfo', read);
  }

  private blocks = 0;
  /** Blocks touches until each call with true was followed by one with false. */
  block(isBlocked: boolean): void {
    this.blocks += isBlocked ? 1 : -1;
    this.editor.set({ isBlocked: this.blocks > 0 });
  }
  /**
   * The note can't be left until all uploads have ended, so that each file gets its place. The user can go on writing. Files
   * that take too long are added to the end of the note. Returns a function that ends the upload.
   */
  beginUpload(): () => void {
    const count = (by: 1 | -1) => {
      this.uploads += by;
      this.editor.set({ isUploading: this.uploads > 0 });
      if (!this.uploads) for (const goOn of this.afterUploads.splice(0)) goOn();
    };
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = () => {
      if (timer) count(-1);
      clearTimeout(timer);
      timer = undefined;
    };
    timer = setTimeout(end, LONGEST_HOLD_MS);
    count(1);
    return end;
  }
  async waitForUploadToFinish(): Promise<void> {
    if (this.uploads) await new Promise<void>((resolve) => this.afterUploads.push(resolve));
  }
}
