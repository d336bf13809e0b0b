/** The GraphQL fields for a note's task groups with their tasks. */
import { GraphQLList, GraphQLNonNull, GraphQLObjectType, GraphQLString } from 'graphql';
import { NotFoundError } from '../../core/errors';
import { TaskEntityTypes } from '../../protocol/tasks';
import { CoreEntityTypes } from '../contracts/constants';
import type { ResolverContext, ResolverEntry, TypeRegistry } from '../contracts/plugins';
import { LazyNode } from '../engine/surface/lazyNode';
import { validateDB } from '../engine/surface/requestContext';
import type { RequestContext } from '../engine/surface/schema';
import { schemaToGraphQLType } from '../engine/surface/types';
import { ref } from '../model/mutators/common';
import { groupsWith, infoRef } from './taskGroups';

interface TaskGroup {
  noteLevelID: string;
  sortWeight: string;
  sourceOfChange?: string;
  /**
   * Null if the note has no record of tasks at all, an empty array if it has tasks but none in
   * this group.
   */
  taskIDs: readonly string[] | null;
}
/** All positions have the same number of digits, so that they can be sorted as text. */
const FIRST_POSITION = 1_000_001;

/**
 * Joins three sources: the note for its edges to tasks, the info node for the stored order, and
 * the tasks for the group that each names.
 */
async function taskGroups(id: string, context: ResolverContext): Promise<TaskGroup[] | null> {
  const db = validateDB(context, 'Must be authenticated to work with tasks');
  const note = await db.getNode(context, ref(CoreEntityTypes.Note, id));
  if (!note) throw new NotFoundError(id, 'Missing note in getNoteTaskGroups');
  const info = await db.getNode(context, infoRef(id));
  // Without a stored list the answer is null, even if tasks name groups. An empty list passes, and
  // groups are then taken from the tasks.
  if (!info?.NodeFields.taskGroupNoteLevelIDs) return null;
  const { sourceOfChange } = info.NodeFields;
  const ids = note.outputs.tasks && Object.values(note.outputs.tasks).map((edge) => edge.dstID);
  // The result may have null entries for tasks that aren't there, so the code below reads them
  // with `?.`.
  const tasks = ids?.length ? await db.batchGetNodes(context, TaskEntityTypes.Task, ids) : [];
  // Groups that only tasks name come last. With a stored list of `x` and tasks in `x` and `y`, `x`
  // gets 1000001 and `y` gets 1000002.
  return groupsWith(info, tasks).map((noteLevelID, index) => ({
    noteLevelID,
    sortWeight: String(FIRST_POSITION + index),
    ...(sourceOfChange && { sourceOfChange }),
    taskIDs: ids
      ? tasks.flatMap((task) => (task?.NodeFields.taskGroupNoteLevelID === noteLevelID ? task.id : []))
      : null,
  }));
}

/**
 * A function, because the type of a task is known only once the registry has been built.
 */
export const TaskGroupResolver = ({ NodeGraphQLTypes }: TypeRegistry): ResolverEntry => ({
  type: new GraphQLList(
    new GraphQLObjectType<TaskGroup, RequestContext>({
      name: 'TaskGroupResult',
      fields: {
        noteLevelID: { type: new GraphQLNonNull(GraphQLString) },
        sortWeight: { type: new GraphQLNonNull(GraphQLString) },
        sourceOfChange: { type: GraphQLString },
        tasks: {
          type: new GraphQLList(new GraphQLNonNull(NodeGraphQLTypes[TaskEntityTypes.Task]!)),
          // Hands out lazy nodes by id, tied to the request's watcher, instead of the records
          // loaded above. Without a store the field is null.
          resolve: ({ taskIDs }, _args, { store, watcher }) =>
            store && taskIDs
              ? taskIDs.map((id) => new LazyNode(store.combined, watcher, ref(TaskEntityTypes.Task, id)))
              : null,
        },
      },
    }),
  ),
  args: {},
  resolve: ({ id }: { id: string }, _args, context) => taskGroups(id, context),
});

export const NoteContentInfoTaskGroupsResolver = (): ResolverEntry => ({
  type: schemaToGraphQLType('string[]?'),
  args: {},
  deprecationReason: 'Use taskGroupNoteLevelIDs',
  // Returns the stored list as it is, without the groups that only tasks name.
  resolve: ({ NodeFields }: { NodeFields: Record<string, unknown> }) => NodeFields.taskGroupNoteLevelIDs,
});
