/** The migrations, in the order in which they run. Their names are stored on devices and never change. */
import { createLogger } from '../../core/logger';
import { chunkArray } from '../../core/promises';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction } from '../contracts/graph';
import { InvitationConverter } from '../convert/invitation';
import { addNewIdentity } from '../convert/people';
import { isHeldAlone } from '../convert/returns';
import { registerMigration } from './migrations';
import { getConverterParamsFromSyncParams } from './state';
import type { SyncParams } from './types';

const logger = createLogger('vellora:migrations');
const { Invitation, Membership, Note, Workspace } = CoreEntityTypes;

/** Sets when the user was invited to what others share. The invitation tells it, if it still exists. */
export async function updateMembershipsWithInvitedTime(
  trc: Trace,
  tx: GraphTransaction,
  { syncContext, setProgress }: SyncParams,
): Promise<void> {
  const own = (await tx.getGraphNodesByType(trc, null, Membership)).filter(
    ({ NodeFields }) => NodeFields.recipientIsMe === true,
  );
  for (const [i, membership] of own.entries()) {
    const parent = firstStashEntry(membership.inputs.parent);
    const recipient = firstStashEntry(membership.outputs.recipient)?.dstID;
    const sharer = firstStashEntry(membership.outputs.sharer)?.dstID;
    if (!parent || parent.srcType === Workspace || !recipient || !sharer || recipient === sharer) continue;
    const id = InvitationConverter.convertGuidFromService(parent.srcID);
    const invitation = await tx.getNode(trc, null, { id, type: Invitation });
    if (invitation)
      await tx.updateNode(trc, syncContext, membership, {
        NodeFields: { invitedTime: invitation.NodeFields.created },
      });
    if (i % 3 === 0) await setProgress?.(trc, Math.round((100 * i) / own.length) / 100);
  }
}
export const registerMembershipMigrations = (): void =>
  registerMigration('Membership.invitedTime-1.29', async (trc, params) => {
    logger.info('Membership adding new field: invitedTime 1.29');
    const name = 'SchemaMigration: Membership adding invitedTime - 1.29';
    await params.syncEngine.transact(trc, name, (tx) => updateMembershipsWithInvitedTime(trc, tx, params));
  });

/** Stores the people in the user's message threads again, now with who is blocked. */
export const registerProfileMigrations = (): void =>
  registerMigration('BlockedProfile-1.12', async (trc, params) => {
    logger.info('Profile fix up function 1.12');
    const { personalAuth, thriftComm, syncContext, syncEngine } = params;
    const messageStore = thriftComm.getMessageStore(personalAuth.urls.messageStoreUrl);
    const { identities } = await messageStore.getThreads(trc, personalAuth.token);
    if (!identities?.length) return;
    await syncEngine.transact(trc, 'SchemaMigration: BlockedProfile-1.12', async (tx) => {
      const converterParams = await getConverterParamsFromSyncParams(trc, tx, params);
      for (const identity of identities) await addNewIdentity(trc, converterParams, syncContext, identity);
    });
  });

const NOTES_AT_ONCE = 150;

/**
 * Keeps all notes and has them read again. Until then each has a lower version than at the service, which therefore refuses
 * changes: the note is read first, and the change doesn't clear what this device didn't know.
 */
async function readNotesAgain(trc: Trace, params: SyncParams): Promise<void> {
  const { syncEngine } = params;
  const transact = (body: (tx: GraphTransaction) => Promise<void>) =>
    syncEngine.transact(trc, 'SchemaMigration: readNotesAgain', body);
  const notes = await syncEngine.graphStorage.getGraphNodeRefsByType(trc, null, Note);
  for (const refs of chunkArray(notes, NOTES_AT_ONCE)) {
    await params.yieldCheck;
    await transact(async (tx) => {
      for (const ref of refs) {
        const note = await tx.getNode(trc, null, ref);
        // The version of those that the service has lost tells what it still has.
        if (!note || (await isHeldAlone(trc, tx, ref.id))) continue;
        await tx.updateNode(trc, note.syncContexts[0]!, ref, { version: note.version - 1 });
      }
    });
  }
  await transact(async (tx) => {
    for (const context of (await tx.getAllSyncContextMetadata(trc, null)).keys()) {
      const path = [context, 'notestore'];
      if (await tx.getSyncState(trc, null, path)) await tx.updateSyncState(trc, path, { lastUpdateCount: 0 });
    }
  });
}
/** Call it for each attribute that notes get, since devices have stored their notes without it. */
export const registerNoteAttribute = (name: string): void =>
  registerMigration(`Note.${name}`, readNotesAgain, true);

let areRegistered = false;
/** Call it before synchronization starts. */
export function registerSchemaMigrations(): void {
  if (areRegistered) return;
  areRegistered = true;
  registerMembershipMigrations();
  registerProfileMigrations();
}
