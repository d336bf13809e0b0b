/** What every way of signing in does before and after it asks the service. */
import { logAndDiscardError } from '../../core/logger';
import { AuthStateEnum, authStateQuery } from '../data';
import { host, isAndroid } from '../kit';

const { Authorized } = AuthStateEnum;

/** On Android, the app and the service's pages share their cookies, which may belong to another account. */
export async function forgetPages(): Promise<void> {
  if (isAndroid()) await host().cookies.clearAll();
}

/** Otherwise whoever opens the address of a page of the service in this browser gets in, also while the app is locked. */
export const endBrowserSignIn = (): Promise<unknown> =>
  logAndDiscardError(host().cookies.clearAll(), 'The browser is still signed in to the service');

/** The account in use may be another one, so the answer to the sign-in counts, too. */
export const hasSignedIn = async (answer: AuthStateEnum | null): Promise<boolean> =>
  answer === Authorized && (await authStateQuery.execute()) === Authorized;
