/*
 * Signs an account in with the platform's tokens, or sends it to be split first. `zirLogin` asks
 * whether a split is due and otherwise runs the login mutation, whose refusal can still lead to
 * the split. Failed queries and mutations are caught here and reported through the `ZirOutcome`,
 * so a caller learns the result from its call-backs and not from a rejected promise.
 */
import { AuthError, causeOf } from '../../../core/errors';
import type { ZIRLoginRecord } from '../../../protocol/zir';
import { targetUrlCreateMutation, userAgentString } from '../../data';
import { isAndroid } from '../../kit';
import { alertNoConnection, isUnreachable } from '../alerts';
import { loginInfoQuery, zirLoginMutation } from '../documents';
import { logger } from '../logger';
import { text } from '../texts';

/** What becomes of an attempt at the platform. */
export interface ZirOutcome {
  /** Ends the attempt; a message is for the user. */
  onCancelLogin(message?: string): void;
  /** The account has to be separated first, on the page at that address. */
  startJexSplitFlow?: ((url: string) => void) | undefined;
  /**
   * Called only after the login mutation has succeeded, not when the account goes to the split.
   */
  onSignedIn?: (() => void) | undefined;
}

/** Tells the service's pages that they are shown in this app. */
export const pageLayout = (): string => (isAndroid() ? 'HALCYON_ANDROID' : 'HALCYON_IOS');

/** Opens the separation of an older business account, already signed in. */
async function processSignInForFacadeUser(
  serviceToken: string,
  serviceHost: string,
  { startJexSplitFlow, onCancelLogin }: ZirOutcome,
): Promise<void> {
  try {
    const url = await targetUrlCreateMutation.execute({
      url: 'JexMigrationSplitFlow.action',
      utm_medium: 'login',
      host: serviceHost,
      two_factor_token: serviceToken,
      url_params: `layout=${pageLayout()}`,
    });
    // Without an address or a `startJexSplitFlow`, control goes on to the cancel at the end, as it
    // does after an exception, so the attempt still ends.
    if (url && startJexSplitFlow) return startJexSplitFlow(url);
    logger.error(
      'processSignInForFacadeUser()1: startJexSplitFlow is null and was not properly passed to processSignInForFacadeUser()',
    );
  } catch (error) {
    logger.error(
      'processSignInForFacadeUser()2: An error occurred while creating an oAuth login URL for the JeX split flow. Error: ',
      error,
    );
  }
  onCancelLogin(text('jexOAuthError'));
}

/**
 * Both conditions have to hold, and null counts as no: `LEGACY` with `facadeEnabled` null gives
 * false.
 */
export const needsAccountSplit = (info: {
  facadeEnabled: boolean | null;
  businessUserType: string | null;
}): boolean => info.facadeEnabled === true && info.businessUserType === 'LEGACY';

/**
 * No email or a failed query counts as no, so that signing in can go on. The mutation in
 * `zirLogin` may still refuse such an account as a legacy one.
 */
async function mustBeSplit({ email, serviceHost }: ZIRLoginRecord): Promise<boolean> {
  if (!email) return false;
  try {
    const clientName = await userAgentString();
    return needsAccountSplit(await loginInfoQuery.execute({ email, serviceHost, clientName }));
  } catch (error) {
    logger.error(
      'zirLogin() An error occured while executing loginInfoQuery. This will not cause a complete failure, but will create issues evaluating if the JeX split flow should display.',
      error,
    );
    return false;
  }
}

/** Signs the person in with the tokens that the platform has given. */
export async function zirLogin(record: ZIRLoginRecord, outcome: ZirOutcome): Promise<void> {
  const { serviceToken, serviceHost } = record;
  if (!serviceToken) {
    logger.warn('No Service Token is passed. Cannot login with this account in this version.');
    return outcome.onCancelLogin(text('genericLoginErrorContactSupport'));
  }
  if (await mustBeSplit(record)) return processSignInForFacadeUser(serviceToken, serviceHost, outcome);
  logger.info('Executing ZIR Login');
  try {
    // The email served only for the check above and is left out of what the mutation gets.
    const { email: _, ...tokens } = record;
    await zirLoginMutation.execute(tokens);
  } catch (error) {
    const cause = causeOf(error);
    // Catches legacy accounts that the earlier check didn't recognize, for example because its
    // query failed.
    if (cause instanceof AuthError && cause.errorCode === 'LEGACY_ACCOUNT_NOT_PERMITTED')
      return processSignInForFacadeUser(serviceToken, serviceHost, outcome);
    if (isUnreachable(error)) {
      // No message here, because the alert about the connection already tells the user why.
      outcome.onCancelLogin();
      alertNoConnection();
    } else outcome.onCancelLogin(text('genericLoginErrorContactSupport'));
    logger.error('zirLogin() An error occured while executing the zirLoginMutator query: ', error);
    return;
  }
  outcome.onSignedIn?.();
}
