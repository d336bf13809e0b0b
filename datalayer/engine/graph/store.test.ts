/*
 * Runs GraphStore against SQLite databases held in memory and checks what it answers after
 * transactions. Tests write nodes through `transact`, then read them back as single records,
 * lists, edges or sync state. Many repeat their reads on a second store opened from the exported
 * bytes of the first, so that what the store holds in memory is compared with what it has put on
 * disk. Further tests break the disk, damage rows, count which watchers are told, and let
 * transactions fail, collide or wait for themselves.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { StorageError } from '../../../core/errors';
import { createTraceContext } from '../../../core/trace';
import { fakeDisk } from '../../../host/fake/disk';
import { openMemory } from '../../../host/worker/sqlite';
import type { EdgeEntry, GraphTransaction, NodeRecord, Watcher } from '../../contracts/graph';
import { coreTypes } from '../../model/types';
import { createEntity } from './nodes';
import { GraphStore } from './store';

const trc = () => createTraceContext('test');
/**
 * Without `copy` the store starts on a new database. With the bytes of an export it behaves like a
 * restart, since nothing but the bytes is handed on. Other `types` let a test open the same data
 * under another index configuration.
 */
const open = async (copy?: Uint8Array, types = coreTypes) => new GraphStore(await openMemory(copy), types);
const type = (name: string) => coreTypes.find((t) => t.typeDef.name === name)?.typeDef;
const node = (name: string, id: string, fields: Record<string, unknown> = {}) =>
  createEntity(type(name), { id, type: name }, fields);
/**
 * Each end is written as type and id with a slash between them: `Note/n1` gives the type `Note`
 * and the id `n1`. An id must not have a slash itself, because what follows a second one is
 * dropped.
 */
const edge = (src: string, srcPort: string | null, dst: string, dstPort: string | null): EdgeEntry => {
  const [srcType = '', srcID = ''] = src.split('/');
  const [dstType = '', dstID = ''] = dst.split('/');
  return { srcID, srcType, srcPort, dstID, dstType, dstPort };
};
/**
 * Builds a note with the edges that it owns: one to its notebook and one for each tag. Nothing is
 * written to the notebook or the tags, so a test can store the note before they exist, or without
 * them.
 */
function note(
  id: string,
  notebook: string,
  fields: Record<string, unknown> = {},
  tags: string[] = [],
): NodeRecord {
  const made = node('Note', id, fields);
  made.inputs.parent = { a: edge(`Notebook/${notebook}`, 'children', `Note/${id}`, 'parent') };
  // The tag's id is also the key of its edge, so a tag that is named twice gives one edge.
  made.outputs.tags = Object.fromEntries(
    tags.map((tag) => [tag, edge(`Note/${id}`, 'tags', `Tag/${tag}`, 'refs')]),
  );
  return made;
}
/**
 * A watcher that only counts. Each key that a read reports is registered for this same object, and
 * `runs` goes up with every call of `invalidate`, so a test can tell a single notice from repeated
 * ones.
 */
function watcher(store: GraphStore): Watcher & { runs: number } {
  const made = {
    id: 'w',
    runs: 0,
    dependOn: (key: string) => store.dependencies.add(key, made),
    triggerAfterTime() {},
    invalidate: () => void made.runs++,
  };
  return made;
}
/**
 * The sync context that most nodes here are put into. A node can be in several contexts at a time,
 * as the test with `SharedNote:n1` shows.
 */
const P = 'PersonalUser';

test('both ends of an edge agree, before their nodes are there and after a restart', async () => {
  const store = await open();
  await store.transact(trc(), 'fill', async (tx) => {
    // Both notes come before the notebook `b1` and the tag `t1`, and `t2` never comes at all. The
    // store has to keep edges whose other end it doesn't know yet.
    await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1', { label: 'One', updated: 5 }, ['t1', 't2']));
    await tx.replaceNodeAndEdges(trc(), P, note('n2', 'b1', { label: 'Two', updated: 7 }));
    await tx.replaceNodeAndEdges(trc(), P, node('Notebook', 'b1', { label: 'Book' }));
    await tx.replaceNodeAndEdges(trc(), P, node('Tag', 't1', { label: 'red' }));
  });
  // The same checks run on the store that did the writing and on one restarted from its export. An
  // edge that was right in memory alone would fail in the second round.
  for (const state of [store, await open(store.disk.db.export())]) {
    const book = await state.getNode(trc(), null, { id: 'b1', type: 'Notebook' });
    expect(Object.values(book?.outputs.children ?? {}).map((e) => e.dstID)).toEqual(['n1', 'n2']);
    const hits = await state.traverseGraph(trc(), null, { id: 't1', type: 'Tag' }, [
      { edge: ['inputs', 'refs'], type: 'Note' },
    ]);
    // Walks from the tag back to its notes, though the edge was written from the note's side. `n2`
    // has no tags and so isn't found.
    expect(hits.map((h) => h.id)).toEqual(['n1']);
    const books = await state.queryGraph(trc(), null, 'Notebook', 'Notebooks', {});
    expect(books).toEqual([{ id: 'b1', type: 'Notebook', childrenCount: 2 }]);
    const notes = await state.queryGraph(trc(), null, 'Note', 'NotesInParent', { parent: 'b1' });
    // With no order asked for, the note that was updated last comes first: `n2` has 5 + 2 = 7 and
    // `n1` has 5.
    expect(notes.map((n) => n.id)).toEqual(['n2', 'n1']);
  }
});

test('rows that have been packed for the start show every later change', async () => {
  // Reads the same notes in two ways, by id and through the notebook's list, since a change might
  // reach one and not the other. An id that isn't stored gives `undefined` in the first list.
  const notes = async (store: GraphStore) => {
    const found = await store.batchGetNodes(trc(), null, 'Note', ['n0', 'n1', 'n2', 'n3', 'n4', 'n5']);
    const listed = await store.queryGraph(trc(), null, 'Note', 'NotesInParent', { parent: 'b1' });
    return [found.map((each) => each?.label), listed.map(({ id }) => id)];
  };
  const put = (store: GraphStore, ...all: NodeRecord[]) =>
    store.transact(trc(), 'put', async (tx) => {
      for (const each of all) await tx.replaceNodeAndEdges(trc(), P, each);
    });
  const packed = async (store: GraphStore) => {
    // `pack` is called until it reports that nothing is left to do. Only a store that is opened
    // afterwards starts from the packed rows, hence the export and the new start.
    while (store.disk.packs.pack(3));
    return open(store.disk.db.export());
  };
  let store = await open();
  await put(store, node('Notebook', 'b1', { label: 'Book' }), node('Tag', 't1', { label: 'red' }));
  await put(
    store,
    ...[0, 1, 2, 3, 4].map((i) => note(`n${i}`, 'b1', { label: `Note ${i}`, updated: i }, ['t1'])),
  );
  store = await packed(store);
  // Makes sure that packs were written. Without them, the checks below would pass on plain rows
  // and say nothing about packed ones.
  expect(store.disk.rows('select count(*) from pack2')).toEqual([[2]]);
  expect(await notes(store)).toEqual([
    ['Note 0', 'Note 1', 'Note 2', 'Note 3', 'Note 4', undefined],
    ['n4', 'n3', 'n2', 'n1', 'n0'],
  ]);
  // One is new, one has another title and no notebook, one is gone.
  await put(store, note('n5', 'b1', { label: 'Note 5', updated: 9 }), node('Note', 'n1', { label: 'Other' }));
  await store.transact(trc(), 'delete', (tx) => tx.deleteNode(trc(), P, { type: 'Note', id: 'n2' }));
  // Changes `n1` a second time, when its current state is no longer the one that was packed.
  await put(store, node('Note', 'n1', { label: 'Another' }));
  const changed = await notes(store);
  expect(changed[0]![1]).toBe('Another');
  // `n5` leads with its `updated` of 9. `n1` was replaced by a record without a parent edge and so
  // left the list, though it can still be read by id, and `n2` is deleted.
  expect(changed[1]).toEqual(['n5', 'n4', 'n3', 'n0']);
  // This start finds older packs together with later changes. The next one, after packing again,
  // finds the changes in packs too. Both must answer like the store that made the changes.
  store = await open(store.disk.db.export());
  expect(await notes(store)).toEqual(changed);
  store = await packed(store);
  expect(await notes(store)).toEqual(changed);
  // Unreadable packs are left aside, and made anew.
  for (const [table, column, damage] of [
    ['pack2', 'data', "'[{'"],
    ['pack2', 'bytes', "x'00'"],
    ['pack2', 'bytes', 'null'],
    ['rest2', 'data', "'[{'"],
  ]) {
    // `damage` is put into the statement as an SQL literal: a text of broken JSON, a blob of one
    // byte, or null. There is no `where`, so every row of the table is hit and no intact one can
    // hide the damage.
    store.disk.run(`update ${table} set ${column} = ${damage}`);
    store = await open(store.disk.db.export());
    // The start on damaged rows must answer in full at once, before anything is packed again.
    expect(await notes(store)).toEqual(changed);
    store = await packed(store);
    expect(await notes(store)).toEqual(changed);
    // Compares with `is`, because `= null` is never true in SQL and the case with null would then
    // count no rows whatever the table held. For the other literals `is` works like `=`.
    expect(store.disk.rows(`select count(*) from ${table} where ${column} is ${damage}`)).toEqual([[0]]);
  }
  await store.transact(trc(), 'clear', (tx) => tx.clearAllData(trc()));
  await put(store, note('n9', 'b1', { label: 'After' }));
  store = await open(store.disk.db.export());
  // None of the packed notes may come back after the clearing. The notebook `b1` is gone as well,
  // but its list still works, since the edge of `n9` is enough for it.
  expect((await notes(store))[1]).toEqual(['n9']);
});

test('packed nodes are found by their own ids alone', async () => {
  let store = await open();
  // The ids run from 1000 to 2199. These 1200 nodes are more than the 1000 up to which `Slots`
  // doesn't bother to search for single nodes, so the first lookups go through the packs.
  const ids = Array.from({ length: 1200 }, (_, i) => String(1000 + i));
  await store.transact(trc(), 'fill', async (tx) => {
    // Every ninth node is a tag, beginning with the first, so the ids of one type have gaps where
    // the other type has its own.
    for (const [i, id] of ids.entries())
      await tx.replaceNodeAndEdges(trc(), P, node(i % 9 ? 'Note' : 'Tag', id, { label: `Label ${id}` }));
  });
  while (store.disk.packs.pack(500));
  store = await open(store.disk.db.export());
  const label = async (type: string, id: string) => (await store.getNode(trc(), null, { type, id }))?.label;
  // "10121013" has it before its own place.
  expect(await label('Note', '1210')).toBe('Label 1210');
  // None of these is an id: `0100` has the right length but is below the range, `2500` is above
  // it, and `10` is merely how many ids begin.
  for (const id of ['0100', '2500', '10']) expect(await label('Note', id)).toBeUndefined();
  for (const [i, id] of ids.entries()) {
    expect(await label(i % 9 ? 'Note' : 'Tag', id)).toBe(`Label ${id}`);
    // The same id under the other type must find nothing. Together these are 2400 reads, far more
    // than the 100 searches that `Slots` allows, so the lookups after its change to a filled map
    // are covered too.
    expect(await label(i % 9 ? 'Tag' : 'Note', id)).toBeUndefined();
  }
});

test('a disk that fails while a start is being finished takes no note out of its notebook', async () => {
  let store = await open();
  const put = (each: NodeRecord) =>
    store.transact(trc(), 'put', (tx) => tx.replaceNodeAndEdges(trc(), P, each));
  await put(node('Notebook', 'b1', { label: 'Book' }));
  const ids = Array.from({ length: 8 }, (_, i) => `n${i}`);
  for (const id of ids) await put(note(id, 'b1', { label: id }));
  while (store.disk.packs.pack(3));
  const copy = store.disk.db.export();
  for (const failures of [1, 2, 3]) {
    const db = await openMemory(copy);
    // The number of reads that are still to fail. It is zero while the store is being opened, so
    // that the constructor gets through, and is set only afterwards.
    let left = 0;
    const failing = (sql: string) => {
      // The count goes down only for statements that read `rest2`, because the second condition
      // isn't evaluated for others. Once it has reached zero or less, everything goes through to
      // the real database.
      if (sql.includes('from rest2') && left-- > 0) throw new StorageError('failing', 'disk I/O error');
      return db.prepare(sql);
    };
    store = new GraphStore({ ...db, prepare: failing }, coreTypes);
    left = failures;
    // Spreading runs the loading to its end, which uses up the first failure.
    expect(() => [...store.finishLoading()]).toThrow('disk I/O error');
    // Each rejected write uses up one more failure. With three of them, the loading takes one and
    // two writes are refused; with one, this loop doesn't run.
    while (left > 0) await expect(put(note('n0', 'b1', { label: 'New' }))).rejects.toThrow('disk I/O error');
    // The refused writes must have left the old label in place. After that the disk works again,
    // and the same write has to succeed.
    expect((await store.getNode(trc(), null, { type: 'Note', id: 'n0' }))?.label).toBe('n0');
    await put(note('n0', 'b1', { label: 'New' }));
    for (const each of [store, await open(store.disk.db.export())]) {
      const listed = await each.queryGraph(trc(), null, 'Note', 'NotesInParent', { parent: 'b1' });
      // Sorted, since only membership matters here: all eight notes must still be in the notebook,
      // in the store that saw the failures and after a restart.
      expect(listed.map(({ id }) => id).sort()).toEqual(ids);
    }
  }
});

test('lists stay right at every start after an update that looks notes up by more than before', async () => {
  // The types as they would be without the `deleted` index. A database filled under them has no
  // values for that index, which the present types then expect.
  const older = coreTypes.map((entry) => {
    const { deleted: _, ...indexResolvers } = entry.indexConfig.indexResolvers;
    return { ...entry, indexConfig: { ...entry.indexConfig, indexResolvers } };
  });
  let store = await open(undefined, older);
  await store.transact(trc(), 'fill', async (tx) => {
    const book = node('Notebook', 'b1', { label: 'Book' });
    book.inputs.parent = { a: edge('Workspace/w', 'children', 'Notebook/b1', 'parent') };
    await tx.replaceNodeAndEdges(trc(), P, node('Workspace', 'w', { label: 'Space' }));
    await tx.replaceNodeAndEdges(trc(), P, book);
    await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1', { label: 'One' }));
    await tx.replaceNodeAndEdges(trc(), P, note('n2', 'b1', { label: 'Gone', deleted: 5 }));
  });
  // The first start meets data that was indexed under the older types. The second begins with what
  // the first has left on disk, so an index that was completed in memory only, but noted as
  // complete, would show here.
  for (const start of ['first', 'second']) {
    store = await open(store.disk.db.export());
    const notes = await store.queryGraph(trc(), null, 'Note', 'NotesInParent', { parent: 'b1' });
    // `toMatchObject` also compares the length of the list, so the deleted `n2` must be missing.
    // The second argument names the start in a failure's message.
    expect(notes, start).toMatchObject([{ id: 'n1', label: 'One' }]);
    const inSpace = await store.queryGraph(trc(), null, 'Note', 'NotesInWorkspace', { workspace: 'w' });
    expect(inSpace, start).toMatchObject([{ id: 'n1', label: 'One' }]);
  }
});

test('a node that comes again keeps the edges that others have put on it', async () => {
  const store = await open();
  await store.transact(trc(), 'fill', async (tx) => {
    await tx.replaceNodeAndEdges(trc(), P, node('Notebook', 'b1', { label: 'Book', version: 4 }));
    await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1'));
  });
  // `transact` returns what its callback returns, here the notebook as it was before the
  // replacement.
  const before = await store.transact(trc(), 'again', (tx) =>
    tx.replaceNodeAndEdges(trc(), P, node('Notebook', 'b1', { label: 'New', version: 5 })),
  );
  expect(before?.label).toBe('Book');
  expect(Object.keys(before?.outputs.children ?? {})).toHaveLength(1);
  // Version 3 is lower than the stored 5, so this record must be ignored and the label stays
  // `New`.
  await store.transact(trc(), 'old', (tx) =>
    tx.replaceNodeAndEdges(trc(), P, node('Notebook', 'b1', { label: 'Old', version: 3 })),
  );
  const now = await store.getNode(trc(), null, { id: 'b1', type: 'Notebook' });
  expect(now?.label).toBe('New');
  // Neither replacement named any children. The edge was put on the notebook by `n1`, so replacing
  // the notebook doesn't remove it.
  expect(Object.keys(now?.outputs.children ?? {})).toHaveLength(1);
});

test('a node goes with its last context, and takes along what it contains', async () => {
  const store = await open();
  const file = node('Attachment', 'a1');
  file.inputs.parent = { a: edge('Note/n1', 'attachments', 'Attachment/a1', 'parent') };
  await store.transact(trc(), 'fill', async (tx) => {
    await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1', {}, ['t1']));
    // The same note in a second context. It now takes two deletions, one for each context, until
    // it is gone.
    await tx.replaceNodeAndEdges(trc(), 'SharedNote:n1', note('n1', 'b1', {}, ['t1']));
    await tx.replaceNodeAndEdges(trc(), P, file);
    await tx.replaceNodeAndEdges(trc(), P, node('Tag', 't1'));
  });
  const remove = (context: string) =>
    store.transact(trc(), 'remove', (tx) => tx.deleteNode(trc(), context, { id: 'n1', type: 'Note' }));
  // The result tells whether the node itself went. The first deletion only takes the note out of
  // one context, so its attachment stays as well.
  expect(await remove(P)).toBe(false);
  expect(await store.getNode(trc(), null, { id: 'a1', type: 'Attachment' })).not.toBeNull();
  expect(await remove('SharedNote:n1')).toBe(true);
  // The attachment was never deleted by name. It goes because the note that contained it has gone,
  // whereas the tag below stays and only loses its edge.
  expect(await store.getNode(trc(), null, { id: 'a1', type: 'Attachment' })).toBeNull();
  const tag = await store.getNode(trc(), null, { id: 't1', type: 'Tag' });
  expect(tag?.inputs.refs ?? {}).toEqual({});
});

test('a stack goes with its last notebook', async () => {
  const store = await open();
  const book = node('Notebook', 'b1', { label: 'Book' });
  book.inputs.stack = { a: edge('Stack/s1', 'notebooks', 'Notebook/b1', 'stack') };
  await store.transact(trc(), 'fill', async (tx) => {
    await tx.replaceNodeAndEdges(trc(), P, node('Stack', 's1', { label: 'Pile' }));
    await tx.replaceNodeAndEdges(trc(), P, book);
  });
  expect(await store.getNode(trc(), null, { id: 's1', type: 'Stack' })).not.toBeNull();
  // The edge to remove is described by its far end alone, without saying which stack it comes
  // from. Nothing deletes the stack here: losing its last notebook is enough.
  await store.transact(trc(), 'move', (tx) =>
    tx.replaceEdges(trc(), [{ dstID: 'b1', dstType: 'Notebook', dstPort: 'stack' }], []),
  );
  expect(await store.getNode(trc(), null, { id: 's1', type: 'Stack' })).toBeNull();
});

test('finds what a sync context has got since a version, and doesn’t pass over a damaged node', async () => {
  const store = await open();
  await store.transact(trc(), 'fill', async (tx) => {
    // Versions run from 0 to 1499, equal to the number in the id.
    for (let i = 0; i < 1500; i++) await tx.replaceNode(trc(), P, note(`n${i}`, 'b1', { version: i }));
    await tx.replaceNode(trc(), 'SharedNote:s1', note('s1', 'b1', { version: 2000 }));
    await tx.replaceNode(trc(), 'SharedNote:s1', note('s2', 'b1', { version: 3, label: `"${P}"` }));
  });
  // `laterThan` hands out its results in groups, which are joined into one list of ids here.
  const later = (from: GraphStore, context: string, version: number) =>
    [...from.laterThan(context, version)].flat().map(({ id }) => id);
  // The version given is itself excluded, so 1497 yields 1498 and 1499. `s1` has version 2000 but
  // is in the other context.
  expect(later(store, P, 1497)).toEqual(['n1498', 'n1499']);
  // The results come in order of arrival and not of version: `s1` with 2000 stands before `s2`
  // with 3.
  expect(later(store, 'SharedNote:s1', 2)).toEqual(['s1', 's2']);
  // Cuts the record off in the middle, so that it can't be parsed.
  store.disk.run('update node set json = substr(json, 1, 200) where slot = 0');
  const next = await open(store.disk.db.export());
  // Opening succeeds and the search is what throws. A node that can't be read has no known
  // version, and leaving it out would make the answer look complete.
  expect(() => later(next, P, 1497)).toThrow(StorageError);
});

test('a notebook that moves takes the values of its notes along', async () => {
  const store = await open();
  const book = node('Notebook', 'b1', { label: 'Book' });
  await store.transact(trc(), 'fill', async (tx) => {
    await tx.replaceNodeAndEdges(trc(), P, book);
    await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1'));
    await tx.replaceNodeAndEdges(trc(), P, node('Workspace', 'w1', { label: 'Space' }));
  });
  const inSpace = () => store.queryGraph(trc(), null, 'Note', 'NotesInWorkspace', { workspace: 'w1' });
  const w = watcher(store);
  // The list is empty when the watcher reads it. It must depend on the list all the same, or it
  // would miss the first note to arrive.
  expect(await store.combined.queryGraph(trc(), w, 'Note', 'NotesInWorkspace', { workspace: 'w1' })).toEqual(
    [],
  );
  // Only the edge between workspace and notebook is new. The note isn't written, yet it has to
  // appear in the workspace's list, because its workspace is derived through its notebook.
  await store.transact(trc(), 'move', (tx) =>
    tx.replaceEdges(trc(), [], [edge('Workspace/w1', 'children', 'Notebook/b1', 'parent')]),
  );
  expect((await inSpace()).map((n) => n.id)).toEqual(['n1']);
  expect(w.runs).toBe(1);
  expect(
    (
      await (
        await open(store.disk.db.export())
      ).queryGraph(trc(), null, 'Note', 'NotesInWorkspace', { workspace: 'w1' })
    ).length,
  ).toBe(1);
});

test('a watcher hears of what it has read and of nothing else', async () => {
  const store = await open();
  await store.transact(trc(), 'fill', async (tx) => {
    await tx.replaceNodeAndEdges(trc(), P, node('Notebook', 'b1'));
    await tx.replaceNodeAndEdges(trc(), P, node('Notebook', 'b2'));
    await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1'));
  });
  const list = watcher(store);
  const label = watcher(store);
  const missing = watcher(store);
  await store.combined.queryGraph(trc(), list, 'Note', 'NotesInParent', { parent: 'b1' });
  await store.combined.getNode(trc(), label, { id: 'b1', type: 'Notebook' });
  await store.combined.getNode(trc(), missing, { id: 'n9', type: 'Note' });
  await store.transact(trc(), 'elsewhere', (tx) => tx.replaceNodeAndEdges(trc(), P, note('n2', 'b2')));
  // `n2` went into `b2`, so neither the list of `b1`, nor the notebook `b1`, nor the missing `n9`
  // is touched.
  expect([list.runs, label.runs, missing.runs]).toEqual([0, 0, 0]);
  await store.transact(trc(), 'here', (tx) => tx.replaceNodeAndEdges(trc(), P, note('n9', 'b1')));
  // `n9` enters the list of `b1` and is the node that `missing` had looked for in vain. The
  // watcher of the notebook isn't told, although an edge was added to it from the note's side.
  expect([list.runs, label.runs, missing.runs]).toEqual([1, 0, 1]);
  // Writes an equal record once more. As nothing differs, nobody is told.
  await store.transact(trc(), 'same', (tx) => tx.replaceNodeAndEdges(trc(), P, note('n9', 'b1')));
  expect([list.runs, label.runs, missing.runs]).toEqual([1, 0, 1]);
});

test('a failing transaction leaves nothing', async () => {
  const store = await open();
  const context = trc();
  const failing = store.transact(context, 'outer', async (tx) => {
    await tx.replaceNodeAndEdges(context, P, node('Tag', 't1'));
    await tx.replaceSyncState(context, ['a', 'b'], 1);
    // Thrown after both writes have succeeded inside the transaction, so the node and the sync
    // state must both be undone. The caller gets the error itself.
    throw new Error('no');
  });
  await expect(failing).rejects.toThrow('no');
  expect(await store.getNode(context, null, { id: 't1', type: 'Tag' })).toBeNull();
  expect(await store.getSyncState(context, null, ['a', 'b'])).toBeNull();
});

describe('a transaction that would wait for itself', () => {
  // The waiting below takes 200 seconds of the fake clock and hardly any real time. The real
  // timers must come back after each case, or later tests would depend on a clock that nobody
  // moves.
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  test.each<[string, (store: GraphStore) => Promise<unknown>, string]>([
    ['asked for at once', (store) => store.transact(trc(), 'inner', async () => {}), 'hand on the one'],
    [
      'asked for later on',
      async (store) => {
        // After this read, the inner transaction is asked for in a later turn and not in the call
        // that started the outer one, so it has to be recognised in another way.
        await store.getNode(trc(), null, { id: 't1', type: 'Tag' });
        await store.transact(trc(), 'inner', async () => {});
      },
      'Transaction inner inside outer would wait for itself',
    ],
    ['not recognised', () => new Promise(() => {}), 'Transaction outer was ended'],
  ])('%s', async (_when, body, message) => {
    const store = await open();
    // The body gets the store instead of its own transaction, which is the mistake under test. The
    // rejection is turned into its message at once, so it isn't left unhandled while the clock is
    // moved.
    const outer = store.transact(trc(), 'outer', () => body(store)).catch((error: Error) => error.message);
    // Queued behind the outer transaction. It shows that the queue goes on once the one that
    // blocked it has ended.
    const next = store.transact(trc(), 'next', async () => 'goes on');
    await vi.advanceTimersByTimeAsync(200_000);
    expect(await outer).toContain(message);
    expect(await next).toBe('goes on');
  });
});

test('a cached text is served for the digest that it belongs to only', async () => {
  const store = await open();
  const ref = { id: 'n1', type: 'Note' };
  await store.transact(trc(), 'fill', async (tx) => {
    await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1', { 'content.hash': 'h1', 'content.size': 3 }));
    // The text is stored together with the hash and size that it belongs to, and these match the
    // note's present fields.
    await tx.setNodeCachedField(trc(), ref, 'content.content', 'abc', {
      'content.hash': 'h1',
      'content.size': 3,
    });
  });
  const read = async () => (await store.getNodeCachedField(trc(), null, ref, 'content.content'))?.values;
  expect(await read()).toEqual({ 'content.content': 'abc' });
  // Changes the hash alone, given in nested form for the field `content.hash`. The text is still
  // the one for `h1`, so it must not be served any more.
  await store.transact(trc(), 'change', (tx) =>
    tx.updateNode(trc(), P, ref, { NodeFields: { content: { hash: 'h2' } } }),
  );
  expect(await read()).toBeUndefined();
});

test('a full disk takes the service’s answer in place of the change that has led to it', async () => {
  const disk = fakeDisk();
  const store = new GraphStore(await disk.open('graph'), coreTypes);
  const ref = { id: 'n1', type: 'Note' };
  await store.transact(trc(), 'fill', (tx) => tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1')));
  const words = 'x'.repeat(100_000);
  // The waiting command holds the same 100,000 characters that the answer will bring, so the
  // answer needs about the room that the command takes up.
  store.pending.save({ mutationID: 'm1', params: { words } } as never);
  disk.setFull(true);
  // Storing the text and settling the command share one transaction. On a full disk the new text
  // can only take the place of the command if both happen together.
  await store.transact(trc(), 'answer', async (tx) => {
    await tx.setNodeCachedField(trc(), ref, 'content.content', words, {});
    await tx.settleMutation(trc(), 'm1');
  });
  expect(store.loadPending()).toEqual([]);
  const stored = await store.getNodeCachedField(trc(), null, ref, 'content.content');
  expect(stored?.values).toEqual({ 'content.content': words });
});

test('clearing empties the graph and keeps what nobody has confirmed', async () => {
  const store = await open();
  await store.transact(trc(), 'fill', async (tx) => {
    await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1'));
    await tx.replaceSyncState(trc(), ['x'], 1);
  });
  store.pending.save({ mutationID: 'm1', params: {} } as never);
  const told: string[] = [];
  // Three watchers, each with one read of another kind: a sync state, the metadata of a context
  // and the keys of a table. Clearing must reach all of them, even where the read found nothing.
  for (const what of ['state', 'context', 'custom']) {
    const dependOn = (key: string) => store.dependencies.add(key, { invalidate: () => told.push(what) });
    const watcher = { id: what, dependOn, triggerAfterTime() {} };
    if (what === 'state') await store.getSyncState(trc(), watcher, ['x']);
    else if (what === 'context') await store.getSyncContextMetadata(trc(), watcher, P);
    else await store.getCustomSyncStateKeys(trc(), watcher, 'table');
  }
  await store.transact(trc(), 'clear', async (tx) => {
    await tx.clearAllData(trc());
    // Within the transaction the clearing counts at once, and what is written after it has to
    // survive it.
    expect(await tx.getNode(trc(), null, { id: 'n1', type: 'Note' })).toBeNull();
    await tx.replaceNodeAndEdges(trc(), P, note('n2', 'b1'));
  });
  // Sorted because the order of the notices doesn't matter. Comparing the whole list also shows
  // that each watcher was told exactly once.
  expect(told.sort()).toEqual(['context', 'custom', 'state']);
  for (const state of [store, await open(store.disk.db.export())]) {
    expect((await state.getGraphNodeRefsByType(trc(), null, 'Note')).map((n) => n.id)).toEqual(['n2']);
    expect(await state.getSyncState(trc(), null, ['x'])).toBeNull();
    // The waiting command is the only copy of a change that the service hasn't answered, so
    // clearing keeps it, also on disk.
    expect(state.loadPending()).toHaveLength(1);
  }
});

test('an end that holds one edge lets go of the old one, on either side', async () => {
  const store = await open();
  // Lists the edges at one port as pairs of source and destination, without the keys under which
  // they are stored.
  const at = async (ref: { id: string; type: string }, dir: 'inputs' | 'outputs', port: string) =>
    Object.values((await store.getNode(trc(), null, ref))?.[dir][port] ?? {}).map((e) => [e.srcID, e.dstID]);
  const add = (...edges: EdgeEntry[]) =>
    store.transact(trc(), 'edges', (tx) => tx.replaceEdges(trc(), [], edges));
  await store.transact(trc(), 'fill', async (tx) => {
    for (const [name, id] of [
      ['Notebook', 'a'],
      ['Notebook', 'b'],
      ['Note', 'n'],
      ['User', 'u'],
      ['User', 'v'],
    ] as const)
      await tx.replaceNode(trc(), P, node(name, id));
  });
  await add(edge('Notebook/a', 'children', 'Note/n', 'parent'));
  // The new parent edge comes from another port, `childrenInTrash` instead of `children`. It still
  // displaces the old one, since the note's `parent` end holds one edge whatever lies opposite.
  await add(edge('Notebook/b', 'childrenInTrash', 'Note/n', 'parent'));
  expect(await at({ id: 'n', type: 'Note' }, 'inputs', 'parent')).toEqual([['b', 'n']]);
  // The displaced edge must vanish from the side of notebook `a` too, or it would still list a
  // note that has moved.
  expect(await at({ id: 'a', type: 'Notebook' }, 'outputs', 'children')).toEqual([]);
  await add(edge('User/u', 'defaultNotebook', 'Notebook/a', 'userForDefaultNotebook'));
  await add(edge('User/v', 'defaultNotebook', 'Notebook/a', 'userForDefaultNotebook'));
  expect(await at({ id: 'a', type: 'Notebook' }, 'inputs', 'userForDefaultNotebook')).toEqual([['v', 'a']]);
  expect(await at({ id: 'u', type: 'User' }, 'outputs', 'defaultNotebook')).toEqual([]);
});

test('a store that has just been opened takes changes like one that has answered everything', async () => {
  const old = await open();
  const inStack = (id: string, stack: string, space: string) => {
    const book = node('Notebook', id, { label: id });
    book.inputs.stack = { a: edge(`Stack/${stack}`, 'notebooks', `Notebook/${id}`, 'stack') };
    book.inputs.parent = { a: edge(`Workspace/${space}`, 'children', `Notebook/${id}`, 'parent') };
    return book;
  };
  const put = (store: GraphStore, nodes: NodeRecord[]) =>
    store.transact(trc(), 'put', async (tx) => {
      for (const one of nodes) await tx.replaceNodeAndEdges(trc(), P, one);
    });
  // The labels are out of step with the order of arrival: for `i` = 0, 1, 2, 3 they begin with 0,
  // 7, 4 and 1. `first` shifts the ids, so a later call can add new notes or write existing ones
  // again.
  const notes = (count: number, notebook: string, first = 0) =>
    Array.from({ length: count }, (_, i) =>
      note(`n${first + i}`, notebook, { label: `${(i * 7) % 10} ${i}`, updated: i }, ['t1']),
    );
  await put(old, [inStack('b1', 's1', 'w1'), inStack('b2', 's2', 'w2'), node('Tag', 't1', { label: 'Tag' })]);
  await put(old, notes(30, 'b1'));
  const asked = async (store: GraphStore) => {
    const ids = async (type: string, query: string, args = {}) =>
      (await store.queryGraph(trc(), null, type, query, args)).map(({ id, childrenCount }) => [
        id,
        childrenCount,
      ]);
    return {
      spaces: [
        await ids('Note', 'NotesInWorkspace', { workspace: 'w1' }),
        await ids('Note', 'NotesInWorkspace', { workspace: 'w2' }),
      ],
      titles: [
        await ids('Note', 'NotesInParent', { parent: 'b1', orderBy: 'label' }),
        await ids('Note', 'NotesInParent', { parent: 'b2', orderBy: 'label' }),
      ],
      counts: await ids('Notebook', 'NotebooksStacks'),
    };
  };
  // Makes the old store answer everything before the changes, so it has to keep its lists up to
  // date. The fresh one gets the same changes without having answered all of this.
  await asked(old);
  const fresh = await open(old.disk.db.export());
  for (const store of [old, fresh]) {
    // One notebook's titles are in order by now, the other's have not been asked for.
    await store.queryGraph(trc(), null, 'Note', 'NotesInParent', { parent: 'b1', orderBy: 'label' });
    // `b1` has 30 notes, and `n100` to `n119` are new in `b2`. Moving `n3` makes it 29 and 21, and
    // the next call moves `n100` to `n102` over to `b1`, which gives 32 and 18.
    await put(store, notes(20, 'b2', 100));
    await put(store, [note('n3', 'b2', { label: 'Moved', updated: 50 })]);
    await put(store, notes(3, 'b1', 100));
    // Moves the notebook `b1` to the other stack and workspace. Its 32 notes join the 18 of `b2`
    // in `w2`, which leaves `w1` empty and `w2` with 50.
    await put(store, [inStack('b1', 's2', 'w2')]);
  }
  const answers = await asked(fresh);
  // Compares ids, counts and order, so a list that was built late must be sorted exactly like one
  // that was changed step by step.
  expect(answers).toEqual(await asked(old));
  expect(answers.spaces.map((list) => list.length)).toEqual([0, 50]);
  expect(answers.titles.map((list) => list.length)).toEqual([32, 18]);
  expect(answers.counts).toEqual([
    ['b1', 32],
    ['b2', 18],
  ]);
});

test('records of a table are read many at once, with what the transaction has changed', async () => {
  const store = await open();
  await store.transact(trc(), 'fill', async (tx) => {
    // One key contains a double quote, which must come through unharmed however the keys are
    // handed to the query.
    for (const key of ['a', 'b"', 'c']) await tx.replaceCustomSyncState(trc(), 'T', key, { key });
  });
  // Accepts the store or a transaction, so that the same read can be made before and after the
  // commit. `e` is never stored and must have no entry in the result.
  const read = (from: Pick<GraphStore, 'batchGetCustomSyncState'>) =>
    from.batchGetCustomSyncState(trc(), null, 'T', ['a', 'b"', 'd', 'e']);
  // The read inside already has to miss the deleted `a` and include the new `d`, which are not
  // committed at that point.
  const inside = await store.transact(trc(), 'change', async (tx) => {
    await tx.deleteCustomSyncState(trc(), 'T', 'a');
    await tx.replaceCustomSyncState(trc(), 'T', 'd', 4);
    return read(tx);
  });
  const expected = new Map<string, unknown>([
    ['b"', { key: 'b"' }],
    ['d', 4],
  ]);
  expect(inside).toEqual(expected);
  expect(await read(store)).toEqual(expected);
  const isAny = (table: string) => store.hasCustomSyncState(trc(), null, table);
  expect([await isAny('T'), await isAny('U')]).toEqual([true, false]);
});

// Each case names a change, whether it touches something that the slow work has read, and how to
// make it. Several come in pairs: the sync state `count/a` is read, so changing it counts, while
// its neighbour `count/b` doesn't.
test.each<[string, boolean, (tx: GraphTransaction) => Promise<unknown>]>([
  ['another note arrives', false, (tx) => tx.replaceNodeAndEdges(trc(), P, note('n3', 'b1'))],
  ['the note changes', true, (tx) => tx.updateNode(trc(), P, { id: 'n1', type: 'Note' }, { version: 9 })],
  [
    'its text changes',
    true,
    (tx) => tx.setNodeCachedField(trc(), { id: 'n1', type: 'Note' }, 'content.content', 'new', {}),
  ],
  ['the note is deleted', true, (tx) => tx.deleteNode(trc(), P, { id: 'n1', type: 'Note' })],
  ['a list gets longer', true, (tx) => tx.replaceNodeAndEdges(trc(), P, node('Tag', 't9'))],
  [
    'a field gets the value that it has',
    false,
    (tx) => tx.updateNodeDeferred(trc(), { id: 't1', type: 'Tag' }, ['isExternal'], false),
  ],
  ['other sync state changes', false, (tx) => tx.updateSyncState(trc(), ['count', 'b'], { at: 2 })],
  ['the sync state changes', true, (tx) => tx.updateSyncState(trc(), ['count', 'a'], { at: 2 })],
  ['a record changes', true, (tx) => tx.replaceCustomSyncState(trc(), 'table', 'key', 2)],
  ['all is cleared', true, (tx) => tx.clearAllData(trc())],
])(
  'work aside of the transactions runs again only if it has read what changes: %s',
  async (_name, isAgain, change) => {
    const store = await open();
    const ref = { id: 'n1', type: 'Note' };
    await store.transact(trc(), 'fill', async (tx) => {
      await tx.replaceNodeAndEdges(trc(), P, note('n1', 'b1'));
      await tx.replaceNodeAndEdges(trc(), P, node('Notebook', 'b1'));
      await tx.replaceNodeAndEdges(trc(), P, node('Tag', 't1', { isExternal: false }));
      await tx.updateSyncState(trc(), ['count', 'a'], { at: 1 });
      await tx.replaceCustomSyncState(trc(), 'table', 'key', 1);
    });
    const runs: boolean[] = [];
    // The callback may run more than once, and `isRepeated` tells it so. What it does must
    // therefore bear repetition.
    await store.transactAside(trc(), 'slow', async (tx, isRepeated) => {
      runs.push(isRepeated);
      await tx.getNode(trc(), null, ref);
      await tx.getNodeCachedField(trc(), null, ref, 'content.content');
      // Reads the list of tags and not their fields. A new tag changes the answer, but a value
      // written to `t1` would have to differ to matter at all.
      await tx.getGraphNodeRefsByType(trc(), null, 'Tag');
      await tx.getSyncState(trc(), null, ['count', 'a']);
      await tx.getCustomSyncState(trc(), null, 'table', 'key');
      // Others don't wait.
      if (!isRepeated) await store.transact(trc(), 'meanwhile', change);
      // Written after the other transaction has finished. When that one clears everything, it is
      // the repeated run that puts `b2` there.
      await tx.replaceNodeAndEdges(trc(), P, node('Notebook', 'b2', { label: 'Slow' }));
    });
    // The change is made in the first run only, so a second run meets nothing new and is the last.
    expect(runs).toEqual(isAgain ? [false, true] : [false]);
    expect((await store.getNode(trc(), null, { id: 'b2', type: 'Notebook' }))?.label).toBe('Slow');
  },
);
