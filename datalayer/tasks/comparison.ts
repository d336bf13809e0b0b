/** Finds out what somebody has changed in a list that others may also have changed since it was read. */
import { pick } from '../../core/immutable';
import { changedTogether } from '../../protocol/tasks';
import type { NodeRecord } from '../contracts/graph';

export const ComparisonStatus = {
  same: 'same',
  modified: 'modified',
  added: 'added',
  deleted: 'deleted',
  /** It was deleted elsewhere meanwhile, and stays so. */
  notInGraphDb: 'notInGraphDb',
} as const;
export type ComparisonStatus = keyof typeof ComparisonStatus;

export interface Item {
  noteLevelID: string;
  label?: string;
}
export interface Comparison<T extends Item> {
  status: ComparisonStatus;
  inputNode?: T;
  loadedNode?: T;
  graphDbNode?: NodeRecord;
  /** The note of a task, the task of a reminder. */
  parent?: NodeRecord;
}
type Fields = Readonly<Record<string, unknown>>;

/** Whether `after` is different. Empty values are equal, and an undefined one means no change. */
export const differs = (before: unknown, after: unknown): boolean =>
  after !== undefined && before !== after && Boolean(before || after);

/** Reminders are compared separately, and the time of the last local change doesn't matter. */
const NOT_COMPARED: readonly string[] = ['reminders', 'localChangeTimestamp'];
function isChanged(before: Fields, after: Item): boolean {
  return Object.entries(after).some(
    ([field, value]) => !NOT_COMPARED.includes(field) && differs(before[field], value),
  );
}
const asFields = ({ label, NodeFields }: NodeRecord): Fields => ({ ...NodeFields, label });

export function compareList<T extends Item>(
  loaded: readonly T[],
  input: readonly T[],
  parent: NodeRecord,
  graphNodes: readonly (NodeRecord | null)[],
): Comparison<T>[] {
  const inGraph = new Map(graphNodes.flatMap((node) => (node ? [[node.NodeFields.noteLevelID, node]] : [])));
  const byID = (items: readonly T[]) => new Map(items.map((item) => [item.noteLevelID, item]));
  const [loadedByID, inputByID] = [byID(loaded), byID(input)];
  const compared = input.map((inputNode): Comparison<T> => {
    const loadedNode = loadedByID.get(inputNode.noteLevelID);
    const graphDbNode = inGraph.get(inputNode.noteLevelID);
    if (!graphDbNode) return { status: loadedNode ? 'notInGraphDb' : 'added', inputNode, parent };
    const isMeant = !loadedNode || isChanged(loadedNode as unknown as Fields, inputNode);
    const status = isMeant && isChanged(asFields(graphDbNode), inputNode) ? 'modified' : 'same';
    return { status, inputNode, parent, graphDbNode, ...(loadedNode && { loadedNode }) };
  });
  for (const loadedNode of loaded) {
    const graphDbNode = inGraph.get(loadedNode.noteLevelID);
    if (graphDbNode && !inputByID.has(loadedNode.noteLevelID))
      compared.push({ status: 'deleted', loadedNode, graphDbNode });
  }
  return compared;
}

/**
 * Returns the fields that the user has changed. The fields of each group belong together: a due date without its time
 * zone would be another date.
 */
export function changedFields<T extends Item>(
  { inputNode, loadedNode, graphDbNode }: Comparison<T>,
  groups: readonly (readonly string[])[],
): Record<string, unknown> {
  const before = loadedNode ? (loadedNode as unknown as Fields) : asFields(graphDbNode!);
  const after = inputNode as unknown as Fields;
  return pick(after, ...changedTogether(groups, (name) => differs(before[name], after[name])));
}
