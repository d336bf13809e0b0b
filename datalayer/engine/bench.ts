/**
 * What people wait for in the store and the mutation engine, without a browser around them. Each entry answers its time
 * in milliseconds; `npm run bench` prints them beside their targets.
 */
import { createTraceContext } from '../../core/trace';
import { openMemory } from '../../host/worker/sqlite';
import {
  ACCOUNT_LIMITS_REF,
  PERSONAL_USER_CONTEXT,
  PERSONAL_USER_REF,
  VAULT_USER_CONTEXT,
} from '../model/constants';
import { coreMutators, coreRules } from '../model/mutators';
import { link } from '../model/mutators/common';
import { coreTypes } from '../model/types';
import { idSource } from '../service/executors/ids';
import { createEntity } from './graph/nodes';
import { GraphStore } from './graph/store';
import { MutationEngine } from './mutations/engine';
import { LocalGraph } from './mutations/local';
import type { EdgeEntry, GraphTransaction, NodeRef, RemoteMutationExecutor, Watcher } from './types';

/**
 * Owns all nodes that are put in directly and is also the user of the engine, so the two must
 * agree.
 */
const USER = 7;
const trc = () => createTraceContext('bench');
/**
 * Ids follow from the index, so later steps can name a node such as `note13` without looking it
 * up.
 */
const notebook = (i: number): NodeRef => ({ id: `notebook${i}`, type: 'Notebook' });
const tag = (i: number): NodeRef => ({ id: `tag${i}`, type: 'Tag' });
const note = (i: number): NodeRef => ({ id: `note${i}`, type: 'Note' });

async function put(
  tx: GraphTransaction,
  ref: NodeRef,
  fields: Record<string, unknown>,
  edges: EdgeEntry[] = [],
) {
  const type = coreTypes.find(({ typeDef }) => typeDef.name === ref.type)!.typeDef;
  const node = createEntity(type, ref, { ...fields, version: 1 }, USER);
  // The position in the list serves as the key within a port. For a note with its notebook and a
  // tag, the first edge ends at the note and becomes `inputs.parent[0]`; the second starts there
  // and becomes `outputs.tags[1]`.
  for (const [i, each] of edges.entries()) {
    const [ports, port] =
      each.srcID === ref.id ? [node.outputs, each.srcPort!] : [node.inputs, each.dstPort!];
    ports[port] = { ...ports[port], [i]: each };
  }
  // Spaces belong to the context of the business, everything else to the personal one.
  await tx.replaceNodeAndEdges(
    trc(),
    ref.type === 'Workspace' ? VAULT_USER_CONTEXT : PERSONAL_USER_CONTEXT,
    node,
  );
}

export interface BenchSize {
  notes: number;
  notebooks: number;
  tags: number;
}

/** An account as synchronization fills it, 150 notes a transaction; the first notebook holds a tenth of the notes. */
async function fill(store: GraphStore, size: BenchSize): Promise<number> {
  await store.transact(trc(), 'account', async (tx) => {
    // High enough that the limits don't get in the way of the changes measured later.
    const most = 1e9;
    const names = ['noteSizeMax', 'resourceSizeMax', 'uploadLimit', 'userNoteCountMax', 'userTagCountMax'];
    await put(tx, PERSONAL_USER_REF, { name: 'Ada' });
    await put(tx, ACCOUNT_LIMITS_REF, { Limits: Object.fromEntries(names.map((name) => [name, most])) });
    // Two spaces, because the first notebook later moves from `a` to `b`.
    for (const id of ['a', 'b']) await put(tx, { id, type: 'Workspace' }, { label: `Space ${id}` });
    for (let i = 0; i < size.notebooks; i++) {
      const space = { id: 'a', type: 'Workspace' };
      await put(
        tx,
        notebook(i),
        { label: `Notebook ${i}`, inWorkspace: i === 0 },
        i === 0 ? [link(space, 'children', notebook(i), 'parent')] : [],
      );
    }
    for (let i = 0; i < size.tags; i++) await put(tx, tag(i), { label: `Tag ${i}` });
    const home = link(PERSONAL_USER_REF, 'defaultNotebook', notebook(1), 'userForDefaultNotebook');
    await tx.replaceEdges(trc(), [], [home]);
  });
  // The clock starts after the account is set up, so only the notes are counted.
  const start = performance.now();
  for (let from = 0; from < size.notes; from += 150)
    await store.transact(trc(), 'notes', async (tx) => {
      for (let i = from; i < Math.min(from + 150, size.notes); i++) {
        // With 30 notebooks, notes 0, 10 and 20 go to notebook 0 and note 31 goes to notebook 1.
        // The share of a tenth is exact if the number of notebooks is a multiple of ten.
        const home = notebook(i % 10 === 0 ? 0 : i % size.notebooks);
        // The factors scatter titles and times, so that sorting has real work to do. With 10000
        // notes, note 1 gets the title number 7919 and note 2 gets 15838 % 10000 = 5838.
        const fields = {
          label: `Note ${(i * 7919) % size.notes}`,
          created: i,
          updated: (i * 104729) % size.notes,
        };
        await put(tx, note(i), fields, [
          link(home, 'children', note(i), 'parent'),
          link(note(i), 'tags', tag(i % size.tags), 'refs'),
        ]);
      }
    });
  return performance.now() - start;
}

const watcher = (dependOn: (key: string) => void): Watcher => ({
  id: 'bench',
  dependOn,
  triggerAfterTime() {},
});
/**
 * Sorts the given array in place. With an even count it takes the upper of the two middle values:
 * index 50 of 100. The array must not be empty.
 */
const median = (times: number[]): number => times.sort((a, b) => a - b)[times.length >> 1]!;

export interface BenchRow {
  name: string;
  /** Milliseconds, or notes a second where `isRate` says so. */
  target: number;
  measured: number;
  isRate?: boolean;
}

/**
 * The steps build on each other and can't be reordered: the store is filled, changed offline,
 * copied and reopened, and only then are the waiting changes replayed and sent. The fixed ids
 * below need at least 4379 notes and 398 tags.
 */
export async function benchEngine(size: BenchSize): Promise<BenchRow[]> {
  const rows: BenchRow[] = [];
  const row = (name: string, target: number, measured: number, isRate = false) =>
    void rows.push({ name, target, measured: Math.round(measured * 10) / 10, ...(isRate && { isRate }) });
  let store = new GraphStore(await openMemory(), coreTypes);
  // Notes per millisecond times 1000: 10000 notes in 2000 ms give 5000 a second.
  row('notes stored in a second', 5000, (size.notes / (await fill(store, size))) * 1000, true);

  // Shared by both engines. It stays false until the replay has been measured, so that changes
  // pile up.
  let isOnline = false;
  // Uses whatever `store` holds at the time, so it must be called again after the store is
  // replaced.
  const open = () => {
    const executor: RemoteMutationExecutor = {
      isAvailable: () => isOnline,
      async runMutations(t, _auth, a, b, mutations, _flags, results) {
        // Plays the service's part by running each mutation on the local graph and filing the
        // result under its id, without any network time.
        for (const mutation of mutations) {
          const { space, model } = store;
          const graph = new LocalGraph(store, {
            space,
            model,
            rules: [],
            contextOf: () => PERSONAL_USER_CONTEXT,
          });
          results.mutationResults[mutation.mutationID] = await engine.runMutation(
            t,
            graph,
            false,
            a,
            b,
            mutation,
          );
        }
        return 0;
      },
    };
    const engine = new MutationEngine({
      store,
      mutatorDefs: coreMutators,
      mutationRules: coreRules,
      ids: idSource,
      bestContext: async (_t, node) => node.syncContexts[0] ?? null,
      executors: { Thrift: executor },
      users: () => ({ userID: USER, vaultUserID: null }),
      auth: async () => 'auth',
    });
    return engine;
  };
  let engine = open();

  // A transaction that waits for the network holds the writer all the while.
  let release = () => {};
  const holding = store.transact(trc(), 'sync', () => new Promise<void>((done) => (release = done)));
  const replies: number[] = [];
  for (let i = 0; i < 100; i++) {
    const start = performance.now();
    await engine.runMutator(trc(), 'noteSetLabel', { note: `note${i * 13}`, label: `New ${i}` });
    replies.push(performance.now() - start);
  }
  // Must come before the wait below, since the transaction can't end until its promise is
  // resolved.
  release();
  await holding;
  row('a change is answered while synchronization holds the writer', 10, median(replies));

  // The lists that name a space are open, so the new order must be there too.
  const inSpace = () =>
    store.combined.queryGraph(
      trc(),
      watcher(() => {}),
      'Note',
      'NotesInWorkspace',
      { workspace: 'b' },
    );
  // Runs the query once before the move, so that the list is already in use when the notebook
  // arrives.
  await inSpace();
  const space = { id: 'b', type: 'Workspace' };
  const start = performance.now();
  // The pattern names no source, so it removes the notebook's parent edge whichever space it comes
  // from.
  await store.transact(trc(), 'move', (tx) =>
    tx.replaceEdges(
      trc(),
      [{ dstID: 'notebook0', dstType: 'Notebook', dstPort: 'parent' }],
      [link(space, 'children', notebook(0), 'parent')],
    ),
  );
  const moved = await inSpace();
  row(`a notebook with ${moved.length} notes moves to another space`, 200, performance.now() - start);

  // Four kinds of change in turn, 100 of each, all made while the executor is unavailable.
  for (let i = 0; i < 400; i++) {
    const given = { note: `note${i * 11}` };
    if (i % 4 === 0) await engine.runMutator(trc(), 'noteCreate', { noteContent: 'x', label: `Made ${i}` });
    else if (i % 4 === 1) await engine.runMutator(trc(), 'tagAddNote', { ...given, tag: `tag${i}` });
    else if (i % 4 === 2)
      await engine.runMutator(trc(), 'noteSetContent', { ...given, noteContent: `text ${i}` });
    else await engine.runMutator(trc(), 'tagCreate', { name: `New tag ${i}` });
  }
  // Taken before the store is closed. The copy carries the waiting changes over to the second
  // engine.
  const copy = store.disk.db.export();
  await engine.stop();
  store.close();

  const opening = performance.now();
  const db = await openMemory(copy);
  // Splits the time, so that copying the database isn't counted as opening the store.
  const reading = performance.now();
  store = new GraphStore(db, coreTypes);
  const args = { orderBy: 'updated' };
  await store.combined.queryGraph(trc(), null, 'Note', 'NotesNotInTrash', args);
  row('the store opens and the first list is there', 1000, performance.now() - reading);
  row('(the database is copied)', 1000, reading - opening);
  engine = open();
  const replay = performance.now();
  await engine.start();
  row(
    `${engine.pending.length} pending changes are worked out again at the start`,
    500,
    performance.now() - replay,
  );
  isOnline = true;
  const sending = performance.now();
  await engine.flushRemoteMutations();
  row('they are confirmed one by one', 5000, performance.now() - sending);
  // A time for an incomplete run would look too good, so it fails instead.
  if (engine.pending.length) throw new Error(`${engine.pending.length} changes were not sent`);
  await engine.stop();
  store.close();
  return rows;
}
