/*
 * Defines notes and their attachments, and derives from each node the values by which it can be
 * found. Some index values are copied from fields, others are computed: whether a note is in the
 * trash, has a reminder, or lies in a workspace or stack directly or through its notebook. The
 * last of these needs a value of another node, which it gets through the lookups that the notebook
 * index offers. The container and tag modules use the note definition while they load, so this
 * module names their types by constant and must not import them.
 */
import { firstStashEntry } from '../../../core/stash';
import { attributesInGraph } from '../../../protocol/noteAttributes';
import { CoreEntityTypes } from '../../contracts/constants';
import {
  EdgeConstraint,
  EdgeType,
  type IndexResolver,
  type IndexValue,
  type NodeIndexConfig,
  type NodeRecord,
  type NodeTypeDef,
  SyncSource,
} from '../../contracts/graph';
import {
  buildNodeIndexConfiguration,
  columns,
  getIndexByResolverForEdge,
  getIndexByResolverForPrimitives,
  sortKeys,
} from '../indexing';
import { BlobBaseSchema, BlobCache, BlobSchema } from './blob';

/**
 * Shared by creator and lastEditor. It is optional, so code that follows either edge must cope
 * with a note that has none.
 */
const toProfile = { constraint: EdgeConstraint.OPTIONAL, type: EdgeType.LINK, to: CoreEntityTypes.Profile };

/**
 * The schema holds only the hash, size and address of the content; the text is the cached field
 * "content.content", which counts as valid only while hash and size stay the same. The callback
 * for Attributes makes each one optional, so "string" becomes "string?". The parent and tags edges
 * name two ports each, one for live notes and one for trash. The counts of notebooks and tags read
 * the first, "children" and "refs", so these names must stay in step with them.
 */
export const noteTypeDef = {
  name: CoreEntityTypes.Note,
  syncSource: SyncSource.THRIFT,
  schema: {
    isMetadata: 'boolean',
    isUntitled: 'boolean',
    deleted: 'timestamp?',
    created: 'timestamp',
    updated: 'timestamp',
    isExternal: 'boolean',
    content: BlobSchema,
    thumbnailUrl: 'url?',
    shareUrlPlaceholder: 'string',
    contentDownloaded: 'boolean',
    Attributes: attributesInGraph(({ type }) => `${type}?`),
    noteResourceCountMax: 'number?',
    uploadLimit: 'number?',
    resourceSizeMax: 'number?',
    noteSizeMax: 'number?',
    uploaded: 'number?',
    internal_shareCountProfiles: 'map<number>',
  },
  cache: {
    ...BlobCache('content', 0),
    'content.editSequenceNumber': { type: 'int', allowStale: true, defaultValue: 0 },
    // The first words of the text, valid only for that text.
    snippet: { type: 'string?', allowStale: true, dependentFields: ['content.hash'] },
    // The public address. It changes each time that the note is published.
    shareUrl: { type: 'string?', allowStale: false, dependentFields: ['Attributes.Share.shareDate'] },
  },
  edges: {
    parent: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.ANCESTRY,
      from: {
        type: [CoreEntityTypes.Notebook, CoreEntityTypes.Workspace],
        constraint: EdgeConstraint.MANY,
        denormalize: ['children', 'childrenInTrash'],
      },
    },
    sourceNote: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.LINK,
      from: { type: CoreEntityTypes.Note, constraint: EdgeConstraint.MANY },
    },
    tags: {
      constraint: EdgeConstraint.MANY,
      type: EdgeType.LINK,
      to: {
        type: CoreEntityTypes.Tag,
        constraint: EdgeConstraint.MANY,
        denormalize: ['refs', 'refsInTrash'],
      },
    },
    creator: toProfile,
    lastEditor: toProfile,
  },
} as const satisfies NodeTypeDef;

/**
 * Adds the NodeFields prefix: field('created') reads NodeFields.created, and the reminder fields
 * pass their whole path below it. The label is not a schema field, so it can't be read this way.
 */
const field = (...path: string[]) => getIndexByResolverForPrimitives(noteTypeDef, ['NodeFields', ...path]);
/**
 * Makes an index value from a computed yes or no. The result is wrapped in a list because a
 * resolver may yield several values for one node.
 */
const flag = (name: string, resolver: (node: NodeRecord) => boolean): IndexResolver => ({
  schemaType: 'boolean',
  graphqlPath: name,
  resolver: (node) => [resolver(node)],
});
/**
 * Each value may be absent or null, so the callers below test for truth instead of comparing with
 * one of the two.
 */
type Reminder = {
  reminderOrder?: number | null;
  reminderTime?: number | null;
  reminderDoneTime?: number | null;
};
/**
 * Falls back to an empty object if the note has no attributes or no reminder, so callers can read
 * the fields without checks. The cast is not verified at run time.
 */
const reminder = (node: NodeRecord): Reminder =>
  (node.NodeFields.Attributes as { Reminder?: Reminder } | undefined)?.Reminder ?? {};

/** The note's space or stack: that of the note itself, or of its notebook. */
const container = (own: string | null, lookup: string): IndexResolver => ({
  schemaType: 'ID?',
  usesLookups: true,
  via: { direction: 'inputs', port: 'parent', own, from: CoreEntityTypes.Notebook, lookup },
  // With own set to Workspace, a note directly in workspace W gives W, and a note in a notebook
  // gives that notebook's parent. With own null, as for stacks, the first comparison can't match,
  // so a note directly in a workspace gives null and only a notebook can supply a stack. The "via"
  // entry describes this same path as data, so the two must be changed together.
  resolver: (node, lookups): IndexValue[] => {
    const edge = firstStashEntry(node.inputs.parent);
    // A note without a parent gives one null value, not an empty list.
    if (!edge) return [null];
    if (edge.srcType === own) return [edge.srcID];
    if (edge.srcType !== CoreEntityTypes.Notebook) return [null];
    // The note knows only the ID of its notebook, so the value has to come from there. The name
    // must be among the lookups of the notebook index, which lists "parent" and "stack".
    return [lookups.lookup({ id: edge.srcID, type: edge.srcType }, lookup)];
  },
});

/**
 * Shared by the trash, non-trash and parent queries. The last edited note comes first by default.
 */
const orderBy = {
  sort: { label: sortKeys('label'), created: sortKeys('-created'), updated: sortKeys('-updated') },
  defaultValue: 'updated',
};
const outsideTrash = [{ field: 'inTrash', value: false }];
/**
 * The six indexes are three orders, each with and without a parent. NotesInParent sorted by label,
 * for example, fixes inTrash to false and the parent to the given one, then runs along
 * allNotesForParentLabel. Since inTrash is the first column of each, a query has to fix it to use
 * them from the start. A new order needs both variants.
 */
export const noteIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(noteTypeDef, {
  indexResolvers: {
    label: getIndexByResolverForPrimitives(noteTypeDef, ['label']),
    created: field('created'),
    updated: field('updated'),
    deleted: field('deleted'),
    parent: getIndexByResolverForEdge(noteTypeDef, ['edges', 'parent']),
    sourceNote: getIndexByResolverForEdge(noteTypeDef, ['edges', 'sourceNote']),
    tags: {
      schemaType: 'EntityRef?',
      edgeTypes: [CoreEntityTypes.Tag],
      ends: { direction: 'outputs', port: 'tags', isMany: true },
      // Gives one value for each tag, so a note with two tags is found under both and a note
      // without tags gives an empty list. The note is the source of these edges, hence dstID; for
      // the parent edge it is the destination, and srcID is read.
      resolver: (node) => Object.values(node.outputs.tags ?? {}).map((edge) => edge.dstID),
    },
    inTrash: flag('inTrash', (node) => Boolean(node.NodeFields.deleted)),
    // A reminder without a date only has an order. A time of 0 means "no date", too.
    hasReminder: flag('hasReminder', (node) => {
      const { reminderOrder, reminderTime } = reminder(node);
      // An order of 5 without a time gives true; 0, null or absent for both gives false. The done
      // time plays no part, so a reminder that is done still counts as one.
      return Boolean(reminderOrder) || Boolean(reminderTime);
    }),
    reminderTime: field('Attributes', 'Reminder', 'reminderTime'),
    reminderOrder: field('Attributes', 'Reminder', 'reminderOrder'),
    reminderIsDone: flag('reminderIsDone', (node) => Boolean(reminder(node).reminderDoneTime)),
    source: field('Attributes', 'Source', 'source'),
    containerWorkspace: container(CoreEntityTypes.Workspace, 'parent'),
    containerStack: container(null, 'stack'),
  },
  indexes: {
    allNotesForParentUpdated: { index: columns('=inTrash', '=parent', '-updated') },
    allNotesForParentCreated: { index: columns('=inTrash', '=parent', '-created') },
    allNotesForParentLabel: { index: columns('=inTrash', '=parent', 'label') },
    allNotesUpdated: { index: columns('=inTrash', '-updated') },
    allNotesCreated: { index: columns('=inTrash', '-created') },
    allNotesLabel: { index: columns('=inTrash', 'label') },
  },
  lookups: ['inTrash'],
  queries: {
    NotesInTrash: { filter: [{ field: 'inTrash', value: true }], params: { orderBy } },
    NotesNotInTrash: { filter: outsideTrash, params: { orderBy } },
    NotesInWorkspace: {
      filter: outsideTrash,
      sort: sortKeys('-updated'),
      params: { workspace: { match: { field: 'containerWorkspace' } } },
      includeFields: ['label', 'updated'],
    },
    NotesInParent: {
      filter: outsideTrash,
      params: { orderBy, parent: { match: { field: 'parent' } } },
      includeFields: ['label', 'updated'],
    },
    NotesWithReminders: {
      filter: [...outsideTrash, { field: 'hasReminder', value: true }],
      sort: sortKeys('-updated'),
    },
    NoteConflictBackups: {
      traversalName: 'conflictBackups',
      sort: sortKeys('-updated'),
      params: { sourceNote: { match: { field: 'sourceNote' } } },
      includeFields: ['inTrash'],
    },
  },
});

/**
 * The main data has a URL in its schema and no cache entry, while recognition and alternateData
 * have no URL and keep their content as cached fields. Unlike a note, an attachment must have a
 * parent. The parent has separate ports for active and inactive attachments.
 */
export const attachmentTypeDef = {
  name: CoreEntityTypes.Attachment,
  syncSource: SyncSource.THRIFT,
  schema: {
    mime: 'string',
    width: 'number',
    height: 'number',
    filename: 'string',
    isActive: 'boolean',
    data: BlobSchema,
    recognition: BlobBaseSchema,
    alternateData: BlobBaseSchema,
    applicationDataKeys: 'string[]',
    Attributes: {
      sourceURL: 'string?',
      timestamp: 'timestamp?',
      Location: { latitude: 'number?', longitude: 'number?', altitude: 'number?' },
      cameraMake: 'string?',
      cameraModel: 'string?',
      clientWillIndex: 'boolean',
    },
  },
  cache: { ...BlobCache('recognition', 256), ...BlobCache('alternateData', 256) },
  edges: {
    parent: {
      constraint: EdgeConstraint.REQUIRED,
      type: EdgeType.ANCESTRY,
      from: {
        type: CoreEntityTypes.Note,
        constraint: EdgeConstraint.MANY,
        denormalize: ['attachments', 'inactiveAttachments'],
      },
    },
  },
} as const satisfies NodeTypeDef;
/**
 * If the caller doesn't pass isActive, the default of true leaves out inactive attachments; to
 * list those, it must pass false.
 */
export const attachmentIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(attachmentTypeDef, {
  indexResolvers: {
    label: getIndexByResolverForPrimitives(attachmentTypeDef, ['label']),
    parent: getIndexByResolverForEdge(attachmentTypeDef, ['edges', 'parent']),
    isActive: getIndexByResolverForPrimitives(attachmentTypeDef, ['NodeFields', 'isActive']),
  },
  indexes: { parent: { index: columns('=parent', 'label') } },
  queries: {
    AttachmentsInNote: {
      traversalName: 'childAttachments',
      sort: sortKeys('label'),
      params: {
        note: { match: { field: 'parent' } },
        isActive: { match: { field: 'isActive' }, defaultValue: true },
      },
    },
  },
});
