/*
 * Gives a mutator what it needs for one run: reads of the graph, ids, times and the owner of a
 * node. The same mutation can run several times over different states, so its times and users come
 * from the pending mutation, and ids that are newly made are written back into it. Reads go
 * through the reader in the sources and are reported there, which tells the engine what the run
 * depends on. Each run needs a new `RunContext`, because the count of requested ids has to start
 * at zero.
 */
import { PermissionError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import type { Trace } from '../../../core/trace';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type {
  AnalyticsEvent,
  DeterministicIds,
  GraphReader,
  Hit,
  IdTuple,
  MutatorContext,
  NodeChange,
  NodeRecord,
  NodeRef,
  NodeTypeDef,
  PendingMutation,
  QueryEntry,
  Step,
} from '../../contracts/graph';
import { assignFields, createEntity } from '../graph/nodes';

/** Makes ids. The service derives the same id from the same seed. */
export interface IdSource {
  /** Returns [seed, id]. A seed that is passed in is used again. */
  generateID(ownerUserID: number, serviceType: string, seed?: string): readonly [string, string];
  /** For types whose ids aren't random: a stack's comes from its name, a shortcut's from its target. */
  generateCustomID(type: string, params: Record<string, unknown>, target?: NodeRef): string | null;
}

export interface ContextSources {
  types: Readonly<Record<string, NodeTypeDef>>;
  ids: IdSource;
  /**
   * Decides which state of the graph the run sees: the engine passes a reader over the layer that
   * the run works on.
   */
  reader: GraphReader;
  /** Picks the context through which a node is reached best. */
  bestContext(trc: Trace, node: NodeRecord): Promise<string | null>;
  contextOwner(trc: Trace, context: string): Promise<number | null>;
  recordEvents(events: Record<string, AnalyticsEvent>): void;
  /** Called for every node that is read, so that the mutation runs again when one of them changes. */
  onRead?(ref: NodeRef): void;
  /** Called for every query: any node of the type may be in its next result. */
  onQuery?(type: string): void;
}

export class RunContext implements MutatorContext {
  readonly timestamp: number;
  readonly thriftTimestamp: number;
  readonly userID: number;
  readonly vaultUserID: number | null;
  readonly isOptimistic: boolean;
  readonly isOptimisticRerun: boolean;
  private readonly sources: ContextSources;
  private readonly mutation: PendingMutation;
  /** How many ids of a kind this run has asked for. */
  private readonly asked = new Map<string, number>();

  /**
   * Both `first` and `again` are optimistic; `remote` is the run on the confirmed state for the
   * executor.
   */
  constructor(sources: ContextSources, mutation: PendingMutation, mode: 'first' | 'again' | 'remote') {
    this.sources = sources;
    this.mutation = mutation;
    this.timestamp = mutation.timestamp;
    this.thriftTimestamp = mutation.thriftTimestamp;
    this.userID = mutation.userID;
    this.vaultUserID = mutation.vaultUserID;
    this.isOptimistic = mode !== 'remote';
    this.isOptimisticRerun = mode === 'again';
  }

  fetchEntity<T extends string>(trc: Trace, ref: NodeRef<T>): Promise<NodeRecord<T> | null> {
    // Reported before the read, so that a node that doesn't exist yet counts as well, and its
    // arrival makes the mutation run again.
    this.sources.onRead?.(ref);
    return this.sources.reader.getNode(trc, null, ref);
  }
  fetchEntities<T extends string>(trc: Trace, type: T, ids: readonly string[]) {
    for (const id of ids) this.sources.onRead?.({ id, type });
    return this.sources.reader.batchGetNodes(trc, null, type, ids);
  }
  async fetchText(trc: Trace, note: NodeRef): Promise<string | null> {
    this.sources.onRead?.(note);
    const path = 'content.content';
    const field = await this.sources.reader.getNodeCachedField(trc, null, note, path);
    // A stale text is treated like a missing one, so a mutator never builds on outdated contents.
    return field && !field.isStale ? (field.values[path] as string) : null;
  }
  async traverseGraph(trc: Trace, start: NodeRef, path: readonly Step[]): Promise<Hit[]> {
    this.sources.onRead?.(start);
    const hits = await this.sources.reader.traverseGraph(trc, null, start, path);
    for (const hit of hits) this.sources.onRead?.(hit);
    return hits;
  }
  async queryGraph(
    trc: Trace,
    type: string,
    query: string,
    args: Record<string, unknown>,
  ): Promise<QueryEntry[]> {
    this.sources.onQuery?.(type);
    return this.sources.reader.queryGraph(trc, null, type, query, args);
  }
  /**
   * An owner of 0 means that none is given; when the node is created, `applyOne` puts the user
   * from the id tuple in its place.
   */
  createEntity(ref: NodeRef, fields: Record<string, unknown>, owner = 0): NodeRecord {
    return createEntity(this.sources.types[ref.type], ref, fields, owner);
  }
  assignFields(type: string, fields: Record<string, unknown>): NodeChange {
    return assignFields(this.sources.types[type], fields);
  }

  async generateID(
    trc: Trace,
    owner: NodeRef | number,
    serviceType: string,
    seed?: string,
  ): Promise<IdTuple> {
    const userID = typeof owner === 'number' ? owner : await this.resolveOwnerRef(trc, owner);
    // The user and the seed are part of the key. For type `Note` and user 42, the first two ids
    // are kept under `Note|42|0` and `Note|42|1`; with seed `a`, the first is under `Note|42:a|0`.
    return this.remember(serviceType, `${userID}${seed ? `:${seed}` : ''}`, () => {
      const [made, id] = this.sources.ids.generateID(userID, serviceType, seed);
      // Only the id and type of an owner are kept, not a whole record, since the tuple becomes
      // part of the mutation that is saved.
      return [made, id, userID, typeof owner === 'number' ? owner : { id: owner.id, type: owner.type }];
    });
  }
  async generateCustomID(
    _trc: Trace,
    ownerUserID: number,
    type: string,
    params: Record<string, unknown>,
    target?: NodeRef,
  ): Promise<IdTuple | null> {
    // This id isn't remembered but worked out from the arguments in each run. Null means that
    // there is no such id, and is passed on.
    const id = this.sources.ids.generateCustomID(type, params, target);
    return id === null ? null : ['', id, ownerUserID, target ?? ownerUserID];
  }
  async generateDeterministicID(
    _trc: Trace,
    userID: number,
    type: string,
    generator: DeterministicIds,
    leadingSegments?: readonly { parts: readonly number[] }[],
  ): Promise<IdTuple> {
    const id = generator.createId({ entityType: type, userID, ...(leadingSegments && { leadingSegments }) });
    return ['', id, userID, userID];
  }
  async generateFileUrl(
    _trc: Trace,
    parent: NodeRef,
    parentType: string,
    parentID: string,
  ): Promise<[seed: string, name: string]> {
    // The key names the parent, so files of different parents are counted separately, and a rerun
    // gets the same names again.
    const [seed, name] = this.remember('File', `${parentType}:${parentID}`, () => {
      const [made, id] = this.sources.ids.generateID(this.userID, 'File');
      return [made, id, this.userID, parent];
    });
    return [seed, name];
  }
  async resolveOwnerRef(trc: Trace, ref: NodeRef): Promise<number> {
    // A ref that carries `syncContexts` is already a full record and isn't read again.
    const node = 'syncContexts' in ref ? (ref as NodeRecord) : await this.fetchEntity(trc, ref);
    const context = node && (await this.sources.bestContext(trc, node));
    if (context === PERSONAL_USER_CONTEXT) return this.userID;
    if (context === VAULT_USER_CONTEXT && this.vaultUserID !== null) return this.vaultUserID;
    // Reached for any other context, and for the vault context if the user has no vault account.
    // The context's owner comes first, then the node's own. A missing node has neither, so the
    // call throws.
    const owner = (context && (await this.sources.contextOwner(trc, context))) || node?.owner;
    if (!owner) throw new PermissionError(`Permission Denied: no owner of ${ref.type} ${ref.id}`);
    return owner;
  }
  updateAnalytics(events: Record<string, AnalyticsEvent>): void {
    // Only the `first` run records events; a replay or the remote run would count the same action
    // again.
    if (!this.isOptimisticRerun && this.isOptimistic) this.sources.recordEvents(events);
  }
  md5(text: string): string {
    return md5(text);
  }

  /** Returns the same tuple in every run of the mutation: the nth request of a kind always gets the nth id. */
  private remember(type: string, key: string, make: () => IdTuple): IdTuple {
    // The ordinal restarts with each run while `mutation.ids` stays, so `make` is called only for
    // an id that no earlier run has stored. This relies on a mutator asking for ids of one kind in
    // the same order each time: if it skips the first request, the second gets the first one's id.
    const kind = `${type}|${key}`;
    const ordinal = this.asked.get(kind) ?? 0;
    this.asked.set(kind, ordinal + 1);
    return (this.mutation.ids[`${kind}|${ordinal}`] ??= make());
  }
}
