import { createTraceContext } from '../../../core/trace';
import type { NodeRef, StorageChange, StorageChangeHandler } from '../../contracts/graph';
import type { GraphStore } from '../graph/store';
import { Broken } from './accounts';

const COPY = 'Copy';
const TYPES = ['Note', 'Notebook', 'Tag'];
const trc = createTraceContext('follower');

/** Keeps a copy of the graph, made only from the changes that the store reports. */
export interface Following {
  /** Called when the app is killed. */
  onKill?(): void;
  /** Throws if the copy differs from the graph. */
  check(): Promise<void>;
}
/** Called at each start of the app. `last` holds what the last run left on disk beside the database. */
export type StartFollowing = (store: GraphStore, last: Following | null) => Following;

/** The simplest follower: it copies nodes into a key-value table. */
export class Follower implements StorageChangeHandler, Following {
  private readonly store: GraphStore;
  private turns = 0;

  constructor(store: GraphStore) {
    this.store = store;
    store.addChangeHandler(this);
  }

  async handleChangeEvents(changes: readonly StorageChange[]): Promise<void> {
    const news = changes.flatMap(({ path: [table, id] }) => {
      const type = TYPES.find((one) => table === `Nodes_${one}`);
      return type ? { id, type } : [];
    });
    if (news.length === 0) return;
    // Take some time, so that the app may be killed before it is done.
    for (let i = (this.turns += 7) % 60; i > 0; i--) await null;
    await this.store.keyValues.transact(trc, 'follow', async (tx) => {
      for (const ref of news) {
        const found = await this.read(ref);
        if (found === null) await tx.removeValue(trc, COPY, `${ref.type}/${ref.id}`);
        else await tx.setValue(trc, COPY, `${ref.type}/${ref.id}`, found);
      }
    });
  }

  private async read(ref: NodeRef): Promise<string | null> {
    const { combined } = this.store;
    const node = await combined.getNode(trc, null, ref);
    if (!node) return null;
    const text = await combined.getNodeCachedField(trc, null, ref, 'content.content');
    const ends = Object.keys({ ...node.inputs.parent, ...node.outputs.tags }).sort();
    return JSON.stringify([node.label, ends, Boolean(node.NodeFields.deleted), text?.values]);
  }

  /** Call it once the store has reported all changes. */
  async check(): Promise<void> {
    const { keyValues } = this.store;
    const keys = await keyValues.transact(trc, 'check', (tx) => tx.getKeys(trc, null, COPY));
    const left = new Set(keys);
    for (const type of TYPES)
      for (const { id } of this.store.rowsOf(type).allRows()) {
        const key = `${type}/${id}`;
        const now = await this.read({ type, id });
        const copy = await keyValues.getValue(trc, null, COPY, key);
        if (copy !== now) throw new Broken(`The follower has ${copy} of ${key}, it is ${now}`);
        left.delete(key);
      }
    if (left.size) throw new Broken(`The follower has what is gone: ${[...left]}`);
  }
}
