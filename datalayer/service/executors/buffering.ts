import type { PendingMutation } from '../../contracts/graph';

/** A mutation that a later one may still join is held back, unless it has been waiting for too long. */
export function shouldBufferMutation(
  { bufferUntil, rollupInterval, rollupFlushInterval }: PendingMutation,
  isFlush: boolean,
): boolean {
  const now = Date.now();
  if (isFlush || !bufferUntil || bufferUntil <= now) return false;
  // The clock was set back.
  if (rollupFlushInterval !== undefined && bufferUntil > now + rollupFlushInterval) return false;
  const isDue =
    rollupInterval !== undefined &&
    rollupFlushInterval !== undefined &&
    rollupInterval >= rollupFlushInterval;
  return !isDue;
}

export const BUFFERED_RETRY_MS = 100;
export const STOPPING = 'stopping execution because stopConsumer is true';
export const ABORTED = 'abort after previous RetryError';
