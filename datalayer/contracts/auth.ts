/** The types of authentication records. */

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
/** What the authentication platform has issued. If the access token came from the service, `jwt` is all there is. */
export interface ZIRAuthInfo {
  jwt: string;
  authUrl?: string;
  clientID?: string;
  refreshToken?: string;
  redirectUri?: string;
}
/** The credentials for calls to the service. A decoded record belongs to its caller, who may change it. */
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
/** A record as it comes from the service. Addresses that it lacks get their defaults when it is encoded. */
export interface NewAuthData extends Omit<AuthData, 'urls' | 'vaultAuth'> {
  urls: Partial<ServiceUrls>;
  vaultAuth?: NewAuthData;
}
/** The current authentication of an account. `token` is the whole record as text, and never leaves the worker. */
export interface AuthTokenAndState {
  token: string | null;
  state: AuthState;
  userID: number;
  cookieAuth?: boolean;
  isBusinessAccount?: boolean;
}
