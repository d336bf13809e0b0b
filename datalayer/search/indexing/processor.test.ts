/*
 * Runs the search indexing against an in-memory database and file store with an in-process engine,
 * and checks what ends up in the index, in the files and in the events. `start` builds the
 * processor and its receiver on the shared `store` and `files`, so ending one and starting another
 * plays a restart on the same disk. A run does part of the work: the first prepares and later ones
 * index, which is why many tests call `run` twice. The last test uses the journal alone, without
 * an engine.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createLogger, LogLevel, setLogLevel } from '../../../core/logger';
import { createTraceContext } from '../../../core/trace';
import { memoryFiles } from '../../../host/fake/files';
import { inProcessSearch } from '../../../host/fake/search';
import { type NativeSearchEngine, SEARCH_ENGINE_LOST } from '../../../host/types';
import { openMemory } from '../../../host/worker/sqlite';
import { AuthState } from '../../contracts/auth';
import { PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import { createEntity } from '../../engine/graph/nodes';
import { GraphStore } from '../../engine/graph/store';
import { GraphWriter } from '../../engine/graph/writer';
import { coreTypes } from '../../model/types';
import { QDSearchEngineNative } from '../engine/qdSearchEngine';
import { SearchEventJournal } from './journal';
import { SearchProcessor } from './processor';
import { SearchStorageChangeReceiver } from './receivers';

setLogLevel(LogLevel.OFF);
const USER = 7;
const trc = createTraceContext('test');
let store: GraphStore;
let files: ReturnType<typeof memoryFiles>;
beforeEach(async () => {
  // Stop the clock: a run has a time limit, which a busy machine would reach with the first document.
  vi.useFakeTimers({ toFake: ['Date'] });
  // A new database and new files for each test, so nothing saved by one test reaches the next.
  store = new GraphStore(await openMemory(), coreTypes);
  files = memoryFiles();
});
afterEach(() => void vi.useRealTimers());

/**
 * Writes all notes in one transaction. Their labels come from their ids: 'a' is called 'Note a'.
 */
const write = (...ids: string[]) =>
  store.transact(trc, 'write', async (tx) => {
    for (const id of ids) {
      const node = createEntity(store.model.types.Note, { id, type: 'Note' }, { label: `Note ${id}` }, USER);
      await tx.replaceNode(trc, PERSONAL_USER_CONTEXT, node);
    }
  });
/** Starts the app again on the same disk. */
function start(change: (native: NativeSearchEngine) => Partial<NativeSearchEngine> = () => ({})) {
  const native = inProcessSearch(files);
  const added: string[] = [];
  const counted: NativeSearchEngine = {
    ...native,
    // Notes the guid before the engine gets the document, so `added` also lists documents that the
    // engine then refuses.
    addDocument: async (context, guid, document) => {
      added.push(guid);
      await native.addDocument(context, guid, document);
    },
  };
  // `change` receives the counting engine, so an override that calls its addDocument still fills
  // `added`. What it returns replaces single methods.
  const engine = new QDSearchEngineNative({ ...counted, ...change(counted) }, createLogger('search'));
  const processor = new SearchProcessor({
    userID: USER,
    graph: store.combined,
    tellChanges: () => store.journal.tellAll(),
    storage: () => store.keyValues,
    engine,
    folderOf: () => 'index',
  });
  const receiver = new SearchStorageChangeReceiver(processor);
  // From here on the store's changes reach the processor. `end` undoes this, so that an ended
  // processor doesn't hear what the next one should handle.
  const stop = store.addChangeHandler(receiver);
  const events: string[] = [];
  const di = { emitEvent: (event: string) => void events.push(event) };
  const { signal } = new AbortController();
  const params = { personalUserID: USER, yieldCheck: Promise.resolve(), signal };
  const run = () => processor.process(trc, di, params);
  const end = () => {
    processor.stop();
    stop();
  };
  // Sorted, so that tests don't depend on the engine's order. An empty index gives an empty
  // string.
  const all = async () =>
    (await engine.getAllIds()).results
      .map(({ guid }) => guid)
      .sort()
      .join();
  return { run, end, added, events, all, processor, receiver };
}

/**
 * A promise that stays open until `goOn` is called, for holding the engine back at a chosen
 * moment. A promise runs its executor at once, so `goOn` is already the real one when it is
 * returned.
 */
function hold() {
  let goOn = () => {};
  const isHeld = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  return { isHeld, goOn };
}

test('the first run prepares, the next ones index, and a new start goes on with what is saved', async () => {
  await write('a', 'b');
  const first = start();
  // This run returns false and adds no document; both notes are indexed by the second one.
  expect(await first.run()).toBe(false);
  expect(first.added).toEqual([]);
  expect(await first.run()).toBe(false);
  expect(await first.all()).toBe('a,b');
  expect(first.processor.isInitialIndexationFinished()).toBe(true);
  expect(first.events).toEqual(['SEARCH_INDEX_UPDATED']);
  await write('c');
  first.end();

  const second = start();
  await second.run();
  await second.run();
  // What the first run of the app has saved isn't indexed again.
  expect(second.added).toEqual(['c']);
  expect(await second.all()).toBe('a,b,c');
  second.end();
});

test('what people have just written comes before all that waits, and open searches hear of it at once', async () => {
  await write('a', 'b', 'c');
  const heard: string[] = [];
  const { run, end, events } = start((native) => ({
    addDocument(context, guid, document) {
      // Takes the events sent since the last document and puts them before this one's guid, so
      // `heard` shows the order of both. An event after the last document isn't in the list.
      heard.push(...events.splice(0), guid);
      return native.addDocument(context, guid, document);
    },
  }));
  await run();
  // The new title is applied as an optimistic change, as when someone types, instead of being
  // written through a transaction.
  const layer = store.scratch();
  const writer = new GraphWriter(store.space, store.model, layer);
  writer.update(writer.slot({ type: 'Note', id: 'c' }), { label: 'New title' }, 1);
  store.applyOptimistic(layer);
  await store.journal.tellAll();
  await run();
  // 'c' was written last but comes first, and the event between 'c' and 'a' shows that open
  // searches needn't wait for the rest.
  expect(heard).toEqual(['c', 'SEARCH_INDEX_UPDATED', 'a', 'b']);
  end();
});

test('a damaged index is made anew', async () => {
  await write('a', 'b');
  const first = start();
  await first.run();
  await first.run();
  first.end();
  // Overwrites the saved files with bytes that aren't an index. The keys stay the same, so
  // changing the map during the loop adds no further steps.
  for (const path of files.all.keys()) files.all.set(path, new Uint8Array(9));
  const second = start();
  await second.run();
  await second.run();
  expect(await second.all()).toBe('a,b');
  second.end();
});

test('the first search after a start finds what the last run of the app had no time to index', async () => {
  const db = await openMemory();
  // The promise for leisure stays open, so work that the store puts off until then isn't done in
  // this test. Both stores use the same database.
  const open = () => new GraphStore(db, coreTypes, { leisure: () => new Promise(() => {}) });
  store = open();
  await write('a');
  const first = start();
  await first.run();
  await first.run();
  await write('b');
  first.end();

  store = open();
  const second = start();
  // Tells the new processor about the changes that were left over; without an explicit run,
  // prepareSearch must then bring them in.
  store.tellLeftovers();
  expect(await second.processor.prepareSearch(trc)).toBe(true);
  expect(await second.all()).toBe('a,b');
  // 'a' comes from the saved index, so 'b' is the one document that the second start adds.
  expect(second.added).toEqual(['b']);
  second.end();
});

test.each([
  ['fails', () => Promise.reject(new Error(SEARCH_ENGINE_LOST))],
  ['never answers', () => new Promise<never>(() => {})],
])('a search doesn’t wait for ever if the engine %s', async (_, createSearchEngineContext) => {
  // setTimeout is faked as well here, so that the 15 seconds pass at once.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const { processor, end } = start(() => ({ createSearchEngineContext }));
  // Not awaited yet: the answer may depend on a timer that moves only when the next line advances
  // it.
  const canAnswer = processor.prepareSearch(trc);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await canAnswer).toBe(false);
  end();
});

test('searches wait for a silent engine once, not one by one, and open ones hear when it is there after all', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  await write('a');
  const { isHeld, goOn } = hold();
  const { processor, run, events, end } = start((native) => ({
    createSearchEngineContext: (folder) => isHeld.then(() => native.createSearchEngineContext(folder)),
  }));
  const first = processor.prepareSearch(trc);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await first).toBe(false);
  const next = vi.fn();
  // The second search gets 100 ms instead of 15 seconds, so it can pass only if it doesn't wait
  // for the full time again.
  void processor.prepareSearch(trc).then(next);
  await vi.advanceTimersByTimeAsync(100);
  expect(next).toHaveBeenCalledWith(false);

  goOn();
  // The engine answers late and needs some steps to get ready, so the question is repeated until
  // the answer is true.
  await vi.waitFor(async () => expect(await processor.prepareSearch(trc)).toBe(true));
  await run();
  expect(events).toEqual(['SEARCH_INDEX_UPDATED']);
  end();
});

test('a document that fails is tried again, and keeps the others out for a while only', async () => {
  await write('a', 'bad', 'c');
  let isLost = false;
  const { run, all, end, events } = start((native) => ({
    async addDocument(context, guid, document) {
      // Fails first with an ordinary error and later with that of a lost engine, so both kinds are
      // tried on the same document.
      if (guid === 'bad') throw new Error(isLost ? SEARCH_ENGINE_LOST : 'No such luck');
      await native.addDocument(context, guid, document);
    },
  }));
  await run();
  await expect(run()).rejects.toThrow('No such luck');
  // The run failed, yet the event was sent, so open searches hear of what was indexed before the
  // failure.
  expect(events).toEqual(['SEARCH_INDEX_UPDATED']);
  isLost = true;
  await expect(run()).rejects.toThrow(SEARCH_ENGINE_LOST);
  // The engine starts again.
  await run();
  await expect(run()).rejects.toThrow(SEARCH_ENGINE_LOST);
  await run();
  await run();
  // After three failed runs the last two go through, and 'c' is in the index although 'bad' was
  // refused each time.
  expect(await all()).toBe('a,c');
  end();
});

test('nothing of the index outlives a sign-out', async () => {
  await write('a');
  const { run, all, end, receiver } = start();
  await run();
  await run();
  // Makes sure that there was something to delete; otherwise the 0 below would prove nothing.
  expect(files.all.size).toBeGreaterThan(0);
  const path = ['Auth', 'AuthState'] as const;
  // The receiver gets the sign-out directly, as a change of the authentication state.
  await receiver.handleChangeEvents([{ type: 'Replace', path, value: AuthState.NoAuth }]);
  expect([await all(), files.all.size]).toEqual(['', 0]);
  // The pattern covers the tables of the saved index, the journal and the container names, since
  // their names all begin this way.
  const left = store.disk.db.prepare("select count(*) from kv where tbl like 'OfflineSearch%'").first();
  expect(left).toEqual([0]);
  // After the sign-out, indexing starts from nothing: one run prepares and the next adds the note
  // again.
  await run();
  await run();
  expect(await all()).toBe('a');
  end();
});

test('an index that is still being loaded for a search is closed when the account changes', async () => {
  const { isHeld, goOn } = hold();
  const closed = vi.fn();
  const { processor, end } = start((native) => ({
    createSearchEngineContext: (folder) => isHeld.then(() => native.createSearchEngineContext(folder)),
    deleteSearchEngineContext: async (context) => closed(context),
  }));
  const canAnswer = processor.prepareSearch(trc);
  // Only the date is faked here, so this real timer gives the processor time to reach the engine
  // that is held back.
  await new Promise((done) => setTimeout(done));
  // Comes before `goOn`, so the engine's context arrives when the processor has already been
  // stopped. It must then be closed, and the search gets false.
  end();
  goOn();
  expect(await canAnswer).toBe(false);
  expect(closed).toHaveBeenCalledOnce();
});

test('a search that waits for the index during a sign-out leaves nothing behind', async () => {
  await write('a');
  const { isHeld, goOn } = hold();
  const { processor, end, receiver } = start((native) => ({
    createSearchEngineContext: (folder) => isHeld.then(() => native.createSearchEngineContext(folder)),
  }));
  const canAnswer = processor.prepareSearch(trc);
  await new Promise((done) => setTimeout(done));
  const path = ['Auth', 'AuthState'] as const;
  // Not awaited until the engine is released, because the sign-out may have to wait for the index
  // that is still being loaded.
  const signOut = receiver.handleChangeEvents([{ type: 'Replace', path, value: AuthState.NoAuth }]);
  goOn();
  await signOut;
  expect(await canAnswer).toBe(false);
  // The service may fail a search only now.
  expect(await processor.prepareSearch(trc)).toBe(false);
  const left = store.disk.db.prepare("select tbl from kv where tbl like 'OfflineSearch%'").first();
  // Here the query asks for a row and not for a count, so an empty result is undefined.
  expect([left, files.all.size]).toEqual([undefined, 0]);
  end();
});

const event = (id: string, eventType: 'Create' | 'Replace' | 'Delete') => ({
  nodeRef: { id, type: 'Note' },
  localTimestamp: 1,
  eventType,
});
test('the journal keeps one of each kind that waits, in order, until it is acknowledged', async () => {
  // Another journal for the same user and store, which knows just what is on disk, as after a
  // restart.
  const open = async () => {
    const journal = new SearchEventJournal(() => store.keyValues);
    journal.setUserID(USER);
    await journal.init(trc);
    return journal;
  };
  const journal = await open();
  const read = async (from = journal) =>
    (await from.getBatch(trc)).map(({ nodeRef, eventType }) => `${eventType} ${nodeRef.id}`);
  // Three events make two entries: creating and replacing 'a' are the same kind, so the second is
  // a duplicate.
  await journal.export(trc, [event('a', 'Create'), event('a', 'Replace'), event('b', 'Create')]);
  // A deletion that is taken back: the last change counts.
  await journal.export(trc, [event('a', 'Delete'), event('a', 'Replace')]);
  // Four entries at the offsets 0 to 3. The second 'Replace a' isn't a duplicate, because the
  // deletion before it had taken the first one's place.
  expect(await read()).toEqual(['Replace a', 'Replace b', 'Delete a', 'Replace a']);
  expect(await read()).toEqual([]);
  await journal.acknowledge(trc, 1);
  // The new journal starts at offset 1, so the three entries that were read but not acknowledged
  // come again.
  expect(await read(await open())).toEqual(['Replace b', 'Delete a', 'Replace a']);

  // Four entries leave room for one: 'c' gets offset 4, and 'd' is dropped. Truncating removes the
  // acknowledged entry at offset 0, after which 'd' fits at offset 5.
  journal.setMaxJournalSize(5);
  expect(await journal.export(trc, [event('c', 'Create'), event('d', 'Create')])).toBe(false);
  await journal.truncate(trc);
  expect(await journal.export(trc, [event('d', 'Create')])).toBe(true);
  // The first journal goes on from its own reading position, offset 4, so the older entries aren't
  // repeated.
  expect(await read()).toEqual(['Replace c', 'Replace d']);
});
