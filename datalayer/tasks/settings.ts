/** The user's settings for tasks, and the note for tasks that are created without one. */
import { InvalidParameterError, MissingParameterError } from '../../core/errors';
import { uuid } from '../../core/ids';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { serviceGuid } from '../../protocol/ids';
import {
  getDefaultTaskNoteSeed,
  getTaskUserSettingsIdByUserId,
  storedTaskSettings,
  TaskDeterministicIdGenerator,
  TaskEntityTypes,
  taskSettingsFields,
} from '../../protocol/tasks';
import { SNARFER_NOTE_HEAD, taskGroupBlock } from '../../qdml';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphChangeOp, MutatorContext } from '../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../contracts/plugins';
import { getCurrentUserNode, storeOf, validateDB } from '../engine/surface/requestContext';
import { type ArgsOf, operation, schemaToGraphQLType } from '../engine/surface/types';
import {
  GenericMutatorResultsSchema,
  link,
  modify,
  mutator,
  need,
  ref,
  update,
} from '../model/mutators/common';
import { commandPolicyOfNote, GraphQLPermissionContext } from '../model/policies';
import { idsFrom } from '../plugins/draftJournal';
import { getTaskUserSettingsByMutationContext } from './exportData';
import { groupForNewTasks } from './groupInText';
import { checkNoteEditPermissionByNoteId } from './permissions';

const { Note } = CoreEntityTypes;
const { TaskUserSettings } = TaskEntityTypes;
const type = 'CommandService';

/**
 * Callers must put this op before any other that touches the settings, since those refer to the
 * node by its id.
 */
async function settingsCreateOp(trc: Trace, ctx: MutatorContext): Promise<GraphChangeOp> {
  const id = await ctx.generateDeterministicID(
    trc,
    ctx.userID,
    TaskUserSettings,
    TaskDeterministicIdGenerator,
  );
  const expected = getTaskUserSettingsByMutationContext(ctx);
  // The id is derived in two ways, once by the generator and once from the context. Lookups and
  // updates use the second, so if the two differed, they would address another node than the one
  // created here.
  if (id[1] !== expected)
    throw new Error(`Inconsistent taskUserSettingsID: expected<${expected}>, but actual<${id[1]}>`);
  const fields = { label: 'USER_TASK_SETTINGS_LABEL', created: ctx.timestamp, updated: ctx.timestamp };
  const node = ctx.createEntity(ref(TaskUserSettings, id[1]), fields, ctx.userID);
  return { changeType: 'Node:CREATE', node, id };
}

const taskUserSettingsUpsert = mutator({
  type,
  needs: {},
  takes: taskSettingsFields,
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, settings) {
    const node = ref(TaskUserSettings, getTaskUserSettingsByMutationContext(ctx));
    // The node is created on first use. The update follows in either case, so the creation needs
    // no settings of its own.
    const ops = (await ctx.fetchEntity(trc, node)) ? [] : [await settingsCreateOp(trc, ctx)];
    ops.push(update(ctx, node, settings));
    return { results: { result: node.id }, ops };
  },
});

const taskUserSettingsSetDefaultTaskNote = mutator({
  type,
  needs: { noteID: 'ID' },
  takes: { pinDefaultTaskNote: 'boolean' },
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, { noteID, pinDefaultTaskNote }) {
    const note = await need(trc, ctx, ref(Note, noteID), 'missing note in set as default');
    await checkNoteEditPermissionByNoteId(trc, ctx, noteID);
    const settings = ref(TaskUserSettings, getTaskUserSettingsByMutationContext(ctx));
    // Names the edge by its source and port, without a destination, so the old default note
    // needn't be known to be unlinked.
    const port = { srcID: settings.id, srcType: settings.type, srcPort: 'defaultTaskNote' };
    // Order matters: the old link goes, or the node comes into being, before the new link is made.
    // A node that is just being created has no old link to remove.
    const ops = [
      (await ctx.fetchEntity(trc, settings)) ? modify([], [port]) : await settingsCreateOp(trc, ctx),
      modify([link(settings, 'defaultTaskNote', note, 'taskUserSettingsForDefaultNote')]),
      update(ctx, settings, { pinDefaultTaskNote }),
    ];
    return { results: { result: settings.id }, ops };
  },
});
export const settingsMutators = { taskUserSettingsSetDefaultTaskNote, taskUserSettingsUpsert };

// ---------------------------------------------------------------------------------------------- reading

const NOT_SIGNED_IN = 'Must be authenticated to work with tasks';

/**
 * Shared by the query and by the creation of the default note. A user without stored settings is
 * no error: settings and note are null then, and noteID is undefined.
 */
async function readSettings(context: ResolverContext) {
  const db = validateDB(context, NOT_SIGNED_IN);
  const user = await getCurrentUserNode(context);
  const userID = user.NodeFields.internal_userID;
  const settings = await db.getNode(context, ref(TaskUserSettings, getTaskUserSettingsIdByUserId(userID)));
  const noteID = firstStashEntry(settings?.outputs.defaultTaskNote)?.dstID;
  // The note can be null although noteID is set, when the link exists but the graph has no such
  // note.
  const note = noteID === undefined ? null : await db.getNode(context, ref(Note, noteID));
  // The seed depends on the user and on the time the settings were last updated, so devices that
  // hold the same settings arrive at the same seed.
  const seed = getDefaultTaskNoteSeed(userID, settings?.NodeFields.updated);
  return { settings, seed, noteID, note };
}

export const getTaskUserSettings: ResolverEntry = {
  description: 'Getting the TaskUserSetting for the current user.',
  args: {},
  type: schemaToGraphQLType(
    {
      id: 'ID',
      type: 'string',
      defaultTaskNoteId: 'ID?',
      defaultTaskNoteLabel: 'string?',
      ...storedTaskSettings,
      pinDefaultTaskNote: 'boolean?',
    },
    'getTaskUserSettingsResult',
  ),
  async resolve(_parent, _args, context) {
    const { settings, noteID, note } = await readSettings(context);
    // Null tells the client that nothing has been stored yet, as opposed to settings with default
    // values.
    if (!settings) return null;
    const stored: Record<string, unknown> = settings.NodeFields;
    // The schema serves as the list of names here, and its types choose the default: an unset
    // pinDefaultTaskNote is reported as false, an unset field that isn't boolean as null.
    const values = Object.entries({ ...taskSettingsFields, pinDefaultTaskNote: 'boolean' }).map(
      // A switch that was never touched is off.
      ([name, type]) => [name, stored[name] ?? (type === 'boolean' ? false : null)],
    );
    return {
      id: settings.id,
      type: settings.type,
      defaultTaskNoteId: noteID ?? null,
      defaultTaskNoteLabel: note?.label ?? null,
      ...Object.fromEntries(values),
    };
  },
};

// ---------------------------------------------------------------------------------------------- the default task note

const defaultNoteArgs = {
  defaultTaskNoteLabel: 'string?',
  pinDefaultTaskNote: 'boolean?',
  noteContent: 'string?',
} as const;
/**
 * Marks the place where the task group is inserted, just before the note closes.
 */
const NOTE_END = '</qd-note>';

/**
 * Several devices may create this note without knowing of each other. They all create the same one, since its ids are
 * derived from the common settings.
 */
async function createDefaultTaskNote(
  context: ResolverContext,
  settingsSeed: string,
  { defaultTaskNoteLabel, pinDefaultTaskNote, noteContent }: ArgsOf<typeof defaultNoteArgs>,
): Promise<{ taskGroupID: string; defaultTaskNoteID: string }> {
  const { trc } = context;
  const db = validateDB(context);
  const store = storeOf(context);
  // These are ids that the seed leads to. They are looked up before anything is created.
  const ids = await idsFrom(trc, store, settingsSeed);
  // A guest may have made a note with such an id, to read the tasks. They go into another note then.
  const isTaken = ids.some((id) => store.combined.read(null, ref(Note, id)));
  // One taken id is enough to give up the common seed. The random one makes a note that other
  // devices won't arrive at by themselves.
  const noteSeed = isTaken ? uuid() : settingsSeed;
  // Derived from the same seed as the note, so that devices which create the same note also put
  // the same group into it.
  const taskGroupID = serviceGuid(noteSeed, 0, 'TaskGroup');
  // An empty string counts as no content, too, and is replaced by an empty note.
  const content = noteContent || `${SNARFER_NOTE_HEAD}${NOTE_END}`;
  // For `<qd-note>ab</qd-note>` this is 11, so the block lands right after `ab`. The end tag must
  // be present, because -1 would cut off the last character instead. The resolver below checks
  // this for given content.
  const end = content.indexOf(NOTE_END);
  // The three mutators must run in this order, each awaited: making the note the default requires
  // that it exists and can be edited.
  const { results } = await db.runMutator(trc, 'noteCreate', {
    label: defaultTaskNoteLabel,
    noteContent: `${content.slice(0, end)}${taskGroupBlock(taskGroupID)}${content.slice(end)}`,
    source: 'task',
    noteSeed,
    isPrivate: true,
  });
  const defaultTaskNoteID = results.result as string;
  // GraphQL may deliver null for an argument, while the mutator takes an optional boolean, so null
  // is passed on as left out.
  const pin = pinDefaultTaskNote ?? undefined;
  await db.runMutator(trc, 'taskUserSettingsSetDefaultTaskNote', {
    noteID: defaultTaskNoteID,
    pinDefaultTaskNote: pin,
  });
  const groups = { noteID: defaultTaskNoteID, taskGroupNoteLevelIDs: [taskGroupID] };
  // The group is in the text already. This enters it in the note's separate list of groups as
  // well.
  await db.runMutator(trc, 'taskGroupUpsertInNoteContentInfo', groups);
  return { taskGroupID, defaultTaskNoteID };
}

/** Returns the note for new tasks and the group for them, as `taskGroupForNewTasks` does. */
export const taskGroupCreateDefaultTaskNoteUpsert: ResolverEntry = operation(
  schemaToGraphQLType(
    { success: 'boolean', result: { taskGroupID: 'string', defaultTaskNoteID: 'string' } },
    'TaskGroupCreateDefaultTaskNoteUpsertResult',
  ),
  defaultNoteArgs,
  async (args, context) => {
    if (!args)
      throw new MissingParameterError('Missing args for taskGroupCreateDefaultTaskNoteUpsert resolver');
    // Rejects content that couldn't be split at its end tag. Missing or empty content passes,
    // since it will be replaced.
    if (args.noteContent && !args.noteContent.includes(NOTE_END))
      throw new InvalidParameterError('note content is not valid!');
    // Read before anything is created, because creating the note changes the settings and the seed
    // belongs to their state before that.
    const { seed, note } = await readSettings(context);
    const rights = new GraphQLPermissionContext(context);
    // It may be in the trash, or closed to the user by now.
    if (!note || !(await commandPolicyOfNote(note.id, rights)).canEditContent)
      return { success: true, result: await createDefaultTaskNote(context, seed, args) };
    // An existing note is used as it is: the label, the content and the pin in the arguments have
    // no effect on this path.
    const taskGroupID = await groupForNewTasks(context, note.id);
    return { success: true, result: { taskGroupID, defaultTaskNoteID: note.id } };
  },
);
