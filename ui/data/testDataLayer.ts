import type { Addition } from '../../protocol/additions';
import type { Envelope } from '../../protocol/bridge';
import { connector, VelloraWorkerIPC } from './client';
import { testAdditions } from './testAdditions';

type Answer = (variables: Record<string, unknown>) => unknown;

/** The other end of the bridge, for tests of hooks: answers each root field, and again whenever `push` is called. */
export function testDataLayer(given: Record<string, Answer>, additions = new Map<string, Addition>()) {
  const answers: Record<string, Answer | undefined> = {
    // Every editor asks for them.
    RefusedMutations: () => [],
    ...testAdditions(given, additions),
  };
  const asked: string[] = [];
  const state = { onAnswer() {} };
  const watched = new Map<string, { root: string; vars: Record<string, unknown> }>();
  let tell = (_text: string): void => {};
  const reply = (sender: string, message: Partial<Envelope['message']>) =>
    queueMicrotask(() => tell(JSON.stringify({ sender, message })));
  const answer = async (root: string, vars: Record<string, unknown>) => {
    try {
      // Some tests give an object that answers whatever it is asked, and names nothing.
      return { data: { [root]: await (answers[root] ?? given[root])?.(vars) }, isStale: false };
    } catch (error) {
      const { name, message } = error as Error;
      return { data: null, errors: [{ ...(error as Error), name, message }], isStale: false };
    }
  };
  const worker = {
    onMessage(listener: (text: string) => void) {
      tell = listener;
      return () => {};
    },
    async postMessage(text: string) {
      const { sender, message } = JSON.parse(text) as Envelope;
      const { query, vars = {}, watcherGuid } = (message.data ?? {}) as Record<string, never>;
      if (message.action === 'UNSUBSCRIBE') watched.delete(watcherGuid!);
      if (message.action !== 'GET_DATA') return;
      const root = /\{\s*(\w+)/.exec(query!)![1]!;
      asked.push(root);
      if (watcherGuid) watched.set(watcherGuid, { root, vars });
      const result = await answer(root, vars);
      state.onAnswer();
      reply(sender, { id: message.id, result });
    },
  };
  connector.init(new VelloraWorkerIPC(worker, 'test'));
  return Object.assign(state, {
    asked,
    watched,
    /** What is on its way into a note. */
    additions,
    async push() {
      for (const [watcherGuid, { root, vars }] of watched) {
        const newData = await answer(root, vars);
        reply('test', { action: 'WATCHER_UPDATE', data: { watcherGuid, newData } });
      }
    },
  });
}
