/*
 * Describes the Thrift structures with which a client signs in, keeps a session and asks how an
 * account may log in, and the numbers that some of their i32 fields carry. `define` gives a field
 * its wire number and type; Thrift finds a field by that number, so a number in use must stay with
 * its field. `struct(...)` runs while the module loads, so a nested definition has to stand above
 * the one that takes it. The types at the end are derived from the definitions and change with
 * them.
 */
import { define, list, type Struct, struct } from '../thrift/types';
import { BusinessInvitation, OpenIdCredential, User } from './people';

export const QDRS_VERSION_MAJOR = 2;
export const QDRS_VERSION_MINOR = 1;

export const AuthenticationParameters = define({
  usernameOrEmail: [1, 'string'],
  password: [2, 'string'],
  ssoLoginToken: [3, 'string'],
  openIdCredential: [4, struct(OpenIdCredential)],
  exchangeToken: [5, 'string'],
  consumerKey: [6, 'string'],
  consumerSecret: [7, 'string'],
  deviceIdentifier: [8, 'string'],
  deviceDescription: [9, 'string'],
  supportsTwoFactor: [10, 'bool'],
  supportsBusinessOnlyAccounts: [11, 'bool'],
});
const PublicUserInfo = define({
  userId: [1, 'i32'],
  serviceLevel: [2, 'i32'],
  shardId: [3, 'string'],
});
export const UserUrls = define({
  noteStoreUrl: [1, 'string'],
  webApiUrlPrefix: [2, 'string'],
  userStoreUrl: [3, 'string'],
  utilityUrl: [4, 'string'],
  messageStoreUrl: [5, 'string'],
  userWebSocketUrl: [6, 'string'],
  communicationEngineUrl: [7, 'string'],
  workspaceDashboardUrl: [8, 'string'],
  workspaceDirectoryUrl: [9, 'string'],
});
/**
 * `secondFactorRequired` stands beside the token, so a reader has to look at both before taking
 * the sign-in as finished.
 */
export const AuthenticationResult = define({
  authenticationToken: [1, 'string'],
  user: [2, struct(User)],
  publicUserInfo: [3, struct(PublicUserInfo)],
  urls: [4, struct(UserUrls)],
  secondFactorRequired: [5, 'bool'],
  secondFactorDeliveryHint: [6, 'string'],
});
/**
 * `openIdCredential` is field 2 here and field 4 in `AuthenticationParameters`: an equal name
 * doesn't mean an equal place on the wire.
 */
export const LoginInfoRequest = define({
  usernameOrEmail: [1, 'string'],
  openIdCredential: [2, struct(OpenIdCredential)],
});
/**
 * The status, the user type and the migration state are plain i32, so the compiler lets other
 * numbers through than those in the tables below.
 */
export const LoginInfo = define({
  loginStatus: [1, 'i32'],
  businessUserType: [2, 'i32'],
  invitations: [3, list(struct(BusinessInvitation))],
  facadeEnabled: [4, 'bool'],
  zirMigrationState: [5, 'i32'],
  signedUsernameOrEmail: [6, 'string'],
});
/**
 * `NOT_FOUND` is 0 and therefore falsy; `if (loginStatus)` would mix it up with an absent field.
 */
export const TLoginStatus = { NOT_FOUND: 0, PASSWORD: 1, SSO: 2, INVALID_FORMAT: 3 } as const;
export const TBusinessUserType = { UNKNOWN: 0, NONE: 1, LEGACY: 2, BUSINESS: 3 } as const;
/** How far an account has moved to the authentication platform. */
export const TZIRMigrationState = {
  LEGACY: 0,
  MIGRATED: 1,
  MIGRATED_ZIR_ONLY: 2,
  MIGRATE_ON_LOGIN: 3,
  MIGRATION_FAILED: 4,
} as const;

export const SessionRequest = define({
  authenticationToken: [1, 'string'],
  deviceIdentifier: [2, 'string'],
  deviceDescription: [3, 'string'],
  clientId: [4, 'string'],
  refreshToken: [5, 'string'],
  consumerKey: [6, 'string'],
});
export const ZIRAccessJWTRequest = define({ includeBusinessFields: [1, 'bool'] });
export const OAuthCredential = define({
  serviceId: [1, 'i32'],
  scope: [2, 'string'],
  accessToken: [3, 'string'],
  oAuthVersion: [4, 'i32'],
  expires: [5, 'i64'],
  refreshAfter: [6, 'i64'],
  authorizationCode: [7, 'string'],
});

export const PlainCredential = define({
  userId: [1, 'i32'],
  password: [2, 'string'],
});
export const AuthenticationRequestResult = define({
  userId: [1, 'i32'],
  userEmail: [2, 'string'],
  result: [3, 'i32'],
});
/**
 * Fields 2 and 3 agree with `AuthenticationRequestResult`, but field 1 is a string here and an i32
 * there, so one can't be read as the other.
 */
export const RegistrationRequestResult = define({
  refreshToken: [1, 'string'],
  userEmail: [2, 'string'],
  result: [3, 'i32'],
  name: [4, 'string'],
});

export const MarketingEmailParameters = define({ marketingEmailType: [1, 'i32'] });
/** The other client that the mail is about. */
export const TMarketingEmailType = { DESKTOP_UPSELL: 1, CLIPPER_UPSELL: 2, MOBILE_UPSELL: 3 } as const;

export type TOAuthCredential = Struct<typeof OAuthCredential>;
export type TAuthenticationParameters = Struct<typeof AuthenticationParameters>;
export type TAuthenticationResult = Struct<typeof AuthenticationResult>;
export type TLoginInfo = Struct<typeof LoginInfo>;
export type TUserUrls = Struct<typeof UserUrls>;
export type TSessionRequest = Struct<typeof SessionRequest>;
