import { sleep } from '../../core/promises';

/** Work that must be finished before an account leaves this page, since it couldn't be saved after that. */
const works = new Set<() => Promise<unknown>>();
/** If saving takes longer, the text is still in the journal. */
const LAST_CALL_TIMEOUT_MS = 5000;

/** `finish` runs at each last call until the returned function is called. */
export function onLastCall(finish: () => Promise<unknown>): () => void {
  works.add(finish);
  return () => void works.delete(finish);
}
/** Call it before an account is signed out, or before another page takes over the store. */
export async function lastCall(): Promise<void> {
  await Promise.race([Promise.allSettled([...works].map((finish) => finish())), sleep(LAST_CALL_TIMEOUT_MS)]);
}
