/** The node with the account's limits and with how much of them is used. */
import { logger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import type { TAccountLimits } from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import { ACCOUNT_LIMITS_REF, CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction } from '../contracts/graph';
import {
  type AccountCount,
  type AccountLimit,
  accountCounts,
  accountLimits,
  countedTypes,
} from '../model/types/account';
import { LINKED_CONTEXT_REGEX } from './contexts';
import { nodeFromService } from './shared';
import type { ConverterParams } from './types';

type Numbers = Record<string, number>;
/**
 * Uses the names of the fields and ignores their values: { a: x, b: y } becomes { a: 0, b: 0 }.
 * The result is frozen because it is shared as a default, so writers must copy it first.
 */
const zeros = <Name extends string>(fields: Readonly<Record<Name, unknown>>) =>
  Object.freeze(Object.fromEntries(Object.keys(fields).map((name) => [name, 0]))) as Readonly<
    Record<Name, number>
  >;
export const DEFAULT_ACCOUNT_LIMITS = zeros(accountLimits);
export const DEFAULT_ACCOUNT_COUNTS = zeros(accountCounts);
export type AccountCounts = Partial<Record<AccountCount, number>>;

/**
 * Replaces the whole node. Callers must therefore pass both groups, including the one that they
 * don't want to change.
 */
async function writeAccountLimitsNode(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  limits: object,
  counts: object,
): Promise<void> {
  const NodeFields = { Limits: { ...limits }, Counts: { ...counts } };
  const node = nodeFromService(ACCOUNT_LIMITS_REF, { label: 'accountLimits', NodeFields });
  await tx.replaceNodeAndEdges(trc, syncContext, node);
}

/**
 * Stands for the allowance when the service names none or can't be asked.
 */
const UNLIMITED = -1;
/** A sign-in doesn’t wait for how much may be shared, which is asked later: then there is no `thriftComm`. */
export async function initAccountLimitsNode(
  trc: Trace,
  { graphTransaction: tx, thriftComm }: Pick<ConverterParams, 'graphTransaction' | 'thriftComm'>,
  syncContext: string,
  auth: AuthData,
  limits?: TAccountLimits | null,
): Promise<void> {
  const stored = await tx.getNode(trc, null, ACCOUNT_LIMITS_REF);
  let allowance = UNLIMITED;
  if (thriftComm)
    try {
      // A failure here is logged and goes no further, since the limits themselves can be written
      // without the allowance.
      const store = thriftComm.getUtilityStore(auth.urls.utilityUrl);
      const restrictions = await store.getUserRestrictions(trc, auth.token);
      allowance = restrictions.noteAndNotebookSharesAllowance ?? UNLIMITED;
    } catch (error) {
      logger.warn('Could not fetch sharesAllowance. Defaulting to unlimited', error);
    }
  // Counts that are already stored survive, because this function learns new limits but no new
  // counts.
  const counts = stored?.NodeFields.Counts ?? DEFAULT_ACCOUNT_COUNTS;
  // New limits are laid over zeros and not over the stored ones, so a limit that is absent from
  // them becomes 0. Without new limits the stored ones stay.
  await writeAccountLimitsNode(
    trc,
    tx,
    syncContext,
    limits ? { ...DEFAULT_ACCOUNT_LIMITS, ...limits } : (stored?.NodeFields.Limits ?? DEFAULT_ACCOUNT_LIMITS),
    counts,
  );
  // Without `thriftComm` the allowance was not asked for, and -1 must not be cached as if it were
  // an answer.
  if (thriftComm)
    await tx.setNodeCachedField(trc, ACCOUNT_LIMITS_REF, 'noteAndNotebookSharesAllowance', allowance, {
      'Counts.userNoteAndNotebookSharesSentCount': counts.userNoteAndNotebookSharesSentCount,
    });
}

export async function updateAccountLimitsNode(
  trc: Trace,
  { graphTransaction: tx }: Pick<ConverterParams, 'graphTransaction'>,
  syncContext: string,
  counts: AccountCounts,
): Promise<void> {
  const stored = await tx.getNode(trc, null, ACCOUNT_LIMITS_REF);
  const present: Numbers = stored?.NodeFields.Counts ?? DEFAULT_ACCOUNT_COUNTS;
  // Compares just the counts that were passed. With 3 stored under a name, passing 3 for it writes
  // nothing, while passing 4 writes the node with the other counts unchanged.
  const isKnown = Object.entries(counts).every(([name, value]) => present[name] === value);
  // Write nothing if nothing is new, so that watchers of the limits don't run.
  if (stored && isKnown) return;
  const limits = stored?.NodeFields.Limits ?? DEFAULT_ACCOUNT_LIMITS;
  await writeAccountLimitsNode(trc, tx, syncContext, limits, { ...present, ...counts });
}

/**
 * Adds `delta` to one count. An explicit `field` goes before the count that belongs to the node
 * type, and a type without a count is ignored.
 */
export async function updateNodeTypeCount(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  nodeType: string,
  delta: number,
  field?: AccountCount,
): Promise<void> {
  const counted: Partial<Record<string, readonly [AccountCount, AccountLimit]>> = countedTypes;
  const name = field ?? counted[nodeType]?.[0];
  if (!name) return;
  // Do this last: nearly every change updates these counts, and would otherwise depend on all the others.
  tx.atEnd(async () => {
    // Read inside the callback, so that `delta` is added to the count as it is at the end and not
    // as it was when the change was made.
    const node = await tx.getNode(trc, null, ACCOUNT_LIMITS_REF);
    if (!node) return;
    const add = (count: AccountCount, context: string) => {
      // A count doesn't fall below zero: 2 with a delta of -3 gives 0. A count that is missing
      // starts from 0.
      const value = Math.max(0, (node.NodeFields.Counts[count] ?? 0) + delta);
      return tx.updateNode(trc, context, ACCOUNT_LIMITS_REF, { NodeFields: { Counts: { [count]: value } } });
    };
    // The count belongs to the contexts that hold the limits node. A notebook in a linked context
    // is counted separately, and that count is written to the first context of the node, not to
    // the linked one. With an explicit `field` there is no such second choice.
    if (node.syncContexts.includes(syncContext)) await add(name, syncContext);
    else if (!field && nodeType === CoreEntityTypes.Notebook && LINKED_CONTEXT_REGEX.test(syncContext))
      await add('userLinkedNotebookCount', node.syncContexts[0] ?? syncContext);
  });
}
