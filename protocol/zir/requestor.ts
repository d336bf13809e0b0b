/*
 * Carries OAuth requests over the program's HTTP client and reads the issuer's configuration
 * through them. The HTTP client treats each status as an answer; here, statuses outside 200 to 299
 * become an `OAuthError`, which the token and configuration code lets pass to its callers.
 */
import { safeParse } from '../../core/json';
import { AsyncTracePool, type Trace, traceEventEndWhenSettled, traceEventStart } from '../../core/trace';
import { type HttpClient, isRestMethod } from './http';
import { OAuthError, type Requestor, type ServiceConfiguration, type XhrSettings } from './oauth';

const traces = new AsyncTracePool('VelloraHttpRequestor');

/** Carries the requests of the OAuth client over the program's own HTTP client. */
export class VelloraHttpRequestor implements Requestor {
  private readonly http: HttpClient;
  constructor(http: HttpClient) {
    this.http = http;
  }

  /**
   * Resolves with the parsed body. A missing address or an unknown method rejects before anything
   * is sent.
   */
  async xhr<T>(settings: XhrSettings): Promise<T | null> {
    if (!settings.url) throw new OAuthError('A URL must be provided.');
    const method = settings.method?.toUpperCase() ?? 'GET';
    if (!isRestMethod(method)) throw new OAuthError('Unknown REST Method');
    let { url } = settings;
    let body: string | undefined;
    // Only a POST has a body. For the other methods the data follows a `?`, so their address must
    // not have a query yet: `{ q: 'a b' }` turns `/a` into `/a?q=a%20b`.
    if (method === 'POST') {
      body = typeof settings.data === 'object' ? pairs(settings.data) : settings.data;
    } else if (settings.data) {
      url += `?${typeof settings.data === 'object' ? pairs(settings.data) : settings.data}`;
    }
    // A copy, so that adding `Accept` doesn't change the caller's settings.
    const headers = { ...settings.headers };
    if (settings.dataType?.toLowerCase() === 'json')
      headers.Accept = 'application/json, text/javascript, */*; q=0.01';
    const answer = await traces.runTraced(undefined, (trc) =>
      this.http.request(trc, { method, headers, url, ...(body !== undefined && { body }) }),
    );
    // Parsed before the status is looked at, because a refusal may name its error code in the
    // body.
    const result = safeParse<T & { error?: unknown }>(answer.result);
    if (answer.status >= 200 && answer.status < 300) return result;
    const reason = result?.error;
    // The status goes into the message as text, since `wrapTokenRequestResponseError` switches on
    // it. Without a textual `error` in the body, the status text takes its place.
    throw new OAuthError(String(answer.status), typeof reason === 'string' ? reason : answer.statusText);
  }
}
const pairs = (data: Record<string, string>): string =>
  Object.entries(data)
    .map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
    .join('&');

interface Discovery {
  authorization_endpoint: string;
  token_endpoint: string;
  revocation_endpoint?: string;
  userinfo_endpoint?: string;
  end_session_endpoint?: string;
}

/** The issuer's published configuration; read anew each time. */
export async function fetchZIRConfiguration(
  trc: Trace,
  issuer: string,
  requestor: Requestor,
): Promise<ServiceConfiguration> {
  traceEventStart(trc, 'ASC.fetchFromIssuer');
  const found = await traceEventEndWhenSettled(
    trc,
    'ASC.fetchFromIssuer',
    requestor.xhr<Discovery>({
      url: `${issuer}/.well-known/openid-configuration`,
      method: 'GET',
      dataType: 'json',
    }),
  );
  // A sign-in can't do without these two endpoints. The others are optional and their keys are
  // left out when absent, which `getEndSessionURL` and `performRevokeTokenRequest` test for.
  if (!found?.authorization_endpoint || !found.token_endpoint)
    throw new OAuthError('The issuer has no readable configuration');
  return {
    authorizationEndpoint: found.authorization_endpoint,
    tokenEndpoint: found.token_endpoint,
    ...(found.revocation_endpoint && { revocationEndpoint: found.revocation_endpoint }),
    ...(found.userinfo_endpoint && { userInfoEndpoint: found.userinfo_endpoint }),
    ...(found.end_session_endpoint && { endSessionEndpoint: found.end_session_endpoint }),
  };
}
