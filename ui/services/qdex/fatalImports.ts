import { logAndDiscardError } from '../../../core/logger';
import { host } from '../../base/host';
import { onLastCall } from '../../data/lastCall';

const MOST_ENDS = 2;

/**
 * Runs an import, and counts how often the app has ended with it, for example for want of memory. After the second time it
 * fails instead, so that the app can start. Whoever closes the app, or puts it into the background, has ended it themselves.
 */
export async function unlessFatal<T>(path: string, run: () => Promise<T>): Promise<T> {
  const { keyValue, appState } = host();
  const key = `ImportEnds::${path}`;
  const ends = Number(await keyValue.getItem(key));
  if (ends >= MOST_ENDS) throw new Error('The app has ended with this import each time');
  const count = (state = appState.current()) =>
    logAndDiscardError(
      keyValue.setItem(key, String(state === 'background' ? ends : ends + 1)),
      'An import that ends the app may begin again',
    );
  const stopCounting = appState.onChange(count);
  // Another window takes over, and goes on with it.
  const forgetLastCall = onLastCall(() => {
    stopCounting();
    return count('background');
  });
  try {
    await count();
    return await run();
  } finally {
    stopCounting();
    forgetLastCall();
    await logAndDiscardError(keyValue.removeItem(key), 'An import that is over is still counted');
  }
}
