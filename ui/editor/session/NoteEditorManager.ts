/**
 * For all editors together: writes the changes of each note one after the other, and remembers what is known about its text.
 */

import { createContext, useContext } from 'react';
import { filter, firstValueFrom, Observable } from 'rxjs';
import { createLogger } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import { Turns } from '../../../core/promises';
import { extractResourceHashes, showAllMedia } from '../../../qdml';
import { type AdditionResult, finishAddition } from '../../data/additions';
import { type Answered, observe } from '../../data/client';
import { updateNoteContentMutation, updateNoteLabelMutation } from '../../data/documents';
import { registerTaken } from '../attachments/NoteEditorResourceManager';
import {
  beginNoteMutation,
  type DraftRecord,
  type DraftTitle,
  dropDraftMutation,
  keepDraftMutation,
  type NoteBeginning,
  noteEditorDataQuery,
  refusedMutationsQuery,
  type SavedDraft,
  saveDraftMutation,
} from '../documents';

const logger = createLogger('editor');

interface NoteContentUpdate {
  noteID: string;
  qdml: string;
  /** The hashes of the files that the text shows. */
  activeAttachments?: readonly string[];
  /** The text on which the new one is based. It has a hash if the note had that text. */
  before: { text: string; hash?: string };
  /** The revision of this text in the page. The journal doesn't need anything up to this revision any more. */
  draft?: { session: string; revision: number };
  /** The ids of additions that are in the text, but not in the journal. */
  additions?: readonly string[];
}
interface NoteContentUpdateResult {
  prevNoteHash: string;
  noteHash: string;
  queueLength: number;
}

interface Refusal {
  noteID: string;
  /** Only for files for which the service has no room. */
  filename?: string;
  isNotFound: boolean;
  /** The refusal isn't about room: the user may not write here, and the text is now in a note of their own. */
  isDenied?: boolean;
}

interface Session {
  lastKnownHash: string;
  /** The hash of the last text that the service has refused. */
  refusedHash?: string | undefined;
  length: number;
  readonly turns: Turns;
  readonly listeners: Set<(length: number) => void>;
}

export class NoteEditorManager {
  private readonly sessions = new Map<string, Session>();
  private notFoundErrorNoteIDs = new Set<string>();
  /** Ids of changes, and of staged files. */
  private readonly knownRefusals = new Set<string>();
  private readonly refusalListeners = new Set<(refusal: Refusal) => void>();
  private readonly subscription: () => void;
  /** The owner of the notes. Messages that arrive after the account was changed must not reach the next user. */
  readonly owner: number | undefined;

  constructor(owner?: number) {
    this.owner = owner;
    this.subscription = observe(refusedMutationsQuery)((refused) => this.takeRefusals(refused));
  }

  private takeRefusals(refused: Answered<typeof refusedMutationsQuery>): void {
    for (const { noteFile, errorName, isKept } of refused) {
      // Other problems with a file are repaired, or the user is asked about them.
      if (!noteFile || errorName !== 'ServiceError' || isKept) continue;
      const { note: noteID, filename, stagedBlobID } = noteFile;
      // The data layer sends the file again together with the text that shows it.
      this.tellOfRefusal(stagedBlobID, { noteID, filename, isNotFound: false });
    }
    const refusals = refused.flatMap(({ mutationID, noteText, errorName }) =>
      noteText
        ? {
            ...noteText,
            mutationID,
            isNotFound: errorName === 'NotFoundError',
            isDenied: errorName === 'PermissionError',
          }
        : [],
    );
    this.notFoundErrorNoteIDs = new Set(refusals.flatMap(({ isNotFound, note }) => (isNotFound ? note : [])));
    for (const { mutationID, note, hash, hashBefore, isNotFound, isDenied } of refusals) {
      if (this.knownRefusals.has(mutationID)) continue;
      const session = this.session(note);
      session.refusedHash = hash ?? undefined;
      // The note has the text from before the refused one again.
      if (session.lastKnownHash === hash) session.lastKnownHash = hashBefore ?? '';
      this.tellOfRefusal(mutationID, { noteID: note, isNotFound, isDenied });
    }
  }
  private tellOfRefusal(id: string, refusal: Refusal): void {
    if (this.knownRefusals.has(id)) return;
    this.knownRefusals.add(id);
    for (const listener of [...this.refusalListeners]) listener(refusal);
  }
  /** Whether the service has refused this text of the note. Then it is only in the journal. */
  async isRefused(noteID: string, hash: string): Promise<boolean> {
    // Read the list again, since the note may have changed before the list did.
    this.takeRefusals(await refusedMutationsQuery.execute());
    return this.session(noteID).refusedHash === hash;
  }

  private session(noteID: string): Session {
    let session = this.sessions.get(noteID);
    if (!session)
      this.sessions.set(
        noteID,
        (session = { lastKnownHash: '', length: 0, turns: new Turns(), listeners: new Set() }),
      );
    return session;
  }
  /** Carries out the writes of a note one after the other, in the order in which they were requested. */
  private async inTurn<T>(noteID: string, work: (session: Session) => Promise<T>): Promise<T> {
    const session = this.session(noteID);
    const count = (by: number) => {
      session.length += by;
      for (const listener of [...session.listeners]) listener(session.length);
    };
    count(1);
    try {
      return await session.turns.take(() => work(session));
    } finally {
      count(-1);
    }
  }

  /** Lets other work with the note's text wait for earlier writes, and later writes wait for that. */
  inTurnOf<T>(noteID: string, work: () => Promise<T>): Promise<T> {
    return this.inTurn(noteID, work);
  }
  /** Completes an addition for a note that isn't open. Does nothing if the note has it already. */
  finishAddition(noteID: string, id: string): Promise<AdditionResult> {
    return this.inTurn(noteID, async () => {
      const result = await finishAddition(id);
      if (result.note) await registerTaken(result.note, result.attachments);
      return result;
    });
  }
  updateNoteContent(update: NoteContentUpdate, source: string): Promise<NoteContentUpdateResult> {
    const { noteID, qdml, activeAttachments, before, draft, additions } = update;
    return this.inTurn(noteID, async (session) => {
      const prevNoteHash = session.lastKnownHash;
      const noteHash = await updateNoteContentMutation.execute({
        noteID,
        noteContent: qdml,
        ...(prevNoteHash && { prevNoteHash }),
        // The service may have refused the text before.
        ...(before.hash === prevNoteHash && { textBefore: before.text }),
        ...(activeAttachments && { nextActiveAttachments: activeAttachments }),
        ...(additions && { additions }),
      });
      session.lastKnownHash = noteHash;
      session.refusedHash = undefined;
      if (draft) await this.dropDraft(source, { ...draft, note: noteID, hash: noteHash });
      return { prevNoteHash, noteHash, queueLength: session.length };
    });
  }
  /** Adds stored files to the text of a note that isn't open. */
  showFiles(noteID: string, files: readonly { hash?: string; mime?: string }[]): Promise<void> {
    const media = files.flatMap(({ hash, mime = '' }) => (hash ? [{ hash, mime }] : []));
    return this.changeText(noteID, (qdml) => showAllMedia(qdml, media));
  }
  /** Changes the text of a note that isn't open. */
  changeText(noteID: string, change: (qdml: string) => string | Promise<string>): Promise<void> {
    return this.inTurn(noteID, async () => {
      const { content } = await noteEditorDataQuery.execute({ id: noteID });
      if (content.content === null) throw new Error('The text isn’t on the device');
      const noteContent = await change(content.content);
      if (noteContent === content.content) return;
      // Don't update the last known hash: if an editor has opened the note meanwhile, it doesn't have this change.
      await updateNoteContentMutation.execute({
        noteID,
        noteContent,
        prevNoteHash: content.hash,
        textBefore: content.content,
        nextActiveAttachments: [...extractResourceHashes(noteContent)],
      });
    });
  }
  updateNoteLabel(
    noteID: string,
    { revision, ...title }: DraftTitle,
    draft: string,
    additions: readonly string[],
  ): Promise<void> {
    return this.inTurn(noteID, async () => {
      await updateNoteLabelMutation.execute({ noteID, ...title, ...(additions.length && { additions }) });
      await this.dropDraft('NoteEditor', { session: draft, note: noteID, title: revision });
    });
  }
  private async dropDraft(source: string, saved: SavedDraft) {
    try {
      await dropDraftMutation.execute(saved);
    } catch (error) {
      // The journal only has saved text, which the next start will notice.
      logger.warn(`${source}: the journal couldn't be emptied`, error as Error);
    }
  }
  /** `title` is the typed one that the note is made with, if any. */
  async createNote(note: NoteBeginning, title?: DraftTitle): Promise<string> {
    const noteID = await beginNoteMutation.execute({ ...note, ...this.whose() });
    this.session(noteID).lastKnownHash = md5(note.noteContent);
    if (title)
      await this.dropDraft('NoteEditor', { session: note.session, note: noteID, title: title.revision });
    return noteID;
  }

  private whose() {
    return this.owner ? { owner: this.owner } : {};
  }

  /** Stores what was just typed on the disk. */
  async keepDraft(record: DraftRecord, baseText: string): Promise<void> {
    const draft = { ...record, ...this.whose() };
    // Only send the text below the changes if the data layer doesn't have it.
    if (!draft.note || !(await keepDraftMutation.execute(draft)))
      await keepDraftMutation.execute({ ...draft, baseText });
  }
  /** Saves the text of an editor that was closed before it could do that. Takes its place in the queue at once. */
  saveDraft(session: string, noteID: string | undefined, settle: () => Promise<void>): Promise<void> {
    const save = async () => {
      await settle();
      await saveDraftMutation.execute({ session });
    };
    return noteID ? this.inTurn(noteID, save) : save();
  }

  getNoteQueueLength(noteID: string): number {
    return this.sessions.get(noteID)?.length ?? 0;
  }
  /** Emits the present number of waiting writes, and each new one. */
  getNoteQueueLengthObservable(noteID: string): Observable<number> {
    const session = this.session(noteID);
    return new Observable((subscriber) => {
      const listener = (length: number) => subscriber.next(length);
      listener(session.length);
      session.listeners.add(listener);
      return () => session.listeners.delete(listener);
    });
  }
  async whenSaved(noteID: string): Promise<void> {
    await firstValueFrom(this.getNoteQueueLengthObservable(noteID).pipe(filter((length) => length === 0)));
  }
  getIsNoteInPermanentErrorState(noteID: string): boolean {
    return this.notFoundErrorNoteIDs.has(noteID);
  }
  /** Calls `listener` for each text that the data layer has given up. */
  onRefusal(listener: (refusal: Refusal) => void): () => void {
    this.refusalListeners.add(listener);
    return () => this.refusalListeners.delete(listener);
  }
  getLastNoteHash(noteID: string): string | undefined {
    return this.sessions.get(noteID)?.lastKnownHash || undefined;
  }
  setLastNoteHash(noteID: string, hash: string): Promise<void> {
    return this.inTurn(noteID, async (session) => {
      session.lastKnownHash = hash;
      session.refusedHash = undefined;
    });
  }
  async whenAllSaved(): Promise<void> {
    await Promise.all([...this.sessions.values()].map(({ turns }) => turns.ended));
  }
  async destructor(): Promise<void> {
    this.subscription();
    await this.whenAllSaved();
  }
}

export const NoteEditorManagerContext = createContext<NoteEditorManager | null>(null);
export function useNoteEditorManager(): NoteEditorManager {
  const manager = useContext(NoteEditorManagerContext);
  if (!manager) throw new Error('An editor needs the manager above it');
  return manager;
}
