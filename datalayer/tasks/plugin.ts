/*
 * Bundles everything the engine needs to handle tasks, reminders, a user's task settings and the
 * content info of notes. The entity table ties each stored type to its definition, its index and
 * the converter that turns a record from the service into nodes and edges. The plugin object hands
 * out this table together with resolvers, mutators and rules through functions. Content info also
 * has a data resolver, since a reference to it carries the id of the note and must be translated
 * before the lookup.
 */
import { TaskEntityTypes } from '../../protocol/tasks';
import { ClientVantleTypes } from '../../protocol/vantle';
import type { NodeRecord, NodeRef } from '../contracts/graph';
import type { EntityTypeEntry, Plugin, ResolverContext } from '../contracts/plugins';
import { validateDB } from '../engine/surface/requestContext';
import { ref } from '../model/mutators/common';
import {
  getNoteContentInfoNodeAndEdges,
  getReminderNodeAndEdges,
  getTaskNodeAndEdges,
  getTaskUserSettingsNodeAndEdges,
} from './converters';
import { taskGroupForNewTasks } from './groupInText';
import { inNoteTaskApplyChanges } from './inNoteSync';
import * as types from './nodeTypes';
import { ReminderStatusContainmentRules, TaskDeleteContainmentRules } from './noteRules';
import { ScheduledNotificationRules } from './notifications/operations';
import { reminderMutators } from './reminderMutators';
import { getTaskUserSettings, settingsMutators, taskGroupCreateDefaultTaskNoteUpsert } from './settings';
import { NoteContentInfoTaskGroupsResolver, TaskGroupResolver } from './taskGroupFields';
import { infoRef } from './taskGroups';
import { taskGroupMutators, taskMutators } from './taskMutators';

const { EntityType } = ClientVantleTypes;

/** The id of a reference is that of the note. */
export async function NoteContentInfoDataResolver(
  context: ResolverContext,
  node: NodeRecord | NodeRef,
): Promise<NodeRecord | null> {
  const db = validateDB(context);
  // A full record is recognised by its NodeFields and returned without a lookup. Only a bare
  // reference goes on to the store.
  if ('NodeFields' in node) return node;
  return db.getNode(context, ref(node.type, infoRef(node.id).id));
}

/**
 * The Record type makes the compiler demand an entry here for each key of TaskEntityTypes.
 */
const entityTypes: Record<keyof typeof TaskEntityTypes, EntityTypeEntry> = {
  [TaskEntityTypes.Task]: {
    typeDef: types.taskTypeDef,
    indexConfig: types.taskIndexConfig,
    vantleConverters: { [EntityType.TASK]: getTaskNodeAndEdges },
  },
  [TaskEntityTypes.Reminder]: {
    typeDef: types.reminderTypeDef,
    indexConfig: types.reminderIndexConfig,
    vantleConverters: { [EntityType.REMINDER]: getReminderNodeAndEdges },
  },
  [TaskEntityTypes.TaskUserSettings]: {
    typeDef: types.taskUserSettingsDef,
    indexConfig: types.taskUserSettingsIndexConfig,
    vantleConverters: { [EntityType.TASK_USER_SETTINGS]: getTaskUserSettingsNodeAndEdges },
  },
  [TaskEntityTypes.NoteContentInfo]: {
    typeDef: types.noteContentInfoTypeDef,
    indexConfig: types.noteContentInfoIndexConfig,
    vantleConverters: { [EntityType.NOTE_CONTENT_INFO]: getNoteContentInfoNodeAndEdges },
    dataResolver: NoteContentInfoDataResolver,
  },
};

export const getQDTaskPlugin = (): Plugin => ({
  name: 'QDTask',
  // The default note's entry is a resolver that runs several mutators one after another, so it
  // can't be listed with the mutatorDefs, which build ops for a single change.
  defineMutators: () => ({
    taskGroupCreateDefaultTaskNoteUpsert,
    taskGroupForNewTasks,
    inNoteTaskApplyChanges,
  }),
  // A name with a dot means a field of that graph type. Both of these are functions that return
  // their entry, while getTaskUserSettings is the entry itself.
  defineQueries: () => ({
    getTaskUserSettings,
    'Note.taskGroups': TaskGroupResolver,
    'NoteContentInfo.taskGroups': NoteContentInfoTaskGroupsResolver,
  }),
  entityTypes: () => entityTypes,
  // The tables are merged by name, and a later one would silently replace a mutator of the same
  // name, so names must differ across all four.
  mutatorDefs: () => ({ ...taskGroupMutators, ...reminderMutators, ...taskMutators, ...settingsMutators }),
  mutationRules: () => [
    ...ReminderStatusContainmentRules,
    ...ScheduledNotificationRules,
    ...TaskDeleteContainmentRules,
  ],
});
