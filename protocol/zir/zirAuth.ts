/*
 * Runs an OAuth authorization code sign-in in two halves that don't wait for each other. The first
 * half loads the platform's configuration and hands a request to the handler, which ends its part.
 * The answer comes back later through the notifier that the constructor registers. The second half
 * trades the code for tokens, takes the service token out of the access token, looks up the email
 * and passes a full record to `login`. Failures on either path end in `onError`.
 */
import { RetryError } from '../../core/errors';
import { AsyncTracePool } from '../../core/trace';
import { extractMonolithToken, getUserAccountInfo } from './account';
import { wrapTokenRequestResponseError, ZIR_RETRY_DELAY_MS, zirAuthErrorOf } from './failures';
import type { HttpClient } from './http';
import {
  type AuthorizationFailure,
  AuthorizationNotifier,
  type AuthorizationRequest,
  type AuthorizationRequestHandler,
  type AuthorizationResponse,
  type CryptoUtils,
  GRANT_TYPE_AUTHORIZATION_CODE,
  type StringMap,
  TokenRequestHandler,
} from './oauth';
import { ZIRAuthnRequest } from './request';
import { fetchZIRConfiguration, VelloraHttpRequestor } from './requestor';

export const ZIROAuthProvider = { APPLE: 'apple', GOOGLE: 'google' } as const;
export type ZIROAuthProvider = (typeof ZIROAuthProvider)[keyof typeof ZIROAuthProvider];

/** What a finished sign-in hands on; the data layer's `saveZIRAuthInfo` takes it. */
export interface ZIRLoginRecord {
  serviceToken: string;
  serviceHost: string;
  accessToken: string;
  /**
   * Empty when the platform's answer has no refresh token.
   */
  refreshToken: string;
  zirAuthUrl: string;
  zirClientId: string;
  zirRedirectUri: string;
  email?: string;
}
export interface ZIRAuthConfig {
  /** The platform's address, which is also the issuer's name. */
  zirAuthUrl: string;
  clientID: string;
  redirectUrl: string;
  /**
   * Goes out with the authorization request as `client_consumer_key`; the token request doesn't
   * carry it.
   */
  consumerKey: string;
  serviceHost: string;
  /**
   * Awaited as the last step of a sign-in, so a rejection here reaches `onError` too.
   */
  login(record: ZIRLoginRecord): Promise<void>;
  onError(error: Error): void;
}
export interface ZIRAuthenticationHints {
  /** `signedUsernameOrEmail` of the login info. */
  usernameJwt?: string | null;
  oauthProvider?: ZIROAuthProvider | null;
}

/**
 * In OpenID Connect, `offline_access` is what asks for a refresh token.
 */
const SCOPE = 'openid profile mono_authn_token email offline_access';

/** Signs a person in at the authentication platform and hands on the service's own token. */
export class VelloraZirAuth {
  private readonly config: ZIRAuthConfig;
  private readonly handler: AuthorizationRequestHandler;
  private readonly http: HttpClient;
  private readonly zirCrypto: CryptoUtils;
  private readonly requestor: VelloraHttpRequestor;
  private readonly tokens: TokenRequestHandler;
  private readonly traces = new AsyncTracePool('ZIRAuth');

  constructor(
    config: ZIRAuthConfig,
    handler: AuthorizationRequestHandler,
    http: HttpClient,
    zirCrypto: CryptoUtils,
  ) {
    this.config = config;
    this.handler = handler;
    this.http = http;
    this.zirCrypto = zirCrypto;
    this.requestor = new VelloraHttpRequestor(http);
    this.tokens = new TokenRequestHandler(this.requestor);
    const notifier = new AuthorizationNotifier();
    // Registered while the object is built, so the listener is in place before
    // `requestAuthentication` or `requestToken` can lead to an answer. Nobody awaits the
    // listener's promise, hence `report`.
    notifier.setAuthorizationListener((request, response, error) =>
      this.report(this.onAuthorization(request, response, error)),
    );
    handler.setAuthorizationNotifier(notifier);
  }

  private report(pending: Promise<void>): void {
    pending.catch((failure) => this.config.onError(wrapTokenRequestResponseError(failure)));
  }

  /** Returns at once; the outcome comes through `login` and `onError`. */
  requestAuthentication(hints?: ZIRAuthenticationHints | null, state?: string | null): void {
    this.report(this.authenticate(hints ?? {}, state));
  }
  private authenticate(
    { usernameJwt, oauthProvider }: ZIRAuthenticationHints,
    state?: string | null,
  ): Promise<void> {
    const { config } = this;
    return this.traces.runTraced(undefined, async (trc) => {
      const configuration = await fetchZIRConfiguration(trc, config.zirAuthUrl, this.requestor);
      const extras: StringMap = {};
      // The login hint wins: when both hints are given, the provider isn't sent. An empty string
      // counts as no hint.
      if (usernameJwt) extras.login_hint = usernameJwt;
      else if (oauthProvider) extras.oauth_provider = oauthProvider;
      extras.client_consumer_key = config.consumerKey;
      // An empty `state` counts as missing as well, and a random one takes its place.
      const request = new ZIRAuthnRequest(
        {
          client_id: config.clientID,
          redirect_uri: config.redirectUrl,
          scope: SCOPE,
          response_type: 'code',
          extras,
          state: state || (await this.zirCrypto.generateRandomPromisified(10)),
        },
        this.zirCrypto,
      );
      // The traced work ends here and not with the sign-in, so a resolved promise means no more
      // than that the request was handed over.
      this.handler.performAuthorizationRequest(configuration, request);
    });
  }

  /** Lets the handler deliver what the authorization page has answered, if it has. */
  requestToken(): void {
    this.report(this.handler.completeAuthorizationRequestIfPossible());
  }

  async onAuthorization(
    request: AuthorizationRequest,
    response: AuthorizationResponse | null,
    error: AuthorizationFailure | null,
  ): Promise<void> {
    // A response takes precedence over an error, and with neither the call does nothing. The
    // failure is wrapped here too, so that a caller who awaits this public method gets the same
    // kind of error as `onError`.
    if (response) {
      try {
        await this.exchange(request, response.code);
      } catch (failure) {
        throw wrapTokenRequestResponseError(failure);
      }
    } else if (error) throw zirAuthErrorOf(error);
  }

  private exchange(request: AuthorizationRequest, code: string): Promise<void> {
    const { config } = this;
    return this.traces.runTraced(undefined, async (trc) => {
      const configuration = await fetchZIRConfiguration(trc, config.zirAuthUrl, this.requestor);
      // Has to come from the very request that led to this code, because the platform checks it
      // against the challenge sent then. Without a verifier the `extras` key is left out
      // altogether.
      const verifier = request.internal.code_verifier;
      // OAuth wants the same `redirect_uri` here as in the authorization request; both come from
      // `config.redirectUrl`.
      const answer = await this.tokens.performTokenRequest(configuration, {
        client_id: config.clientID,
        redirect_uri: config.redirectUrl,
        grant_type: GRANT_TYPE_AUTHORIZATION_CODE,
        code,
        ...(verifier && { extras: { code_verifier: verifier } }),
      });
      const serviceToken = extractMonolithToken(answer.access_token);
      // Checked before the account lookup, so `login` can't get a record without a service token.
      // If revoking fails, that error is reported in place of the `RetryError`.
      if (!serviceToken) {
        // It won't be used, and must not stay valid.
        await this.tokens.performRevokeTokenRequest(configuration, {
          token: answer.access_token,
          client_id: config.clientID,
        });
        throw new RetryError('No Service Token received.', ZIR_RETRY_DELAY_MS);
      }
      const { email } = await getUserAccountInfo(trc, this.http, config.zirAuthUrl, answer.access_token);
      await config.login({
        serviceToken,
        serviceHost: config.serviceHost,
        accessToken: answer.access_token,
        refreshToken: answer.refresh_token ?? '',
        zirAuthUrl: config.zirAuthUrl,
        zirClientId: config.clientID,
        zirRedirectUri: config.redirectUrl,
        ...(email !== undefined && { email }),
      });
    });
  }
}
