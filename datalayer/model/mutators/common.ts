/** Functions that all mutators share: short ways to write their operations and events, and to read what they need. */
import { NotFoundError, PermissionError, ServiceError } from '../../../core/errors';
import type { Schema, ValueOf } from '../../../core/fieldTypes';
import type { Trace } from '../../../core/trace';
import {
  ACCOUNT_LIMITS_ID,
  ACCOUNT_LIMITS_REF,
  CoreEntityTypes,
  PERSONAL_USER_REF,
} from '../../contracts/constants';
import {
  type EdgeEntry,
  type EdgePattern,
  type ExecutionResult,
  type GraphChangeOp,
  type MutatorContext,
  type MutatorDefinition,
  MutatorRemoteExecutorType,
  type NodeRecord,
  type NodeRef,
  type PendingMutation,
  type RefusedContents,
  type RemoteCommand,
} from '../../contracts/graph';
import { MutationPermissionContext, type PermissionContext } from '../policies';
import { countedTypes } from '../types/account';

/** The result of mutators that return one text, usually the id of what they have created. */
export const GenericMutatorResultsSchema = { result: 'string' } as const;

/**
 * The literal type is kept, so `need` with a reference to a 'Note' returns a `NodeRecord<'Note'>`.
 */
export const ref = <T extends string>(type: T, id: string): NodeRef<T> => ({ id, type });
export const link = (
  src: NodeRef,
  srcPort: string | null,
  dst: NodeRef,
  dstPort: string | null,
): EdgeEntry => ({
  srcID: src.id,
  srcType: src.type,
  srcPort,
  dstID: dst.id,
  dstType: dst.type,
  dstPort,
});
/** All edges that end at this port. */
export const into = (dst: NodeRef, dstPort: string): EdgePattern => ({
  dstID: dst.id,
  dstType: dst.type,
  dstPort,
});
/**
 * Edges to create must be complete, but those to delete are patterns: with `into`, a whole port
 * can be cleared without knowing its edges.
 */
export const modify = (
  edgesToCreate: readonly EdgeEntry[],
  edgesToDelete: readonly EdgePattern[] = [],
): GraphChangeOp => ({ changeType: 'Edge:MODIFY', edgesToCreate, edgesToDelete, remoteFields: {} });
/**
 * Copies just id and type, so that callers can pass a whole node record without its contents
 * getting into the operation.
 */
export const remove = (nodeRef: NodeRef): GraphChangeOp => ({
  changeType: 'Node:DELETE',
  nodeRef: { id: nodeRef.id, type: nodeRef.type },
});
/** Dotted names set values in nested records. `label` sets the node's label. */
export const update = (
  ctx: MutatorContext,
  nodeRef: NodeRef,
  fields: Record<string, unknown>,
): GraphChangeOp => ({
  changeType: 'Node:UPDATE',
  nodeRef: { id: nodeRef.id, type: nodeRef.type },
  node: ctx.assignFields(nodeRef.type, fields),
});
/**
 * Each call makes new objects, so callers may add operations or set `results.result` afterwards.
 */
export const plain = (...ops: GraphChangeOp[]): ExecutionResult => ({ results: {}, ops });
/**
 * An empty or null label is left out, just like missing dimensions.
 */
export const event = (
  category: string,
  action: string,
  label?: string | null,
  dimensions?: Record<string, unknown>,
) => ({ category, action, ...(label && { label }), ...(dimensions && { dimensions }) });

/**
 * Saves callers from handling null. Without a message of their own, a reference to the note "n1"
 * gives "Missing Note n1".
 */
export async function need<T extends string>(
  trc: Trace,
  ctx: MutatorContext,
  nodeRef: NodeRef<T>,
  message?: string,
): Promise<NodeRecord<T>> {
  const node = await ctx.fetchEntity(trc, nodeRef);
  if (!node) throw new NotFoundError(nodeRef.id, message ?? `Missing ${nodeRef.type} ${nodeRef.id}`);
  return node;
}

/**
 * Follows the `profile` edge of the personal user and takes the first node found. Null if there is
 * none, so callers must be ready for an account without a profile.
 */
export async function getAccountProfileRef(trc: Trace, ctx: MutatorContext): Promise<NodeRef | null> {
  const path = [{ edge: ['outputs', 'profile'] as ['outputs', string], type: CoreEntityTypes.Profile }];
  const [profile] = await ctx.traverseGraph(trc, PERSONAL_USER_REF, path);
  return profile ? { id: profile.id, type: profile.type } : null;
}

/** Reads a node, and throws unless the user has the necessary right. */
export const needAllowed =
  <T extends string, Policy>(
    type: T,
    policyOf: (id: string, context: PermissionContext) => Promise<Policy>,
  ) =>
  async (
    trc: Trace,
    ctx: MutatorContext,
    id: string,
    right: keyof Policy,
    denied: string,
    missing?: string,
  ): Promise<NodeRecord<T>> => {
    // The node is read before the policy is asked, so a missing node is reported as not found and
    // not as a denied right.
    const node = await need(trc, ctx, ref(type, id), missing);
    const policy = await policyOf(id, new MutationPermissionContext(trc, ctx));
    if (!policy[right]) throw new PermissionError(`Permission Denied: ${denied}`);
    return node;
  };

export async function needLimits(
  trc: Trace,
  ctx: MutatorContext,
  message = 'Missing limits',
): Promise<NodeRecord<'AccountLimits'>> {
  const limits = await ctx.fetchEntity(trc, ACCOUNT_LIMITS_REF);
  if (!limits) throw new NotFoundError(ACCOUNT_LIMITS_ID, message);
  return limits;
}
/**
 * `errorKey` replaces the parameter only as the key of the error. The message still names the
 * parameter: for "a", "b" and "c" the key is "c", and the text ends in "thriftExceptionParameter=a
 * limit=b".
 */
export const limitReached = (parameter: string, limit: string, errorKey = parameter): ServiceError =>
  new ServiceError(
    'LIMIT_REACHED',
    errorKey,
    `type=LIMIT_REACHED thriftExceptionParameter=${parameter} limit=${limit}`,
  );
/** Throws if the account already has as many nodes of this type as it may. */
export async function checkCount(
  trc: Trace,
  ctx: MutatorContext,
  type: keyof typeof countedTypes,
): Promise<NodeRecord<'AccountLimits'>> {
  const limits = await needLimits(trc, ctx);
  const { Counts, Limits } = limits.NodeFields;
  const [count, limit] = countedTypes[type];
  // The count doesn't include the node that is about to be made. With a limit of 100, a count of
  // 99 passes and 100 throws. The count isn't raised here; the caller gets the limits back and
  // needn't read them again.
  if (Counts[count] >= Limits[limit]) throw limitReached(type, limit);
  return limits;
}

// ------------------------------------------------------------------------------------------------------ definitions

/** The types of a mutator's parameters, from its declarations. */
export type ParamsOf<R, O, D> = { -readonly [K in keyof R]: ValueOf<R[K]> } & {
  -readonly [K in keyof O]?: ValueOf<O[K]>;
} & {
  /**
   * Derived values are optional even in `execute`, since they are only there if `init` has stored
   * them.
   */
  -readonly [K in keyof D]?: ValueOf<D[K]>;
};

/**
 * The fields that `mutator` hands on untouched through its rest parameter. A further field of
 * `MutatorDefinition` that needs no typed parameters only has to be named here.
 */
type Unchanged =
  | 'isInternal'
  | 'remoteExecutor'
  | 'clientAlias'
  | 'formerNames'
  | 'buffering'
  | 'standsAlone'
  | 'carriesFile'
  | 'bringsFiles'
  | 'overtakesFiles'
  | 'addsTo'
  | 'expunges'
  | 'words'
  | 'isRename'
  | 'staysWhenRefused'
  | 'rollupStrategy';
interface Definition<R, O, D> extends Pick<MutatorDefinition, Unchanged> {
  needs: R;
  /** Null counts as left out unless the type allows it: declare "timestamp?" if null is to clear a value. */
  takes?: O;
  /**
   * Values that callers don't pass: `init` works them out and they are kept with the parameters.
   */
  derives?: D;
  answers?: Schema;
  type?: MutatorRemoteExecutorType;
  instead?(
    params: ParamsOf<R, O, D>,
    error: Error,
    ids: PendingMutation['ids'],
  ): ReturnType<NonNullable<MutatorDefinition['instead']>>;
  whenRefused?(params: ParamsOf<R, O, D>, error: Error): RefusedContents;
  /**
   * Sees only what the caller gave, and writes derived values into `stored` instead of returning
   * them.
   */
  init?(
    trc: Trace,
    ctx: MutatorContext,
    given: ParamsOf<R, O, object>,
    stored: Partial<ParamsOf<R, O, D>>,
  ): Promise<void>;
  /**
   * May be left out by mutators that only have `onService`; the definition then holds null.
   */
  execute?(trc: Trace, ctx: MutatorContext, params: ParamsOf<R, O, D>): Promise<ExecutionResult>;
  onService?(trc: Trace, ctx: MutatorContext, params: ParamsOf<R, O, D>): Promise<RemoteCommand>;
}

/** Defines a mutator whose functions know the types of its parameters. */
export function mutator<
  const R extends Schema,
  const O extends Schema = object & Schema,
  const D extends Schema = object & Schema,
>({
  type = MutatorRemoteExecutorType.Thrift,
  needs,
  takes = {} as O,
  derives,
  answers,
  init,
  execute,
  onService,
  instead,
  whenRefused,
  ...unchanged
}: Definition<R, O, D>): MutatorDefinition {
  // Translates the short names into those of `MutatorDefinition`. The casts are needed because the
  // functions take narrower parameters than the general type declares. Functions that aren't given
  // leave no key behind, except for `execute`, which becomes null, as `resultTypes` does without
  // `answers`.
  return {
    ...unchanged,
    type,
    requiredParams: needs,
    optionalParams: takes,
    ...(derives && { derivedParams: derives }),
    resultTypes: answers ?? null,
    ...(init && { initParams: init as NonNullable<MutatorDefinition['initParams']> }),
    execute: (execute ?? null) as MutatorDefinition['execute'],
    ...(onService && { executeOnService: onService as NonNullable<MutatorDefinition['executeOnService']> }),
    ...(instead && { instead: instead as NonNullable<MutatorDefinition['instead']> }),
    ...(whenRefused && { whenRefused: whenRefused as NonNullable<MutatorDefinition['whenRefused']> }),
  };
}
