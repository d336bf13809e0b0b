/** The store alone, with notes as converters make them: what a first download costs without the network. */
import { createTraceContext } from '../core/trace';
import { PERSONAL_USER_CONTEXT } from '../datalayer/contracts/constants';
import type { EdgeEntry, NodeRecord, Ports } from '../datalayer/contracts/graph';
import { createEntity } from '../datalayer/engine/graph/nodes';
import { GraphStore } from '../datalayer/engine/graph/store';
import { coreTypes } from '../datalayer/model/types';
import { persistentSql } from '../host/worker/sqlite';
import type { Data, Note } from './contender';
import { round } from './timing';

/**
 * The number of notes in one transaction. The longest time in the result is that of one such
 * slice.
 */
const SLICE = 150;
const OWNER = 1001;

function entity(store: GraphStore, type: string, id: string, fields: Record<string, unknown>): NodeRecord {
  return { ...createEntity(store.config.nodeTypes[type], { id, type }, fields, OWNER), version: 1 };
}
/**
 * The edge runs from the children port of the first node to the parent port of the second. It is
 * filed under the id of the source, so the parent of a notebook in One is found at parent.One.
 */
const parent = (src: [string, string], dst: [string, string]): Ports => {
  const edge: EdgeEntry = {
    srcType: src[0],
    srcID: src[1],
    srcPort: 'children',
    dstType: dst[0],
    dstID: dst[1],
    dstPort: 'parent',
  };
  return { parent: { [src[1]]: edge } };
};
function noteNode(store: GraphStore, note: Note): NodeRecord {
  const { id, label, created, updated } = note;
  const node = entity(store, 'Note', id, {
    label,
    created,
    updated,
    content: { hash: '0123456789abcdef0123456789abcdef', size: 400, localChangeTimestamp: 0 },
    shareUrlPlaceholder: `https://www.quilldex.example/shard/s1/sh/${id}/{key}`,
  });
  const link = (port: string, type: string, dstID: string, dstPort: string | null): EdgeEntry => ({
    srcType: 'Note',
    srcID: id,
    srcPort: port,
    dstType: type,
    dstID,
    dstPort,
  });
  // A note's notebook is an incoming edge, while tags, creator and last editor are outgoing ones.
  // Tags are keyed by their own id, so a tag named twice gives one edge.
  return {
    ...node,
    inputs: parent(['Notebook', note.notebook], ['Note', id]),
    outputs: {
      tags: Object.fromEntries(note.tags.map((tag) => [tag, link('tags', 'Tag', tag, 'refs')])),
      creator: { me: link('creator', 'Profile', 'Profile:1', null) },
      lastEditor: { me: link('lastEditor', 'Profile', 'Profile:1', null) },
    },
  };
}

async function measure(data: Data) {
  const trc = createTraceContext('bench');
  const sql = persistentSql();
  const store = new GraphStore(await sql.open('store.db'), coreTypes);
  // Each call is one transaction, so the nodes given to it are written together.
  const put = (nodes: readonly NodeRecord[]) =>
    store.transact(trc, 'put', async (tx) => {
      for (const node of nodes) await tx.replaceNodeAndEdges(trc, PERSONAL_USER_CONTEXT, node);
    });
  // Workspaces, notebooks and tags are written before the notes whose edges name them, and they
  // stay out of the download time.
  await put(['One', 'Two'].map((label) => entity(store, 'Workspace', label, { label })));
  await put(
    data.notebooks.map((id, i) => ({
      ...entity(store, 'Notebook', id, { label: `Notebook ${i}` }),
      inputs: parent(['Workspace', 'One'], ['Notebook', id]),
    })),
  );
  await put(data.tags.map((id, i) => entity(store, 'Tag', id, { label: `Tag ${i}` })));
  let download = 0;
  let longest = 0;
  for (let i = 0; i < data.notes.length; i += SLICE) {
    // The nodes are built before the clock starts, so only the writing is measured.
    const nodes = data.notes.slice(i, i + SLICE).map((note) => noteNode(store, note));
    const start = performance.now();
    await put(nodes);
    const time = performance.now() - start;
    download += time;
    longest = Math.max(longest, time);
  }

  // The notes of a space are found through their notebooks, so all of them move when a notebook does.
  const notesIn = (workspace: string) =>
    store.queryGraph(trc, null, 'Note', 'NotesInWorkspace', { workspace });
  // Every notebook was put into One, so all notes have to be found there. This also proves that
  // the path over two edges works before the move relies on it.
  if ((await notesIn('One')).length !== data.notes.length) throw new Error('Notes are missing in the space');
  // Only the first notebook moves, so the data needs at least one.
  const [notebook] = data.notebooks;
  const start = performance.now();
  await store.transact(trc, 'move', async (tx) => {
    const edge = parent(['Workspace', 'Two'], ['Notebook', notebook!]).parent!.Two!;
    // The first list names the port whose edges go, the second the edge that takes their place.
    // Both happen in one transaction, so the notebook isn't left without a parent in between.
    await tx.replaceEdges(trc, [{ dstType: 'Notebook', dstID: notebook!, dstPort: 'parent' }], [edge]);
  });
  // The clock is still running here: the move counts as done once the query for Two has its
  // answer. The number should match the notes of that one notebook.
  const moved = (await notesIn('Two')).length;
  const move = performance.now() - start;
  store.close();
  return { download: round(download), longest: round(longest), moved, move: round(move) };
}

interface Scope {
  postMessage(message: unknown): void;
  onmessage: ((event: MessageEvent<Data>) => void) | null;
}
/**
 * The cast gives self the worker's form of postMessage, which takes a message alone.
 */
const scope = self as unknown as Scope;
scope.onmessage = (event) => {
  // A failure is sent as text under error, so the page gets an answer in either case and can stop
  // waiting.
  measure(event.data).then(
    (figures) => scope.postMessage({ figures }),
    (error) => scope.postMessage({ error: String(error) }),
  );
};
