/** Sends and reads attachment files with an account's authorisation, as the host's resource cache needs it. */
import { safeParse } from '../../../core/json';
import { toQueryString } from '../../../core/urls';
import type { Http, ResourceCache, SecureStore } from '../../../host/types';
import { authHeadersFromAuthData, decodeAuthData } from '../auth/authData';
import { withoutTokenSuffix } from '../auth/serviceToken';

export interface NativeUploadRequest {
  utilityUrl: string;
  authToken: string;
  path: string;
  mime: string;
  size: number;
  hash: string;
  fileName: string;
  applicationDataFullMap: Record<string, string>;
  noteID: string;
  seed: string;
  sourceURL?: string;
}
type UploadAnswer = Awaited<ReturnType<ResourceCache['uploadResource']>>;
/** A failure as the resource cache reports it. */
const transport = (causeType: string, causeMessage: string, causeURL: string, causeStatusCode?: number) => ({
  err: {
    masterType: 'TransportException',
    message: causeMessage,
    causeType,
    causeMessage,
    causeURL,
    ...(causeStatusCode !== undefined && { causeStatusCode }),
  },
});

/** Sends a file in one request: the fields are in the address, the file is the body. */
export async function uploadToService(
  http: Http,
  request: NativeUploadRequest,
  file: Uint8Array,
): Promise<UploadAnswer> {
  const { utilityUrl, authToken, path: _path, applicationDataFullMap, ...fields } = request;
  const url = `${utilityUrl}/upload`;
  const query = toQueryString({
    ...fields,
    applicationDataFullMap: JSON.stringify(applicationDataFullMap ?? {}),
  });
  try {
    const response = await http.request({
      method: 'POST',
      url: `${url}?${query}`,
      headers: {
        'Content-Type': 'application/octet-stream',
        'x-mono-authn-token': withoutTokenSuffix(authToken),
      },
      body: file,
      withCredentials: authToken === '',
      // The service recognises the file by its seed.
      isRepeatable: true,
    });
    const answer = safeParse<UploadAnswer>(response.text());
    if (response.status !== 200) return transport('HTTPException', response.statusText, url, response.status);
    return answer ?? transport('ParseException', 'The answer to an upload is unreadable', url);
  } catch (error) {
    return transport('NetworkException', error instanceof Error ? error.message : String(error), url);
  }
}

/** The headers with which the account behind the key may read its files. None if it is signed out. */
export async function fileHeadersFor(
  secureStore: SecureStore,
  tokenKey: string,
): Promise<Record<string, string>> {
  const text = await secureStore.get(tokenKey);
  if (!text) return {};
  const auth = decodeAuthData(text);
  return { ...authHeadersFromAuthData(auth, false), 'x-mono-authn-token': withoutTokenSuffix(auth.token) };
}
