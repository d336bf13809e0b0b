/** The authentication record and the forms in which it is kept. Types only. */

export const AuthState = {
  NoAuth: 'NoAuth',
  Authorized: 'Authorized',
  NeedTwoFactor: 'NeedTwoFactor',
  NeedSSO: 'NeedSSO',
  Expired: 'Expired',
  PasswordResetRequired: 'PasswordResetRequired',
  BadAuthToken: 'BadAuthToken',
  UserChanged: 'UserChanged',
  ClientNotSupported: 'ClientNotSupported',
} as const;
export type AuthState = (typeof AuthState)[keyof typeof AuthState];

export const AuthServiceLevel = { UNKNOWN: 0, BASIC: 1, PLUS: 2, PREMIUM: 3, BUSINESS: 4 } as const;
export type AuthServiceLevel = (typeof AuthServiceLevel)[keyof typeof AuthServiceLevel];

export interface ServiceUrls {
  noteStoreUrl: string;
  webApiUrlPrefix: string;
  userStoreUrl: string;
  utilityUrl: string;
  messageStoreUrl: string;
  userWebSocketUrl: string;
  communicationEngineUrl: string;
  workspaceDashboardUrl: string;
  workspaceDirectoryUrl: string;
}
/** What the authentication platform gave; a record that got its access token from the service has nothing else. */
export interface ZIRAuthInfo {
  jwt: string;
  authUrl?: string;
  clientID?: string;
  refreshToken?: string;
  redirectUri?: string;
}
/** What every call to the service is authorised by. A decoded record belongs to its caller. */
export interface AuthData {
  token: string;
  userID: number;
  businessID: number | null;
  userSlot: number | null;
  serviceLevel: AuthServiceLevel;
  /** Scheme and host, no slash at the end. */
  thriftHost: string;
  urlHost: string;
  shard: string;
  urls: ServiceUrls;
  vaultAuth?: AuthData;
  zirAuthInfo?: ZIRAuthInfo;
}
/** A record fresh from the service, which may lack some addresses; encoding it gives them their defaults. */
export interface NewAuthData extends Omit<AuthData, 'urls' | 'vaultAuth'> {
  urls: Partial<ServiceUrls>;
  vaultAuth?: NewAuthData;
}
/** The current authentication of an account; `token` is the whole record as one text and never leaves the worker. */
export interface AuthTokenAndState {
  token: string | null;
  state: AuthState;
  userID: number;
  cookieAuth?: boolean;
  isBusinessAccount?: boolean;
}
