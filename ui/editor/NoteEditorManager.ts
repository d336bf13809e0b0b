/** Above all editors: the writes of each note one after the other, and what is known of its text. */
import { createContext, useContext } from 'react';
import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import type { BlockChanges } from '../../qdml';
import { observe } from '../data/client';
import { updateNoteContentMutation } from '../data/documents';
import { dropDraftMutation, keepDraftMutation, refusedMutationsQuery, saveDraftMutation } from './documents';

const logger = createLogger('editor');

export interface NoteContentUpdate {
  noteID: string;
  qdml: string;
  /** The hashes of the files that the text shows. */
  activeAttachments?: readonly string[];
  /** The revision of the page that the text is of: what the journal holds up to it isn't needed any more. */
  revision?: number;
}
export interface NoteContentUpdateResult {
  prevNoteHash: string;
  noteHash: string;
  queueLength: number;
}

interface Session {
  lastKnownHash: string;
  length: number;
  turn: Promise<unknown>;
  readonly listeners: Set<(length: number) => void>;
}

export class NoteEditorManager {
  private readonly sessions = new Map<string, Session>();
  private notFoundErrorNoteIDs = new Set<string>();
  private readonly subscription: () => void;

  constructor() {
    this.subscription = observe(refusedMutationsQuery)((refused) => {
      this.notFoundErrorNoteIDs = new Set(
        refused
          .filter(({ mutationName }) => mutationName === 'noteSetContent')
          .map(({ mutationJsonArgs }) => safeParse<{ note: string }>(mutationJsonArgs)?.note ?? ''),
      );
    });
  }

  private session(noteID: string): Session {
    let session = this.sessions.get(noteID);
    if (!session)
      this.sessions.set(
        noteID,
        (session = { lastKnownHash: '', length: 0, turn: Promise.resolve(), listeners: new Set() }),
      );
    return session;
  }
  /** One write of a note at a time, in the order in which they were asked for. */
  private async inTurn<T>(noteID: string, work: (session: Session) => Promise<T>): Promise<T> {
    const session = this.session(noteID);
    const count = (by: number) => {
      session.length += by;
      for (const listener of [...session.listeners]) listener(session.length);
    };
    count(1);
    const run = session.turn.then(() => work(session));
    session.turn = run.catch(() => {});
    try {
      return await run;
    } finally {
      count(-1);
    }
  }

  updateNoteContent(update: NoteContentUpdate, source: string): Promise<NoteContentUpdateResult> {
    const { noteID, qdml, activeAttachments, revision } = update;
    return this.inTurn(noteID, async (session) => {
      const prevNoteHash = session.lastKnownHash;
      const noteHash = await updateNoteContentMutation.execute({
        noteID,
        noteContent: qdml,
        ...(prevNoteHash && { prevNoteHash }),
        ...(activeAttachments && { nextActiveAttachments: activeAttachments }),
      });
      session.lastKnownHash = noteHash;
      if (revision !== undefined)
        await dropDraftMutation.execute({ note: noteID, revision, hash: noteHash }).catch((error) => {
          // It holds nothing that isn't saved, so the next start finds that out.
          logger.warn(`${source}: the journal of ${noteID} couldn't be emptied`, error);
        });
      return { prevNoteHash, noteHash, queueLength: session.length };
    });
  }

  /** Puts what was just typed on the disk. */
  async keepDraft(noteID: string, changes: BlockChanges, baseText: string): Promise<void> {
    const baseHash = this.session(noteID).lastKnownHash;
    const draft = { note: noteID, baseHash, changes };
    // The text below the changes is sent along only when the data layer doesn't have it.
    if (!(await keepDraftMutation.execute(draft))) await keepDraftMutation.execute({ ...draft, baseText });
  }
  /** For an editor that went away before it could save. */
  saveDraft(noteID: string): Promise<void> {
    return this.inTurn(noteID, async () => {
      await saveDraftMutation.execute({ note: noteID });
    });
  }

  getNoteQueueLength(noteID: string): number {
    return this.sessions.get(noteID)?.length ?? 0;
  }
  whenSaved(noteID: string): Promise<void> {
    const session = this.sessions.get(noteID);
    if (!session?.length) return Promise.resolve();
    return new Promise((resolve) => {
      const listener = (length: number) => {
        if (length > 0) return;
        session.listeners.delete(listener);
        resolve();
      };
      session.listeners.add(listener);
    });
  }
  getIsNoteInPermanentErrorState(noteID: string): boolean {
    return this.notFoundErrorNoteIDs.has(noteID);
  }
  getLastNoteHash(noteID: string): string | undefined {
    return this.sessions.get(noteID)?.lastKnownHash || undefined;
  }
  setLastNoteHash(noteID: string, hash: string): Promise<void> {
    return this.inTurn(noteID, async (session) => {
      session.lastKnownHash = hash;
    });
  }
  async destructor(): Promise<void> {
    this.subscription();
    await Promise.all([...this.sessions.values()].map(({ turn }) => turn));
  }
}

export const NoteEditorManagerContext = createContext<NoteEditorManager | null>(null);
export function useNoteEditorManager(): NoteEditorManager {
  const manager = useContext(NoteEditorManagerContext);
  if (!manager) throw new Error('An editor needs the manager above it');
  return manager;
}
