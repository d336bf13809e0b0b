import { md5 } from '../../../core/md5';

interface StoredText {
  content: string;
  hash: string;
}
interface Store {
  /** Rejects, or answers anything but true, when the text isn't kept. */
  save(content: string, previousHash: string): Promise<unknown>;
  read(): Promise<StoredText>;
  /** Called whenever there is another text to show. */
  onChange(content: string): void;
  onFailure(error: unknown): void;
}

const RETRY_DELAY_MS = 5000;

/**
 * The words on the pad, between the person who writes and the store. What is being written is never replaced by what
 * comes from elsewhere; the store learns on which text it was written, and so keeps the other one.
 *
 * Each change is handed over at once, whether or not the one before has been answered: the next moment may be the app's
 * last one. The store sends them on together.
 */
export class PadText {
  text = '';
  /** Of the last text that the store is known to have. */
  private stored = '';
  /** Of the last one that it was given, on which the next one is written. */
  private base = '';
  private isChanged = false;
  private saving: Promise<boolean> = Promise.resolve(true);
  private retry: ReturnType<typeof setTimeout> | undefined;

  private readonly store: Store;

  constructor(store: Store) {
    this.store = store;
  }

  /** What the store has now. */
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
  /** True once everything written so far is in the store. */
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
  /** Emptying the pad doesn't delete words that came from elsewhere in the meantime: they are shown now. */
  private finish(): void {
    this.isChanged = false;
    this.store.read().then(
      (stored) => this.receive(stored),
      () => {},
    );
  }
}
