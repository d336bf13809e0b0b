/** Makes addresses of the service's pages that open signed in. Their token is valid only for the session. */
import { MissingParameterError, NoUserError } from '../../core/errors';
import { toQueryString } from '../../core/urls';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { type ArgsOf, always, operation, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';
import { SERVICE_PROVIDER_STRING_TO_ENUM } from '../service/auth/loginInfo';
import type { PluginTokenRefreshManager } from '../service/auth/tokenRefreshManager';
import { noteLinkQueries } from './noteLinks';

/**
 * Without "as const" these would widen to plain strings, and ArgsOf couldn't tell 'string' from
 * 'string?' when it derives Target.
 */
const pageArgs = { url: 'string', utm_source: 'string', utm_medium: 'string' } as const;
const targetArgs = {
  ...pageArgs,
  host: 'string?',
  two_factor_token: 'string?',
  url_params: 'string?',
} as const;
type Target = ArgsOf<typeof targetArgs>;

/**
 * Wraps the page's path as the parameter targetUrl of a sign-in address. With url 'a' and
 * url_params 'k=v', the path begins with '/a?', ends with '&k=v', and travels next to the token.
 */
function buildTargetUrl(host: string, auth: string, { url, utm_source, utm_medium, url_params }: Target) {
  if (url_params != null) {
    // The question mark is put in below, so a second one is refused wherever it stands, even
    // within a value.
    if (url_params.includes('?')) throw new Error('buildTargetUrl() urlParams should not start with a "?". ');
    // Each piece between ampersands must have exactly one equals sign: 'a=1&b=2' passes, while
    // 'a', 'a=b=c' and 'a=1&' throw. An empty string throws too, so "no parameters" has to be null
    // or undefined.
    if (url_params.split('&').some((pair) => pair.split('=').length !== 2))
      throw new Error(
        'buildTargetUrl() urlParams should in the format of "key=value" or "key=value&key=value&key=value...". ',
      );
  }
  // Joined on as given, without toQueryString, so the values must arrive already encoded.
  const more = url_params ? `&${url_params}` : '';
  const targetUrl = `/${url}?${toQueryString({ utm_source, utm_medium })}${more}`;
  return `${host}/setAuthToken?${toQueryString({ auth, targetUrl })}`;
}

const targetUrlCreate = (
  tokens: Pick<PluginTokenRefreshManager, 'renewAndSaveAuthToken'>,
): ResolverEntry => ({
  ...always,
  ...operation(schemaToGraphQLType('string'), targetArgs, async (target, context) => {
    // Empty strings count as missing, too.
    if (!target.url || !target.utm_source || !target.utm_medium)
      throw new MissingParameterError('Missing url argument');
    // During a sign-in with a second factor, the user only has a token of the host they are signing in to.
    if (target.host && target.two_factor_token)
      return buildTargetUrl(target.host, target.two_factor_token, target);
    // The stored record only shows that somebody is signed in and which host is theirs. A host
    // argument without a second-factor token is ignored from here on.
    const record = await context.multiUserProvider.getAuthTokenAndState(context.trc, context.watcher);
    if (!record?.token) throw new NoUserError('Not logged in');
    const { urlHost } = decodeAuthData(record.token);
    // The address carries the renewed token, not the stored one that was decoded above.
    return buildTargetUrl(urlHost, await tokens.renewAndSaveAuthToken(context), target);
  }),
});

/** For users who have signed in with another provider, but not here yet. */
const targetUrlCreateWithOAuth: ResolverEntry = operation(
  schemaToGraphQLType('string'),
  {
    serviceHost: 'string',
    tokenPayload: 'string',
    serviceProvider: 'string',
    ...pageArgs,
    urlParams: 'string?',
  },
  async ({ serviceHost, urlParams, ...target }, context) => {
    const { clientCredentials: client, trc } = context;
    // Without client credentials the answer is null, not an error, and the arguments aren't even
    // looked at.
    if (!client) return null;
    if (!target.url || !target.utm_source || !target.utm_medium)
      throw new MissingParameterError('Missing url argument');
    // A provider that the table lacks gives undefined, and the field is then left out of the
    // request. The comparison with undefined, instead of a test for truth, lets an enum value of 0
    // through.
    const serviceProvider = SERVICE_PROVIDER_STRING_TO_ENUM[target.serviceProvider];
    const { authenticationToken } = await context.thriftComm
      .getUserStore(`${serviceHost}/qdrs/user`)
      .authenticateOpenID(
        trc,
        { tokenPayload: target.tokenPayload, ...(serviceProvider !== undefined && { serviceProvider }) },
        client.consumerKey,
        client.consumerSecret,
        client.deviceIdentifier,
        client.deviceDescription,
        false,
        false,
      );
    if (!authenticationToken) throw new Error('Login Failed');
    // This mutator calls the argument urlParams, so it is renamed for buildTargetUrl, where null
    // means that there are none.
    return buildTargetUrl(serviceHost, authenticationToken, { ...target, url_params: urlParams ?? null });
  },
);

export const getUrlPlugin = (tokens: Parameters<typeof targetUrlCreate>[0]): Plugin => ({
  name: 'Url',
  defineQueries: () => noteLinkQueries,
  defineMutators: () => ({ targetUrlCreate: targetUrlCreate(tokens), targetUrlCreateWithOAuth }),
});
