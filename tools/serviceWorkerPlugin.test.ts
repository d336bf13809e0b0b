/*
 * Takes a script from the plugin's `emitFile`, runs it in a bare VM context and sends a message to
 * the listeners it registers there. The context holds only the few globals given to it, with five
 * made-up windows behind `clients.matchAll`. Each window writes its own navigations into one
 * shared list, which is compared at the end.
 */
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { serviceWorker } from './serviceWorkerPlugin';

function writtenWorker(): string {
  let script = '';
  const emitFile = ({ source }: { source: string }) => {
    script = source;
  };
  (serviceWorker().generateBundle as (...given: unknown[]) => void).call({ emitFile }, {}, {});
  return script;
}

test('of all windows, only those of the app that may sleep are loaded anew', async () => {
  const loaded: string[] = [];
  const pages = [
    ['who asks', '/', 'hidden'],
    ['asleep', '/#notification=1', 'hidden'],
    ['in sight', '/', 'visible'],
    ['licences', '/legal.html', 'hidden'],
    ['published note', '/service/shard/s1/sh/1/2', 'hidden'],
  ].map(([id, path, visibilityState]) => ({
    id,
    url: `https://notes.example${path}`,
    visibilityState,
    // The id and the target are recorded together, so the expectation tells both which window
    // moved and where to.
    navigate: async (to: string) => void loaded.push(`${id} ${to}`),
  }));
  const listeners: ((event: unknown) => void)[] = [];
  runInNewContext(writtenWorker(), {
    URL,
    caches: { open: async () => ({}) },
    clients: { matchAll: async () => pages },
    self: {
      // Listeners for other events are dropped here and never run.
      addEventListener: (type: string, listener: () => void) =>
        type === 'message' && listeners.push(listener),
    },
  });
  const work: Promise<unknown>[] = [];
  // Collects what the listeners hand over, since the list of navigations is complete only after
  // that work has settled.
  const waitUntil = (one: Promise<unknown>) => work.push(one);
  for (const listen of listeners) listen({ data: { isOwnerAsleep: true }, source: pages[0], waitUntil });
  await Promise.all(work);
  expect(loaded).toEqual(['asleep /']);
});
