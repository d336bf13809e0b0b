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

export async function takeOwnership(wait: boolean): Promise<Ownership | null> {
  const channel = new BroadcastChannel(CHANNEL);
  let release = () => {};
  let letGo: (() => Promise<void>) | undefined;
  let isAsked = false;
  const isMine = await new Promise<boolean>((resolve, reject) => {
    navigator.locks
      .request(LOCK, wait ? {} : { ifAvailable: true }, (lock) => {
        resolve(lock !== null);
        return lock
          ? new Promise<void>((done) => {
              release = done;
            })
          : undefined;
      })
      .catch(reject);
    if (wait) channel.postMessage('use here');
  });
  if (!isMine) {
    channel.close();
    return null;
  }
  // Another page may ask while this one is still starting.
  channel.onmessage = (event) => {
    if (event.data !== 'use here' || isAsked) return;
    isAsked = true;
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
      if (isAsked) void letGo();
    },
  };
}
