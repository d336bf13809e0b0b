/**
 * Converts the authentication record to the text that is stored, and back. Every version must read the texts of all
 * earlier ones, so the order of the keys, their defaults and the templates below never change.
 */
import { decodeBase64Text, encodeBase64 } from '../../../core/base64';
import { NotFoundError } from '../../../core/errors';
import { NullUserID } from '../../../core/ids';
import { deepFreeze, isRecord } from '../../../core/immutable';
import type { Trace } from '../../../core/trace';
import {
  type AuthData,
  AuthServiceLevel,
  type NewAuthData,
  type ServiceUrls,
  type ZIRAuthInfo,
} from '../../contracts/auth';
import { FEATURE_VERSION, VELLORA_VERSION } from '../../contracts/constants';
import type { SyncStateReader } from '../../contracts/graph';
import { withoutTokenSuffix } from './serviceToken';

/** Subdomains beside the service's host. */
const WEB_SOCKET_HOST = 'socket.';
const DASHBOARD_HOST = 'pages.';

/**
 * The placeholders are literal text in the stored form, not interpolation, and are joined from two
 * pieces to keep them so.
 */
const HOST = '$' + '{h}';
const PREFIX = '$' + '{p}';
const SLOT = '$' + '{u}';
const SHARD = '$' + '{s}';
/**
 * No slash stands between slot and shard, because slotSegment brings its own: the result is
 * "/shard/s1" without a slot and "/u/2/shard/s1" with slot 2.
 */
const ACCOUNT = `${PREFIX}${HOST}/${SLOT}${SHARD}`;

/**
 * Ties the short key in the stored text to the property of ServiceUrls, with the address to assume
 * when the key is absent.
 */
interface UrlKey {
  key: string;
  name: keyof ServiceUrls;
  scheme: 'http' | 'ws';
  template: string;
}
const url = (key: string, name: keyof ServiceUrls, template: string, scheme: UrlKey['scheme'] = 'http') => ({
  key,
  name,
  scheme,
  template,
});
/**
 * The order here is also the order of these keys in the stored text, and each template is the
 * default that earlier texts rely on by leaving the key out.
 */
const urlKeys: readonly UrlKey[] = [
  url('ns', 'noteStoreUrl', `${ACCOUNT}/notestore`),
  url('wp', 'webApiUrlPrefix', `${ACCOUNT}/`),
  url('us', 'userStoreUrl', `${ACCOUNT}/qdrs/user`),
  url('uu', 'utilityUrl', `${ACCOUNT}/utility`),
  url('ms', 'messageStoreUrl', `${ACCOUNT}/messagestore`),
  url('uws', 'userWebSocketUrl', `${PREFIX}${WEB_SOCKET_HOST}${HOST}/${SLOT}${SHARD}/id`, 'ws'),
  url('ce', 'communicationEngineUrl', `${ACCOUNT}/communicationengine`),
  url('wdb', 'workspaceDashboardUrl', `${PREFIX}${DASHBOARD_HOST}${HOST}/v1/main.html#?v=dashboard`),
  url('wd', 'workspaceDirectoryUrl', `${PREFIX}${DASHBOARD_HOST}${HOST}/v1/main.html#?v=space-directory`),
];

/**
 * Stands for "no record". Callers of decodeAuthData(null) share this one object, and its texts are
 * no usable addresses.
 */
export const NullAuthData: AuthData = deepFreeze({
  token: '',
  userID: NullUserID,
  businessID: null,
  userSlot: null,
  serviceLevel: AuthServiceLevel.BASIC,
  thriftHost: 'NullThriftHost',
  urlHost: 'NullUrlHost',
  shard: 'sNull',
  urls: {
    noteStoreUrl: 'NullNoteStore',
    webApiUrlPrefix: 'NullApiUrl',
    userStoreUrl: 'NullStore',
    utilityUrl: 'NullUtility',
    messageStoreUrl: 'NullMessageStore',
    userWebSocketUrl: 'NullUserWebSocket',
    communicationEngineUrl: 'NullCommunicationEngine',
    workspaceDashboardUrl: 'NullWorkspaceDashboard',
    workspaceDirectoryUrl: 'NullWorkspaceDirectory',
  },
});

const SECURE = 'https://';
const slotSegment = (slot: number | null): string => (slot === null ? '' : `u/${slot}/`);

/** Replaces the first occurrence only. A `$` in the new text has no special meaning. */
const put = (text: string, part: string, by: string): string => text.replace(part, () => by);

function toTemplate(address: string, scheme: string, host: string, slot: string, shard: string): string {
  const text = put(put(address, scheme, PREFIX), host, HOST);
  if (slot && text.includes(slot)) return put(put(text, slot, SLOT), shard, SHARD);
  // Without a slot part in the address, the shard stands for both placeholders, so the text can
  // still equal the default. Decoding then adds the slot if the record has one.
  return put(text, shard, SLOT + SHARD);
}

export function encodeAuthData(auth: NewAuthData): string {
  const isSecure = auth.thriftHost.startsWith(SECURE);
  const host = auth.thriftHost.slice(isSecure ? SECURE.length : 7);
  const s = isSecure ? 's' : '';
  // JSON.stringify writes keys in the order they were added and skips undefined values. That gives
  // the fixed order, and it is why defaults are set to undefined while a null slot is still
  // written.
  const values: Record<string, unknown> = {
    t: auth.token,
    u: auth.userID,
    usl: auth.userSlot,
    b: auth.businessID ?? undefined,
    sl: auth.serviceLevel,
    sh: auth.shard,
    h: host,
    uh: auth.urlHost === auth.thriftHost ? undefined : auth.urlHost,
    s: isSecure ? undefined : false,
  };
  for (const { key, name, scheme, template } of urlKeys) {
    const address = auth.urls[name];
    // An absent address isn't stored, so decoding replaces it by the default one.
    if (address === undefined || address === null) continue;
    const text = toTemplate(
      address,
      `${scheme}${s}://`,
      host,
      slotSegment(auth.userSlot),
      `shard/${auth.shard}`,
    );
    // Only addresses that differ from the default take up room in the text.
    if (text !== template) values[key] = text;
  }
  // The nested record is encoded as a complete text of its own, base64 included, which decode
  // reads by calling itself.
  if (auth.vaultAuth) values.vu = encodeAuthData(auth.vaultAuth);
  const zir = auth.zirAuthInfo;
  if (zir) {
    values.j = zir.jwt;
    values.nrt = zir.refreshToken;
    values.nau = zir.authUrl;
    values.nci = zir.clientID;
    values.nru = zir.redirectUri;
  }
  return encodeBase64(JSON.stringify(values));
}

/**
 * Shape of the parsed JSON. Only t and h are checked when it is read; the other fields are taken
 * as declared.
 */
interface Stored {
  t: string;
  u: number;
  usl?: number | null;
  b?: number | null;
  sl: AuthServiceLevel;
  sh: string;
  h: string;
  uh?: string | null;
  s?: boolean;
  vu?: string;
  j?: string;
  nrt?: string;
  nau?: string;
  nci?: string;
  nru?: string;
}

function decode(text: string): AuthData {
  const stored: unknown = JSON.parse(decodeBase64Text(text));
  // Without a token and a host no usable record can be built. Thrown here, the error is replaced
  // by the general one in decodeAuthData.
  if (!isRecord(stored) || typeof stored.t !== 'string' || typeof stored.h !== 'string')
    throw new Error('Not an authentication record');
  const values = stored as unknown as Stored;
  // Only an explicit false means http; a missing key means https, as encodeAuthData writes it.
  const s = values.s === false ? '' : 's';
  const thriftHost = `http${s}://${values.h}`;
  const userSlot = values.usl ?? null;
  const urls = {} as ServiceUrls;
  for (const { key, name, scheme, template } of urlKeys) {
    // A missing key, or one whose value is no text, falls back to the template.
    const text = typeof stored[key] === 'string' ? stored[key] : template;
    const address = put(put(text, PREFIX, `${scheme}${s}://`), HOST, values.h);
    // The slot becomes "u/2/" or nothing at all, so a record without a slot gets no doubled slash.
    urls[name] = put(put(address, SHARD, `shard/${values.sh}`), SLOT, slotSegment(userSlot));
  }
  // Spreading an empty or missing value adds no property. So an empty j leaves zirAuthInfo out
  // altogether, and hasZirAuthInfo, which tests for undefined, answers false.
  return {
    token: values.t,
    userID: values.u,
    businessID: values.b ?? null,
    userSlot,
    serviceLevel: values.sl,
    thriftHost,
    urlHost: values.uh ?? thriftHost,
    shard: values.sh,
    urls,
    ...(values.vu && { vaultAuth: decode(values.vu) }),
    ...(values.j && { zirAuthInfo: zirPart(values.j, values) }),
  };
}
/**
 * Leaves absent parts out instead of setting them to undefined, so a decoded record has just the
 * properties that were stored.
 */
const zirPart = (jwt: string, { nau, nci, nrt, nru }: Stored): ZIRAuthInfo => ({
  jwt,
  ...(nau !== undefined && { authUrl: nau }),
  ...(nci !== undefined && { clientID: nci }),
  ...(nrt !== undefined && { refreshToken: nrt }),
  ...(nru !== undefined && { redirectUri: nru }),
});

export function decodeAuthData(text: string | null): AuthData {
  // Only null means "no record"; an empty text goes on to decode and is refused.
  if (text === null) return NullAuthData;
  try {
    return decode(text);
  } catch {
    // The original error could contain a part of the text.
    throw new Error('Invalid auth token');
  }
}

/** Replaces the service's external host in its addresses by the one that is really called. */
export function fixupAuthServiceUrls<T extends object>(urls: T, newPrefix: string, oldPrefix: string): T {
  // The caller gets its own object back here, but a shallow copy below, so the given addresses are
  // not changed in either case.
  if (newPrefix === oldPrefix) return urls;
  const fixed = { ...urls } as Record<string, unknown>;
  for (const [name, address] of Object.entries(urls))
    if (typeof address === 'string' && address && address.startsWith(oldPrefix))
      fixed[name] = newPrefix + address.slice(oldPrefix.length);
  return fixed as T;
}

export const hasZirAuthInfo = (auth: NewAuthData): boolean => auth.zirAuthInfo !== undefined;
export type RefreshableAuthData = AuthData & { zirAuthInfo: Required<ZIRAuthInfo> };
/** Whether the record can be refreshed and revoked at the authentication platform. */
export function hasZIRData(auth: AuthData): auth is RefreshableAuthData {
  const zir = auth.zirAuthInfo;
  // All four are needed, and an empty text counts as missing.
  return Boolean(zir?.authUrl && zir.clientID && zir.redirectUri && zir.refreshToken);
}
export const authHasJWT = (auth: NewAuthData): boolean => Boolean(auth.zirAuthInfo?.jwt);

export function authHeadersFromAuthData(auth: AuthData, withCookie: boolean): Record<string, string> {
  const token = withoutTokenSuffix(auth.token);
  const headers: Record<string, string> = {};
  // Set before the early return below, so a record without zirAuthInfo can still send its cookie.
  if (withCookie) headers.cookie = `auth="${token}"`;
  const zir = auth.zirAuthInfo;
  if (!zir) return headers;
  headers.Authorization = `Bearer ${zir.jwt}`;
  headers['x-mono-authn-token'] = token;
  // A record that has a refresh token is marked ZIR, and one with just a jwt is marked MONOLITH.
  headers['x-token-source'] = zir.refreshToken ? 'ZIR' : 'MONOLITH';
  headers['x-feature-version'] = FEATURE_VERSION;
  headers['x-vellora-version'] = VELLORA_VERSION;
  return headers;
}
export const authHeadersFromAuthString = (text: string, withCookie: boolean): Record<string, string> =>
  authHeadersFromAuthData(decodeAuthData(text), withCookie);

export async function getAuthFromSyncContext(
  trc: Trace,
  storage: SyncStateReader,
  context: string,
): Promise<AuthData> {
  const metadata = await storage.getSyncContextMetadata(trc, null, context);
  // A missing context gives NotFoundError with the context's name as id, while a context without a
  // token gives a plain Error, so callers can treat the two differently.
  if (!metadata) throw new NotFoundError(context, `no syncContext "${context}"`);
  if (!metadata.authToken) throw new Error(`no auth for syncContext "${context}"`);
  return decodeAuthData(metadata.authToken);
}
