/** The code of the signed-in app is loaded separately, so that the sign-in form doesn't wait for it. */
import { host } from '../base/host';
import { loadAhead } from '../base/loading';

/** The code couldn't be fetched. Another try may help, while any other error is a fault in the code. */
export class NotFetchedError extends Error {}
export const getLoggedIn = () =>
  import('./LoggedIn').then(
    (file) => file.LoggedIn,
    (cause) => {
      throw new NotFetchedError('The signed-in app could not be fetched', { cause });
    },
  );
export const fetchSignedInApp = (): void => loadAhead(getLoggedIn);

const KEY = 'WasSignedIn';
export function rememberSignedIn(isSignedIn: boolean): void {
  const { keyValue } = host();
  void (isSignedIn ? keyValue.setItem(KEY, 'true') : keyValue.removeItem(KEY)).catch(() => {});
}
/** Fetches the code early if somebody was signed in last time, since the data layer can't tell yet. */
export async function fetchIfWasSignedIn(): Promise<void> {
  if (await host().keyValue.getItem(KEY)) fetchSignedInApp();
}
