/**
 * One page at a time has the store open. Another one can ask for it: the first closes its store and lets go; the lock is
 * never taken by force, since the files would stay open.
 */
const LOCK = 'quilldex-store';
const CHANNEL = 'quilldex-pages';

export interface Ownership {
  /** Another page wants to go on; close everything, then the returned promise lets it. */
  onRequest(close: () => Promise<void>): void;
}

/** A page that was closed or reloaded keeps the store until the browser is done with it. */
const LEAVING_MS = 1000;
const ASKING_INTERVAL_MS = 1000;
/** Null when another page has it. With `isAsked`, that one is told to let go, and waited for. */
export async function takeOwnership(isAsked = false): Promise<Ownership | null> {
  const channel = new BroadcastChannel(CHANNEL);
  let release = () => {};
  let letGo: (() => Promise<void>) | undefined;
  let wasAsked = false;
  // The page that has it may just have taken it over, and not listen yet.
  const ask = () => channel.postMessage('use here');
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
    if (event.data !== 'use here' || wasAsked) return;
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
/** So many times in a row it had no owner: a page that is reloaded lets go for a moment only. */
const ROUNDS_WITHOUT_OWNER = 3;
/** For a page that waits: it gets the store when its user asks for it, or when no other page needs it any more. */
export async function nextOwnership(request: Promise<void>): Promise<Ownership> {
  let isAsked = false;
  void request.then(() => {
    isAsked = true;
  });
  for (let quiet = 0; ; ) {
    await Promise.race([request, new Promise((done) => setTimeout(done, LOOKING_INTERVAL_MS))]);
    const { held } = await navigator.locks.query();
    // A hidden page leaves it to the others.
    quiet = document.hidden || held?.some(({ name }) => name === LOCK) ? 0 : quiet + 1;
    const mine = isAsked || quiet >= ROUNDS_WITHOUT_OWNER ? await takeOwnership(isAsked) : null;
    if (mine) return mine;
  }
}
