/** All tags in one list, where each tag is followed by those below it. */
import { GraphQLInputObjectType, GraphQLList, GraphQLNonNull } from 'graphql';
import { InvalidParameterError, NotFoundError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type { IndexValue, SortKey } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { listFilter, passesFilter } from '../../engine/graph/query';
import { place } from '../../engine/graph/rows';
import { validateDB } from '../../engine/surface/requestContext';
import { IndexMatch, IndexOrder, IndexRange } from '../../engine/surface/schema';
import { enumType, schemaToGraphQLType } from '../../engine/surface/types';
import { readRows } from '../lists';

/**
 * Answers the tag query in one of two ways. With a rootID filter, it loads nodes from that tag
 * downwards. Otherwise it reads index rows, groups them by parent, lists them depth first and
 * applies the filters last, when the levels are known. Both ways put a tag directly before those
 * below it, which lets a reader rebuild the tree from indentationLevel alone.
 */
const logger = createLogger('vellora:tags');
const { Tag } = CoreEntityTypes;

interface Entry {
  id: string;
  parentID?: string;
  /**
   * The ids of all above it, the nearest first. Empty unless the query selects them: for each entry, they would take the square
   * of their number.
   */
  parents: string[];
  /**
   * 0 for a tag at the top of the result, and one more for each step down.
   */
  indentationLevel: number;
  label: string;
  refsCount: number;
  isBusiness: boolean;
  isPersonal: boolean;
  isShared: boolean;
}
interface HierarchyArgs {
  filters?: Record<string, unknown>[];
  sorts?: SortKey[];
  includeEmptyBusinessTags?: boolean;
}

/**
 * Each context sets one flag, and the vault is tested first. A tag with several contexts can have
 * several flags; one with none has all three false.
 */
const kindsOf = (contexts: readonly IndexValue[]) => {
  const kinds = { isBusiness: false, isPersonal: false, isShared: false };
  for (const context of contexts) {
    if (String(context).includes(VAULT_USER_CONTEXT)) kinds.isBusiness = true;
    else if (String(context).includes(PERSONAL_USER_CONTEXT)) kinds.isPersonal = true;
    else kinds.isShared = true;
  }
  return kinds;
};

/**
 * Walks the child edges of loaded nodes, so siblings come in the order of those edges, not in a
 * requested one. A single tag that can't be loaded fails the whole query.
 */
async function subtree(context: ResolverContext, rootID: string): Promise<Entry[]> {
  const db = validateDB(context);
  const list: Entry[] = [];
  const seen = new Set<string>();
  // Ids and results are matched by position, so a missing tag can be named in the error. Level 0
  // is the root and gets its own message.
  const emit = async (ids: readonly string[], level: number): Promise<void> => {
    const tags = await db.batchGetNodes(context, Tag, ids);
    for (const [i, tag] of tags.entries()) {
      if (!tag)
        throw new NotFoundError(
          ids[i]!,
          level ? 'Failed to find child tag in hierarchy' : 'Could not find root tag for hierarchy',
        );
      // Tags that are each other's parents lead back here. Only the first visit counts.
      if (seen.has(tag.id)) continue;
      // Marked before its children are visited; otherwise a cycle would never end.
      seen.add(tag.id);
      list.push({
        id: tag.id,
        parents: [],
        indentationLevel: level,
        label: tag.label,
        refsCount: Object.keys(tag.inputs.refs ?? {}).length,
        ...kindsOf(tag.syncContexts),
      });
      // Awaited inside the loop so that everything below this tag is listed before its next
      // sibling.
      await emit(
        Object.values(tag.outputs.children ?? {}).map((edge) => edge.dstID),
        level + 1,
      );
    }
  };
  await emit([rootID], 0);
  return list;
}

async function allTagsWithHierarchy(args: HierarchyArgs, context: ResolverContext): Promise<Entry[]> {
  const db = validateDB(context);
  const withParents = Boolean(context.querySelectionFields.AllTagsWithHierarchy?.parents);
  if (withParents)
    logger.perf('Deprecated field parents of AllTagsWithHierarchy requested; rely on indentationLevel only');
  // isSet is carried along beside the converted filter, because it selects a different test at the
  // end.
  const filters = (args.filters ?? []).map((given) => ({ ...listFilter(given), isSet: given.isSet }));
  const root = filters.findIndex(({ field }) => field === 'rootID');
  if (root >= 0) {
    // Taken out of the list, since rootID isn't a field of an entry. This path leaves the other
    // filters and the sorts aside.
    const equals = filters.splice(root, 1)[0]?.equals;
    if (typeof equals !== 'string')
      throw new InvalidParameterError('Filter for rootID must be a string match filter.');
    return subtree(context, equals);
  }
  // In a business account, tags without notes are left out unless they are asked for. The account
  // is looked up only if that matters.
  const isLimited = !args.includeEmptyBusinessTags && (await db.isBusinessAccount(context.trc));
  const given = (args.sorts ?? []).map(({ field, order }) => ({ field, order: order ?? 'ASC' }) as const);
  const rest: SortKey[] = [
    { field: 'label', order: 'ASC' },
    { field: 'refsCount', order: 'DESC' },
  ];
  // The defaults only fill in fields that weren't given. Sorting by refsCount DESC becomes
  // refsCount DESC, label ASC; no sorts at all become label ASC, refsCount DESC.
  const sorts = [...given, ...rest.filter((sort) => !given.some(({ field }) => field === sort.field))];
  const { rows, found } = readRows(context, Tag, {
    filters: isLimited ? [{ field: 'refsCount', min: 1 }] : [],
    sorts,
  });

  const byID = new Map(found.map((row) => [row.id, row]));
  const children = new Map<string, (typeof found)[number][]>();
  const top: (typeof found)[number][] = [];
  const compare = rows.compareBy(sorts);
  for (const row of found) {
    const parent = rows.value(row, 'parent') as string | null;
    // A tag whose parent isn't among the rows moves to the top. If a parent with refsCount 0 was
    // left out above, its child with refsCount 3 is listed at level 0.
    if (parent && byID.has(parent)) {
      const siblings = children.get(parent);
      if (siblings) siblings.push(row);
      else children.set(parent, [row]);
    } else top.splice(place(top, row, compare), 0, row);
  }
  const list: Entry[] = [];
  // Those still to be listed, the next one last. Tags that are each other's parents can't be reached from the top.
  const waiting: { row: (typeof found)[number]; parent?: Entry }[] = top.map((row) => ({ row })).reverse();
  // With A and B at the top and A1 and A2 below A, waiting starts as B, A. Taking A adds A2, A1,
  // so the list becomes A, A1, A2, B.
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { row, parent } = next;
    const entry: Entry = {
      id: row.id,
      parentID: parent?.id,
      parents: withParents && parent ? [parent.id, ...parent.parents] : [],
      indentationLevel: parent ? parent.indentationLevel + 1 : 0,
      label: String(rows.value(row, 'label') ?? ''),
      refsCount: Number(rows.value(row, 'refsCount') ?? 0),
      ...kindsOf(rows.values(row, 'syncContext')),
    };
    list.push(entry);
    // Reverses the stored array in place, which does no harm because each row is taken only once.
    for (const child of children.get(row.id)?.reverse() ?? []) waiting.push({ row: child, parent: entry });
  }
  if (filters.length === 0) return list;

  // Ids of tags that have to stay because something below them was kept.
  const needed = new Set<string>();
  return list
    .reverse()
    .filter((entry) => {
      // Filters read the finished entry, so they can test flags that kindsOf has derived.
      const value = (field: string) => entry[field as keyof Entry] as IndexValue;
      const isKept =
        needed.has(entry.id) ||
        filters.every((filter) =>
          typeof filter.isSet === 'boolean'
            ? Boolean(value(filter.field)) === filter.isSet
            : passesFilter([value(filter.field)], filter),
        );
      // Going backwards, a tag is met after all those below it. If only C matches in A > B > C, C
      // makes B needed and B makes A needed, so no kept entry loses its parent and the levels stay
      // right.
      if (isKept && entry.parentID) needed.add(entry.parentID);
      return isKept;
    })
    .reverse();
}

const field = (name: string, ...values: string[]) => ({
  type: new GraphQLNonNull(enumType(name, values)),
});
const TagHierarchyFilter = new GraphQLInputObjectType({
  name: 'TagHierarchyFilter',
  fields: {
    field: field('TagHierarchyFilterField', 'label', 'isBusiness', 'isPersonal', 'isShared', 'rootID'),
    isSet: { type: schemaToGraphQLType('boolean?', '', true, true) },
    min: { type: IndexRange },
    max: { type: IndexRange },
    match: { type: IndexMatch },
    prefix: { type: schemaToGraphQLType('string?', '', true, true) },
  },
});
const TagHierarchySort = new GraphQLInputObjectType({
  name: 'TagHierarchySort',
  fields: { field: field('TagHierarchySortField', 'label', 'refsCount'), order: { type: IndexOrder } },
});
/**
 * parentID isn't offered here; it only serves the filtering above.
 */
const AllTagsHierarchy = schemaToGraphQLType(
  {
    id: 'ID',
    parents: 'ID[]',
    indentationLevel: 'number',
    label: 'string',
    refsCount: 'number',
    isBusiness: 'boolean',
    isPersonal: 'boolean',
    isShared: 'boolean',
  },
  'AllTagsHierarchy',
  false,
);

export const tagHierarchyPlugin: ResolverEntry = {
  type: new GraphQLNonNull(new GraphQLList(AllTagsHierarchy)),
  args: {
    filters: { type: new GraphQLList(TagHierarchyFilter) },
    sorts: { type: new GraphQLList(TagHierarchySort) },
    includeEmptyBusinessTags: { type: schemaToGraphQLType('boolean?', '', true, true) },
  },
  resolve: (_parent, args: HierarchyArgs, context) => allTagsWithHierarchy(args, context),
};
