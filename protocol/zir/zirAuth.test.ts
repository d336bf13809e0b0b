/*
 * Takes sign-ins through the whole exchange, from the authorization address to the login call,
 * with a made-up platform in place of the network and a handler in place of the browser. The
 * platform records its requests, so the tests can look at what was sent as well as at what came of
 * it. Smaller tests cover the mapping of failures, the requestor's rules and the reading of the
 * service token.
 */
import { expect, test, vi } from 'vitest';
import { encodeBase64Url } from '../../core/base64';
import { AuthError, RetryError, ServiceError } from '../../core/errors';
import { sha256Bytes } from '../../core/sha256';
import { createTraceContext } from '../../core/trace';
import {
  type AuthorizationAnswer,
  type AuthorizationRequest,
  AuthorizationRequestHandler,
  extractMonolithToken,
  fetchZIRConfiguration,
  getEndSessionURL,
  type HttpClientRequest,
  OAuthError,
  type ServiceConfiguration,
  VelloraHttpRequestor,
  VelloraZirAuth,
  VelloraZirCryptoUtils,
  wrapTokenRequestResponseError,
  type ZIRAuthConfig,
  ZIRAuthnRequest,
  zirAuthErrorOf,
} from '.';

/**
 * Shaped like a JWT, but the head and signature are plain words, which is enough because
 * `extractMonolithToken` reads just the middle part.
 */
const jwt = (claims: object) => `head.${encodeBase64Url(JSON.stringify(claims))}.sign`;
const zir = 'https://zir.example';
/**
 * Has no `end_session_endpoint`, which the check of `getEndSessionURL` further down relies on.
 */
const endpoints: Record<string, string> = {
  authorization_endpoint: `${zir}/authorize`,
  token_endpoint: `${zir}/token`,
  revocation_endpoint: `${zir}/revoke`,
};

/** The platform, as far as these tests go: answers by address. */
function platform(answers: Record<string, [status: number, body: unknown]> = {}) {
  const requests: HttpClientRequest[] = [];
  // The given answers come last and so replace the usual ones of the same address. The key is the
  // full address, query included.
  const known: Record<string, [number, unknown]> = {
    [`${zir}/.well-known/openid-configuration`]: [200, endpoints],
    [`${zir}/oxauth/restv1/userinfo`]: [200, { email: 'a@b.example' }],
    [`${zir}/revoke`]: [200, {}],
    ...answers,
  };
  return {
    requests,
    async request(_trc: unknown, request: HttpClientRequest) {
      requests.push(request);
      // An address that isn't listed gets a 404 with an empty object, so a wrong address shows up
      // as a refusal.
      const [status, body] = known[request.url] ?? [404, {}];
      return { status, statusText: `status ${status}`, result: JSON.stringify(body), headers: {} };
    },
  };
}

/** Stands for the browser: redirects at once with a code. */
class Handler extends AuthorizationRequestHandler {
  url = '';
  answer: AuthorizationAnswer | null = null;
  done = Promise.resolve();
  override performAuthorizationRequest(configuration: ServiceConfiguration, request: AuthorizationRequest) {
    // The address is built only after the verifier is set up, because the challenge gets into
    // `extras` there. `answer` is set last, so a test that sees it can count on `url` too.
    this.done = request.setupCodeVerifier().then(() => {
      this.url = this.buildRequestUrl(configuration, request);
      this.answer = { request, response: { code: 'the code', state: request.state }, error: null };
    });
  }
  /**
   * Null until the redirect has happened, in which case the base class tells the notifier nothing.
   */
  protected override async completeAuthorizationRequest() {
    return this.answer;
  }
}

/**
 * Puts the real sign-in, request and crypto code around the made-up handler and platform. The two
 * mocks are its ends: `login` receives a success, `onError` a failure.
 */
function client(http: ReturnType<typeof platform>) {
  const handler = new Handler();
  const login = vi.fn(async () => {});
  const onError = vi.fn();
  const config: ZIRAuthConfig = {
    zirAuthUrl: zir,
    clientID: 'app',
    redirectUrl: 'app://back',
    consumerKey: 'key',
    serviceHost: 'https://service.example',
    login,
    onError,
  };
  return {
    auth: new VelloraZirAuth(config, handler, http, new VelloraZirCryptoUtils()),
    handler,
    login,
    onError,
  };
}

test('a sign-in sends the challenge, and the verifier that belongs to it with the code', async () => {
  const http = platform({
    [`${zir}/token`]: [200, { access_token: jwt({ mono_authn_token: 'service' }), refresh_token: 'again' }],
  });
  const { auth, handler, login, onError } = client(http);
  auth.requestAuthentication({ usernameJwt: 'who', oauthProvider: 'google' }, 'mystate');
  // `requestAuthentication` is not awaited, so the test polls until the handler has its answer.
  await vi.waitFor(() => expect(handler.answer).not.toBeNull());
  // The request's own parameters come first, then the given extras, and the challenge last, since
  // it is added during setup. Its 43 letters are a SHA-256 hash in base64url.
  expect(handler.url).toMatch(
    /^https:\/\/zir\.example\/authorize\?redirect_uri=app%3A%2F%2Fback&client_id=app&response_type=code&state=mystate&scope=openid%20profile%20mono_authn_token%20email%20offline_access&login_hint=who&client_consumer_key=key&code_challenge=[\w-]{43}&code_challenge_method=S256$/,
  );
  // Showing the request in another form must not change what was sent.
  await (handler.answer!.request as ZIRAuthnRequest).toJson();
  auth.requestToken();
  await vi.waitFor(() => expect(login).toHaveBeenCalled());
  const body = http.requests.find(({ url }) => url === `${zir}/token`)?.body ?? '';
  // The verifier must not appear before this point; the address carried just its hash.
  const verifier = new URLSearchParams(body).get('code_verifier')!;
  expect(verifier).toMatch(/^[A-Za-z0-9]{128}$/);
  // Hashing the verifier that was sent must give the challenge in the address. A second draw, as
  // `toJson` could cause if the first weren't kept, would break this match.
  expect(handler.url).toContain(`code_challenge=${encodeBase64Url(sha256Bytes(verifier))}&`);
  expect(new URLSearchParams(body).get('code')).toBe('the code');
  // The service token comes out of the access token's claims, and the email from the platform's
  // userinfo answer.
  expect(login).toHaveBeenCalledWith({
    serviceToken: 'service',
    serviceHost: 'https://service.example',
    accessToken: jwt({ mono_authn_token: 'service' }),
    refreshToken: 'again',
    zirAuthUrl: zir,
    zirClientId: 'app',
    zirRedirectUri: 'app://back',
    email: 'a@b.example',
  });
  expect(onError).not.toHaveBeenCalled();
});

test('an access token without the service token is revoked', async () => {
  // The claims are empty: the exchange itself succeeds, but there is no service token to log in
  // with.
  const http = platform({ [`${zir}/token`]: [200, { access_token: jwt({}) }] });
  const { auth, handler, login, onError } = client(http);
  auth.requestAuthentication();
  await vi.waitFor(() => expect(handler.answer).not.toBeNull());
  // Called without arguments, so the optional hints have to be missing from the address
  // altogether, not be there with empty values.
  expect(handler.url).not.toMatch(/login_hint|oauth_provider/);
  auth.requestToken();
  await vi.waitFor(() => expect(onError).toHaveBeenCalled());
  expect(onError.mock.calls[0]?.[0]).toMatchObject({ errorType: 'Auth', message: 'Retry with Legacy' });
  // The revocation is the last request, so no userinfo request follows it.
  expect(http.requests.at(-1)).toMatchObject({ url: `${zir}/revoke`, method: 'POST' });
  expect(login).not.toHaveBeenCalled();
});

test('without a challenge there is no sign-in', async () => {
  const broken = new VelloraZirCryptoUtils();
  // An empty challenge doesn't throw by itself; it has to be caught by the check after the
  // derivation.
  broken.deriveChallenge = async () => '';
  const request = new ZIRAuthnRequest({ client_id: 'app', redirect_uri: 'back', scope: 'openid' }, broken);
  await expect(request.setupCodeVerifier()).rejects.toThrow('No challenge is generated. Cannot use PKCE');
});

test('failures of the token endpoint', () => {
  const of = (message: string, extras?: string) =>
    wrapTokenRequestResponseError(new OAuthError(message, extras));
  expect(of('400', 'invalid_grant')).toEqual(new AuthError('AUTH_EXPIRED', '', 'invalid_grant'));
  expect(of('400', 'invalid_scope')).toEqual(new AuthError('CLIENT_NOT_SUPPORTED', '', 'invalid_scope'));
  expect(of('401', 'x')).toEqual(new AuthError('AUTH_EXPIRED', '', 'x'));
  // Five seconds in milliseconds, the value of `ZIR_RETRY_DELAY_MS`.
  expect(of('403')).toEqual(new RetryError('403', 5000));
  expect(of('404')).toEqual(new AuthError('CLIENT_NOT_SUPPORTED', ''));
  expect(of('500')).toEqual(new ServiceError('Auth', '500', 'Retry with Legacy'));
  // The same text as a status, but not in an `OAuthError`, so it must not count as one.
  expect(wrapTokenRequestResponseError(new Error('400'))).toEqual(
    new ServiceError('Auth', '400', 'Retry with Legacy'),
  );
  expect(zirAuthErrorOf({ error: 'login_required', state: 's' })).toMatchObject({
    code: 'LoginRequired',
    state: 's',
  });
  // Each object inherits `toString`, so a plain lookup in the table would find something here.
  expect(zirAuthErrorOf({ error: 'toString' }).code).toBe('Unknown');
});

test('requests and their refusals', async () => {
  const http = platform({
    'https://x.example/a?q=a%20b': [200, { ok: 1 }],
    'https://x.example/b': [400, { error: 'bad' }],
  });
  const requestor = new VelloraHttpRequestor(http);
  // The platform knows this address only with its query, so the answer proves that the data of a
  // GET was encoded and attached.
  await expect(requestor.xhr({ url: 'https://x.example/a', data: { q: 'a b' } })).resolves.toEqual({ ok: 1 });
  await expect(requestor.xhr({ url: 'https://x.example/b' })).rejects.toMatchObject({
    message: '400',
    extras: 'bad',
  });
  // The 404 has a body without `error`, so the status text is used instead of a code.
  await expect(requestor.xhr({ url: 'https://x.example/c' })).rejects.toMatchObject({ extras: 'status 404' });
  await expect(requestor.xhr({})).rejects.toThrow('A URL must be provided.');
  await expect(requestor.xhr({ url: 'x', method: 'steal' })).rejects.toThrow('Unknown REST Method');
  const trc = createTraceContext('test');
  await expect(fetchZIRConfiguration(trc, zir, requestor)).resolves.toMatchObject({
    tokenEndpoint: `${zir}/token`,
  });
  // A missing endpoint is an ordinary result here, not an error.
  await expect(getEndSessionURL(zir, 'app://back', http)).resolves.toBeNull();
});

// The cases are a text without a second part, a middle part that isn't base64, claims without the
// token, and a token with a letter outside ASCII, which comes out whole only if the bytes are read
// as UTF-8.
test.each([
  ['no dot', null],
  ['a.%%%.c', null],
  [jwt({ other: 1 }), null],
  [jwt({ mono_authn_token: 'tök' }), 'tök'],
])('the service token within %s', (token, expected) => expect(extractMonolithToken(token)).toBe(expected));
