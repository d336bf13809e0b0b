/** The OAuth 2.0 authorization code flow, as far as signing in needs it. */
import { strictEncodeURI } from '../../core/urls';

/** `message` is the HTTP status as text, `extras` the error code of the answer or the status text. */
export class OAuthError extends Error {
  readonly extras?: string;
  constructor(message: string, extras?: string) {
    super(message);
    this.name = 'OAuthError';
    if (extras !== undefined) this.extras = extras;
  }
}

export type StringMap = Record<string, string>;

/**
 * Writes and reads the name and value pairs of addresses and form bodies. Subclasses choose which
 * part of a redirect address `parse` reads.
 */
export class BasicQueryStringUtils {
  /** The pairs in their order; empty values are left out. */
  stringify(values: Readonly<Record<string, string | undefined>>): string {
    return Object.entries(values)
      .filter(([, value]) => value)
      .map(([key, value]) => `${strictEncodeURI(key)}=${strictEncodeURI(value!)}`)
      .join('&');
  }
  /**
   * Drops one leading `?`, `#` or `&` and splits each pair at its first `=`, so a value may itself
   * contain that sign. Pairs without `=` or with nothing after it are skipped, and of a repeated
   * name the last value stays. For example, `?code=a=b&state=` gives just `code` with the value
   * `a=b`. A malformed percent sequence makes `decodeURIComponent` throw.
   */
  parseQueryString(text: string): StringMap {
    const values: StringMap = {};
    for (const pair of text.replace(/^[?#&]/, '').split('&')) {
      const at = pair.indexOf('=');
      if (at < 0 || at === pair.length - 1) continue;
      values[decodeURIComponent(pair.slice(0, at))] = decodeURIComponent(pair.slice(at + 1));
    }
    return values;
  }
  parse(location: { search: string; hash: string }, useHash = true): StringMap {
    return this.parseQueryString(useHash ? location.hash : location.search);
  }
}
/** For redirects that answer in the query part. */
export class NoHashQueryStringUtils extends BasicQueryStringUtils {
  /**
   * Has no `useHash` parameter: a value that a caller passes there is ignored, and the query part
   * is read.
   */
  override parse(location: { search: string; hash: string }): StringMap {
    return super.parse(location, false);
  }
}

export interface ServiceConfiguration {
  authorizationEndpoint: string;
  tokenEndpoint: string;
  revocationEndpoint?: string;
  userInfoEndpoint?: string;
  endSessionEndpoint?: string;
}

export interface CryptoUtils {
  generateRandom(length: number): string;
  generateRandomPromisified(length: number): Promise<string>;
  deriveChallenge(verifier: string): Promise<string>;
}

/**
 * What one sign-in asks for. `state` can be written, unlike the other fields, because an
 * implementation may draw it late, and `extras` and `internal` are filled further by
 * `setupCodeVerifier`.
 */
export interface AuthorizationRequest {
  readonly clientId: string;
  readonly redirectUri: string;
  readonly scope: string;
  readonly responseType: string;
  state: string;
  /** Further parameters of the address. */
  readonly extras: StringMap;
  /** Stays on the device. */
  readonly internal: StringMap;
  setupCodeVerifier(): Promise<void>;
}
export interface AuthorizationResponse {
  code: string;
  state: string;
}
export interface AuthorizationFailure {
  error: string;
  error_description?: string;
  error_uri?: string;
  state?: string;
}
export interface AuthorizationAnswer {
  request: AuthorizationRequest;
  response: AuthorizationResponse | null;
  error: AuthorizationFailure | null;
}

type AuthorizationListener = (
  request: AuthorizationRequest,
  response: AuthorizationResponse | null,
  error: AuthorizationFailure | null,
) => void;
/**
 * Holds one listener at a time: setting another replaces it, and an answer that arrives while
 * there is none is dropped.
 */
export class AuthorizationNotifier {
  private listener: AuthorizationListener | null = null;
  setAuthorizationListener(listener: AuthorizationListener): void {
    this.listener = listener;
  }
  onAuthorizationComplete(answer: AuthorizationAnswer): void {
    this.listener?.(answer.request, answer.response, answer.error);
  }
}

/**
 * Names that the request's own fields fill. `buildRequestUrl` removes them from the extras, which
 * are spread last and would otherwise replace the real `state` or `redirect_uri`.
 */
const ownParameters = new Set(['redirect_uri', 'client_id', 'response_type', 'state', 'scope']);

/** Shows the authorization page, and keeps what it redirects to until it is asked for. */
export abstract class AuthorizationRequestHandler {
  protected notifier: AuthorizationNotifier | null = null;
  protected readonly utils: BasicQueryStringUtils;
  constructor(utils: BasicQueryStringUtils = new NoHashQueryStringUtils()) {
    this.utils = utils;
  }

  setAuthorizationNotifier(notifier: AuthorizationNotifier): void {
    this.notifier = notifier;
  }
  /** Complete once the request's `setupCodeVerifier` has run. */
  buildRequestUrl(configuration: ServiceConfiguration, request: AuthorizationRequest): string {
    const extras = Object.entries(request.extras).filter(([name]) => !ownParameters.has(name));
    const query = this.utils.stringify({
      redirect_uri: request.redirectUri,
      client_id: request.clientId,
      response_type: request.responseType,
      state: request.state,
      scope: request.scope,
      ...Object.fromEntries(extras),
    });
    return `${configuration.authorizationEndpoint}?${query}`;
  }
  /**
   * Meant to be called when an answer may be there. Null from the subclass means that there is
   * none yet, and then the notifier isn't called; a rejection goes on to the caller.
   */
  async completeAuthorizationRequestIfPossible(): Promise<void> {
    const answer = await this.completeAuthorizationRequest();
    if (answer) this.notifier?.onAuthorizationComplete(answer);
  }

  abstract performAuthorizationRequest(
    configuration: ServiceConfiguration,
    request: AuthorizationRequest,
  ): void;
  protected abstract completeAuthorizationRequest(): Promise<AuthorizationAnswer | null>;
}

export interface XhrSettings {
  url?: string;
  method?: string;
  /** The body of a POST, else pairs that follow the address. */
  data?: StringMap | string;
  headers?: StringMap;
  dataType?: string;
}
export interface Requestor {
  /**
   * Null stands for an answer whose body gave no value, so callers check before they read fields.
   */
  xhr<T>(settings: XhrSettings): Promise<T | null>;
}

export const GRANT_TYPE_AUTHORIZATION_CODE = 'authorization_code';
export const GRANT_TYPE_REFRESH_TOKEN = 'refresh_token';

export interface TokenRequest {
  client_id: string;
  redirect_uri: string;
  grant_type: string;
  code?: string;
  refresh_token?: string;
  extras?: StringMap;
}
interface TokenResponse {
  access_token: string;
  refresh_token?: string;
  id_token?: string;
}
interface RevokeTokenRequest {
  token: string;
  client_id: string;
  token_type_hint?: string;
}

/**
 * Exchanges a code or a refresh token for new tokens and revokes tokens, both as form posts
 * through the given requestor. The configuration comes with each call, so the handler keeps no
 * endpoints.
 */
export class TokenRequestHandler {
  private readonly requestor: Requestor;
  private readonly utils: BasicQueryStringUtils;
  constructor(requestor: Requestor, utils: BasicQueryStringUtils = new BasicQueryStringUtils()) {
    this.requestor = requestor;
    this.utils = utils;
  }
  /**
   * The fields are encoded here, so the requestor gets a finished text as its body. `stringify`
   * leaves out undefined fields: a request with a refresh token and no `code` sends no `code` at
   * all.
   */
  private post<T>(url: string, fields: Record<string, string | undefined>): Promise<T | null> {
    return this.requestor.xhr<T>({
      url,
      method: 'POST',
      dataType: 'json',
      headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
      data: this.utils.stringify(fields),
    });
  }
  /**
   * The extras come first in the form, so the named fields win over extras of the same name, even
   * where the named field is undefined and is then left out.
   */
  async performTokenRequest(
    configuration: ServiceConfiguration,
    { grant_type, client_id, redirect_uri, code, refresh_token, extras }: TokenRequest,
  ): Promise<TokenResponse> {
    const answer = await this.post<TokenResponse & { error?: string }>(configuration.tokenEndpoint, {
      ...extras,
      grant_type,
      client_id,
      redirect_uri,
      code,
      refresh_token,
    });
    // Reached when the requestor returned an answer that still names an error. The message is then
    // the error code, not a status, so code that switches on statuses won't match it.
    if (answer?.error) throw new OAuthError(answer.error, answer.error);
    // Covers both an answer of null and one without a token, so callers can rely on `access_token`
    // being there.
    if (!answer?.access_token) throw new OAuthError('The token endpoint gave no token');
    return answer;
  }
  /** False when the service has no endpoint for it. */
  async performRevokeTokenRequest(
    configuration: ServiceConfiguration,
    request: RevokeTokenRequest,
  ): Promise<boolean> {
    if (!configuration.revocationEndpoint) return false;
    // What the service answers is not looked at; a refusal shows itself as a rejection of the
    // requestor.
    await this.post(configuration.revocationEndpoint, { ...request });
    return true;
  }
}
