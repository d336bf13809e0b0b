/*
 * Defines the nodes by which a user arranges and finds things: tags, stacks, saved searches and
 * shortcuts. Tags form a tree and are ordered by label or by how many notes use them, a count
 * taken from the note's tags edge. Stacks and saved searches need only a list by label and share
 * one helper for it. A shortcut points to one of several node types and keeps its own place in the
 * list.
 */
import { CoreEntityTypes } from '../../contracts/constants';
import {
  EdgeConstraint,
  EdgeType,
  type NodeIndexConfig,
  type NodeTypeDef,
  SyncSource,
} from '../../contracts/graph';
import {
  buildNodeIndexConfiguration,
  columns,
  getIndexByResolverForDenormalizedEdgeCount,
  getIndexByResolverForEdge,
  getIndexByResolverForPrimitives,
  sortKeys,
} from '../indexing';
import { stackLabelRule, tagLabelRule } from '../labelRules';
import { noteTypeDef } from './note';

/**
 * The schema is empty because a tag has nothing beyond its label, which belongs to the node
 * itself, and its edges. The parent is another tag, and it is optional, so a tag without one is at
 * the top of the tree.
 */
export const tagTypeDef = {
  name: CoreEntityTypes.Tag,
  syncSource: SyncSource.THRIFT,
  schema: {},
  fieldValidation: { label: tagLabelRule },
  edges: {
    parent: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.LINK,
      from: { type: CoreEntityTypes.Tag, constraint: EdgeConstraint.MANY, denormalize: 'children' },
    },
  },
} as const satisfies NodeTypeDef;
/**
 * The second key settles ties: of two tags with the same label, the one with more notes comes
 * first, and tags with equal counts go by label.
 */
const tagOrder = {
  sort: { label: sortKeys('label', '-refsCount'), refsCount: sortKeys('-refsCount', 'label') },
  defaultValue: 'label',
};
/**
 * The count reads the "refs" port of the note's tags edge, so notes under "refsInTrash" don't add
 * to it. The six indexes are the two orders of tagOrder, each for all tags, for one sync context
 * and for one parent. In Tags the parent may be left out, while TagsInSyncContext requires its
 * context and may leave out the label.
 */
export const tagIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(tagTypeDef, {
  indexResolvers: {
    label: getIndexByResolverForPrimitives(tagTypeDef, ['label']),
    parent: getIndexByResolverForEdge(tagTypeDef, ['edges', 'parent']),
    refsCount: getIndexByResolverForDenormalizedEdgeCount(
      CoreEntityTypes.Tag,
      noteTypeDef,
      ['edges', 'tags'],
      'refs',
    ),
    syncContext: {
      schemaType: 'string',
      graphqlPath: 'syncContext',
      // This is already a list, so it isn't wrapped like a single value. A tag in two contexts
      // gets two index values and is found under either.
      resolver: (node) => node.syncContexts,
    },
  },
  indexes: {
    tagListLabel: { index: columns('label', '-refsCount') },
    tagListRefCount: { index: columns('-refsCount', 'label') },
    tagsAllowedLabel: { index: columns('=syncContext', 'label', '-refsCount') },
    tagsAllowedRefCount: { index: columns('=syncContext', '-refsCount', 'label') },
    tagHierarchyLabel: { index: columns('=parent', 'label', '-refsCount', 'syncContext') },
    tagHierarchyRefCount: { index: columns('=parent', '-refsCount', 'label', 'syncContext') },
  },
  queries: {
    Tags: {
      traversalName: 'childTags',
      params: { orderBy: tagOrder, parent: { match: { field: 'parent' }, optional: true } },
      includeFields: ['syncContext'],
    },
    TagsInSyncContext: {
      internalOnly: true,
      params: {
        orderBy: tagOrder,
        syncContext: { match: { field: 'syncContext' } },
        label: { match: { field: 'label' }, optional: true },
      },
      includeFields: ['label'],
    },
  },
});

/**
 * The rule applies when the number of notebooks reaches 0. Its path uses the port name that the
 * notebook's stack edge sets with "denormalize", so both must be renamed together.
 */
export const stackTypeDef = {
  name: CoreEntityTypes.Stack,
  syncSource: SyncSource.THRIFT,
  schema: {},
  fieldValidation: { label: stackLabelRule },
  autoDelete: { path: ['outputs', 'notebooks'], value: 0 },
} as const satisfies NodeTypeDef;
/**
 * The query name becomes the key in queries, so it must be the name under which callers ask for
 * the list.
 */
const byLabel = (type: NodeTypeDef, query: string): NodeIndexConfig =>
  buildNodeIndexConfiguration(type, {
    indexResolvers: { label: getIndexByResolverForPrimitives(type, ['label']) },
    queries: { [query]: { sort: sortKeys('label') } },
  });
export const stackIndexConfig = byLabel(stackTypeDef, 'Stacks');

export const savedSearchTypeDef = {
  name: CoreEntityTypes.SavedSearch,
  syncSource: SyncSource.THRIFT,
  schema: { query: 'string' },
} as const satisfies NodeTypeDef;
export const savedSearchIndexConfig = byLabel(savedSearchTypeDef, 'SavedSearches');

/**
 * The edge is optional at both ends: a shortcut has at most one source, and a source has at most
 * one shortcut.
 */
export const shortcutTypeDef = {
  name: CoreEntityTypes.Shortcut,
  syncSource: SyncSource.THRIFT,
  schema: { sortOrder: 'string' },
  edges: {
    source: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.LINK,
      from: {
        type: [
          CoreEntityTypes.Note,
          CoreEntityTypes.Notebook,
          CoreEntityTypes.Stack,
          CoreEntityTypes.Workspace,
          CoreEntityTypes.Tag,
          CoreEntityTypes.SavedSearch,
        ],
        constraint: EdgeConstraint.OPTIONAL,
        denormalize: 'shortcut',
      },
    },
  },
} as const satisfies NodeTypeDef;
/**
 * The resolver is the usual one for a field, copied with isRank added. The label only decides
 * between shortcuts with the same sortOrder.
 */
export const shortcutIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(shortcutTypeDef, {
  indexResolvers: {
    sortOrder: {
      ...getIndexByResolverForPrimitives(shortcutTypeDef, ['NodeFields', 'sortOrder']),
      isRank: true,
    },
    label: getIndexByResolverForPrimitives(shortcutTypeDef, ['label']),
    source: getIndexByResolverForEdge(shortcutTypeDef, ['edges', 'source']),
  },
  queries: { Shortcuts: { sort: sortKeys('sortOrder', 'label'), includeFields: ['source'] } },
});
