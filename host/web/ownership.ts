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
  return {
    onRequest(close) {
      channel.onmessage = async (event) => {
        if (event.data !== 'use here') return;
        channel.onmessage = null;
        try {
          await close();
        } finally {
          release();
          channel.close();
        }
      };
    },
  };
}
