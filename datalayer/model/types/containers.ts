/*
 * Defines the two node types that hold notes, workspaces and notebooks, with the value lists their
 * schemas use and the indexes and queries that list them. Links are declared on the child: a
 * notebook names its workspace and stack, and the "denormalize" names say under which port the
 * parent keeps the reverse links. The notebook index also counts the notes in each notebook, for
 * which it needs the note definition at load time. The note module must therefore not import this
 * one, or the two would form a cycle of half-loaded constants. The note indexes in turn look up a
 * notebook's parent and stack by name.
 */
import { names } from '../../../core/names';
import { isStashEmpty } from '../../../core/stash';
import { MILLIS_IN_ONE_SECOND } from '../../../core/time';
import { CoreEntityTypes } from '../../contracts/constants';
import {
  EdgeConstraint,
  EdgeType,
  type NodeIndexConfig,
  type NodeRef,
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
import { notebookLabelRule } from '../labelRules';
import { MembershipPrivilege } from './membership';
import { noteTypeDef } from './note';

/**
 * The constant and the type below share a name: the constant gives the values at run time, the
 * type is the union of its keys.
 */
export const WorkspaceType = names('INVITE_ONLY', 'DISCOVERABLE', 'OPEN');
export type WorkspaceType = keyof typeof WorkspaceType;
/**
 * The schema takes the allowed values as a list, so a value added to the names above is accepted
 * by the workspace schema without a further change.
 */
export const WorkspaceTypeSchema = Object.values(WorkspaceType);
export const WorkspaceLayoutStyle = names('LIST', 'BOARD');
export type WorkspaceLayoutStyle = keyof typeof WorkspaceLayoutStyle;
export const WorkspaceLayoutStyleSchema = Object.values(WorkspaceLayoutStyle);
/**
 * Two of these names, OPEN and DISCOVERABLE, also occur in WorkspaceType. The two lists are
 * separate: this one is for accessStatus, the other for workspaceType.
 */
export const WorkspaceAccessStatusEnum = names('OPEN', 'DISCOVERABLE', 'PENDING', 'MEMBER');
export type WorkspaceAccessStatusEnum = keyof typeof WorkspaceAccessStatusEnum;
export const WorkspaceAccessStatusSchema = Object.values(WorkspaceAccessStatusEnum);
/**
 * Written out in full because keys and values differ: the key NOTE stands for the value "Note".
 */
export const PinnedContentTypeEnum = { NOTE: 'Note', NOTEBOOK: 'Notebook', EXTERNAL: 'External' } as const;
/**
 * Takes the values, not the keys, unlike the types above. It is "Note", "Notebook" or "External";
 * with keyof alone it would be "NOTE" and so on, which never matches the stored values.
 */
export type PinnedContentTypeEnum = (typeof PinnedContentTypeEnum)[keyof typeof PinnedContentTypeEnum];
export const PinnedContentTypeSchema = Object.values(PinnedContentTypeEnum);

/** One entry of a space's pinned contents. */
export const pinnedContentDef = {
  pinID: 'string',
  uri: 'url?',
  label: 'string?',
  entity: 'EntityRef?',
  created: 'number?',
  updated: 'number?',
  sortIndex: 'number',
} as const;

/**
 * The defaultRole list comes out as READ, EDIT, MANAGE and "?", the last marking that there may be
 * no role. The cached fields all accept stale values; pinnedContents also times out after 5
 * seconds. Only the manager edge is declared here, since notebooks, notes and memberships declare
 * their own edges to the workspace.
 */
export const workspaceTypeDef = {
  name: CoreEntityTypes.Workspace,
  syncSource: SyncSource.THRIFT,
  schema: {
    description: 'string',
    workspaceType: WorkspaceTypeSchema,
    created: 'timestamp',
    updated: 'timestamp',
    viewed: 'boolean',
    defaultRole: [...Object.values(MembershipPrivilege), '?'],
    isSample: 'boolean',
    notesCount: 'number',
    notebooksCount: 'number',
    accessStatus: WorkspaceAccessStatusSchema,
    internal_shareCountProfiles: 'map<number>',
  },
  cache: {
    layoutStyle: { type: WorkspaceLayoutStyleSchema, allowStale: true },
    notebookDisplayOrder: { type: 'ID[]?', allowStale: true },
    noteDisplayOrder: { type: 'ID[]?', allowStale: true },
    pinnedContents: { type: 'unknown[]', allowStale: true, cacheTimeout: 5 * MILLIS_IN_ONE_SECOND },
  },
  edges: {
    manager: { constraint: EdgeConstraint.REQUIRED, type: EdgeType.VIEW, to: CoreEntityTypes.Profile },
  },
} as const satisfies NodeTypeDef;
/**
 * The one query has a fixed order, by label, and is marked to be cached in memory.
 */
export const workspaceIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(workspaceTypeDef, {
  indexResolvers: {
    label: getIndexByResolverForPrimitives(workspaceTypeDef, ['label']),
    created: getIndexByResolverForPrimitives(workspaceTypeDef, ['NodeFields', 'created']),
    updated: getIndexByResolverForPrimitives(workspaceTypeDef, ['NodeFields', 'updated']),
  },
  queries: { Workspaces: { cacheInMemory: true, sort: sortKeys('label') } },
});

/**
 * The names under "denormalize" are relied on elsewhere. A stack's autoDelete rule reads its
 * "notebooks" port, so renaming that port here would leave the rule looking at the wrong place.
 * Both container edges are optional: a notebook can be outside a workspace and outside a stack.
 * The accept status of memberships is cached for 30 seconds but may be served stale.
 */
export const notebookTypeDef = {
  name: CoreEntityTypes.Notebook,
  syncSource: SyncSource.THRIFT,
  schema: {
    created: 'timestamp',
    updated: 'timestamp',
    isPublished: 'boolean',
    inWorkspace: 'boolean',
    isExternal: 'boolean',
    reminderNotifyEmail: 'boolean',
    reminderNotifyInApp: 'boolean',
    markedForOffline: 'boolean',
    contentDownloaded: 'boolean?',
    isPartialNotebook: 'boolean',
    internal_shareCountProfiles: 'map<number>',
    internal_linkedNotebookParams: 'unknown',
  },
  fieldValidation: { label: notebookLabelRule },
  cache: {
    displayColor: { type: 'int?', allowStale: true },
    noteDisplayOrder: { type: 'ID[]?', allowStale: true },
    internal_membershipsAcceptStatus: {
      type: 'map<boolean>',
      allowStale: true,
      cacheTimeout: 30 * MILLIS_IN_ONE_SECOND,
    },
  },
  edges: {
    parent: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.ANCESTRY,
      from: { type: CoreEntityTypes.Workspace, constraint: EdgeConstraint.MANY, denormalize: 'children' },
    },
    stack: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.VIEW,
      from: { type: CoreEntityTypes.Stack, constraint: EdgeConstraint.MANY, denormalize: 'notebooks' },
    },
    creator: { constraint: EdgeConstraint.OPTIONAL, type: EdgeType.LINK, to: CoreEntityTypes.Profile },
  },
} as const satisfies NodeTypeDef;
/**
 * The path starts at the node. The label lies on the node itself, so its path has one part; schema
 * fields lie under NodeFields and need two.
 */
const primitive = (...path: string[]) => getIndexByResolverForPrimitives(notebookTypeDef, path);
/**
 * In an index, columns with "=" are matched exactly and come first, and the rest give the order.
 * For a stack's notebooks by label, stackByLabel fixes the stack and then runs by label. Each
 * index ends with childrenCount, which the list queries include in their results. That count comes
 * from the "children" port of the note's parent edge, so notes under "childrenInTrash" are not in
 * it. The note indexes read "parent" and "stack" through the lookups listed here; removing either
 * name breaks containerWorkspace or containerStack.
 */
export const notebookIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(notebookTypeDef, {
  indexResolvers: {
    creator: getIndexByResolverForEdge(notebookTypeDef, ['edges', 'creator']),
    label: primitive('label'),
    created: primitive('NodeFields', 'created'),
    updated: primitive('NodeFields', 'updated'),
    stack: getIndexByResolverForEdge(notebookTypeDef, ['edges', 'stack']),
    parent: getIndexByResolverForEdge(notebookTypeDef, ['edges', 'parent']),
    childrenCount: getIndexByResolverForDenormalizedEdgeCount(
      CoreEntityTypes.Notebook,
      noteTypeDef,
      ['edges', 'parent'],
      'children',
    ),
    markedForOffline: primitive('NodeFields', 'markedForOffline'),
    contentDownloaded: primitive('NodeFields', 'contentDownloaded'),
    hasStack: {
      schemaType: 'boolean',
      graphqlPath: 'hasStack',
      // A resolver returns a list of index values, hence the one-element array. A notebook without
      // a stack edge gives [false], which is what NotebooksWithoutStack filters for, and one with
      // a stack gives [true].
      resolver: (node) => [!isStashEmpty(node.inputs.stack)],
    },
  },
  indexes: {
    label: { index: columns('label', 'childrenCount') },
    creator: { index: columns('=creator', 'label', 'childrenCount') },
    stackByLabel: { index: columns('=stack', 'label', 'childrenCount') },
    stackByCreated: { index: columns('=stack', '-created', 'label', 'childrenCount') },
    stackByUpdated: { index: columns('=stack', '-updated', 'label', 'childrenCount') },
    parent: { index: columns('=parent', 'label', 'childrenCount') },
  },
  lookups: ['parent', 'stack'],
  queries: {
    Notebooks: {
      params: {
        orderBy: {
          sort: { label: sortKeys('label', '-updated'), updated: sortKeys('-updated', 'label') },
          defaultValue: 'label',
        },
      },
      includeFields: ['childrenCount'],
    },
    NotebooksInWorkspace: {
      traversalName: 'childNotebooks',
      sort: sortKeys('label'),
      params: { workspace: { match: { field: 'parent' } } },
      includeFields: ['childrenCount'],
    },
    NotebooksInStack: {
      traversalName: 'childNotebooks',
      filter: [{ field: 'hasStack', value: true }],
      sort: sortKeys('label'),
      params: { stack: { match: { field: 'stack' } } },
      includeFields: ['childrenCount'],
    },
    NotebooksWithoutStack: {
      filter: [{ field: 'hasStack', value: false }],
      sort: sortKeys('label'),
      includeFields: ['childrenCount'],
    },
    NotebooksParents: { cacheInMemory: true, includeFields: ['parent', 'id', 'childrenCount'] },
    NotebooksStacks: { cacheInMemory: true, includeFields: ['stack', 'id', 'childrenCount'] },
    NotebooksMarkedForOffline: {
      filter: [{ field: 'markedForOffline', value: true }],
      includeFields: ['contentDownloaded', 'childrenCount'],
    },
    NotebooksWithLabel: { params: { label: { match: { field: 'label' } } } },
  },
});

/**
 * Looks only at the type in the reference. It neither loads the node nor tells whether it exists.
 */
export const isWorkspace = (ref: NodeRef): boolean => ref.type === CoreEntityTypes.Workspace;
export const isNotebook = (ref: NodeRef): boolean => ref.type === CoreEntityTypes.Notebook;
