/*
 * Turns user records of the service into the graph's two user nodes, one for the personal account
 * and one for the business. A received user and the re-read after a changed setting take the same
 * path, which builds the node anew and replaces the stored one. A new default notebook arrives as
 * an edge change instead: it is sent through the connection of that notebook, and the answer is
 * stored as a notebook, not as a user. Creating, deleting or updating a user as a node is refused
 * with an error.
 */
import { absurd, InvalidOperationError, NotFoundError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import {
  TBusinessUserRole,
  TPrivilegeLevel,
  TRecipientStatus,
  TReminderEmailConfig,
  TServiceLevel,
  type TUser,
  TUserSetting,
} from '../../protocol/service';
import {
  ACCOUNT_LIMITS_REF,
  CADENZO_PROPS_ID,
  CoreEntityTypes,
  PERSONAL_USER_CONTEXT,
  PERSONAL_USER_REF,
  VAULT_USER_REF,
} from '../contracts/constants';
import type { GraphTransaction, NodeRecord, RemoteCommand } from '../contracts/graph';
import { BusinessUserRole, PrivilegeLevel, ServiceLevel, UserReminderEmailConfig } from '../model/types/user';
import { connectAsUser, connectForNode } from './contexts';
import { convertNotebookFromServiceImpl, settingsToken, updateNotebook } from './notebook';
import { ProfileConverter, profileFromUser } from './people';
import { edge, nodeFromService, port, profileRef, readOutcome } from './shared';
import type { ConverterParams, NodeConverter, PortEdgeChanges } from './types';

/** Finds the member of one enumeration that has the same name in another. */
function sameName<T extends string>(
  from: Readonly<Record<string, number>>,
  to: Readonly<Record<T, T>>,
  value: number | null | undefined,
  message: string,
): T {
  // Null matches no key and so throws like an unknown number; callers must put in their default
  // first. The second check catches a member that exists on the service's side but has no
  // counterpart here.
  const name = Object.keys(from).find((key) => from[key] === value) as T | undefined;
  if (!name || !(name in to)) throw absurd(value as never, message);
  return to[name];
}
/**
 * Null is handled before `sameName`, which would throw on it. A user without a business thus
 * counts as NORMAL, while an unknown role number still fails.
 */
const roleOf = (role: number | null | undefined): BusinessUserRole =>
  role == null
    ? BusinessUserRole.NORMAL
    : sameName(TBusinessUserRole, BusinessUserRole, role, 'Unknown business user role');

/**
 * Narrower than `ConverterParams`, so a user can be converted without credentials or a connection
 * at hand.
 */
interface UserConversion {
  graphTransaction: GraphTransaction;
  personalUserId: number;
  vaultUserId: number;
}
/**
 * The node's id is one of two fixed ones; the service's number goes into `owner` and
 * `internal_userID`. Since the whole node is replaced, a field that the service leaves out falls
 * back to its default here and doesn't keep its stored value.
 */
export async function convertUserFromService(
  trc: Trace,
  { graphTransaction: tx }: UserConversion,
  syncContext: string,
  user: TUser,
  isVaultUser: boolean,
): Promise<NodeRecord> {
  const ref = isVaultUser ? VAULT_USER_REF : PERSONAL_USER_REF;
  // Must be read before the replacement below, because the two notebook edges are taken over from
  // it. At the first conversion nothing is stored and both ports start empty.
  const stored = await tx.getNode(trc, null, ref);
  const { attributes, accounting, businessUserInfo } = user;
  const { SEND_DAILY_EMAIL, DO_NOT_SEND } = UserReminderEmailConfig;
  const node = nodeFromService(
    ref,
    {
      label: user.name || user.username || user.email || '',
      owner: user.id ?? 0,
      NodeFields: {
        internal_userID: user.id ?? 0,
        isVaultUser,
        username: user.username ?? '',
        email: user.email ?? '',
        name: user.name ?? null,
        timezone: user.timezone ?? null,
        privilege: sameName(
          TPrivilegeLevel,
          PrivilegeLevel,
          user.privilege ?? TPrivilegeLevel.NORMAL,
          'Unknown service privilege level',
        ),
        serviceLevel: sameName(
          TServiceLevel,
          ServiceLevel,
          user.serviceLevel ?? TServiceLevel.BASIC,
          'Unknown service service level',
        ),
        created: user.created ?? 0,
        updated: user.updated ?? 0,
        deleted: user.deleted || null,
        active: user.active ?? true,
        photoUrl: user.photoUrl ?? '',
        photoLastUpdated: user.photoLastUpdated || null,
        businessUserRole: roleOf(businessUserInfo?.role ?? accounting?.businessRole),
        businessName: businessUserInfo?.businessName ?? accounting?.businessName ?? null,
        Accounting: {
          uploadLimit: accounting?.uploadLimit ?? null,
          uploadLimitEnd: accounting?.uploadLimitEnd ?? null,
          uploadLimitNextMonth: accounting?.uploadLimitNextMonth ?? null,
          updated: accounting?.updated ?? null,
          businessId: accounting?.businessId ?? null,
          businessName: accounting?.businessName ?? null,
          businessRole: roleOf(accounting?.businessRole),
        },
        Attributes: {
          preferredLanguage: attributes?.preferredLanguage ?? null,
          emailAddressLastConfirmed: attributes?.emailAddressLastConfirmed ?? null,
          passwordUpdated: attributes?.passwordUpdated ?? null,
          incomingEmailAddress: attributes?.incomingEmailAddress ?? null,
          reminderEmail:
            attributes?.reminderEmailConfig === TReminderEmailConfig.SEND_DAILY_EMAIL
              ? SEND_DAILY_EMAIL
              : DO_NOT_SEND,
        },
        // In a business only administrators can empty the trash.
        canEmptyTrash: !isVaultUser || roleOf(businessUserInfo?.role) === BusinessUserRole.ADMIN,
      },
    },
    {},
    {
      accountLimits: port(edge(ref, 'accountLimits', ACCOUNT_LIMITS_REF, null)),
      cadenzoProps: port(
        edge(ref, 'cadenzoProps', { id: CADENZO_PROPS_ID, type: CoreEntityTypes.CadenzoProps }, null),
      ),
      profile: port(edge(ref, 'profile', profileRef(user.id ?? 0), null)),
      // The notebooks themselves say which of them is the default one.
      defaultNotebook: stored?.outputs.defaultNotebook ?? {},
      userNotebook: stored?.outputs.userNotebook ?? {},
    },
  );
  await tx.replaceNodeAndEdges(trc, syncContext, node);
  // Create the user's own profile here, since the service doesn't send it. Without it, everything that depends on the
  // author of something would fail.
  if (!isVaultUser)
    await ProfileConverter.convertFromService(
      trc,
      { graphTransaction: tx },
      syncContext,
      profileFromUser(user),
    );
  return node;
}

/** Changes the default notebook, in which new notes are created. */
async function applyEdgeChangesToService(
  trc: Trace,
  params: ConverterParams,
  _syncContext: string,
  _id: string,
  changes: Record<string, PortEdgeChanges>,
): Promise<boolean> {
  // A change that only deletes the edge sends nothing; false leaves it to the caller to apply it
  // locally.
  const made = changes['outputs:defaultNotebook']?.creates[0];
  if (!made) return false;
  const tx = params.graphTransaction;
  const ref = { id: made.dstID, type: made.dstType };
  const notebook = await tx.getNode(trc, null, ref);
  if (!notebook) throw new NotFoundError(ref.id, `Missing notebook ${ref.id} from local graph storage`);
  // The notebook decides on the connection and the sync context, which may differ from the context
  // this method was given.
  const { noteStore, token, syncContext } = await connectForNode(trc, params, notebook);
  const metadata = await tx.getSyncContextMetadata(trc, null, syncContext);
  if (!metadata) throw new NotFoundError(syncContext, `Missing syncContextMetadata ${syncContext}`);
  // For a notebook of the business or one shared by others, the default is a setting of the
  // recipient and goes through the recipient settings with a token of their own. Otherwise it is a
  // flag on the notebook itself.
  const isShared = metadata.isVaultUser || Boolean(metadata.sharedNotebookGlobalID);
  const recipientStatus = TRecipientStatus.IN_MY_LIST_AND_DEFAULT_NOTEBOOK;
  const answer = isShared
    ? await noteStore.setNotebookRecipientSettings(trc, settingsToken(params, metadata, token), ref.id, {
        recipientStatus,
      })
    : await updateNotebook(trc, { noteStore, token }, { guid: ref.id, defaultNotebook: true });
  await convertNotebookFromServiceImpl(trc, params, syncContext, answer, { skipShare: isShared });
  return true;
}

async function customToService(
  trc: Trace,
  params: ConverterParams,
  { command, params: given }: RemoteCommand,
): Promise<unknown> {
  // Checked before connecting, so an unknown command sends nothing.
  if (command !== 'UserUpdateReminderSetting')
    throw new InvalidOperationError(`Unknown customToService command for User ${command}`);
  const { noteStore, userStore, token } = connectAsUser(params);
  const setting = TUserSetting.RECEIVE_REMINDER_EMAIL;
  await noteStore.updateUserSetting(trc, token, setting, given.setting as string);
  // The setting has been sent by now. Reading the user again brings it into the node as
  // `reminderEmail`; if the read yields no user, the node just stays as it was and the command
  // still succeeds.
  const user = await readOutcome(userStore.getUser(trc, token));
  if (user) await convertUserFromService(trc, params, PERSONAL_USER_CONTEXT, user, false);
  return null;
}

/**
 * The returned function is async, so callers get a rejected promise and not an exception thrown
 * during the call.
 */
const refuse = (message: string) => async (): Promise<boolean> => {
  throw new InvalidOperationError(message);
};
export const UserConverter = {
  nodeType: CoreEntityTypes.User,
  // There is nothing to convert: user nodes have fixed ids that don't contain the service's
  // number.
  convertGuidFromService() {
    throw new Error('TUserID cannot be converted from service');
  },
  convertGuidToService() {
    throw new Error('User nodeID cannot be converted to service');
  },
  async convertFromService(
    trc: Trace,
    params: ConverterParams,
    syncContext: string,
    user: TUser,
    isVaultUser = false,
  ): Promise<boolean> {
    await convertUserFromService(trc, params, syncContext, user, isVaultUser);
    return true;
  },
  createOnService: refuse('User cannot be created here'),
  deleteFromService: refuse('User cannot be deleted here'),
  updateToService: refuse('User cannot be updated here'),
  applyEdgeChangesToService,
  customToService,
} satisfies NodeConverter;
