import { QDRS_VERSION_MAJOR, QDRSErrorCode, TLoginStatus, type UserStore } from '../../protocol/service';
import { refuse } from '../failures';
import type { Handlers } from './types';

const HOUR = 3_600_000;
const EMAIL = /^[^@\s]+@[^@\s]+\.[^@\s]+$/;

export const userStore: Handlers<typeof UserStore> = {
  checkVersion: ({ major }) => major <= QDRS_VERSION_MAJOR,
  getLoginInfo({ request }, { service }) {
    const name = request.usernameOrEmail ?? '';
    const user = service.accounts.find(name);
    const loginStatus = user
      ? TLoginStatus.PASSWORD
      : EMAIL.test(name) || /^\w{3,}$/.test(name)
        ? TLoginStatus.NOT_FOUND
        : TLoginStatus.INVALID_FORMAT;
    return {
      loginStatus,
      businessUserType: 1,
      invitations: [],
      facadeEnabled: false,
      zirMigrationState: 0,
      signedUsernameOrEmail: name,
    };
  },
  authenticateLongSessionV2({ parameters }, { service }) {
    const { accounts } = service;
    if (!parameters.consumerKey) throw refuse(QDRSErrorCode.DATA_REQUIRED, 'consumerKey');
    const user = accounts.find(parameters.usernameOrEmail ?? '');
    if (!user) throw refuse(QDRSErrorCode.INVALID_AUTH, 'username');
    if (!parameters.password) throw refuse(QDRSErrorCode.DATA_REQUIRED, 'password');
    if (!accounts.checkPassword(user, parameters.password))
      throw refuse(QDRSErrorCode.INVALID_AUTH, 'password');
    const device = parameters.deviceIdentifier ?? '';
    if (user.secondFactor)
      return {
        secondFactorRequired: true,
        secondFactorDeliveryHint: user.secondFactor.phone.replace(/.(?=..)/g, '*'),
        authenticationToken: accounts.newToken(user.id, device, HOUR, true),
      };
    return accounts.result(user, accounts.newToken(user.id, device));
  },
  completeTwoFactorAuthentication({ oneTimeCode, deviceIdentifier }, { service, token }) {
    const { accounts } = service;
    const session = accounts.session(token);
    const user = accounts.byID(session.userID);
    if (!session.isHalf || !user?.secondFactor || user.secondFactor.code !== oneTimeCode.replace(/\s/g, ''))
      throw refuse(QDRSErrorCode.INVALID_AUTH, 'oneTimeCode');
    accounts.revoke(token);
    return accounts.result(user, accounts.newToken(user.id, deviceIdentifier));
  },
  createSessionAuthenticationToken: (_args, { service, user }) =>
    service.accounts.newToken(user().id, 'session', HOUR),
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
  getZIRAccessJWT(_args, { user }) {
    user();
    return '';
  },
  listBusinessUsers: () => [],
  getConnectedIdentities: () => ({}),
};
