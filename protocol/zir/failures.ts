/** What a refusal of the authentication platform means to the rest of the app. */
import {
  AuthError,
  RetryError,
  ServiceError,
  toError,
  ZIRAuthError,
  ZIRAuthErrorCode,
} from '../../core/errors';
import { MILLIS_IN_ONE_SECOND } from '../../core/time';
import { type AuthorizationFailure, OAuthError } from './oauth';

export const ZIR_RETRY_DELAY_MS = 5 * MILLIS_IN_ONE_SECOND;

/**
 * An `OAuthError` carries the HTTP status as its message, and the cases go by that text. Other
 * statuses, such as 500, and errors of other classes end in the `ServiceError` at the bottom, even
 * a plain `Error` whose message happens to be "400".
 */
export function wrapTokenRequestResponseError(failure: unknown): Error {
  const { message } = toError(failure);
  if (failure instanceof OAuthError) {
    const { extras } = failure;
    switch (message) {
      // A 400 is split by the error code: `invalid_grant` means that the sign-in has run out,
      // while another code such as `invalid_scope` is put down to the client.
      case '400':
        return new AuthError(
          extras === 'invalid_grant' ? 'AUTH_EXPIRED' : 'CLIENT_NOT_SUPPORTED',
          '',
          extras,
        );
      case '401':
        return new AuthError('AUTH_EXPIRED', '', extras);
      case '403':
        // The one case that asks for another try, after 5000 ms.
        return new RetryError('403', ZIR_RETRY_DELAY_MS);
      case '404':
        return new AuthError('CLIENT_NOT_SUPPORTED', '');
    }
  }
  return new ServiceError('Auth', message, 'Retry with Legacy');
}

const codes: Record<string, ZIRAuthErrorCode> = {
  interaction_required: ZIRAuthErrorCode.InteractionRequired,
  login_required: ZIRAuthErrorCode.LoginRequired,
  account_selection_required: ZIRAuthErrorCode.AccountSelectionRequired,
  consent_required: ZIRAuthErrorCode.ConsentRequired,
  invalid_request_uri: ZIRAuthErrorCode.InvalidRequestUri,
  invalid_request_object: ZIRAuthErrorCode.InvalidRequestObject,
  request_not_supported: ZIRAuthErrorCode.RequestNotSupported,
  request_uri_not_supported: ZIRAuthErrorCode.RequestUriNotSupported,
  registration_not_supported: ZIRAuthErrorCode.RegistrationNotSupported,
};
/**
 * The own-property check keeps inherited names out: an error called `toString` would otherwise
 * find a function of `Object.prototype` instead of giving `Unknown`.
 */
export const zirAuthErrorOf = (failure: AuthorizationFailure): ZIRAuthError =>
  new ZIRAuthError(
    (Object.hasOwn(codes, failure.error) && codes[failure.error]) || ZIRAuthErrorCode.Unknown,
    failure.error_description ?? '',
    failure.error_uri,
    failure.state,
  );
