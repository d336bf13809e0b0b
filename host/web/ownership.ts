import { AWAKE, STORE_CHANNEL, USE_HERE } from '../types/openStore';

/**
 * Only one page has the store open at a time. Another page can ask for it. The first page then closes its store and releases
 * the lock. The lock is never taken by force, since the files would stay open.
 */
const LOCK = 'quilldex-store';

export interface Ownership {
  /**
   * Calls the listener when another page wants the store. Close everything in `close`; when it resolves, the other page gets
   * the store.
   */
  onRequest(close: () => Promise<void>): void;
}

/** A page that was closed or reloaded may keep the store for this long. */
const LEAVING_MS = 1000;
const ASKING_INTERVAL_MS = 1000;
/**
 * After so many questions without an answer, the other page sleeps, since browsers stop pages that are out of sight for long.
 * The service worker then loads it anew, which releases the lock.
 */
const QUESTIONS_IN_VAIN = 5;
/** Returns null if another page has the store. With `isAsked`, that page is told to release it, and this one waits. */
export async function takeOwnership(isAsked = false): Promise<Ownership | null> {
  const channel = new BroadcastChannel(STORE_CHANNEL);
  let release = () => {};
  let letGo: (() => Promise<void>) | undefined;
  let wasAsked = false;
  let unanswered = 0;
  channel.onmessage = (event) => {
    if (event.data === AWAKE) unanswered = 0;
  };
  // Ask repeatedly: the page that has the store may not be listening yet.
  const ask = () => {
    channel.postMessage(USE_HERE);
    if (unanswered++ === QUESTIONS_IN_VAIN)
      void navigator.serviceWorker?.ready.then(({ active }) => active?.postMessage({ isOwnerAsleep: true }));
  };
  const asking = isAsked ? setInterval(ask, ASKING_INTERVAL_MS) : undefined;
  const isMine = await new Promise<boolean>((resolve, reject) => {
    const hold = () => {
      resolve(true);
      return new Promise<void>((done) => {
        release = done;
      });
    };
    navigator.locks
      .request(LOCK, isAsked ? {} : { signal: AbortSignal.timeout(LEAVING_MS) }, hold)
      .catch((error: Error) => (error.name === 'TimeoutError' ? resolve(false) : reject(error)));
    if (isAsked) ask();
  }).finally(() => clearInterval(asking));
  if (!isMine) {
    channel.close();
    return null;
  }
  // Another page may ask while this one is still starting.
  channel.onmessage = (event) => {
    if (event.data !== USE_HERE || wasAsked) return;
    wasAsked = true;
    void letGo?.();
  };
  return {
    onRequest(close) {
      letGo = async () => {
        try {
          await close();
        } finally {
          release();
          channel.close();
        }
      };
      if (wasAsked) void letGo();
    },
  };
}

const LOOKING_INTERVAL_MS = 500;
/** How often in a row the store must be without an owner. A page that is being reloaded releases it only for a moment. */
const ROUNDS_WITHOUT_OWNER = 3;
/** For a page that waits: it gets the store when its user asks for it, or when no other page has it any more. */
export async function nextOwnership(request: Promise<void>): Promise<Ownership> {
  let isAsked = false;
  void request.then(() => {
    isAsked = true;
  });
  for (let quiet = 0; ; ) {
    await Promise.race([request, new Promise((done) => setTimeout(done, LOOKING_INTERVAL_MS))]);
    const { held } = await navigator.locks.query();
    // A hidden page leaves the store to visible ones.
    quiet = document.hidden || held?.some(({ name }) => name === LOCK) ? 0 : quiet + 1;
    const mine = isAsked || quiet >= ROUNDS_WITHOUT_OWNER ? await takeOwnership(isAsked) : null;
    if (mine) return mine;
  }
}
