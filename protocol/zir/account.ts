/** What the platform tells of a signed-in person. */
import { decodeBase64Text } from '../../core/base64';
import { safeParse } from '../../core/json';
import { AsyncTracePool, type Trace } from '../../core/trace';
import type { HttpClient } from './http';
import { BasicQueryStringUtils } from './oauth';
import { fetchZIRConfiguration, VelloraHttpRequestor } from './requestor';

/** The note service's own token, which the access token carries. */
export function extractMonolithToken(accessToken: string): string | null {
  const payload = accessToken.split('.')[1];
  if (!payload) return null;
  try {
    const claims = safeParse<{ mono_authn_token?: unknown }>(decodeBase64Text(payload));
    return typeof claims?.mono_authn_token === 'string' ? claims.mono_authn_token : null;
  } catch {
    return null;
  }
}

/** Empty when the platform doesn't answer: no sign-in depends on it. */
export async function getUserAccountInfo(
  trc: Trace,
  http: HttpClient,
  zirUrl: string,
  accessToken: string,
): Promise<{ email?: string }> {
  try {
    const answer = await http.request(trc, {
      method: 'GET',
      url: `${zirUrl}/oxauth/restv1/userinfo`,
      headers: { authorization: `Bearer ${accessToken}` },
    });
    const email = safeParse<{ email?: unknown }>(answer.result)?.email;
    return typeof email === 'string' ? { email } : {};
  } catch {
    return {};
  }
}

/** Null when the platform has no page that ends a session. */
export async function getEndSessionURL(
  zirUrl: string,
  redirectUri: string,
  http: HttpClient,
  idTokenHint?: string,
): Promise<string | null> {
  const configuration = await new AsyncTracePool('ZIRAuth').runTraced(undefined, (trc) =>
    fetchZIRConfiguration(trc, zirUrl, new VelloraHttpRequestor(http)),
  );
  if (!configuration.endSessionEndpoint) return null;
  const query = new BasicQueryStringUtils().stringify({
    post_logout_redirect_uri: redirectUri,
    id_token_hint: idTokenHint,
  });
  return `${configuration.endSessionEndpoint}?${query}`;
}
