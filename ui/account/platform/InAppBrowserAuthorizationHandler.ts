/*
 * Takes an authorization request through a browser session. `performAuthorizationRequest` starts
 * the session and returns at once; the address that comes back is turned into an answer, which is
 * stored before `onSuccess` is told. `completeAuthorizationRequest` only hands out that stored
 * answer, so it has to be called after `onSuccess`. A closed browser, an unusable answer or a
 * failure leads to `onClose`, with an error only if something was thrown.
 */
import type { BrowserSessionOptions } from '../../../host/types';
import {
  type AuthorizationAnswer,
  type AuthorizationRequest,
  AuthorizationRequestHandler,
  type BasicQueryStringUtils,
  type ServiceConfiguration,
  type StringMap,
} from '../../../protocol/zir';
import { host } from '../../kit';
import { endBrowserSignIn } from '../attempt';
import { sessionTexts } from '../texts';

type InAppBrowserSettings = Pick<BrowserSessionOptions, 'isPrivate'>;

/** Shows the platform's page in a browser over the app, one at a time, and keeps what it answers. */
export class InAppBrowserAuthorizationHandler extends AuthorizationRequestHandler {
  readonly identifier: string;
  private readonly onSuccess: (identifier: string) => void;
  private readonly onClose: (error?: Error) => void;
  private readonly inAppBrowserSetting: InAppBrowserSettings;
  private authorizationRequestResponse: AuthorizationAnswer | null = null;

  constructor(
    identifier: string,
    onSuccess: (identifier: string) => void,
    onClose: (error?: Error) => void,
    inAppBrowserSetting: InAppBrowserSettings = { isPrivate: true },
    utils?: BasicQueryStringUtils,
  ) {
    super(utils);
    this.identifier = identifier;
    this.onSuccess = onSuccess;
    this.onClose = onClose;
    this.inAppBrowserSetting = inAppBrowserSetting;
  }

  /** Nothing when the answer belongs to another request. */
  async generateAuthorizationRequestResponse(
    request: AuthorizationRequest,
    { state, code, error, error_description, error_uri }: StringMap,
  ): Promise<AuthorizationAnswer | null> {
    if (state !== request.state) return null;
    if (error) {
      const more = { ...(error_description && { error_description }), ...(error_uri && { error_uri }) };
      return { request, response: null, error: { error, state, ...more } };
    }
    // Without a code both `response` and `error` are null, which the caller treats like a closed
    // page.
    return { request, response: code ? { code, state } : null, error: null };
  }

  async performAuthorizationRequestInternal(
    configuration: ServiceConfiguration,
    request: AuthorizationRequest,
  ): Promise<void> {
    // The verifier has to be set up first, because the address is built from the same request.
    await request.setupCodeVerifier();
    const result = await host().browserSession.open(
      this.buildRequestUrl(configuration, request),
      request.redirectUri,
      { ...this.inAppBrowserSetting, texts: sessionTexts() },
    );
    // Begun whatever the browser's result was, but awaited only on success: a closed browser is
    // reported without waiting for it.
    const isEnded = endBrowserSignIn();
    if (result.type !== 'success') return this.onClose();
    await isEnded;
    // Leaves what follows the redirect address and its question mark, such as `state=s1&code=c1`.
    const query = result.url.replace(`${request.redirectUri}?`, '');
    const answer = await this.generateAuthorizationRequestResponse(
      request,
      this.utils.parseQueryString(query),
    );
    // Waiting for another answer would block all further tries.
    if (!answer?.response && !answer?.error) return this.onClose();
    this.authorizationRequestResponse = answer;
    this.onSuccess(this.identifier);
  }
  /**
   * Returns nothing to wait for, so failures have to be caught here; a thrown value that is no
   * `Error` is wrapped, as `onClose` takes nothing else.
   */
  override performAuthorizationRequest(
    configuration: ServiceConfiguration,
    request: AuthorizationRequest,
  ): void {
    this.performAuthorizationRequestInternal(configuration, request).catch((failure: unknown) =>
      this.onClose(
        failure instanceof Error ? failure : new Error(`Auth request rejected with ${String(failure)}`),
      ),
    );
  }
  override async completeAuthorizationRequest(): Promise<AuthorizationAnswer | null> {
    return this.authorizationRequestResponse;
  }
}
