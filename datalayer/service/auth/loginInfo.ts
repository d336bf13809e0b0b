/** Finds out how the account behind a name signs in, and creates new accounts. */
import { AuthError, SignupError, SignupErrorCode } from '../../../core/errors';
import { safeParse } from '../../../core/json';
import { names } from '../../../core/names';
import type { Trace } from '../../../core/trace';
import { toQueryString } from '../../../core/urls';
import {
  TBusinessUserType,
  TLoginStatus,
  TServiceProvider,
  TZIRMigrationState,
} from '../../../protocol/service';
import type { HttpClient } from '../../../protocol/zir';
import { AuthState } from '../../contracts/auth';
import type { ThriftComm } from '../../contracts/stores';
import { type Credentials, type LoginResult, login } from './login';

export const LoginStatus = names('NOT_FOUND', 'PASSWORD', 'SSO', 'INVALID_FORMAT');
export type LoginStatus = keyof typeof LoginStatus;
export const BusinessUserType = names('UNKNOWN', 'NONE', 'LEGACY', 'BUSINESS');
export type BusinessUserType = keyof typeof BusinessUserType;
export const ZIR_MIGRATION_STATE_ENUM = [
  'LEGACY',
  'MIGRATED',
  'MIGRATED_ZIR_ONLY',
  'MIGRATE_ON_LOGIN',
  'MIGRATION_FAILED',
  'UNKNOWN',
  'NOT_FOUND',
] as const;
type ZirMigrationState = (typeof ZIR_MIGRATION_STATE_ENUM)[number];

/**
 * Maps the provider names that GraphQL callers send to the numbers the service expects. The two
 * lists below come from its keys, so a provider added here also becomes a permitted value where
 * those lists serve as an enum.
 */
export const SERVICE_PROVIDER_STRING_TO_ENUM: Readonly<Record<string, number>> = {
  GOOGLE: TServiceProvider.GOOGLE,
  FACEBOOK: TServiceProvider.FACEBOOK,
  APPLE: TServiceProvider.APPLE,
};
export const SERVICE_PROVIDER_ENUM: readonly string[] = Object.keys(SERVICE_PROVIDER_STRING_TO_ENUM);
export const SERVICE_PROVIDER_OPTIONAL_ENUM: readonly string[] = [...SERVICE_PROVIDER_ENUM, '?'];

export interface LoginInfo {
  loginStatus: LoginStatus;
  businessUserType: BusinessUserType;
  pendingInvites: number[];
  facadeEnabled: boolean;
  zirMigrationState: ZirMigrationState;
  signedUsernameOrEmail: string | null;
}

/**
 * Turns a number from the service into its name by scanning the keys, and gives undefined for a
 * number that has none. Callers choose the fallback themselves, as getLoginInfo does per field.
 */
function nameOf<T extends string>(values: Readonly<Record<T, number>>, value: number): T | undefined {
  return (Object.keys(values) as T[]).find((name) => values[name] === value);
}

export async function getLoginInfo(
  trc: Trace,
  comm: ThriftComm,
  serviceHost: string,
  _externalServiceHost: string | null | undefined,
  clientName: string,
  usernameOrEmail: string | null | undefined,
  tokenPayload: string | null | undefined,
): Promise<LoginInfo> {
  if (!usernameOrEmail && !tokenPayload) throw new Error('No token or username');
  const userStore = comm.getUserStore(`${serviceHost}/qdrs/user`);
  if (!(await userStore.checkVersion(trc, clientName)))
    throw new AuthError('CLIENT_NOT_SUPPORTED', '', `client ${clientName} checkVersion failed`);
  // A name wins when both are given, and the token then isn't sent. A token on its own is
  // presented as a Google credential.
  const info = await userStore.getLoginInfo(
    trc,
    usernameOrEmail
      ? { usernameOrEmail }
      : { openIdCredential: { tokenPayload: tokenPayload!, serviceProvider: TServiceProvider.GOOGLE } },
  );
  const { loginStatus, businessUserType, zirMigrationState } = info;
  // A missing status becomes -1, a number meant to match no name, so it ends in the same fallback
  // as an unknown one. The migration state keeps the two cases apart: absent gives NOT_FOUND, a
  // number without a name gives UNKNOWN. Invitations without a businessId vanish, so [{
  // businessId: 7 }, {}] becomes [7].
  return {
    loginStatus: nameOf(TLoginStatus, loginStatus ?? -1) ?? LoginStatus.NOT_FOUND,
    businessUserType: nameOf(TBusinessUserType, businessUserType ?? -1) ?? BusinessUserType.UNKNOWN,
    pendingInvites: (info.invitations ?? []).flatMap(({ businessId }) => businessId ?? []),
    facadeEnabled: info.facadeEnabled ?? false,
    zirMigrationState:
      zirMigrationState === undefined || zirMigrationState === null
        ? 'NOT_FOUND'
        : (nameOf(TZIRMigrationState, zirMigrationState) ?? 'UNKNOWN'),
    signedUsernameOrEmail: info.signedUsernameOrEmail ?? null,
  };
}

const TOO_SHORT =
  'Password must be at least 6 characters long.Password can contain letters, numbers and punctuation.';
/**
 * Keys are the error codes in the service's sign-up answer, values the SignupError code and
 * message for them. Keys may share a code, as the two for an invalid format do.
 */
const refusals: Readonly<Record<string, [code: SignupErrorCode, message: string]>> = {
  'registrationAction.email.conflict': ['EMAIL_CONFLICT', 'Email already exists on the service.'],
  'registrationAction.captia': ['CAPTCHA', 'CAPTCHA required for signup.'],
  'AbstractRegistrationAction.error.accountFailed': [
    'ACCOUNT_FAILED',
    'Failed to generate a username, try again.',
  ],
  'registrationAction.email.deactivated': ['DEACTIVATED', 'Account has been closed.'],
  'registrationAction.email.invalid': ['USERNAME_OR_EMAIL_INVALID', 'Invalid Format'],
  'validation.mask.valueDoesNotMatch': ['USERNAME_OR_EMAIL_INVALID', 'Invalid Format'],
  'openid.associate': ['OPENID_EMAIL_CONFLICT', 'Account already exists with OpenID email'],
  'openid.conflict': ['OPENID_CONFLICT', 'OpenID associated with different account'],
  'openid.already.associated': [
    'OPENID_ASSOCIATED',
    'Different email address associated with same OpenID provider',
  ],
  'validation.minlength.valueTooShort': ['INVALID_PASSWORD', TOO_SHORT],
};

type SignupCredentials = Partial<Credentials>;

/**
 * Builds the form fields for one of two ways to sign up. Name and password are tried first and
 * must both be present; a name without a password falls through to the OpenID credential, and
 * without that to the error.
 */
function signupForm(credentials: SignupCredentials) {
  const { usernameOrEmail, password, openIdCredential, referrerCode: code } = credentials;
  if (usernameOrEmail && password)
    return { code, email: usernameOrEmail, password, createNoUsername: 'true', terms: 'true' };
  if (openIdCredential)
    return {
      code,
      openIdPayload: openIdCredential.tokenPayload,
      openIdServiceProvider:
        openIdCredential.serviceProvider === TServiceProvider.FACEBOOK ? 'FACEBOOK' : 'GOOGLE',
      openidRegister: 'true',
      terms: 'true',
    };
  // Drops these four secrets before the credentials are written into the error message. A new
  // secret field in Credentials has to be added here too, or it would show up in that text.
  const { password: _1, consumerSecret: _2, ssoLoginToken: _3, exchangeToken: _4, ...shown } = credentials;
  throw new SignupError(
    SignupErrorCode.CREDENTIALS_INVALID,
    `Invalid credentials for user signup ${JSON.stringify(shown)}`,
  );
}

export async function requestUserSignup(
  trc: Trace,
  http: HttpClient,
  serviceHost: string,
  credentials: SignupCredentials,
): Promise<void> {
  const body = toQueryString(signupForm(credentials));
  const answer = await http.request(trc, {
    method: 'POST',
    url: serviceHost,
    path: '/CreateUserJSON.action',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded', Accept: 'application/json' },
    body,
  });
  const result = safeParse<{ success?: boolean; errors?: unknown }>(answer.result);
  // An unreadable answer gives a plain Error, not a SignupError, so userSignupandLogin passes it
  // on and doesn't mistake it for a conflict.
  if (!result) throw new Error(`user signup response json parse failed ${JSON.stringify(answer)}`);
  if (result.success === true) return;
  if (!Array.isArray(result.errors))
    throw new SignupError('UNKNOWN', `User signup failed ${JSON.stringify(result.errors)}`);
  // The first error decides and further ones are ignored. An empty list yields the text
  // 'undefined', which isn't in the table and so ends as UNKNOWN.
  const reason = String((result.errors[0] as { code?: unknown } | undefined)?.code);
  // The own-key check keeps a reason such as 'constructor' from finding an inherited member of the
  // object.
  const [code, message] = (Object.hasOwn(refusals, reason) && refusals[reason]) || ['UNKNOWN', ''];
  throw new SignupError(code as SignupErrorCode, message);
}

export async function userSignupandLogin(
  trc: Trace,
  comm: ThriftComm,
  http: HttpClient,
  serviceHost: string,
  externalServiceHost: string | null | undefined,
  credentials: Credentials,
): Promise<LoginResult> {
  const signIn = () => login(trc, comm, serviceHost, externalServiceHost, credentials);
  try {
    await requestUserSignup(trc, http, serviceHost, credentials);
  } catch (error) {
    if (!(error instanceof SignupError && error.code === 'EMAIL_CONFLICT')) throw error;
    // An earlier try may have made the account, though its answer got lost.
    const result = await signIn().catch((failure) => {
      // A refused sign-in means that these credentials don't open the account, so the caller gets
      // the original conflict. Other failures, such as a lost connection, say nothing about the
      // account and are passed on unchanged.
      throw failure instanceof AuthError ? error : failure;
    });
    if (result.state !== AuthState.Authorized) throw error;
    return result;
  }
  // Stands outside the try, so a failed sign-in after a successful sign-up isn't handled as a
  // sign-up error. The account exists by then, and repeating the call gets in through the conflict
  // branch.
  return signIn();
}
