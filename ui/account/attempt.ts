/** What every way of signing in does before and after it asks the service. */
import { AuthStateEnum, authStateQuery } from '../data';
import { host, isAndroid } from '../kit';

const { Authorized } = AuthStateEnum;

/** Pages share their cookies with the app there, and may know another account. */
export async function forgetPages(): Promise<void> {
  if (isAndroid()) await host().cookies.clearAll();
}

/** Beside another account, which may be the one that is signed in, the answer alone tells about this one. */
export const hasSignedIn = async (answer: AuthStateEnum | null): Promise<boolean> =>
  answer === Authorized && (await authStateQuery.execute()) === Authorized;
