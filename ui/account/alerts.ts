/*
 * Decides what people are told when the service can't be reached or refuses a sign-in. A lost
 * connection ends in one delayed alert, whose timer is shared by all callers in this module. A
 * refused sign-in is turned into a title, a message and buttons, which are returned for the caller
 * to show. Errors are judged by their underlying cause, except that the disk check gets the error
 * as it came.
 */
import { AuthError, causeOf, isDiskError } from '../../core/errors';
import { PageUnreachableError } from '../../host/types';
import { I18NTable, type TextKey, translate } from '../i18n';
import { type AlertButton, showNoConnection } from '../kit';
import { logger } from './logger';
import { text } from './texts';

const ALERT_DELAY_MS = 300;
let alertTimer: ReturnType<typeof setTimeout> | undefined;
/** Shown once, even if several callers notice it at the same time. */
export function alertNoConnection(): void {
  // Each call drops the pending alert and starts the wait again: calls at 0 and 200 ms give a
  // single alert at 500 ms.
  clearTimeout(alertTimer);
  alertTimer = setTimeout(() => showNoConnection(text('needInternet')), ALERT_DELAY_MS);
}

/**
 * Whether the service couldn't be reached. If it answers with a failure, it was. Each press checks this anew: until somebody
 * is signed in, nothing else calls the service, so what is known about the network may be outdated.
 */
export const isUnreachable = (error: unknown): boolean => {
  // The RetryError is recognised by its name and by how its message starts, so changing either
  // where it is thrown would make this answer false. A RetryError with another message doesn't
  // count as unreachable.
  const cause = causeOf(error);
  return (
    cause instanceof PageUnreachableError ||
    (cause instanceof Error && cause.name === 'RetryError' && cause.message.startsWith('NetworkException'))
  );
};

interface Params {
  error: unknown;
  /**
   * Runs when the button for a forgotten password is pressed, which just the wrong-password alert
   * has.
   */
  requestResetPassword(): void;
}
/** The alert for a sign-in that was refused. */
export function getAuthErrorAlertParams({ error, requestResetPassword }: Params): {
  title: string;
  message: string;
  buttons: AlertButton[];
} {
  const tryAgain: AlertButton = {
    text: translate(I18NTable.Alert, 'alertTryAgainButton'),
    style: 'cancel',
    isPreferred: true,
  };
  const general = (key: TextKey<'Login'>) => ({
    title: text('genericLoginErrorTitle'),
    message: text(key),
    buttons: [tryAgain],
  });
  const wrongPassword = () => ({
    title: text('incorrectPassword'),
    message: text('enteredPassword'),
    buttons: [{ text: text('forgotPasswordError'), onPress: requestResetPassword }, tryAgain],
  });
  const cause = causeOf(error);
  // Has to come before the check for AuthError, since a disk error that isn't one would end in the
  // generic message.
  if (isDiskError(error))
    return {
      title: translate(I18NTable.NotebookSettings, 'storageFullTitle'),
      message: '',
      buttons: [tryAgain],
    };
  if (!(cause instanceof AuthError)) {
    logger.info('Non-auth error:', cause instanceof Error ? cause.message : cause);
    return general('genericLoginErrorMessage');
  }
  const { errorCode, parameter } = cause;
  logger.info('Auth error:', errorCode, parameter);
  // The code alone doesn't settle the text. Too many failures arrive as PERMISSION_DENIED, yet get
  // the wrong-password alert with its way to a reset. INVALID_AUTH means a wrong password unless
  // the parameter is 'clientOutdated'.
  switch (errorCode) {
    case 'PERMISSION_DENIED':
      return parameter === 'User.tooManyFailuresTryAgainLater'
        ? wrongPassword()
        : general('permissionDeniedLoginErrorMessage');
    case 'INVALID_AUTH':
      return parameter === 'clientOutdated'
        ? general('clientNotSupportedLoginErrorMessage')
        : wrongPassword();
    case 'PASSWORD_RESET_REQUIRED':
      return general('passwordExpiredLoginErrorMessage');
    case 'AUTH_EXPIRED':
      if (parameter === 'password') return general('passwordExpiredLoginErrorMessage');
      if (parameter === 'authenticationToken') return general('sessionExpiredLoginErrorMessage');
      return general('genericLoginErrorMessage');
    case 'CLIENT_NOT_SUPPORTED':
      return general('clientNotSupportedLoginErrorMessage');
    case 'BUSINESS_ACCOUNT_DEACTIVATED':
      return general('businessAccountDeactivated');
    case 'EXISTING_ACCOUNT':
      return general('existingAccountErrorMessage');
    default:
      return general('genericLoginErrorMessage');
  }
}
