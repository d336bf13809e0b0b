import { md5 } from '../../../core/md5';

interface StoredText {
  content: string;
  hash: string;
}
interface Store {
  /** If this rejects or returns anything but true, the text wasn't saved. */
  save(content: string, previousHash: string): Promise<unknown>;
  read(): Promise<StoredText>;
  /** Called whenever there is another text to show. */
  onChange(content: string): void;
  onFailure(error: unknown): void;
}

const RETRY_DELAY_MS = 5000;

/**
 * The text of the pad, between the user and the store. Text that is being written is never replaced by changes from
 * elsewhere. The store learns on which text it is based, and so keeps the other one.
 *
 * Each change is sent at once, without waiting for the answer to the last one, since the app may end at any moment. The
 * store combines them.
 */
export class PadText {
  text = '';
  /** The hash of the last text that the store has confirmed. */
  private stored = '';
  /** The hash of the last text that was sent to the store. The next one is based on it. */
  private base = '';
  private isChanged = false;
  private saving: Promise<boolean> = Promise.resolve(true);
  private retry: ReturnType<typeof setTimeout> | undefined;

  private readonly store: Store;

  constructor(store: Store) {
    this.store = store;
  }

  /** Call it with the present text of the store. */
  receive({ content, hash }: StoredText): void {
    if (this.isChanged) return;
    this.stored = this.base = hash;
    if (content === this.text) return;
    this.text = content;
    this.store.onChange(content);
  }
  write(text: string): void {
    this.text = text;
    this.isChanged = true;
    this.store.onChange(text);
    this.handOver();
  }
  /** Returns true once everything is saved. */
  readonly save = (): Promise<boolean> => {
    if (this.retry) this.handOver();
    return this.saving;
  };
  private readonly handOver = (): void => {
    clearTimeout(this.retry);
    this.retry = undefined;
    const { text, base } = this;
    this.base = md5(text);
    const saving = this.store
      .save(text, base)
      .then((answer) => {
        if (answer !== true) throw new Error('The text was refused');
        this.stored = md5(text);
        if (this.saving === saving) this.finish();
        return true;
      })
      .catch((error) => {
        this.store.onFailure(error);
        if (this.saving !== saving) return false;
        this.base = this.stored;
        this.retry = setTimeout(this.handOver, RETRY_DELAY_MS);
        return false;
      });
    this.saving = saving;
  };
  /**
   * Reads the text of the store again. If the user has emptied the pad, text that has arrived meanwhile is still there, and
   * is shown now.
   */
  private finish(): void {
    this.isChanged = false;
    this.store.read().then(
      (stored) => this.receive(stored),
      () => {},
    );
  }
}
