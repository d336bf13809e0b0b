/** Whatever is still being written, which nobody could send once its account is gone. */
const works = new Set<() => Promise<unknown>>();

/** `finish` runs before each sign-out, until the returned function is called. */
export function beforeSignOut(finish: () => Promise<unknown>): () => void {
  works.add(finish);
  return () => void works.delete(finish);
}
/** Asked by whoever signs an account out, first of all. */
export async function finishForSignOut(): Promise<void> {
  await Promise.allSettled([...works].map((finish) => finish()));
}
