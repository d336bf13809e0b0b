/** Lets the service reach a person's files or calendars at Google. The app itself keeps no access. */
import { causeOf, ServiceError, toError } from '../../../core/errors';
import { deployment } from '../../../protocol/deployment';
import { sessionTexts } from '../../account/texts';
import { host } from '../../base/host';
import { gql } from '../../data/client';

const { apiUrl } = deployment.google;
const kinds = {
  /** All files, and the folder that belongs to this app. */
  drive: { scopes: [`${apiUrl}/auth/drive`, `${apiUrl}/auth/drive.appdata`], key: 'driveOnly' },
  calendar: {
    scopes: [`${apiUrl}/auth/calendar.readonly`, `${apiUrl}/auth/calendar.events.readonly`],
    key: 'calendarOnly',
  },
} as const;
const CONNECTION_LIMIT_MS = 30_000;

export const getGoogleApiCredential = gql(`query GetGoogleAuthCredential($service: String!) {
  getGoogleAuthCredential(service: $service) { accessToken scopeUris oAuthVersion expiresAfter }
}`);
/** The token soon ends; it opens pages of the service, and never reaches the page that shows the note. */
export const servicePagesQuery = gql(`query ServicePages {
  authRemoteHost { remoteHost }
  ceDataForTemplates: CEDataForTemplates { authToken }
}`);

/** How pages of the service know the person. */
export interface ServiceAccess {
  authToken: string;
  serviceHost: string;
}
export const authCookie = ({ authToken }: ServiceAccess): string => `auth="${authToken}"`;
export async function serviceAccess(): Promise<ServiceAccess | undefined> {
  const { authRemoteHost, ceDataForTemplates } = await servicePagesQuery.execute();
  const serviceHost = authRemoteHost?.remoteHost?.replace(/^https?:\/\//, '');
  const authToken = ceDataForTemplates?.authToken;
  return serviceHost && authToken ? { serviceHost, authToken } : undefined;
}

/** Whether asking for a credential failed because the person has given no access. */
export function isUnlinked(failure: unknown): boolean {
  const cause = causeOf(toError(failure));
  return (
    cause instanceof ServiceError &&
    cause.errorType === 'QDRSNotFoundException' &&
    cause.errorKey.includes('OAuthCredential')
  );
}

/** Lets the person sign in to Google, and the service keep the access. Nothing when they think better of it. */
export async function requestGoogleConnection(
  access: ServiceAccess,
  kind: keyof typeof kinds,
): Promise<Response | undefined> {
  const { scopes, key } = kinds[kind];
  const account = await host().googleSignIn.signIn({ scopes: [...scopes], texts: sessionTexts() });
  if (!account?.serverAuthCode) return undefined;
  const code = encodeURIComponent(account.serverAuthCode);
  const address = `https://${access.serviceHost}/GoogleData.action?storeRefreshToken&${key}=true&code=${code}`;
  await host().cookies.setFromResponse(address, authCookie(access));
  // Whether it worked shows when the credential is asked for again.
  return fetch(host().resolveAddress(address), {
    credentials: 'include',
    cache: 'no-store',
    signal: AbortSignal.timeout(CONNECTION_LIMIT_MS),
  });
}
