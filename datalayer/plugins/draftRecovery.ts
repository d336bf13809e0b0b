/**
 * Saves what the journal has from editors that are gone: at the start, when there is room again, and by repeated tries.
 */

import { isDiskError, NotFoundError, PermissionError, RetryError, toError } from '../../core/errors';
import { isEqual } from '../../core/immutable';
import { createLogger } from '../../core/logger';
import { md5 } from '../../core/md5';
import { Turns } from '../../core/promises';
import { createTraceContext, type Trace } from '../../core/trace';
import { heirSeed } from '../../protocol/ids';
import { changedText, DEFAULT_NOTE_CONTENT } from '../../qdml';
import { ACCOUNT_LIMITS_REF } from '../contracts/constants';
import type { GraphDatabase } from '../contracts/plugins';
import { DRAFT_TABLE } from '../engine/graph/keyValue';
import type { GraphStore } from '../engine/graph/store';
import { standInFor } from '../model/heir';
import type { CoreMutator } from '../model/mutators';
import {
  contentOf,
  type Draft,
  fileKey,
  hashOf,
  isBelow,
  isFile,
  isInJournal,
  isUnseen,
  madeFrom,
  noteOf,
  noteRef,
  notesShown,
  type Place,
  placeKey,
  readDraft,
  sessionOf,
  stepsOf,
} from './draftJournal';

const logger = createLogger('vellora:drafts');
const FIRST_RETRY_MS = 1_000;
const LONGEST_RETRY_MS = 10 * 60_000;
/** Nothing tells when there is room again, and whoever has made some looks for the note at once. */
const DISK_RETRY_MS = 15_000;
const DOWNLOAD_RETRY_MS = 1_000;

interface DraftRecoveryOptions {
  store: GraphStore;
  runMutator: GraphDatabase['runMutator'];
  /** Whether all data is here, so that a missing note has really been deleted. */
  isComplete(trc: Trace): Promise<boolean>;
  /** Called when the account may have room for what was refused. */
  onMoreRoom?(): void;
}

const recoveries = new WeakMap<GraphStore, DraftRecovery>();
export const recoveryOf = (store: GraphStore): DraftRecovery => recoveries.get(store)!;

/**
 * The hash of the text last saved for each session in this run. Its editor may send more blocks, based on the text
 * before.
 */
const savedHashes = new Map<string, string>();
export const savedHashOf = (session: string): string | undefined => savedHashes.get(session);

export class DraftRecovery {
  private readonly options: DraftRecoveryOptions;
  private readonly store: GraphStore;
  /** Sessions that couldn't be saved and have no editor any more. */
  private readonly left = new Set<string>();
  private readonly turns = new Turns();
  private timer: ReturnType<typeof setTimeout> | undefined;
  private dueAt = Number.POSITIVE_INFINITY;
  private pause = FIRST_RETRY_MS;
  private isStopped = false;
  private stopListening = () => {};

  constructor(options: DraftRecoveryOptions) {
    this.options = options;
    this.store = options.store;
    recoveries.set(options.store, this);
  }

  /** Saves what the last run didn't have time for, unless its editors are still open. */
  async start(trc: Trace, areEditorsOpen: boolean): Promise<void> {
    const keys = await this.store.keyValues.transact(trc, 'findDrafts', (tx) =>
      tx.getKeys(trc, null, DRAFT_TABLE),
    );
    for (const key of areEditorsOpen ? [] : keys) this.left.add(sessionOf(key));
    await this.saveLeft(trc);
    let known = this.room();
    this.stopListening = this.store.onCommit((reached) => {
      if (!reached.has(this.store.space.slots.get(ACCOUNT_LIMITS_REF.type, ACCOUNT_LIMITS_REF.id))) return;
      const before = known;
      known = this.room();
      if (isEqual(known, before)) return;
      this.schedule(0);
      // Whatever is written changes the amount, so only less of it is news.
      if (!isEqual(known.limits, before.limits) || known.used < before.used) this.options.onMoreRoom?.();
    });
  }
  async stop(): Promise<void> {
    this.isStopped = true;
    this.stopListening();
    clearTimeout(this.timer);
    await this.turns.ended;
  }

  /**
   * Runs one piece of work after the other, so that a session is completely saved, or handed to another editor, before
   * anything else happens to it.
   */
  inTurn<T>(work: () => Promise<T>): Promise<T> {
    return this.turns.take(work);
  }
  /** Call it when the service has refused a file: its text may be sent in this run, and needs the file. */
  waitForRoom(session: string): void {
    this.left.add(session);
  }
  /** Throws if the session can't be saved, and tries again later. */
  save(trc: Trace, session: string): Promise<void> {
    return this.inTurn(() => this.saveNow(trc, session));
  }

  private async saveLeft(trc: Trace): Promise<void> {
    const sessions = [...this.left].sort();
    // If their note is gone, files follow the text that shows them.
    for (const session of [...sessions.filter((each) => !isFile(each)), ...sessions.filter(isFile)])
      await this.save(trc, session).catch((error) =>
        logger.warn(`What was typed in ${session} couldn't be saved yet; it is kept`, toError(error)),
      );
  }
  private async saveNow(trc: Trace, session: string): Promise<void> {
    const room = this.room();
    try {
      await (isFile(session) ? this.saveFile(trc, session) : this.saveDraft(trc, session));
      this.left.delete(session);
    } catch (error) {
      // There may be more room since just now.
      if (!isEqual(this.room(), room)) return this.saveNow(trc, session);
      this.left.add(session);
      const pause = isDiskError(error) ? Math.min(this.pause, DISK_RETRY_MS) : this.pause;
      this.schedule(error instanceof RetryError ? error.timeout : pause);
      throw error;
    }
  }
  private schedule(delay: number): void {
    const at = performance.now() + delay;
    if (!this.left.size || this.isStopped || at >= this.dueAt) return;
    this.dueAt = at;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      this.dueAt = Number.POSITIVE_INFINITY;
      this.pause = Math.min(2 * this.pause, LONGEST_RETRY_MS);
      void this.saveLeft(createTraceContext('drafts')).then(() => {
        if (!this.left.size) this.pause = FIRST_RETRY_MS;
      });
    }, delay);
  }
  /** The account's limits and usage, as far as the device knows them. */
  private room() {
    const { Limits, Counts } = this.store.confirmed.read(null, ACCOUNT_LIMITS_REF)?.NodeFields ?? {};
    const { userUploadedAmount: used = 0 } = (Counts ?? {}) as { userUploadedAmount?: number };
    return { limits: Limits, used };
  }

  // ------------------------------------------------------------------------------------------ one session

  private run(trc: Trace, name: CoreMutator, params: Record<string, unknown>) {
    return this.options.runMutator(trc, name, params);
  }
  isComplete(trc: Trace): Promise<boolean> {
    return this.options.isComplete(trc);
  }
  /** Throws while missing notes may still be downloaded. */
  async checkComplete(trc: Trace): Promise<void> {
    if (!(await this.isComplete(trc)))
      throw new RetryError('The account is still being downloaded', DOWNLOAD_RETRY_MS);
  }

  /** Sends a file again. Its bytes are still where they were for the first try. */
  private async saveFile(trc: Trace, session: string): Promise<void> {
    const key = fileKey(session);
    const { keyValues } = this.store;
    const kept = await keyValues.getValue<{ noteID: string }>(trc, null, DRAFT_TABLE, key);
    const file = kept && { ...kept, isOverdue: true };
    try {
      if (file) await this.run(trc, 'attachmentCreateInternal', file);
    } catch (error) {
      if (!(error instanceof NotFoundError)) throw error;
      await this.checkComplete(trc);
      const { noteID } = file!;
      const heir = await standInFor(await notesShown(trc, this.store), noteID);
      if (heir) {
        const ownTitle = this.store.combined.read(null, noteRef(heir))!.label;
        await this.run(trc, 'attachmentCreateInternal', { ...file, ownTitle });
      } else if (await isInJournal(trc, this.store, noteID)) throw error;
      else logger.warn('A file went with its note', error);
    }
    await keyValues.transact(trc, 'dropFile', (tx) => tx.removeValue(trc, DRAFT_TABLE, key));
  }

  private async saveDraft(trc: Trace, session: string): Promise<void> {
    const { keyValues } = this.store;
    for (;;) {
      const draft = await keyValues.transact(trc, 'readDraft', (tx) => readDraft(trc, tx, session));
      if (!draft) return;
      await this.saveChanges(trc, draft);
      const isAll = await keyValues.transact(trc, 'dropDraft', async (tx) => {
        const now = await readDraft(trc, tx, session);
        // Changes that have come meanwhile build on these, so save again.
        if (revisionsOf(now) !== revisionsOf(draft)) return false;
        for (const key of [...(now?.keys ?? []), ...draft.below]) await tx.removeValue(trc, DRAFT_TABLE, key);
        return true;
      });
      if (isAll) return;
    }
  }

  private async saveChanges(trc: Trace, draft: Draft): Promise<void> {
    const { store } = this;
    const { session, place, base, changes, title } = draft;
    const steps = stepsOf(draft);
    const text = steps ? steps.at(-1) : changedText(changes);
    if (text === undefined && !title) return;
    logger.info(`Saving what was typed in ${session} and not saved by its editor`);

    const source = place.note ? store.combined.read(null, noteRef(place.note)) : null;
    /**
     * The seed determines the note's id: even if the app ends before the journal is cleared, there is only one note.
     */
    const create = (noteSeed: string) =>
      this.run(trc, 'noteCreate', {
        // A note without a title stays one, and is named after what it says.
        [source?.NodeFields.isUntitled ? 'untitledNoteLabel' : 'label']: place.label || source?.label,
        ...place.newNote,
        ...(title && { label: title.label, untitledNoteLabel: title.untitledNoteLabel }),
        noteContent:
          text ?? base?.text ?? (place.note && contentOf(store, place.note)?.text) ?? DEFAULT_NOTE_CONTENT,
        noteSeed,
        ...(place.note && { textOf: place.note, noteFiles: place.files }),
      });
    if (!source && place.note) await this.checkComplete(trc);
    const note = await noteOf(trc, store, draft);
    if (text !== undefined) await this.noteSaving(trc, draft, text);
    if (!note) {
      // The note was deleted elsewhere or never created. The text that was written here gets a note of its own.
      if (text !== undefined || !place.note) await create(place.note ? heirSeed(place.note) : session);
      return;
    }
    const stored = hashOf(store.combined, note);
    /** If the text goes into the heir of a note, it takes along the files and tasks that it shows. */
    const write = (target: string, source: string | null, change: Record<string, unknown>) => {
      const whole = { noteContent: text, ...change };
      if (!source || source === target)
        return this.writeNote(trc, 'noteSetContent', { note: target, ...whole });
      const ownTitle = title?.label ?? place.label;
      return this.run(trc, 'noteSetContent', { note: source, ownTitle, noteFiles: place.files, ...whole });
    };
    const copy = async (noteSeed = `${session} copy`) => {
      const made = await madeFrom(trc, store, noteSeed);
      if (!made) {
        await create(noteSeed);
        return;
      }
      if (title) {
        const { label, untitledNoteLabel } = title;
        await this.writeNote(trc, 'noteSetLabel', { note: made, label, untitledNoteLabel });
      }
      const prevNoteHash = hashOf(store.combined, made);
      if (text === undefined || md5(text) === prevNoteHash) return;
      // Somebody may have gone on writing there since.
      const next = `${noteSeed} ${md5(text)}`;
      if (isBelow(prevNoteHash, draft, steps))
        await write(made, noteSeed === heirSeed(note) ? note : null, { prevNoteHash });
      else if (!(await madeFrom(trc, store, next))) await create(next);
    };
    const copyIfRefused = async (error: unknown) => {
      if (!(error instanceof PermissionError || error instanceof NotFoundError)) throw error;
      // The files that the text shows are refused, too, and go into the note that takes over.
      const seed = heirSeed(note);
      const heir = await madeFrom(trc, store, seed);
      const isOwn = !heir || isBelow(hashOf(store.combined, heir), draft, steps);
      return copy(isOwn ? seed : undefined);
    };
    if (text !== undefined && md5(text) !== stored) {
      if (!steps || isUnseen(store, note, draft, steps)) return copy();
      try {
        const prevNoteHash = isBelow(stored, draft, steps) ? stored : base!.hash;
        const textBefore = steps.find((step) => md5(step) === prevNoteHash);
        await write(note, place.note, { prevNoteHash, textBefore });
      } catch (error) {
        return copyIfRefused(error);
      }
    }
    if (title) {
      const { label, untitledNoteLabel } = title;
      await this.writeNote(trc, 'noteSetLabel', { note, label, untitledNoteLabel }).catch(copyIfRefused);
    }
  }
  /**
   * Records the text that is being saved. Its blocks may change meanwhile, and then the journal can't reproduce the
   * text that is in the note.
   */
  private noteSaving(trc: Trace, { session, place }: Draft, text: string): Promise<void> {
    const saving: Place = { ...place, saving: md5(text) };
    savedHashes.set(session, md5(text));
    return this.store.keyValues.transact(trc, 'noteSaving', (tx) =>
      tx.setValue(trc, DRAFT_TABLE, placeKey(session), saving),
    );
  }
  /**
   * Text that is written after the note has gone to the trash brings it back, as everywhere, together with its files.
   */
  private async writeNote(
    trc: Trace,
    name: CoreMutator,
    change: { note: string } & Record<string, unknown>,
  ): Promise<void> {
    const { note } = change;
    const isTrashed = Boolean(this.store.combined.read(null, noteRef(note))?.NodeFields.deleted);
    if (isTrashed) await this.run(trc, 'noteRestore', { note, isForWords: true });
    try {
      await this.run(trc, name, change);
    } catch (error) {
      if (isTrashed) await this.run(trc, 'noteDelete', { note });
      throw error;
    }
  }
}

const revisionsOf = (draft: Draft | null): string =>
  [draft?.title, ...(draft?.changes ?? [])].map((record) => record?.revision).join();
