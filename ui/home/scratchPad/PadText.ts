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

const SAVE_DELAY_MS = 300;
const RETRY_DELAY_MS = 5000;

/**
 * The words on the pad, between the person who writes and the store. What is being written is never replaced by what
 * comes from elsewhere; the store learns on which text it was written, and so keeps the other one.
 */
export class PadText {
  text = '';
  /** Of the text that was there before the changes that aren't saved. */
  private base = '';
  private isChanged = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private saving: Promise<boolean> | undefined;

  private readonly store: Store;

  constructor(store: Store) {
    this.store = store;
  }

  /** What the store has now. */
  receive({ content, hash }: StoredText): void {
    if (this.isChanged) return;
    this.base = hash;
    if (content === this.text) return;
    this.text = content;
    this.store.onChange(content);
  }
  write(text: string): void {
    this.text = text;
    this.isChanged = true;
    this.store.onChange(text);
    // Further letters don't put it off, so writing without a pause is saved too.
    this.timer ??= setTimeout(this.save, SAVE_DELAY_MS);
  }
  /** True once everything written so far is in the store. */
  readonly save = async (): Promise<boolean> => {
    clearTimeout(this.timer);
    this.timer = undefined;
    while (this.isChanged) {
      this.saving ??= this.saveOnce().finally(() => {
        this.saving = undefined;
      });
      if (!(await this.saving)) return false;
    }
    return true;
  };
  private async saveOnce(): Promise<boolean> {
    const { text } = this;
    try {
      if ((await this.store.save(text, this.base)) !== true) throw new Error('The text was refused');
    } catch (error) {
      this.store.onFailure(error);
      this.timer ??= setTimeout(this.save, RETRY_DELAY_MS);
      return false;
    }
    this.base = md5(text);
    if (this.text !== text) return true;
    this.isChanged = false;
    // Emptying the pad doesn't delete words that came from elsewhere in the meantime: they are shown now.
    await this.store.read().then(
      (stored) => this.receive(stored),
      () => {},
    );
    return true;
  }
}
