/*
 * Reads the stored metadata of one context and writes it back within the caller's transaction,
 * with the user ID and token field set anew; a context without a record starts from a blank one.
 */
import { NullUserID } from '../../core/ids';
import type { Trace } from '../../core/trace';
import type { AuthData } from '../contracts/auth';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { GraphTransaction, SyncContextMetadata } from '../contracts/graph';
import { TURBO_SYNC_DEFAULTS } from '../contracts/syncConstants';

/** Writes the metadata of a context of the signed-in account. It has no token: that is in the account's own record. */
export async function initUserSyncContext(
  trc: Trace,
  tx: GraphTransaction,
  context: string,
  auth?: AuthData | null,
): Promise<string> {
  const present = await tx.getSyncContextMetadata(trc, null, context);
  const blank: SyncContextMetadata = {
    userID: NullUserID,
    isUser: context === PERSONAL_USER_CONTEXT,
    isVaultUser: context === VAULT_USER_CONTEXT,
    turboSyncNoteEditUpdateBuffer: TURBO_SYNC_DEFAULTS.NOTE_EDIT_BUFFER,
    turboSyncNoteIdleUpdateBuffer: TURBO_SYNC_DEFAULTS.NOTE_IDLE_BUFFER,
  };
  // The last two fields override the spread, so a present record keeps its other settings. Without
  // `auth`, even a stored user ID gives way to `NullUserID`.
  const metadata = { ...(present ?? blank), userID: auth?.userID ?? NullUserID, authToken: null };
  await tx.createSyncContext(trc, context, metadata);
  return context;
}
