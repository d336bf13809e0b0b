import { MILLIS_IN_ONE_HOUR as HOUR } from '../../core/time';
import {
  QDRS_CONNECTED_IDENTITY_REQUEST_MAX,
  QDRS_VERSION_MAJOR,
  QDRSErrorCode,
  type TAuthenticationParameters,
  type TAuthenticationResult,
  TBusinessUserType,
  type TIdentity,
  TLoginStatus,
  TServiceLevel,
  TZIRMigrationState,
  type UserStore,
} from '../../protocol/service';
import type { UserRecord } from '../accounts/accounts';
import { businessIdentity, colleagues } from '../accounts/business';
import { connectedWith } from '../accounts/connections';
import { refuse } from '../failures';
import { isEmail } from '../mail/mailAddress';
import type { Service } from '../service';
import { userOfCredential } from '../signIn/identities';
import type { Handlers } from './types';

/**
 * Refuses all other ways of signing in for members whose organisation signs them in. Who has proven nothing yet is only
 * told the name that they gave.
 */
function withoutSso(user: UserRecord, name = user.email): UserRecord {
  if (user.isSSO) throw refuse(QDRSErrorCode.SSO_AUTHENTICATION_REQUIRED, name);
  return user;
}

/** The user who has given another proof than a password. Null if there is none. */
function provenElsewhere(service: Service, parameters: TAuthenticationParameters): UserRecord | null {
  const { exchangeToken, ssoLoginToken, openIdCredential, usernameOrEmail } = parameters;
  const { accounts } = service;
  const ofTicket = (kind: string, ticket: string): UserRecord => {
    const proof = accounts.tickets.take<{ userID: number }>(kind, ticket);
    const user = proof && accounts.byID(proof.userID);
    if (!user) throw refuse(QDRSErrorCode.INVALID_AUTH, `${kind}Token`);
    return user;
  };
  if (exchangeToken) return ofTicket('exchange', exchangeToken);
  if (openIdCredential) return withoutSso(userOfCredential(service, openIdCredential));
  if (!ssoLoginToken) return null;
  const user = ofTicket('sso', ssoLoginToken);
  if (accounts.find(usernameOrEmail ?? '')?.id !== user.id)
    throw refuse(QDRSErrorCode.INVALID_AUTH, 'username');
  return user;
}

/** The last step of each sign-in with a password, here or at another provider. */
function enter({ accounts }: Service, user: UserRecord, device: string): TAuthenticationResult {
  if (!user.secondFactor) return accounts.result(user, accounts.newToken(user.id, device));
  return {
    secondFactorRequired: true,
    secondFactorDeliveryHint: user.secondFactor.phone.replace(/.(?=..)/g, '*'),
    authenticationToken: accounts.newToken(user.id, device, HOUR, { isHalf: true }),
  };
}

export const userStore: Handlers<typeof UserStore> = {
  checkVersion: ({ major }) => major <= QDRS_VERSION_MAJOR,
  getLoginInfo({ request: { usernameOrEmail, openIdCredential } }, { service }) {
    const name = usernameOrEmail ?? '';
    const user = openIdCredential ? userOfCredential(service, openIdCredential) : service.accounts.find(name);
    const isLegacy = user?.business !== undefined && user.serviceLevel !== TServiceLevel.BUSINESS;
    const isForm = isEmail(name) || /^\w{3,255}$/.test(name);
    return {
      loginStatus: user
        ? user.isSSO
          ? TLoginStatus.SSO
          : TLoginStatus.PASSWORD
        : isForm
          ? TLoginStatus.NOT_FOUND
          : TLoginStatus.INVALID_FORMAT,
      businessUserType: isLegacy
        ? TBusinessUserType.LEGACY
        : user?.business
          ? TBusinessUserType.BUSINESS
          : TBusinessUserType.NONE,
      invitations: [],
      facadeEnabled: isLegacy,
      zirMigrationState: user?.zirMigrationState ?? TZIRMigrationState.LEGACY,
      // It can be read without an account, so it says no more than the caller does.
      signedUsernameOrEmail: service.signer.sign('name', { name }, 24 * HOUR),
    };
  },

  authenticateLongSessionV2({ parameters }, { service }) {
    const { accounts } = service;
    if (!parameters.consumerKey) throw refuse(QDRSErrorCode.DATA_REQUIRED, 'consumerKey');
    const device = parameters.deviceIdentifier ?? '';
    const proven = provenElsewhere(service, parameters);
    // The page of an organisation or a ticket of this service has asked for everything already.
    if (proven && !parameters.openIdCredential)
      return accounts.result(proven, accounts.newToken(proven.id, device));
    if (proven) return enter(service, proven, device);
    const name = parameters.usernameOrEmail ?? '';
    const user = accounts.find(name);
    if (!user) throw refuse(QDRSErrorCode.INVALID_AUTH, 'username');
    withoutSso(user, name);
    if (!parameters.password) throw refuse(QDRSErrorCode.DATA_REQUIRED, 'password');
    if (accounts.isGuessedAt(user.id))
      throw refuse(QDRSErrorCode.PERMISSION_DENIED, 'User.tooManyFailuresTryAgainLater');
    if (!accounts.checkPassword(user, parameters.password))
      throw refuse(QDRSErrorCode.INVALID_AUTH, 'password');
    return enter(service, user, device);
  },
  completeTwoFactorAuthentication({ oneTimeCode, deviceIdentifier }, { service, token }) {
    const user = service.accounts.checkCode(token, oneTimeCode);
    if (!user) throw refuse(QDRSErrorCode.INVALID_AUTH, 'oneTimeCode');
    return service.accounts.result(user, service.accounts.newToken(user.id, deviceIdentifier));
  },
  authenticateOpenID({ credential, deviceIdentifier }, { service }) {
    const user = withoutSso(userOfCredential(service, credential));
    return enter(service, user, deviceIdentifier);
  },
  authenticateToBusiness(_args, { service, user, token }) {
    const identity = businessIdentity(service.accounts, user());
    return service.accounts.result(identity, service.accounts.furtherToken(token, identity.id));
  },
  /** Apps need it for pages alone. */
  createSessionAuthenticationToken(_args, { service, user, token }) {
    user();
    return service.accounts.pageToken(token);
  },
  revokeLongSession(_args, { service, token, user }) {
    user();
    service.accounts.revoke(token);
    return undefined;
  },
  getUser: (_args, { service, user }) => service.accounts.toService(user()),
  getUserUrls(_args, { service, token }) {
    service.accounts.session(token);
    return service.accounts.urls();
  },
  getZIRAccessJWT: (_args, { service, user, token }) =>
    service.platform.accessToken(
      user().id,
      { signIn: service.accounts.signInOf(token) },
      service.accounts.lifeWithin(token, HOUR),
    ),
  listBusinessUsers: ({ filter }, { service, user }) => colleagues(service.accounts, user(), filter ?? {}),
  getConnectedIdentities({ identityIds }, { service, user }) {
    const connected: Record<string, TIdentity> = {};
    const known = connectedWith(service, user());
    for (const id of identityIds.slice(0, QDRS_CONNECTED_IDENTITY_REQUEST_MAX)) {
      const person = known.has(id) ? service.people.byID(id) : undefined;
      const identity = person && service.people.toService(person, user());
      if (identity?.userConnected) connected[id] = identity;
    }
    return connected;
  },
};
