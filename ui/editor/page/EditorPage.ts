import { createLogger } from '../../../core/logger';
import type {
  NoteTaskGroup,
  PageCommand,
  PageFunctionName,
  PageFunctions,
  PageMessage,
  PageNotification,
  PageNotifications,
} from '../../../pages/editor/protocol';
import { lettersOf } from '../../kit/theme/typeface';

const logger = createLogger('editor');
/** A page that takes longer to answer has stopped working. */
const ANSWER_TIMEOUT_MS = 3000;
/** When a page is removed, it sends everything that it has held back within this time. */
const LAST_WORDS_TIMEOUT_MS = 500;

/** Notifications about the page itself are handled here. All others are passed on. */
export type ToldNotification = Exclude<PageNotification, { name: 'gone' | 'lettersMissing' }>;

interface Pending {
  resolve(value: never): void;
  reject(error: Error): void;
  timer: ReturnType<typeof setTimeout> | undefined;
}

/** The editor page as the app drives it. */
export class EditorPage {
  private readonly port: MessagePort;
  private readonly pending = new Map<number, Pending>();
  private counter = 0;
  private sayGone = () => {};
  private readonly gone = new Promise<void>((resolve) => {
    this.sayGone = resolve;
  });
  isClosed = false;
  /** Its scripts have started. */
  isReady = false;

  constructor(port: MessagePort, listener: (notification: ToldNotification, page: EditorPage) => void) {
    this.port = port;
    const hear = (notification: PageNotification) => {
      if (notification.name === 'gone') this.sayGone();
      else if (notification.name === 'lettersMissing') void this.addLetters(notification.info);
      else listener(notification, this);
    };
    port.onmessage = ({ data }: MessageEvent<PageMessage>) => {
      if ('length' in data) return data.forEach(hear);
      if ('name' in data) return hear(data);
      const waiting = this.pending.get(data.counter);
      if (!waiting) return;
      this.pending.delete(data.counter);
      clearTimeout(waiting.timer);
      if (data.error) waiting.reject(new Error(data.error));
      else waiting.resolve(data.result as never);
    };
  }

  /** For commands whose outcome comes as a notification, if at all. */
  send<F extends PageFunctionName>(fn: F, ...args: Parameters<PageFunctions[F]>): void {
    if (!this.isClosed) this.port.postMessage({ fn, args });
  }
  ask<F extends PageFunctionName>(
    fn: F,
    ...args: Parameters<PageFunctions[F]>
  ): Promise<ReturnType<PageFunctions[F]>> {
    return this.request({ fn, args }, ANSWER_TIMEOUT_MS);
  }
  /** Carries out a command on what was selected when the bookmark was set. No letter can be typed in between. */
  askAt<F extends PageFunctionName>(
    at: string,
    fn: F,
    ...args: Parameters<PageFunctions[F]>
  ): Promise<ReturnType<PageFunctions[F]>> {
    return this.request({ at, fn, args });
  }
  /** Waits without a limit, since a busy page answers in the end. */
  askUntilGone<F extends PageFunctionName>(
    fn: F,
    ...args: Parameters<PageFunctions[F]>
  ): Promise<ReturnType<PageFunctions[F]>> {
    return this.request({ fn, args });
  }
  /**
   * Sends a command that brings this addition into the note. If the user is in the middle of a word, that takes until its
   * end.
   */
  async bring<F extends PageFunctionName>(
    addition: string,
    fn: F,
    ...args: Parameters<PageFunctions[F]>
  ): Promise<void> {
    await this.request({ addition, fn, args });
  }
  private request<F extends PageFunctionName>(
    command: Omit<PageCommand<F>, 'counter'>,
    patience?: number,
  ): Promise<ReturnType<PageFunctions[F]>> {
    if (this.isClosed) return Promise.reject(new Error('The editor page is gone'));
    const counter = ++this.counter;
    return new Promise((resolve, reject) => {
      const giveUp = () => {
        this.pending.delete(counter);
        reject(new Error(`The editor page doesn't answer to ${command.fn}`));
      };
      const timer = patience === undefined ? undefined : setTimeout(giveUp, patience);
      this.pending.set(counter, { resolve, reject, timer });
      this.port.postMessage({ counter, ...command });
    });
  }
  private async addLetters(face: PageNotifications['lettersMissing']): Promise<void> {
    try {
      this.send('addLetters', await lettersOf(face));
    } catch (error) {
      logger.warn('Some letters of the note come from another typeface', error);
    }
  }
  /** The note as it stands in the page, saved or not. */
  async readNote(): Promise<{ qdml: string; taskGroups: NoteTaskGroup[] }> {
    const answer = await this.ask('queryCommandValue', 'content', { type: 'qdml' });
    const { success, value } = JSON.parse(answer) as { success: boolean; value?: string };
    if (!success || value === undefined) throw new Error('The page has no text');
    return { qdml: value, taskGroups: await this.ask('taskGroups') };
  }
  /** Rejects all open questions. Resolves once the page has sent everything; until then, its reports are still handled. */
  async close(): Promise<void> {
    if (this.isClosed) return;
    this.isClosed = true;
    if (this.pending.size) logger.debug(`${this.pending.size} questions to the editor page stay open`);
    for (const { reject, timer } of this.pending.values()) {
      clearTimeout(timer);
      reject(new Error('The editor page is gone'));
    }
    this.pending.clear();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const silence = new Promise<void>((resolve) => {
      timer = setTimeout(resolve, LAST_WORDS_TIMEOUT_MS);
    });
    await Promise.race([this.gone, silence]);
    clearTimeout(timer);
    this.port.close();
  }
}
