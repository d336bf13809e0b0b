/** One note in one editor page: what was typed, where it is kept, and when it is saved. */

import { isDiskError, isNotFoundError, isPermissionError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import type { NoteTaskGroup, PageFunctionName, PageFunctions } from '../../../pages/editor/protocol';
import { type BlockChanges, mergeBlockChanges } from '../../../qdml';
import { mobileNoteSource, setContentClassMutation } from '../../data/documents';
import { beginMeasurement, endMeasurement, type Measurement, MetricName } from '../../data/measurements';
import type { DraftTitle, NewNote, NoteBeginning, UnsavedDraft } from '../documents';
import type { EditorPage } from '../page/EditorPage';
import { NoteTasks } from '../tasks/NoteTasks';
import { measured } from './measured';
import type { NoteEditorManager } from './NoteEditorManager';

const logger = createLogger('editor');
/** After the last change, and at the latest while typing goes on. */
const SAVE_DELAY_MS = 1000;
const LONGEST_SAVE_DELAY_MS = 5000;
/**
 * The save waits for the end of a word that is being composed: others may write in the same line, and half a word can't be
 * told from a whole one when both texts are joined. Some keyboards compose every word and never end it.
 */
const LONGEST_WAIT_FOR_WORD_MS = 4000;
/** After this pause, the user isn't in the middle of a sentence. */
export const QUIET_MS = 2000;
/** After a save that failed; each further failure doubles it. */
const FIRST_RETRY_MS = 2000;
const LONGEST_RETRY_MS = 60_000;

/** The ids are in the order of time, in which unsaved sessions are saved later. */
export const newSessionID = (): string => `${Date.now().toString(36)}-${uuid().slice(0, 8)}`;

interface Beginning {
  id: string;
  /** Undefined for a note that is created with the first change. */
  noteID?: string;
  newNote?: NewNote;
  text: string;
  label: string;
  /**
   * The hash of the note's own text. The page may show another text, if unsaved changes of an earlier session are taken
   * over.
   */
  hash?: string;
  untitledNoteLabel: string;
  /** The note holds nothing but a business card. */
  isContactNote: boolean;
  /** Absent where the app has no tasks. */
  taskGroups?: readonly NoteTaskGroup[];
  loadStartedMeasurement?: Measurement;
}
interface Base {
  text: string;
  hash?: string;
}
/** A record that isn't on the disk yet. */
interface Unkept {
  base: Base;
  changes?: BlockChanges;
  title?: DraftTitle;
  /** The ids of additions that this record contains. */
  additions: readonly string[];
}
/** Joins two records. Returns false if they are based on different texts, and must be written one after the other. */
function join(earlier: Unkept, { base, changes, title, additions }: Unkept): boolean {
  if (changes && earlier.changes && earlier.changes.base !== changes.base) return false;
  if (changes) {
    earlier.base = base;
    earlier.changes = earlier.changes ? mergeBlockChanges(earlier.changes, changes) : changes;
  }
  if (title) earlier.title = title;
  earlier.additions = [...earlier.additions, ...additions];
  return true;
}
interface Listeners {
  onCreated(noteID: string): void;
  onFailure(error: Error): void;
  onSaved(): void;
  /** The text was saved in another note, so the page shows a text that this note doesn't have. */
  onMovedOn(): void;
}

export class EditorSession {
  readonly id: string;
  noteID: string | undefined;
  private readonly newNote: NewNote | undefined;
  private readonly untitledNoteLabel: string;
  private readonly label: string;
  private readonly parentMeasurement: Measurement | undefined;
  /** For a new note, ends once there is a reason to create it. */
  private readonly untilMade: Measurement;
  private readonly page: EditorPage;
  private readonly manager: NoteEditorManager;
  private readonly listeners: Listeners;
  /** The text on which the journal's changes are based. It only has a hash while the note is known to have that text. */
  private base: Base;
  /** The hash of the note's text when the page last had the same one. Another editor may have changed the note since. */
  hash: string;
  private changedRevision = 0;
  private changedAt = Number.NEGATIVE_INFINITY;
  savedRevision = 0;
  private title: DraftTitle | undefined;
  private savedTitle = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private firstChange = 0;
  private isComposing = false;
  private failures = 0;
  private making: Promise<string> | undefined;
  private saving: Promise<void> | null = null;
  /** The last record, if it hasn't been sent to the disk yet. Further changes are added to it. */
  private unkept: Unkept | undefined;
  private kept: Promise<void> = Promise.resolve();
  /** The disk was full, so until the next save, some of the text is only in the page. */
  private isJournalBehind = false;
  /** Records that aren't on the disk yet, the oldest first. */
  private behind: Unkept[] = [];
  /** Additions that were given to the page, until the note has them. */
  private readonly given = new Map<string, (outcome?: Promise<void>) => void>();
  private isEnded = false;
  private isContactNote: boolean;
  readonly tasks: NoteTasks | undefined;

  constructor(beginning: Beginning, page: EditorPage, manager: NoteEditorManager, listeners: Listeners) {
    this.id = beginning.id;
    this.noteID = beginning.noteID;
    this.newNote = beginning.newNote;
    this.untitledNoteLabel = beginning.untitledNoteLabel;
    this.label = beginning.label;
    this.isContactNote = beginning.isContactNote;
    this.parentMeasurement = beginning.loadStartedMeasurement;
    this.untilMade = beginMeasurement(MetricName.NoteEditorCreateNoteReady, this.parentMeasurement);
    this.hash = beginning.hash ?? md5(beginning.text);
    this.base = { text: beginning.text, ...(beginning.noteID && { hash: this.hash }) };
    this.page = page;
    this.manager = manager;
    this.listeners = listeners;
    if (beginning.taskGroups) {
      this.tasks = new NoteTasks(page, beginning.text, beginning.taskGroups, () => this.make(), {
        onDiskFailure: listeners.onFailure,
        onSaved: () => this.tellIfSaved(),
      });
      if (beginning.noteID) this.tasks.follow(beginning.noteID);
    }
  }

  get isQuiet(): boolean {
    return performance.now() - this.changedAt >= QUIET_MS;
  }
  get hasUnsettledChanges(): boolean {
    return this.hasUnsettledText || this.hasUnsettledTitle || Boolean(this.tasks?.hasUnsettledChanges);
  }
  private get hasUnsettledText(): boolean {
    return this.changedRevision > this.savedRevision;
  }
  get hasUnsettledTitle(): boolean {
    return (this.title?.revision ?? 0) > this.savedTitle;
  }
  /** Whether the last changes would be lost with the page. */
  get isAtRisk(): boolean {
    return (this.isJournalBehind && this.hasUnsettledChanges) || Boolean(this.tasks?.isAtRisk);
  }
  /** Call it when the page got another text. */
  replaced(text: string, hash: string): void {
    this.tasks?.replaced(text);
    this.base = { text, hash };
    this.hash = hash;
  }
  /** Shows the unsaved text of an earlier session. The parts that aren't null are saved again. */
  takeOver({ text, label }: UnsavedDraft): void {
    // A revision that is higher than the saved one, but lower than the next one of the page.
    if (text !== null) {
      this.changedRevision = this.savedRevision + 0.5;
      this.base = { text };
    }
    if (label !== null) this.title = this.titleOf(label);
    if (this.hasUnsettledChanges) this.schedule(0);
  }

  blocksChanged(changes: BlockChanges): void {
    this.changedRevision = Math.max(this.changedRevision, changes.revision);
    this.keep({ changes, additions: [] });
  }
  contentChanged(revision: number): void {
    this.changedRevision = Math.max(this.changedRevision, revision);
    this.changed();
  }
  composing(isComposing: boolean): void {
    this.isComposing = isComposing;
    if (this.timer) this.scheduleNext();
  }
  titleChanged(label: string): void {
    this.title = this.titleOf(label);
    this.keep({ title: this.title, additions: [] });
    this.changed();
  }
  /** Stores the ids together with the changes that were reported at the same moment. */
  additionsTaken(additions: readonly string[]): void {
    this.keep({ additions });
  }
  private titleOf(label: string): DraftTitle {
    const { untitledNoteLabel } = this;
    return { label, untitledNoteLabel, revision: (this.title?.revision ?? 0) + 1 };
  }

  /**
   * Brings the addition with this id into the note by a command of the page. If the page refuses it or is removed, it is
   * added to the end of the note. Resolves once the note has it.
   */
  give<F extends PageFunctionName>(id: string, fn: F, ...args: Parameters<PageFunctions[F]>): Promise<void> {
    if (this.isEnded) return this.finish(id);
    return new Promise((resolve) => {
      this.given.set(id, resolve);
      this.page.bring(id, fn, ...args).catch((error) => {
        // If the page is being removed, it may still report that it has taken the addition.
        if (this.isEnded) return;
        logger.warn(`The page doesn’t take ${id}`, error);
        this.settle(
          id,
          this.save().then(() => this.finish(id)),
        );
      });
    });
  }
  private async finish(id: string): Promise<void> {
    await this.manager.finishAddition(await this.make(), id);
  }
  private settle(id: string, outcome?: Promise<void>): void {
    this.given.get(id)?.(outcome);
    this.given.delete(id);
  }

  /**
   * Writes changes to the disk at once, since the app may end at any moment. The records are written one after the other,
   * since each replaces parts of the earlier ones. Changes that arrive meanwhile are joined.
   */
  private keep(news: Omit<Unkept, 'base'>): void {
    const record = { base: this.base, ...news };
    if (!this.unkept || !join(this.unkept, record)) {
      this.unkept = record;
      this.kept = this.kept.then(() => this.writeDown(record));
    }
  }
  private writeDown(record: Unkept): Promise<void> {
    if (this.unkept === record) this.unkept = undefined;
    const last = this.behind.at(-1);
    if (!last || !join(last, record)) this.behind.push(record);
    const written = this.catchUp();
    // Create the note after its first letters are stored, which shouldn't wait for that. If it fails, so will the next save,
    // which reports it.
    if (!this.noteID && !this.failures && !this.isEnded) void this.make().catch(() => {});
    return written;
  }
  /** Writes the records in order, since later ones are based on those that have failed. */
  private async catchUp(): Promise<void> {
    try {
      for (let record = this.behind[0]; record; record = this.behind[0]) {
        const written = record;
        const { base, ...news } = written;
        const draft = {
          session: this.id,
          ...this.place(),
          ...(base.hash && { baseHash: base.hash }),
          ...news,
        };
        const keep = () => this.manager.keepDraft(draft, base.text);
        await keep().catch(keep);
        this.behind = this.behind.filter((one) => one !== written);
        for (const id of news.additions) this.settle(id);
      }
      this.isJournalBehind = false;
    } catch (error) {
      this.isJournalBehind ||= isDiskError(error as Error);
      logger.error(`What was typed in ${this.id} isn't on the disk yet`, error as Error);
    }
  }
  private place() {
    if (this.noteID) return { note: this.noteID, label: this.title?.label ?? this.label };
    const { newNote, untitledNoteLabel } = this;
    return { newNote: { ...newNote, untitledNoteLabel, source: mobileNoteSource } };
  }
  private changed(): void {
    this.changedAt = performance.now();
    if (this.isEnded) return;
    if (!this.timer) this.firstChange = this.changedAt;
    this.scheduleNext();
  }
  private scheduleNext(): void {
    const delay = Math.min(SAVE_DELAY_MS, this.firstChange + LONGEST_SAVE_DELAY_MS - performance.now());
    this.schedule(Math.max(0, delay + (this.isComposing ? LONGEST_WAIT_FOR_WORD_MS : 0)));
  }
  private schedule(wait: number): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.save(!this.isComposing), wait);
  }

  /** What a new note is made with. */
  get beginning(): NoteBeginning {
    return {
      ...this.newNote,
      ...(this.title && { label: this.title.label }),
      noteContent: this.base.text,
      untitledNoteLabel: this.untitledNoteLabel,
      session: this.id,
    };
  }
  /** Returns the id of the session's note, and creates it if necessary. */
  make(): Promise<string> {
    if (this.noteID) return Promise.resolve(this.noteID);
    endMeasurement(this.untilMade);
    const { title, untitledNoteLabel, beginning: note } = this;
    this.making ??= measured(
      MetricName.NoteEditorVelloraCreateNote,
      this.parentMeasurement,
      this.manager.createNote(note, title),
    ).then(
      (noteID) => {
        logger.info(`Created note: [${noteID}]:`, note.label ?? untitledNoteLabel);
        this.noteID = noteID;
        this.savedTitle = title?.revision ?? 0;
        this.tasks?.follow(noteID);
        this.listeners.onCreated(noteID);
        return noteID;
      },
      (error) => {
        logger.error('Failed to create:', error);
        this.making = undefined;
        throw error;
      },
    );
    return this.making;
  }

  /**
   * Saves the present text of the page. Resolves once the data layer has it. Never fails. With `isBetweenWords`, a word that
   * begins before the text is read puts the save off.
   */
  async save(isBetweenWords = false): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    // A save that is running may have read the page before the last change.
    while (this.saving) await this.saving;
    if (this.isEnded) return;
    await this.tasks?.save();
    if (!this.hasUnsettledText && !this.hasUnsettledTitle) return;
    this.saving = this.write(isBetweenWords).finally(() => {
      this.saving = null;
    });
    await this.saving;
  }
  private async write(isBetweenWords: boolean): Promise<void> {
    try {
      // Saving removes text from the journal, which must have it by then.
      await this.kept;
      const noteID = await this.make();
      if (this.isEnded) return;
      if (isBetweenWords && this.isComposing) return this.scheduleNext();
      // Save title and text separately: if one is refused, the other is still saved.
      const title = this.writeTitle(noteID);
      const outcomes = await Promise.allSettled([this.writeText(noteID, title), title]);
      for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
      this.failures = 0;
      this.tellIfSaved();
    } catch (error) {
      if (this.isEnded) return;
      logger.error(`Unable to save qdml: [${this.noteID ?? 'new'}]: ->`, error as Error);
      const isGone = isNotFoundError(error);
      if ((isGone || isPermissionError(error)) && (await this.moveOn())) {
        if (isGone) this.listeners.onFailure(error as Error);
        return;
      }
      this.firstChange = performance.now();
      this.schedule(Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** this.failures));
      // Only report the first failure, and not all further tries.
      if (this.failures++ === 0 || this.isAtRisk) this.listeners.onFailure(error as Error);
    }
  }
  /** Text and tasks are saved separately. Reports success once neither of them is only in the page. */
  private tellIfSaved(): void {
    if (!this.hasUnsettledChanges) this.isJournalBehind = false;
    if (!this.isAtRisk) this.listeners.onSaved();
  }
  /** Lets the data layer save the text in a note of the user's own, since this one can't be written. */
  private async moveOn(): Promise<boolean> {
    const { id, noteID, changedRevision, title } = this;
    try {
      await this.manager.saveDraft(id, noteID, () => this.kept);
    } catch (error) {
      logger.error(`What was written in ${id} stays in the journal`, error as Error);
      return false;
    }
    this.savedRevision = changedRevision;
    this.savedTitle = title?.revision ?? 0;
    this.hash = '';
    this.listeners.onMovedOn();
    return true;
  }
  /** The additions that aren't in the journal yet, but that a note with these revisions of text and title contains. */
  private broughtBy(text: number, title: number): string[] {
    const isIn = (record: Unkept) =>
      (record.changes?.revision ?? 0) <= text && (record.title?.revision ?? 0) <= title;
    return this.behind.filter(isIn).flatMap(({ additions }) => additions);
  }
  /** Forgets changes and additions that are saved now. */
  private saved(additions: readonly string[]): void {
    for (const record of this.behind) {
      if (record.changes && record.changes.revision <= this.savedRevision) delete record.changes;
      if (record.title && record.title.revision <= this.savedTitle) delete record.title;
      record.additions = record.additions.filter((id) => !additions.includes(id));
    }
    this.behind = this.behind.filter((record) => record.changes || record.title || record.additions.length);
    for (const id of additions) this.settle(id);
  }
  private async writeText(noteID: string, title: Promise<void>): Promise<void> {
    if (this.changedRevision <= this.savedRevision) return;
    const { qdml, resources, revision } = await this.page.ask('snapshot');
    if (!qdml) return;
    const before = this.base;
    const base: Base = { text: qdml };
    this.base = base;
    await this.kept;
    // If the session has ended meanwhile, the journal has a newer text, which is saved from there.
    await title.catch(() => {});
    if (this.isEnded) return;
    const additions = this.broughtBy(revision, this.savedTitle);
    const activeAttachments = [...new Set(resources.flatMap(({ hash }) => (hash ? [hash] : [])))];
    const update = {
      noteID,
      qdml,
      activeAttachments,
      draft: { session: this.id, revision },
      before,
      ...(additions.length && { additions }),
    };
    const { noteHash, prevNoteHash, queueLength } = await this.manager.updateNoteContent(
      update,
      'NoteEditor',
    );
    this.savedRevision = Math.max(this.savedRevision, revision);
    this.saved(additions);
    this.hash = base.hash = noteHash;
    logger.info(
      `Note editor saved: ${qdml.length} characters, ${noteHash} hash, ${prevNoteHash} prevHash, ${queueLength - 1} remaining updates [${noteID}]:`,
    );
    await this.becomeRegularNote(noteID);
  }
  /** A business card becomes an ordinary note with its first change. */
  private async becomeRegularNote(note: string): Promise<void> {
    if (!this.isContactNote) return;
    await setContentClassMutation.execute({ note });
    this.isContactNote = false;
    logger.info(`Business card transformed to regular note: [${note}]:`, this.title?.label ?? this.label);
  }
  private async writeTitle(noteID: string): Promise<void> {
    const { title } = this;
    if (!title || !this.hasUnsettledTitle) return;
    await this.kept;
    const additions = this.broughtBy(this.savedRevision, title.revision);
    await this.manager.updateNoteLabel(noteID, title, this.id, additions);
    this.savedTitle = title.revision;
    this.saved(additions);
  }

  /**
   * Ends the session when its page is removed. Everything that the page reports until `lastWords` resolves goes into the
   * journal. From there, it is saved before the note can be opened again.
   */
  async end(lastWords: Promise<void>): Promise<void> {
    clearTimeout(this.timer);
    this.isEnded = true;
    const settle = async () => {
      await lastWords;
      await this.tasks?.end();
      await this.kept;
      await this.catchUp();
    };
    try {
      // A note that doesn't exist yet can't be open elsewhere, so nothing else has to wait.
      if (!this.noteID) {
        await settle();
        if (this.hasUnsettledChanges || this.given.size)
          await this.make().catch(async (error) => {
            // If there is no room for it, the data layer makes it from the journal later.
            await this.manager.saveDraft(this.id, undefined, async () => {});
            throw error;
          });
      }
      const saved = this.manager.saveDraft(this.id, this.noteID, settle);
      // Add these after the text was saved, and before the note can be opened again. Additions that the page has reported
      // are in the text already.
      for (const id of this.given.keys()) this.settle(id, this.finish(id));
      await saved;
      if (this.noteID && this.hasUnsettledText) await this.becomeRegularNote(this.noteID);
    } catch (error) {
      logger.error(`Note has unsettled changes: [${this.noteID ?? 'new'}]:`, error as Error);
      if (this.failures === 0) this.listeners.onFailure(error as Error);
    }
  }
}
