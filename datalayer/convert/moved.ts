/**
 * Words, titles and files bring their note back from the trash. If another device has taken it out of the business, or of a
 * notebook that somebody shares, others would read them there. They belong to the note that it has become.
 */
import { NotFoundError, RetryError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import { heirID } from '../../protocol/ids';
import type { TNote } from '../../protocol/service';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import { noteAt } from './conflict';
import { type Connection, connect, connectForNode } from './contexts';
import { ErrorWithCleanup } from './errorWithCleanup';
import { storedNote, takePresent } from './note';
import { chunksAfter } from './shared';
import type { ConverterParams } from './types';

/** The change runs again, now that what the note has become is on the device. */
export class NoteMovedError extends RetryError {
  readonly noteID: string;
  constructor(noteID: string) {
    super('The note has moved', 0);
    this.noteID = noteID;
  }
}

/**
 * Call it before any of these is sent. Mutators find what a note has become if it is on the device (`noteForWords`). Otherwise
 * this fetches it, and the change runs again.
 */
export async function checkNotMoved(trc: Trace, params: ConverterParams, noteID: string): Promise<void> {
  const { NodeFields, syncContexts } = await storedNote(trc, params, noteID);
  if (!NodeFields.deleted || syncContexts.includes(PERSONAL_USER_CONTEXT)) return;
  const accounts = [{ syncContext: PERSONAL_USER_CONTEXT, owner: params.personalUserId }];
  if (params.vaultUserId) accounts.push({ syncContext: VAULT_USER_CONTEXT, owner: params.vaultUserId });
  let hasMoved = false;
  let last: { note: TNote; syncContext: string } | undefined;
  // Guests may have moved it to either account. It may have been moved back since, and out again.
  for (const first of accounts.keys())
    for (let id = noteID, i = first; !last || last.note.deleted; i++) {
      const { syncContext, owner } = accounts[i % accounts.length]!;
      id = heirID(id, owner);
      const connection = await connect(trc, params, syncContext);
      const note = await noteAt(trc, params, connection, id);
      if (note) last = { note, syncContext };
      else if (!(await wasExpunged(trc, connection, id))) break;
      hasMoved = true;
    }
  if (!hasMoved) return;
  // What was written gets a new note.
  if (!last) throw new NotFoundError(noteID, 'What the note has become was deleted for good');
  await takePresent(trc, params, last.syncContext, last.note, { skipShares: true });
  throw new ErrorWithCleanup(new NoteMovedError(noteID));
}
async function wasExpunged(trc: Trace, connection: Connection, id: string): Promise<boolean> {
  for await (const { expungedNotes } of chunksAfter(trc, connection, 0, { includeExpunged: true }))
    if (expungedNotes?.includes(id)) return true;
  return false;
}

/** The same for a file. Its note may have come into the trash since this device has heard of it last. */
export async function takeTrashed(trc: Trace, params: ConverterParams, present: TNote): Promise<null> {
  const note = await storedNote(trc, params, present.guid ?? '');
  const { syncContext } = await connectForNode(trc, params, note);
  await takePresent(trc, params, syncContext, present, { skipShares: true });
  await checkNotMoved(trc, params, note.id);
  return null;
}
