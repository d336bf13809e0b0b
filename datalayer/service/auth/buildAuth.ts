/** Makes the authentication record from the service's answer to a sign-in. */
import { AuthError } from '../../../core/errors';
import { NullUserID } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { type TAuthenticationResult, TServiceLevel, type TUser } from '../../../protocol/service';
import {
  AuthServiceLevel,
  AuthState,
  type NewAuthData,
  type ServiceUrls,
  type ZIRAuthInfo,
} from '../../contracts/auth';
import type { AsyncUserStore } from '../../contracts/stores';
import { fixupAuthServiceUrls } from './authData';

const logger = createLogger('vellora:auth');

/** Where the service has an account. */
export interface Place {
  /**
   * The host that is really called. Addresses in the answer that begin with urlHost are rewritten
   * to begin with this one.
   */
  thriftHost: string;
  urlHost: string;
  userSlot: number | null;
}
interface BuildOptions {
  /** With it, the business identity of a business account is signed in as well. */
  userStore?: AsyncUserStore;
  zirAuthInfo?: ZIRAuthInfo;
  allowFacade?: boolean;
}
/**
 * Carries the record to be stored together with what the sign-in still needs, so callers have to
 * look at state before they use data.
 */
export interface AuthResult {
  data: NewAuthData;
  state: AuthState;
  user: TUser | null;
  vaultUser: TUser | null;
  secondFactorDeliveryHint: string | null;
  secondFactorTempToken: string | null;
}

const levels: Record<number, AuthServiceLevel> = {
  [TServiceLevel.BASIC]: AuthServiceLevel.BASIC,
  [TServiceLevel.PLUS]: AuthServiceLevel.PLUS,
  [TServiceLevel.PREMIUM]: AuthServiceLevel.PREMIUM,
  [TServiceLevel.BUSINESS]: AuthServiceLevel.BUSINESS,
};

/**
 * Ends in one of three ways: a stub that waits for the second factor, a full record, or a full
 * record whose state says that the business sign-in failed. An answer lacking user, shard or
 * addresses throws.
 */
export async function buildAuthResult(
  trc: Trace,
  answer: TAuthenticationResult,
  { thriftHost, urlHost, userSlot }: Place,
  { userStore, zirAuthInfo, allowFacade }: BuildOptions = {},
): Promise<AuthResult> {
  const token = answer.authenticationToken ?? '';
  // Must come before the check for user and addresses, because this branch needs neither of them.
  // The token is only a temporary one here, so it is returned as secondFactorTempToken too.
  if (answer.secondFactorRequired)
    return {
      data: {
        token,
        userID: NullUserID,
        businessID: null,
        userSlot: null,
        serviceLevel: AuthServiceLevel.UNKNOWN,
        thriftHost,
        urlHost,
        shard: '',
        urls: {},
      },
      state: AuthState.NeedTwoFactor,
      user: null,
      vaultUser: null,
      secondFactorDeliveryHint: answer.secondFactorDeliveryHint ?? null,
      secondFactorTempToken: token,
    };

  const known = answer.publicUserInfo;
  // The public info is enough for id, level and shard, but it has no businessUserInfo, so such an
  // answer gets neither a businessID nor a vault.
  const user: TUser | null =
    answer.user ??
    (known ? { id: known.userId, serviceLevel: known.serviceLevel, shardId: known.shardId } : null);
  // Also refuses an id of 0 and an empty shard, since no addresses could be derived from them.
  if (!user?.id || !user.shardId || !answer.urls) throw new Error('Insufficient data from RPC');
  const business = user.businessUserInfo;
  // A level that isn't in the table becomes UNKNOWN instead of failing the sign-in. The user field
  // holds only what the answer itself had, so it stays null when the public info was used.
  const result: AuthResult = {
    data: {
      token,
      userID: user.id,
      businessID: business?.businessId ?? null,
      userSlot,
      serviceLevel: levels[user.serviceLevel ?? 0] ?? AuthServiceLevel.UNKNOWN,
      thriftHost,
      urlHost,
      shard: user.shardId,
      urls: fixupAuthServiceUrls(answer.urls as Partial<ServiceUrls>, thriftHost, urlHost),
      ...(zirAuthInfo && { zirAuthInfo }),
    },
    state: AuthState.Authorized,
    user: answer.user ?? null,
    vaultUser: null,
    secondFactorDeliveryHint: null,
    secondFactorTempToken: null,
  };
  // Also ends the recursion: authenticateVaultUser calls back without a userStore, so the business
  // identity stops here.
  if (!userStore || !business) return result;

  // The account belongs to a business but isn't on the business level. With allowFacade it goes on
  // as a purely personal account, so its businessID is cleared and no vault is signed in.
  if (user.serviceLevel !== TServiceLevel.BUSINESS) {
    if (!allowFacade) throw new AuthError('LEGACY_ACCOUNT_NOT_PERMITTED', token);
    result.data.businessID = null;
    return result;
  }
  try {
    // The slot belongs to the personal account, so the business identity is given none.
    const vault = await authenticateVaultUser(trc, token, { thriftHost, urlHost, userSlot: null }, userStore);
    result.data.vaultAuth = vault.data;
    result.vaultUser = vault.user;
  } catch (error) {
    const code = error instanceof AuthError ? error.errorCode : null;
    // For these two codes the personal record is still returned, without vaultAuth, and only the
    // state tells what is missing. Other errors, such as the plain one from authenticateVaultUser,
    // go on to the caller.
    if (code === 'PERMISSION_DENIED') result.state = AuthState.BadAuthToken;
    else if (code === 'BUSINESS_SECURITY_LOGIN_REQUIRED') result.state = AuthState.NeedSSO;
    else throw error;
  }
  return result;
}

/** Signs in the business identity of an account. */
export async function authenticateVaultUser(
  trc: Trace,
  token: string,
  place: Place,
  userStore: AsyncUserStore,
): Promise<AuthResult> {
  logger.info('authenticateToBusiness');
  // Stands outside the catch below on purpose of its error codes: buildAuthResult needs the
  // AuthError from this call to choose between BadAuthToken and NeedSSO.
  const answer = await userStore.authenticateToBusiness(trc, token);
  // A business identity has no business identity of its own, whatever its record says.
  const result = await buildAuthResult(trc, answer, place).catch(() => null);
  // Covers both an answer that couldn't be turned into a record and one that asks for a second
  // factor, as neither gives a usable business token.
  if (result?.state !== AuthState.Authorized) throw new Error('failed to authenticate to business');
  return result;
}
