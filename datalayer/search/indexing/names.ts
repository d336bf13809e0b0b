/**
 * Finds the notes that must be indexed again when something around them is renamed: documents contain the names of
 * their notebook, stack, space and tags. The names at the time of indexing are kept on disk, since changes only tell
 * the present ones.
 */
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import type { GraphReader, KeyValueTransaction, NodeRecord, NodeRef, Stash } from '../../contracts/graph';

const { Note, Notebook, Stack, Tag, Workspace } = CoreEntityTypes;
/** The ports at which a node has its notes, or what contains them. */
const ports: Readonly<Record<string, (node: NodeRecord) => readonly (Stash | undefined)[]>> = {
  [Notebook]: ({ outputs }) => [outputs.children, outputs.childrenInTrash],
  [Workspace]: ({ outputs }) => [outputs.children, outputs.childrenInTrash],
  [Stack]: ({ outputs }) => [outputs.notebooks],
  [Tag]: ({ inputs }) => [inputs.refs, inputs.refsInTrash],
};
export const namedTypes: readonly string[] = Object.keys(ports);

/** For a notebook, its stack and its space are part of the name, since its notes belong to them, too. */
const nameOf = ({ type, label, inputs }: NodeRecord): string =>
  type === Notebook
    ? JSON.stringify([label, firstStashEntry(inputs.stack)?.srcID, firstStashEntry(inputs.parent)?.srcID])
    : label;

export class ContainerNames {
  private table = '';
  private known = new Map<string, string>();

  setUserID(userID: number | null): void {
    this.table = `OfflineSearch:${userID}:names`;
    this.known.clear();
  }
  async init(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    const keys = await tx.getKeys(trc, null, this.table);
    this.known = await tx.batchGetValues<string>(trc, null, this.table, keys);
  }
  async clean(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    this.known.clear();
    await tx.clearTable(trc, this.table);
  }

  isRenamed(node: NodeRecord): boolean {
    return this.known.get(`${node.type}/${node.id}`) !== nameOf(node);
  }
  /** Call it once the notes of these nodes are queued for indexing. */
  async note(trc: Trace, tx: KeyValueTransaction, nodes: readonly NodeRecord[]): Promise<void> {
    for (const node of nodes) await tx.setValue(trc, this.table, `${node.type}/${node.id}`, nameOf(node));
    for (const node of nodes) this.known.set(`${node.type}/${node.id}`, nameOf(node));
  }
}

export async function notesAround(trc: Trace, graph: GraphReader, node: NodeRecord): Promise<Set<string>> {
  const notes = new Set<string>();
  const others: NodeRef[] = [];
  for (const stash of ports[node.type]!(node))
    for (const { srcID, srcType, dstID, dstType } of Object.values(stash ?? {})) {
      const [id, type] = dstID === node.id ? [srcID, srcType] : [dstID, dstType];
      if (type === Note) notes.add(id);
      else if (ports[type] && type !== node.type) others.push({ id, type });
    }
  for (const ref of others) {
    const found = await graph.getNode(trc, null, ref);
    if (found) for (const id of await notesAround(trc, graph, found)) notes.add(id);
  }
  return notes;
}
