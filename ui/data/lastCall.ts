import { sleep } from '../../core/promises';

/** Whatever is still being written and couldn't be saved any more once its account has left this page. */
const works = new Set<() => Promise<unknown>>();
/** What takes longer is in the journal. */
const LAST_CALL_TIMEOUT_MS = 5000;

/** `finish` runs at each last call, until the returned function is called. */
export function onLastCall(finish: () => Promise<unknown>): () => void {
  works.add(finish);
  return () => void works.delete(finish);
}
/** Made before an account is signed out or its store goes to another page. */
export async function lastCall(): Promise<void> {
  await Promise.race([Promise.allSettled([...works].map((finish) => finish())), sleep(LAST_CALL_TIMEOUT_MS)]);
}
