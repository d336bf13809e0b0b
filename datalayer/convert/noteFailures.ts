/** Decides what to do when a change of a note fails. */
import { AuthError, ConflictError, NotFoundError, RetryError } from '../../core/errors';
import { logger } from '../../core/logger';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, PERSONAL_USER_REF } from '../contracts/constants';
import type { GraphChangeOp } from '../contracts/graph';
import { getOwnNotebook, readerOver } from '../model/containers';
import { ServiceLevel } from '../model/types/user';
import { connectAsUser, connectForNode } from './contexts';
import { endWithMissing, storedNote } from './note';
import { NotebookConverter } from './notebook';
import { isGuidConflict, isRefusal, missingOnService } from './shared';
import type { ConverterParams } from './types';

const COPY_RETRY_MS = 30_000;

/** Finds a notebook that accepts the new note if the intended one doesn't. */
async function notebookThatMayBeWritten(
  trc: Trace,
  params: ConverterParams,
  refused: unknown,
): Promise<string> {
  const user = await params.graphTransaction.getNode(trc, null, PERSONAL_USER_REF);
  if (!user) throw new Error('User not found');
  // What was meant for one circle of colleagues isn't shown to another.
  const known = await getOwnNotebook(trc, readerOver(params.graphTransaction), refused as string);
  if (known) return known.id;
  try {
    const { noteStore, token } = connectAsUser(params);
    const notebook = await noteStore.getDefaultNotebook(trc, token);
    await NotebookConverter.convertFromService(trc, params, PERSONAL_USER_CONTEXT, notebook);
    return notebook.guid ?? '';
  } catch (error) {
    logger.error('Failed to fetch the default notebook', error);
    if (user.NodeFields.serviceLevel !== ServiceLevel.BUSINESS)
      throw new Error('Personal user has no default notebook!');
    const own = firstStashEntry(user.outputs.userNotebook)?.dstID;
    if (!own) throw new Error('Missing user notebook!');
    return own;
  }
}

async function ownerOfNotebook(trc: Trace, params: ConverterParams, id: string): Promise<number | null> {
  const notebook = await params.graphTransaction.getNode(trc, null, { id, type: CoreEntityTypes.Notebook });
  return notebook && (await connectForNode(trc, params, notebook)).auth.userID;
}

export async function handleErrorToService(
  trc: Trace,
  error: Error,
  params: ConverterParams,
  op: GraphChangeOp,
): Promise<GraphChangeOp | null> {
  // The note has been read again, so the same change now fits its present state.
  if (error instanceof ConflictError) return op;
  const missing = missingOnService(error);
  if (op.changeType === 'Node:CREATE') {
    const fields = op.remoteFields ?? {};
    const isRefused = error instanceof AuthError && error.errorCode === 'PERMISSION_DENIED';
    const isSpaceGone = error instanceof NotFoundError && Boolean(fields.workspaceID);
    if (isRefused || isSpaceGone || missing?.what === 'Notebook.guid') {
      const notebookID = await notebookThatMayBeWritten(trc, params, fields.notebookID);
      // In another account the note would get another id.
      if ((await ownerOfNotebook(trc, params, notebookID)) === op.id[2])
        return { ...op, remoteFields: { ...fields, notebookID, workspaceID: null } };
    }
    // Another device has deleted the tag, so create the note without it.
    const tagIDs = (fields.tagIDs ?? []) as readonly string[];
    if (missing?.what === 'Tag.guid' && tagIDs.includes(missing.key))
      return { ...op, remoteFields: { ...fields, tagIDs: tagIDs.filter((id) => id !== missing.key) } };
    // Without this copy a text would be lost. It waits for room, and what overwrites the text waits for it.
    if (fields.isLastPlace !== undefined && isRefusal(error) && !isGuidConflict(error, 'Note'))
      if (fields.isLastPlace || !isRefused)
        throw new RetryError(error.message, COPY_RETRY_MS, 'SERVICE_FAILED');
  }
  const isRestoring = op.changeType === 'Node:UPDATE' && op.node.NodeFields?.deleted === null;
  if ((op.changeType === 'Blob:REPLACE' || isRestoring) && missing?.what === 'Note.guid') {
    const node = await storedNote(trc, params, op.nodeRef.id);
    return endWithMissing(trc, params.graphTransaction, await connectForNode(trc, params, node), node);
  }
  if (op.changeType === 'Node:DELETE_MULTI' && missing) {
    const nodes = op.nodes.filter(({ id }) => id !== missing.key);
    return nodes.length > 0 && nodes.length < op.nodes.length ? { ...op, nodes } : null;
  }
  return null;
}
