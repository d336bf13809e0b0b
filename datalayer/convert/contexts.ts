/** Finds out which account a node belongs to, and which credentials its changes need. */
import type { Trace } from '../../core/trace';
import type { AuthData } from '../contracts/auth';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { NodeRecord, SyncContextMetadata, SyncStateReader } from '../contracts/graph';
import { highestPrivilege, MembershipPrivilege } from '../model/types/membership';
import { decodeAuthData, getAuthFromSyncContext } from '../service/auth/authData';
import type { AuthCache, ConverterParams } from './types';

export const LINKED_CONTEXT_REGEX = /^LinkedNotebook:/;
export const SHARED_NOTE_CONTEXT_REGEX = /^SharedNote:/;
/** Matches contexts whose data belongs to another account. */
export const EXTERNAL_CONTEXT_REGEX = /^(?:LinkedNotebook|SharedNote):/;

interface MetadataProvider {
  getSyncContextMetadata(trc: Trace, context: string): Promise<SyncContextMetadata | null>;
}
type MetadataStore = Pick<SyncStateReader, 'getSyncContextMetadata'>;

export async function getBestSyncContextForNode(
  trc: Trace,
  node: Pick<NodeRecord, 'syncContexts'>,
  provider?: MetadataProvider | null,
  store?: MetadataStore | null,
): Promise<string | null> {
  const { syncContexts } = node;
  if (syncContexts.length <= 1) return syncContexts[0] ?? null;
  const hasVault = syncContexts.includes(VAULT_USER_CONTEXT);
  if (hasVault && !syncContexts.some((context) => SHARED_NOTE_CONTEXT_REGEX.test(context)))
    return VAULT_USER_CONTEXT;
  let best = hasVault ? VAULT_USER_CONTEXT : syncContexts[0]!;
  let bestPrivilege: MembershipPrivilege = MembershipPrivilege.READ;
  for (const context of syncContexts) {
    if (context === PERSONAL_USER_CONTEXT || context === VAULT_USER_CONTEXT) continue;
    const metadata = provider
      ? await provider.getSyncContextMetadata(trc, context)
      : await store?.getSyncContextMetadata(trc, null, context);
    if (!metadata?.privilege) continue;
    const higher = highestPrivilege(metadata.privilege, bestPrivilege);
    if (higher === MembershipPrivilege.MANAGE) return context;
    if (higher !== bestPrivilege) {
      bestPrivilege = higher;
      best = context;
    }
  }
  return best;
}

export async function getAuthForSyncContext(
  trc: Trace,
  store: SyncStateReader,
  authCache: AuthCache,
  syncContext: string,
): Promise<AuthData> {
  let auth = authCache.get(syncContext);
  if (!auth) {
    auth = await getAuthFromSyncContext(trc, store, syncContext);
    authCache.set(syncContext, auth);
  }
  return auth;
}

/** The stores and the token of a context, for a converter that is about to call the service. */
export async function connect(trc: Trace, params: ConverterParams, syncContext: string) {
  const { graphTransaction, authCache } = params;
  const auth = await getAuthForSyncContext(trc, graphTransaction, authCache, syncContext);
  // If this value changes before the answer comes, the change runs again: the service was put back to a backup, and may have
  // lost the change already.
  await graphTransaction.getSyncState(trc, null, [syncContext, 'notestore', 'runs']);
  return { ...storesOf(params, auth), auth };
}
export type Connection = Awaited<ReturnType<typeof connect>>;
export async function connectForNode(trc: Trace, params: ConverterParams, node: NodeRecord) {
  const syncContext = (await getBestSyncContextForNode(trc, node, null, params.graphTransaction)) ?? '';
  return { ...(await connect(trc, params, syncContext)), syncContext };
}
export function connectAsUser(params: ConverterParams) {
  if (!params.personalAuth) throw new Error('Personal auth token needed');
  return { ...storesOf(params, params.personalAuth), auth: params.personalAuth };
}
function storesOf({ thriftComm }: ConverterParams, auth: AuthData) {
  if (!thriftComm) throw new Error('Converters were given no way to the service');
  return {
    token: auth.token,
    noteStore: thriftComm.getNoteStore(auth.urls.noteStoreUrl),
    utilityStore: thriftComm.getUtilityStore(auth.urls.utilityUrl),
    userStore: thriftComm.getUserStore(auth.urls.userStoreUrl),
    messageStore: thriftComm.getMessageStore(auth.urls.messageStoreUrl),
  };
}

type Place = Pick<AuthData, 'urlHost' | 'userSlot' | 'shard'>;
const places = new Map<string, Place>();
/** Decodes each auth text only once, since every note and file needs an address. */
function placeOf(authToken: string | null | undefined): Place {
  const text = authToken ?? '';
  let place = places.get(text);
  if (!place) {
    const { urlHost, userSlot, shard } = decodeAuthData(text);
    place = { urlHost, userSlot, shard };
    if (places.size > 50) places.clear();
    places.set(text, place);
  }
  return place;
}

/** The address of a file ("res") or of a note's thumbnail ("thm/note"). */
export function generateResourceUrl(metadata: SyncContextMetadata, kind: string, guid: string): string {
  const { urlHost, userSlot, shard } = placeOf(metadata.authToken);
  const slot = userSlot === null ? '' : `u/${userSlot}/`;
  const business = metadata.isVaultUser ? 'business/dispatch/' : '';
  const share = metadata.sharedNotebookGlobalID ? `share/${metadata.sharedNotebookGlobalID}/` : '';
  return `${urlHost}/${slot}shard/${shard}/${business}${share}${kind}/${guid}`;
}
export const getNoteShareUrl = (host: string, shard: string, noteID: string, key: string): string =>
  `${host}/shard/${shard}/sh/${noteID}/${key}`;
/** The address of a shared note, without the share key at its end. */
export function getNoteShareUrlPlaceholder(metadata: SyncContextMetadata, noteID: string): string {
  const { urlHost, shard } = placeOf(metadata.authToken);
  return getNoteShareUrl(urlHost, shard, noteID, '');
}
