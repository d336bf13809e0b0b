/** The node types for a note's tasks. All of them come on the stream. */
import { firstStashEntry } from '../../core/stash';
import {
  ReminderDateUIOption,
  ReminderStatus,
  storedTaskSettings,
  TaskEntityTypes,
  TaskStatus,
  taskFields,
} from '../../protocol/tasks';
import { CoreEntityTypes } from '../contracts/constants';
import {
  EdgeConstraint,
  type EdgeDef,
  EdgeType,
  type NodeIndexConfig,
  type NodeTypeDef,
  SyncSource,
} from '../contracts/graph';
import {
  buildNodeIndexConfiguration,
  columns,
  getIndexByResolverForEdge,
  getIndexByResolverForPrimitives,
  sortKeys,
} from '../model/indexing';

/**
 * Declares the schema and edges of four node types, each with an index configuration derived from
 * it. A definition is passed to the resolver builders, which take a path into it, and the
 * resulting resolver names are what the indexes, filters, sorts and queries below it refer to.
 * Edges also name the port on the far node, and other modules traverse by those port names. The
 * literal types of the definitions feed the interface at the end, so a schema change also alters
 * the field types.
 */
const { Note, Profile } = CoreEntityTypes;
const common = { syncSource: SyncSource.VANTLE, vantleFeatureGroup: 'Tasks', fieldValidation: {} } as const;
const times = { created: 'timestamp', updated: 'timestamp' } as const;
const toProfile: EdgeDef = { constraint: EdgeConstraint.REQUIRED, type: EdgeType.LINK, to: Profile };

/**
 * The explicit keys come after the spreads, so they win if `taskFields` has the same name. A note
 * may have many tasks and finds them under its `tasks` port, which the trash rules and the
 * reminder transfer traverse by that string. The parent is optional, so code that starts from a
 * task must cope with none.
 */
export const taskTypeDef = {
  ...common,
  name: TaskEntityTypes.Task,
  schema: {
    ...times,
    ...taskFields,
    sortWeight: 'string',
    status: Object.values(TaskStatus),
    inNote: 'boolean',
    noteLevelID: 'string',
    statusUpdated: 'timestamp?',
    taskGroupNoteLevelID: 'string',
    sourceOfChange: 'string?',
  },
  edges: {
    parent: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.ANCESTRY,
      from: { type: Note, constraint: EdgeConstraint.MANY, denormalize: 'tasks' },
    },
    creator: toProfile,
    lastEditor: toProfile,
  },
} as const satisfies NodeTypeDef;
/**
 * The name is a plain string, so a misspelt field is not caught by this helper's signature.
 */
const taskField = (name: string) => getIndexByResolverForPrimitives(taskTypeDef, ['NodeFields', name]);
/**
 * Each column, filter and sort field must have a resolver of the same name here. For example,
 * `byDueDate` combines `isNoteInTrash`, `status` and `dueDate`, and the first of these is not a
 * field of the task at all. `TasksInNote` needs a parent, may narrow by status, and filters on the
 * same `inNote` condition that `listed` states.
 */
export const taskIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(taskTypeDef, {
  indexResolvers: {
    parent: getIndexByResolverForEdge(taskTypeDef, ['edges', 'parent']),
    label: getIndexByResolverForPrimitives(taskTypeDef, ['label']),
    sortWeight: { ...taskField('sortWeight'), isRank: true },
    status: taskField('status'),
    taskGroupNoteLevelID: taskField('taskGroupNoteLevelID'),
    dueDate: taskField('dueDate'),
    flag: taskField('flag'),
    inNote: taskField('inNote'),
    creator: getIndexByResolverForEdge(taskTypeDef, ['edges', 'creator']),
    isNoteInTrash: {
      schemaType: 'boolean?',
      graphqlPath: 'isNoteInTrash',
      usesLookups: true,
      via: { direction: 'inputs', port: 'parent', own: null, from: Note, lookup: 'inTrash' },
      // The value belongs to the note, so it is fetched through the lookup that `via` describes. A
      // task under note n1 yields a one-element array with the `inTrash` of n1; a task without a
      // parent yields `[null]`, which is why the type is `boolean?`.
      resolver: (node, lookups) => {
        const edge = firstStashEntry(node.inputs.parent);
        return [edge ? lookups.lookup({ id: edge.srcID, type: Note }, 'inTrash') : null];
      },
    },
  },
  indexes: {
    label: { index: columns('label') },
    status: { index: columns('=status') },
    parentIndex: { index: columns('=parent', 'label') },
    byDueDate: { index: columns('=isNoteInTrash', '=status', 'dueDate') },
  },
  // The others are in a copy of their note, whose text alone shows them by now.
  listed: [{ field: 'inNote', value: true }],
  queries: {
    TasksInNote: {
      traversalName: 'descendentTasks',
      filter: [{ field: 'inNote', value: true }],
      sort: sortKeys('-sortWeight'),
      params: {
        parent: { match: { field: 'parent' } },
        status: { match: { field: 'status' }, optional: true },
      },
      includeFields: ['status', 'taskGroupNoteLevelID'],
    },
  },
});

/**
 * A reminder must have a task as its source, and the task lists its reminders under the
 * `reminders` port. The extra `'?'` in `status` does for the list of values what the suffix does
 * in `'string?'`.
 */
export const reminderTypeDef = {
  ...common,
  name: TaskEntityTypes.Reminder,
  schema: {
    ...times,
    reminderDate: 'timestamp?',
    reminderDateUIOption: Object.values(ReminderDateUIOption),
    timeZone: 'string?',
    dueDateOffset: 'number?',
    noteLevelID: 'string',
    sourceOfChange: 'string?',
    status: [...Object.values(ReminderStatus), '?'],
  },
  edges: {
    source: {
      constraint: EdgeConstraint.REQUIRED,
      type: EdgeType.ANCESTRY,
      from: { type: TaskEntityTypes.Task, constraint: EdgeConstraint.MANY, denormalize: 'reminders' },
    },
  },
} as const satisfies NodeTypeDef;
const reminderField = (name: string) =>
  getIndexByResolverForPrimitives(reminderTypeDef, ['NodeFields', name]);
/**
 * Nothing sorts or filters by `source` and `updated`; they have resolvers because the query
 * returns them through `includeFields`. The optional time range applies to `reminderDate`, the
 * same field that gives the order.
 */
export const reminderIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(reminderTypeDef, {
  indexResolvers: {
    source: getIndexByResolverForEdge(reminderTypeDef, ['edges', 'source']),
    reminderDate: reminderField('reminderDate'),
    updated: reminderField('updated'),
  },
  queries: {
    Reminders: {
      sort: sortKeys('reminderDate'),
      params: { reminderTimeRange: { range: { field: 'reminderDate' }, optional: true } },
      includeFields: ['source', 'updated'],
    },
  },
});

/**
 * The link runs from the settings to the note, and the note sees it under
 * `taskUserSettingsForDefaultNote`. The rule for deleted notes traverses that port by name, so
 * both must change together.
 */
export const taskUserSettingsDef = {
  ...common,
  name: TaskEntityTypes.TaskUserSettings,
  schema: {
    ...times,
    ...storedTaskSettings,
    pinDefaultTaskNote: 'boolean?',
  },
  edges: {
    defaultTaskNote: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.LINK,
      to: {
        type: Note,
        constraint: EdgeConstraint.OPTIONAL,
        denormalize: 'taskUserSettingsForDefaultNote',
      },
    },
  },
} as const satisfies NodeTypeDef;
/**
 * The label belongs to the node itself, so its path has no `NodeFields`.
 */
export const taskUserSettingsIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(taskUserSettingsDef, {
  indexResolvers: { label: getIndexByResolverForPrimitives(taskUserSettingsDef, ['label']) },
  indexes: { label: { index: columns('label') } },
});

/**
 * A note has at most one of these, while each of these needs its note. `taskGroupNoteLevelIDs` is
 * optional, and a migration fills it from the older `taskGroups` only where it is still missing.
 */
export const noteContentInfoTypeDef = {
  ...common,
  name: TaskEntityTypes.NoteContentInfo,
  schema: { ...times, taskGroupNoteLevelIDs: 'string[]?', sourceOfChange: 'string?' },
  edges: {
    parent: {
      constraint: EdgeConstraint.REQUIRED,
      type: EdgeType.ANCESTRY,
      from: { type: Note, constraint: EdgeConstraint.OPTIONAL, denormalize: 'noteContentInfo' },
    },
  },
} as const satisfies NodeTypeDef;
export const noteContentInfoIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(
  noteContentInfoTypeDef,
  {
    indexResolvers: { parent: getIndexByResolverForEdge(noteContentInfoTypeDef, ['edges', 'parent']) },
    indexes: { parent: { index: columns('=parent') } },
    queries: { NoteContentInfoAll: { includeFields: ['parent'] } },
  },
);

/**
 * Declaration merging adds the fields of these types to the shared interface, with no effect at
 * run time. A new definition must join this union for its fields to be typed.
 */
declare module '../contracts/graph' {
  interface FieldsByType
    extends FieldsOf<
      typeof taskTypeDef | typeof reminderTypeDef | typeof taskUserSettingsDef | typeof noteContentInfoTypeDef
    > {}
}
