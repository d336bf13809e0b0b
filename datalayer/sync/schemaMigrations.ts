/** The migrations, in the order in which they run. Their names are stored on devices and never change. */
import { createLogger } from '../../core/logger';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction } from '../contracts/graph';
import { InvitationConverter } from '../convert/invitation';
import { addNewIdentity } from '../convert/people';
import { registerMigration } from './migrations';
import { getConverterParamsFromSyncParams } from './state';
import type { SyncParams } from './types';

const logger = createLogger('vellora:migrations');
const { Invitation, Membership, Workspace } = CoreEntityTypes;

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

let areRegistered = false;
/** Call it before synchronization starts. */
export function registerSchemaMigrations(): void {
  if (areRegistered) return;
  areRegistered = true;
  registerMembershipMigrations();
  registerProfileMigrations();
}
