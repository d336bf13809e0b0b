/*
 * Runs the notebookToggleAvailableOffline mutation on a test graph, with small substitutes for the
 * settings, the user and the synchronization. Two notebooks are marked at the same moment, then
 * one is unmarked twice, first keeping and then clearing its data. The effects are read where they
 * end up: in the settings, the list of notes that await their content, the cached text, the
 * deleted files and the nodes. Each step starts from the state that the one before it left, so
 * their order matters.
 */
import { expect, test } from 'vitest';
import { createTraceContext } from '../../../core/trace';
import type { ResolverEntry } from '../../contracts/plugins';
import { getPendingOfflineNoteIDs } from '../../convert/offline';
import { AccountDatabase } from '../../engine/database';
import { ref } from '../../model/mutators/common';
import { testGraph } from '../../model/mutators/testGraph';
import { addMarkedForOfflineMutators } from './offline';

test('marked notebooks are downloaded; one that is cleared leaves neither texts nor files', async () => {
  const g = await testGraph();
  const settings = new Map<string, string>();
  const deleted: string[] = [];
  // Each call gets a new database object over the same store, so what one call leaves behind is
  // seen by the next through the store.
  const context = () => ({
    trc: createTraceContext('test'),
    watcher: null,
    db: new AccountDatabase({ store: g.store, mutations: g.engine } as never),
    localSettings: {
      getVelloraValue: async (_t: unknown, user: number, key: string) => settings.get(user + key) ?? null,
      async setVelloraValue(_t: unknown, user: number, key: string, text: string) {
        // The delay widens the gap between reading and writing the settings. If the two toggles
        // below didn't take turns, both could read the old marks and the later write would lose
        // the other's.
        await new Promise((done) => setTimeout(done, 1));
        settings.set(user + key, text);
      },
    },
    multiUserProvider: { getCurrentUserID: async () => 7 },
  });
  const entries: Record<string, ResolverEntry> = {};
  const sync = {
    offlineContentStrategy: 'SELECTIVE',
    keepOnlyMarked: async () => {},
    syncManager: { handleImmediateContentFetchSync: async () => {} },
    resourceManager: {
      deleteResource: async (_t: unknown, { hash }: { hash: string }) => deleted.push(hash),
    },
  };
  addMarkedForOfflineMutators(entries, () => sync as never);
  const toggle = (id: string, setOffline: boolean, clearData = false) =>
    entries.notebookToggleAvailableOffline!.resolve(
      null as never,
      { id, setOffline, clearData } as never,
      context() as never,
    );

  const other = await g.put('Notebook', 'other', {});
  const content = { 'content.hash': 'h', 'content.size': 1 };
  // This note already has its content and the one in the other notebook doesn't, which is why only
  // "missing" is expected to be pending later.
  await g.put('Note', 'here', { ...content, contentDownloaded: true }, [
    { from: [g.home, 'children', 'parent'] },
  ]);
  await g.put('Note', 'missing', content, [{ from: [other, 'children', 'parent'] }]);
  const data = { 'data.hash': 'file', 'data.size': 1, 'data.url': '/shard/s1/res/x' };
  await g.put('Attachment', 'a', data, [{ from: [ref('Note', 'here'), 'attachments', 'parent'] }]);
  await g.store.transact(createTraceContext('t'), 'text', (tx) =>
    tx.setNodeCachedField(createTraceContext('t'), ref('Note', 'here'), 'content.content', 'x', {}),
  );

  await Promise.all([toggle('home', true), toggle('other', true)]);
  expect(JSON.parse([...settings.values()][0]!)).toEqual({ home: true, other: true });
  expect(await getPendingOfflineNoteIDs(createTraceContext('t'), g.store)).toEqual(['missing']);
  expect((await g.get('Notebook', 'other'))!.NodeFields.markedForOffline).toBe(true);

  const text = () => g.store.combined.readCached(null, ref('Note', 'here'), 'content.content');
  await toggle('home', false);
  expect(text()).not.toBeNull();
  // The notebook is no longer marked at this point, and clearing must work all the same. Only now
  // do the text and the file go, and contentDownloaded turns false.
  await toggle('home', false, true);
  expect(text()).toBeNull();
  expect(deleted).toEqual(['file']);
  expect((await g.get('Note', 'here'))!.NodeFields.contentDownloaded).toBe(false);
  await expect(toggle('gone', true)).rejects.toThrow('gone');
});
