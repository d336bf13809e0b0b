/*
 * Holds one authentication client for each environment and ties its call-backs to the outcome of a
 * sign-in. `createVelloraZirAuth` fills the map from `environments`; after that
 * `requestAuthentication` can begin an attempt. When the sign-in page has answered, the browser
 * handler calls `requestToken` for the same identifier, and the client's `login` passes the record
 * on to `zirLogin`. Cancelling and failures go to `onCancelLogin` instead.
 */
import { AuthError, ServiceError } from '../../../core/errors';
import { VelloraZirAuth, VelloraZirCryptoUtils, type ZIRAuthenticationHints } from '../../../protocol/zir';
import { alertNoConnection, isUnreachable } from '../alerts';
import { logger } from '../logger';
import { text } from '../texts';
import { type AuthConfigIdentifier, type Environment, environments } from './environments';
import { InAppBrowserAuthorizationHandler } from './InAppBrowserAuthorizationHandler';
import { pageHttp } from './pageHttp';
import { type ZirOutcome, zirLogin } from './zirLogin';

interface WrapperParams extends ZirOutcome {
  /** For a while Google sign-ins go past the platform. */
  fallBackToMonolith(): void;
  consumerKey: string;
}

/** One client of the authentication platform for each environment of the service. */
export class VelloraZirWrapper {
  private readonly configs = new Map<AuthConfigIdentifier, VelloraZirAuth>();
  private readonly params: WrapperParams;

  constructor(params: WrapperParams) {
    this.params = params;
  }

  /**
   * Throws for an identifier that `addAuthClass` hasn't been called with.
   */
  private clientOf(identifier: AuthConfigIdentifier): VelloraZirAuth {
    const client = this.configs.get(identifier);
    if (!client) throw new Error('No Auth Config for this identifier');
    return client;
  }
  /** The outcome comes through the call-backs. */
  requestAuthentication(identifier: AuthConfigIdentifier, hints: ZIRAuthenticationHints): void {
    logger.info('ZIR: AuthRequest');
    this.clientOf(identifier).requestAuthentication(hints);
  }
  requestToken(identifier: AuthConfigIdentifier): void {
    logger.info('ZIR: TokenRequest');
    this.clientOf(identifier).requestToken();
  }

  addAuthClass(identifier: AuthConfigIdentifier, environment: Environment): void {
    if (this.configs.has(identifier)) logger.debug(`ZIR: overwriting ZIR Auth Config - ${identifier}`);
    const { consumerKey, onCancelLogin, fallBackToMonolith } = this.params;
    // Made before the client that it is given to. That works because its call-back looks the
    // client up in the map only once the page has answered, when the entry is there.
    const handler = new InAppBrowserAuthorizationHandler(
      String(identifier),
      () => this.requestToken(identifier),
      (error) => {
        // Without an error the page was closed or gave no usable answer, so there is nothing to
        // log.
        if (error) logger.error('The sign-in page could not be shown', error);
        onCancelLogin();
        if (isUnreachable(error)) alertNoConnection();
      },
      // Users who have signed in there before don't have to again.
      { isPrivate: false },
    );
    const onError = (error: Error) => {
      logger.error('addAuthClass() Error on Auth', error);
      onCancelLogin(text('genericLoginErrorContactSupport'));
      // Each error ends the attempt with a message, but only two kinds also begin the fallback: an
      // `AuthError` with this code, and any `ServiceError`. For the rest the platform stays in
      // use.
      const isRefused = error instanceof AuthError && error.errorCode === 'CLIENT_NOT_SUPPORTED';
      if (!isRefused && !(error instanceof ServiceError)) return;
      logger.info('Login: Starting fallback period to monolith');
      fallBackToMonolith();
    };
    const login = (record: Parameters<typeof zirLogin>[0]) => zirLogin(record, this.params);
    this.configs.set(
      identifier,
      new VelloraZirAuth(
        { ...environment, consumerKey, login, onError },
        handler,
        pageHttp,
        new VelloraZirCryptoUtils(),
      ),
    );
  }
}

export function createVelloraZirAuth(params: WrapperParams): VelloraZirWrapper {
  const wrapper = new VelloraZirWrapper(params);
  for (const [identifier, environment] of environments) wrapper.addAuthClass(identifier, environment);
  return wrapper;
}
