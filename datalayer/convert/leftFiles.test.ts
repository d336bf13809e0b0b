/*
 * Puts a note with one attachment into a graph in memory, deletes the note, moves the clock on and
 * checks which files deleteLeftFiles passes to its `deleteFile` callback. Each row of the table
 * gives the days that pass, a step to run after the deletion, and whether the file is expected to
 * go. The store gets its `onDelete` hook when it is made, so the deletion of the note already runs
 * through it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTraceContext } from '../../core/trace';
import { openMemory } from '../../host/worker/sqlite';
import type { GraphTransaction } from '../contracts/graph';
import { DRAFT_TABLE, FORM_DRAFT_TABLE } from '../engine/graph/keyValue';
import { createEntity } from '../engine/graph/nodes';
import { GraphStore } from '../engine/graph/store';
import { coreTypes } from '../model/types';
import { templatesPlugin } from '../plugins/templates';
import { deleteLeftFiles } from './leftFiles';
import { onNodeDeleted } from './registry';

const trc = createTraceContext('test');
const types = [...coreTypes, ...Object.values(templatesPlugin.entityTypes!({} as never))];
const P = 'PersonalUser';
const noteRef = { id: 'n', type: 'Note' };
const source = { parentID: 'n', hash: 'h', remoteUrl: 'https://a/res/film' };

const put = async (tx: GraphTransaction, type: string, id: string, fields = {}, inputs = {}) => {
  const typeDef = types.find((each) => each.typeDef.name === type)?.typeDef;
  await tx.replaceNodeAndEdges(trc, P, { ...createEntity(typeDef, { id, type }, fields), inputs });
};
/**
 * The note comes first, then the attachment with an edge to it. Hash and address match `source`,
 * which is what the test expects to be deleted.
 */
async function putNote(tx: GraphTransaction) {
  const parent = { srcID: 'n', srcType: 'Note', srcPort: 'attachments' };
  const edge = { ...parent, dstID: 'film', dstType: 'Attachment', dstPort: 'parent' };
  await put(tx, 'Note', 'n');
  await put(
    tx,
    'Attachment',
    'film',
    { 'data.hash': 'h', 'data.url': source.remoteUrl },
    { parent: { edge } },
  );
}
const keep = (table: string) => (store: GraphStore) =>
  store.keyValues.transact(trc, 'keep', (tx) => tx.setValue(trc, table, 'key', 'words'));

// The days 13 and 15 lie on either side of the 14 that a file is kept. The rows with a step use
// 15, so age alone can't explain why a file stays.
test.each<[string, number, ((store: GraphStore) => unknown) | null, boolean]>([
  ['goes after two weeks', 15, null, true],
  ['stays until then', 13, null, false],
  ['stays if the note has come back', 15, (store) => store.transact(trc, 'back', putNote), false],
  ['stays while a text isn’t saved', 15, keep(DRAFT_TABLE), false],
  ['doesn’t wait for a message that nobody sends', 15, keep(FORM_DRAFT_TABLE), true],
  [
    'stays while a refused change waits',
    15,
    (store) => store.disk.run(`insert into pending values('c', 1, '{"state":"refused"}')`),
    false,
  ],
  [
    'stays while a template has it',
    15,
    (store) => store.transact(trc, 'template', (tx) => put(tx, 'Template', 't', { files: [{ id: 'film' }] })),
    false,
  ],
])('the file of a note that was deleted for good %s', async (_, days, before, isDeleted) => {
  const store = new GraphStore(await openMemory(), types, { onDelete: onNodeDeleted(() => ({}) as never) });
  await store.transact(trc, 'put', putNote);
  await store.transact(trc, 'delete', (tx) => tx.deleteNode(trc, P, noteRef));
  await before?.(store);
  // The argument is computed while the spy still passes calls on to the real clock. Time then
  // stands still at that moment plus the given days: 15 days are 1,296,000,000 ms, more than the
  // 1,209,600,000 ms of two weeks.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + days * 86_400_000);
  onTestFinished(() => void vi.restoreAllMocks());
  const deleted: unknown[] = [];
  const clean = () =>
    deleteLeftFiles(trc, store, {
      pause: async () => {},
      deleteFile: async (file) => void deleted.push(file),
    });
  // The second run must find nothing left to do: a file that was passed on twice would appear
  // twice in `deleted` and fail the comparison.
  await clean();
  await clean();
  expect(deleted).toEqual(isDeleted ? [source] : []);
});
