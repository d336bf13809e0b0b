import { StorageError } from '../../core/errors';
import { FileRefusal, type PageEvent, type WorkerHandle } from '../types';
import { OPEN_STORE } from '../types/openStore';

const START_TIMEOUT_MS = 30_000;

/** Calls from the page to the code of `host/worker`, beside the data layer's own messages. */
export interface PlatformPort {
  call(method: 'fetchResource' | 'writeLog' | 'close', ...args: string[]): Promise<void>;
}

interface Loading {
  worker: Worker;
  /** Rejects when the program can't be loaded. */
  failure: Promise<never>;
}
let loading: Loading | undefined;
const page = globalThis as { earlyWorker?: Worker };
/**
 * In a build, the page's first lines already start the worker (`tools/earlyWorker.ts`). Call this if another page has the
 * store, since the worker has nothing to do then.
 */
export function dropEarlyWorker(): void {
  page.earlyWorker?.terminate();
  delete page.earlyWorker;
}
/** Loads the data layer's program while the page still prepares itself. Call it only if this page has the store. */
export function loadWorker(program: string): Loading {
  if (loading) return loading;
  const worker =
    page.earlyWorker ??
    new Worker(new URL('../../datalayer/host/vellora-core.worker.ts', import.meta.url), {
      type: 'module',
      name: program,
    });
  delete page.earlyWorker;
  worker.postMessage(OPEN_STORE);
  const failure = new Promise<never>((_, reject) => {
    worker.onerror = (event) => reject(new Error(event.message || 'The data layer could not be loaded'));
  });
  failure.catch(() => {});
  loading = { worker, failure };
  return loading;
}

interface Started {
  handle: WorkerHandle;
  platform: PlatformPort;
}
let running: { program: string; started: Promise<Started> } | undefined;

/** Events that the code of `host/worker` sends by itself. */
interface PlatformListeners {
  onReachable(isReachable: boolean): void;
  onEvent(event: PageEvent): void;
}

/** Starts the data layer's program, or returns the one that is running. */
export function startWorker(
  program: string,
  payload: unknown,
  listeners: PlatformListeners,
): Promise<Started> {
  if (running?.program !== program) running = { program, started: start(program, payload, listeners) };
  return running.started;
}

async function start(program: string, payload: unknown, listeners: PlatformListeners): Promise<Started> {
  const { worker, failure } = loadWorker(program);
  const channel = new MessageChannel();
  const platform = callsOver(channel.port1, listeners);
  await new Promise<void>((resolve, reject) => {
    const timer = setTimeout(
      () => reject(new Error('The data layer did not start in time')),
      START_TIMEOUT_MS,
    );
    failure.catch((error) => {
      clearTimeout(timer);
      reject(error);
    });
    worker.onmessage = (
      event: MessageEvent<{ started: boolean; name?: string; error?: string; isDiskFull?: boolean }>,
    ) => {
      clearTimeout(timer);
      if (event.data.started) resolve();
      else {
        const { name, error = 'The data layer did not start', isDiskFull } = event.data;
        reject(isDiskFull ? new StorageError('full', error) : Object.assign(new Error(error), { name }));
      }
    };
    worker.postMessage({ payload, platform: channel.port2 }, [channel.port2]);
  });
  const receivers = new Set<(text: string) => void>();
  worker.onmessage = (event: MessageEvent<string>) => {
    for (const receive of receivers) receive(event.data);
  };
  return {
    platform,
    handle: {
      postMessage: (text) => worker.postMessage(text),
      onMessage(listener) {
        receivers.add(listener);
        return () => receivers.delete(listener);
      },
    },
  };
}

function callsOver(port: MessagePort, listeners: PlatformListeners): PlatformPort {
  let last = 0;
  const waiting = new Map<number, { resolve(): void; reject(error: Error): void }>();
  type Answer = { id: number; error?: string; status?: number };
  type News = { isReachable: boolean } | { event: PageEvent };
  port.onmessage = (event: MessageEvent<Answer | News>) => {
    if ('isReachable' in event.data) return listeners.onReachable(event.data.isReachable);
    if ('event' in event.data) return listeners.onEvent(event.data.event);
    const { id, error, status } = event.data;
    const call = waiting.get(id);
    waiting.delete(id);
    if (error === undefined) call?.resolve();
    else call?.reject(status === undefined ? new Error(error) : new FileRefusal(status));
  };
  return {
    call: (method, ...args) =>
      new Promise((resolve, reject) => {
        waiting.set(++last, { resolve, reject });
        port.postMessage({ id: last, method, args });
      }),
  };
}

/** How long to wait for a worker that has failed or is busy. Another window may need the store. */
const STOP_TIMEOUT_MS = 2000;
/** Closes the store, so that another page can open it. */
export async function stopWorker(): Promise<void> {
  const [started, worker] = [running?.started, loading?.worker];
  running = undefined;
  loading = undefined;
  const close = ({ platform }: Started) => {
    // What the store refuses from now on isn't lost: the next page goes on with it.
    if (worker) worker.onmessage = null;
    return platform.call('close');
  };
  const closed = started?.then(close).catch(() => {});
  await Promise.race([closed, new Promise((done) => setTimeout(done, STOP_TIMEOUT_MS))]);
  // What it has written is safe, even without a proper end.
  worker?.terminate();
}
