/** The signed-in app's code comes on its own, so that signing in doesn't wait for it. */
import { host } from '../base/host';
import { loadAhead } from '../base/loading';

/** The code couldn't be fetched, which another try may mend; any other error is a fault in it. */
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
/** Before the data layer can tell who is signed in, the last time does. */
export async function fetchIfWasSignedIn(): Promise<void> {
  if (await host().keyValue.getItem(KEY)) fetchSignedInApp();
}
