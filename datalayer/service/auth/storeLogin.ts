/** Stores the result of a sign-in, and sets up the account's graph for it. */
import { keyStringForUserID, NullUserID } from '../../../core/ids';
import { setDimension } from '../../../core/telemetry';
import type { Trace } from '../../../core/trace';
import type { TAccountLimits, TUser } from '../../../protocol/service';
import { type AuthData, AuthState } from '../../contracts/auth';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type { GraphTransaction, NodeRecord } from '../../contracts/graph';
import type { Activation, ResolverContext, UserInfo } from '../../contracts/plugins';
import { decodeAuthData } from './authData';
import type { LoginResult } from './login';

export interface SetUpParams {
  trc: Trace;
  graphTransaction: GraphTransaction;
  personalUserId: number;
  vaultUserId: number;
}
/** What synchronization and converters do for a new account. */
export interface AccountSetUp {
  initUserSyncContext(trc: Trace, tx: GraphTransaction, context: string, auth: AuthData): Promise<string>;
  convertUserFromService(
    trc: Trace,
    params: SetUpParams,
    context: string,
    user: TUser,
    isVaultUser: boolean,
  ): Promise<NodeRecord>;
  initAccountLimitsNode(
    trc: Trace,
    params: SetUpParams,
    context: string,
    auth: AuthData,
    limits: TAccountLimits | undefined,
  ): Promise<unknown>;
}

const locales: Readonly<Record<string, string>> = {
  en_US: 'en-US',
  en_XA: 'en-XA',
  in: 'id',
  pt_BR: 'pt-BR',
  zh_CN: 'zh-CN',
  zh_TW: 'zh-TW',
  zh_CN_zuvo: 'zh-CN',
  zh_CN_tovu: 'zh-CN',
};
export const localeOfLanguage = (language: string): string =>
  (Object.hasOwn(locales, language) && locales[language]) || language;

/** The step that runs in the first transaction of the account's graph. Returns the locale that the user has chosen. */
const accountSetUpStep =
  (setUp: AccountSetUp, token: string, user: TUser, vaultUser: TUser | null): Activation['update'] =>
  async (trc, graphTransaction) => {
    const auth = decodeAuthData(token);
    const params = {
      trc,
      graphTransaction,
      personalUserId: auth.userID,
      vaultUserId: auth.vaultAuth?.userID ?? NullUserID,
    };
    const pass = async (context: string, own: AuthData, person: TUser, isVault: boolean) => {
      const name = await setUp.initUserSyncContext(trc, graphTransaction, context, own);
      await setUp.convertUserFromService(trc, params, name, person, isVault);
      if (!isVault && person.businessUserInfo) return;
      const limits = person.accountLimits ?? undefined;
      await setUp.initAccountLimitsNode(trc, params, name, own, limits);
    };
    await pass(PERSONAL_USER_CONTEXT, auth, user, false);
    if (vaultUser && auth.vaultAuth) await pass(VAULT_USER_CONTEXT, auth.vaultAuth, vaultUser, true);
    const language = user.attributes?.preferredLanguage;
    return language ? localeOfLanguage(language) : null;
  };

export const userInfoOf = (user: TUser): UserInfo => ({
  userID: keyStringForUserID(user.id ?? NullUserID),
  email: user.email ?? '',
  businessName: user.businessUserInfo?.businessName ?? '',
  fullName: user.name ?? '',
  photoUrl: user.photoUrl ?? '',
  username: user.username ?? '',
});

export const activationOf = (
  setUp: AccountSetUp,
  { state, token, user, vaultUser }: LoginResult,
  noSync: boolean,
): Activation | null =>
  state === AuthState.Authorized && token && user
    ? { noSync, update: accountSetUpStep(setUp, token, user, vaultUser) }
    : null;

/** Stores the result of a sign-in, and makes the account current. Does nothing if the sign-in has led to no account. */
export async function setLoginAuthData(
  setUp: AccountSetUp,
  { trc, multiUserProvider }: ResolverContext,
  result: LoginResult,
  deviceIdentifier: string | null,
  { cookieAuth = false, noSync = false } = {},
): Promise<void> {
  if (deviceIdentifier) setDimension('deviceId', deviceIdentifier);
  const { user, token, state } = result;
  if (!user?.id || !token) return;
  const isKnown = await multiUserProvider.hasUser(trc, user.id);
  await multiUserProvider.setAuthTokenAndState(trc, {
    cookieAuth,
    isBusinessAccount: result.vaultUser !== null,
    state,
    token,
    userID: user.id,
  });
  await multiUserProvider.setUserInfo(trc, userInfoOf(user));
  try {
    await multiUserProvider.setCurrentUser(trc, user.id, false, activationOf(setUp, result, noSync));
  } catch (error) {
    // The user is told that it has failed, for example on a full disk. Nobody else may open the account then.
    if (!isKnown && (await multiUserProvider.getCurrentUserID(trc, null)) !== user.id)
      await multiUserProvider.clearAuth(trc, user.id).catch(() => {});
    throw error;
  }
}
