/*
 * Signs a user in with a Google account and leads to whichever step the service's answer calls
 * for. `legacyGoogleSignIn` gets the account from the host, asks whether it must be split, and
 * hands its token to the facade path or the standard path; the latter may go on to create an
 * account. Results reach the screen through the callbacks in `GoogleSignInSteps`, not through
 * return values, while a few alerts are shown directly. Service failures are handled within each
 * path, so the outer `catch` mainly sees failures of the host's Google sign-in.
 */
import { causeOf, toError } from '../../core/errors';
import type { GoogleAccount } from '../../host/types';
import { QDRSErrorCode } from '../../protocol/service/errors';
import { AuthStateEnum, getServiceErrorCode, userAgentString } from '../data';
import { host, showAlert } from '../kit';
import { alertNoConnection, isUnreachable } from './alerts';
import {
  createNewUserSignUpWithOAuthMutation,
  loginInfoQueryFromOpenID,
  loginOAuthMutation,
  targetUrlCreateWithOAuthMutation,
} from './documents';
import { logger } from './logger';
import { needsAccountSplit, pageLayout } from './platform/zirLogin';
import { sessionTexts, text } from './texts';

/** The steps that a Google sign-in may lead to, and what they share. */
export interface GoogleSignInSteps {
  /** A host's name. */
  serviceHost: string;
  onError(error: Error): void;
  completeSignIn(): void;
  /** The organisation of that account signs its members in. */
  goToSso(email: string): void;
  /**
   * Called right after an alert has said that a password is needed, with the address of the Google
   * account.
   */
  goToPassword(email: string): void;
  startJexSplitFlow(url: string): void;
  /**
   * Used here only around the creation of an account. The rest of the sign-in relies on `onDone`
   * to end the busy state.
   */
  setBusy(isBusy: boolean): void;
}

/**
 * A failure is only logged: by now the outcome has been handed to the steps, and it shouldn't
 * change because Google's session couldn't be ended. The label tells in the log which path called.
 */
async function signOutOfGoogle(label: string): Promise<void> {
  try {
    await host().googleSignIn.signOut();
  } catch (error) {
    logger.error(
      `${label}: An error occured while signing the user out of their Google account.  Error: ${toError(error)}`,
    );
  }
}

/**
 * Any state other than `Authorized` counts as a failure, just like a thrown error. The user reads
 * the same general message in both cases, and the log holds the difference. Nothing is rethrown,
 * so the caller goes on to sign out of Google.
 */
async function createAccountWithGoogle(tokenPayload: string, steps: GoogleSignInSteps): Promise<void> {
  steps.setBusy(true);
  const explain = () => steps.onError(new Error(text('genericCreateAccountErrorMessage')));
  try {
    const state = await createNewUserSignUpWithOAuthMutation.execute({
      serviceHost: `https://${steps.serviceHost}`,
      tokenPayload,
      oAuthProvider: 'GOOGLE',
    });
    if (state === AuthStateEnum.Authorized) {
      host().attribution.trackAccountCreation();
      steps.completeSignIn();
    } else {
      logger.error('Failed to authenticate newly created oAuth user with state:', state);
      explain();
    }
  } catch (error) {
    logger.error('Failed to create oAuth user:', error);
    explain();
  } finally {
    steps.setBusy(false);
  }
}

async function processGoogleSignInForStandardUser(
  { idToken, user }: GoogleAccount,
  steps: GoogleSignInSteps,
): Promise<void> {
  try {
    // The steps carry a bare host name, whereas this variable takes a full origin, so the scheme
    // is added with each request.
    const { state, usernameOrEmail } = await loginOAuthMutation.execute({
      serviceHost: `https://${steps.serviceHost}`,
      tokenPayload: idToken,
      serviceProvider: 'GOOGLE',
    });
    // The provider's token isn't enough for such an account. The address is needed to find the
    // organisation's sign-in, so without one the user gets an error instead of the next step.
    if (state === AuthStateEnum.NeedSSO) {
      logger.info('Google account is linked to an sso account: ', usernameOrEmail);
      if (usernameOrEmail) steps.goToSso(usernameOrEmail);
      else steps.onError(new Error(text('ssoOAuthError')));
    } else if (state === AuthStateEnum.Authorized) {
      logger.info('Google signin successful ', state);
      steps.completeSignIn();
    } else {
      logger.warn('The Google sign-in was answered with', state);
      steps.onError(new Error(text('genericLoginErrorContactSupport')));
    }
    // Once the service has answered with a state, whichever it is, Google's session is left alone.
    // Only the error cases below reach the sign-out at the end.
    return;
  } catch (error) {
    // Two refusals are really directions. `USER_NOT_ASSOCIATED` leads to the password step, and
    // `USER_NOT_REGISTERED` creates an account with the same token. Everything else ends in the
    // connection alert or in `onError`, which gets the underlying cause.
    switch (getServiceErrorCode(error)) {
      case QDRSErrorCode.USER_NOT_ASSOCIATED:
        showAlert(text('emailNotAssociated'), text('needToEnterPassword'));
        steps.goToPassword(user.email);
        break;
      case QDRSErrorCode.USER_NOT_REGISTERED:
        await createAccountWithGoogle(idToken, steps);
        break;
      default:
        if (isUnreachable(error)) alertNoConnection();
        else steps.onError(toError(causeOf(error)));
    }
  }
  await signOutOfGoogle('processGoogleSignInForStandardUser()');
}

async function processGoogleSignInForFacadeUser(
  tokenPayload: string,
  steps: GoogleSignInSteps,
): Promise<void> {
  try {
    const url = await targetUrlCreateWithOAuthMutation.execute({
      serviceHost: `https://${steps.serviceHost}`,
      tokenPayload,
      serviceProvider: 'GOOGLE',
      url: 'JexMigrationSplitFlow.action',
      utm_medium: 'login',
      urlParams: `layout=${pageLayout()}`,
    });
    // An empty answer is thrown so that it takes the same way as a failed request: logged, then
    // shown as `jexOAuthError`.
    if (!url) throw new Error('The service gave no address');
    steps.startJexSplitFlow(url);
  } catch (error) {
    logger.error('The page that separates the accounts could not be prepared', error);
    steps.onError(new Error(text('jexOAuthError')));
  }
  // Runs after success too, since the address that was handed over is already signed in and needs
  // no Google session on the device.
  await signOutOfGoogle('processGoogleSignInForFacadeUser()');
}

/** The service can't say this for accounts that it doesn't know. Signing in then leads to the right step. */
async function mustBeSplit(tokenPayload: string, serviceHost: string): Promise<boolean> {
  try {
    const clientName = await userAgentString();
    const variables = { tokenPayload, serviceHost: `https://${serviceHost}`, clientName };
    // The query is awaited inside the `try`, so its rejection is caught here and becomes `false`,
    // which selects the standard path.
    return needsAccountSplit(await loginInfoQueryFromOpenID.execute(variables));
  } catch (error) {
    logger.info('Nothing is known of the Google account', error);
    return false;
  }
}

/** Signs in directly with Google's own token, without the authentication platform. `onDone` ends the caller's busy state. */
export async function legacyGoogleSignIn(steps: GoogleSignInSteps, onDone: () => void): Promise<void> {
  try {
    const account = await host().googleSignIn.signIn({ texts: sessionTexts() });
    // Without an account there is nothing to sign in and no error to show. `finally` still calls
    // `onDone`, so the screen doesn't stay busy.
    if (!account) return;
    if (await mustBeSplit(account.idToken, steps.serviceHost))
      await processGoogleSignInForFacadeUser(account.idToken, steps);
    else await processGoogleSignInForStandardUser(account, steps);
  } catch (error) {
    logger.error('The Google sign-in failed', error);
    if (isUnreachable(error)) alertNoConnection();
    else steps.onError(toError(causeOf(error)));
  } finally {
    onDone();
  }
}
