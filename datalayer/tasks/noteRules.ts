/** Mutes the reminders of a note while it is in the trash, and tells the service what happens to the note. */
import { createLogger } from '../../core/logger';
import { ReminderStatus, reminderStatusFor, TaskEntityTypes } from '../../protocol/tasks';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphChangeOp, MutationRule } from '../contracts/graph';
import { link, modify, ref } from '../model/mutators/common';
import { NOTE_DELETED } from './exportData';
import { updateReminderStatus } from './taskMutators';

/**
 * Reacts to updates and deletions of notes by returning extra operations. When an update changes
 * whether the note is in the trash, the rule walks to its tasks and lets their reminders follow;
 * when the note is deleted, the other rule deals with the settings that name it as default. Both
 * finish with a custom command that carries the note's ID.
 */
const logger = createLogger('vellora:tasks');
const { Note } = CoreEntityTypes;
const { Task, TaskUserSettings } = TaskEntityTypes;
const command = (commandName: string, noteID: string): GraphChangeOp => ({
  changeType: 'Custom',
  commandName,
  params: { noteID },
});

export const ReminderStatusContainmentRules: readonly MutationRule[] = [
  {
    on: 'Node:UPDATE',
    where: { type: Note },
    when: 'Always',
    async getExtraOps(trc, ctx, op) {
      if (op.changeType !== 'Node:UPDATE') return [];
      const deleted = op.node.NodeFields?.deleted;
      // An update that leaves `deleted` alone has it undefined and is ignored, as are falsy values
      // such as 0. Null means the note comes back, and a truthy value means it goes to the trash.
      if (deleted === undefined || (deleted !== null && !deleted)) return [];
      const isBack = deleted === null;
      const tasks = await ctx.traverseGraph(trc, op.nodeRef, [{ edge: ['outputs', 'tasks'], type: Task }]);
      const ids = tasks.map(({ id }) => id);
      // The traversal serves only for IDs; the full nodes are needed because the status of each
      // task decides that of its reminders.
      const nodes = ids.length ? await ctx.fetchEntities(trc, Task, ids) : [];
      const changes = await Promise.all(
        nodes.map(async (task) => {
          const ops: GraphChangeOp[] = [];
          if (!task) return ops;
          // Reminders of completed tasks stay muted when the note comes back.
          const status = isBack ? reminderStatusFor(task.NodeFields.status) : ReminderStatus.muted;
          try {
            await updateReminderStatus(ctx, trc, task.id, ops, status);
            return ops;
          } catch (error) {
            logger.warn(`The reminders of task ${task.id} could not follow its note`, error);
            // Drops whatever was collected for this task before the failure, so no half-finished
            // set is returned. Catching here also keeps `Promise.all` from rejecting, so the other
            // tasks and the command still go through.
            return [];
          }
        }),
      );
      const { id } = op.nodeRef;
      return [...changes.flat(), command(isBack ? 'taskNoteMoveFromTrash' : 'taskNoteMoveToTrash', id)];
    },
  },
];

export const TaskDeleteContainmentRules: readonly MutationRule[] = [
  {
    on: 'Node:DELETE',
    where: { type: Note },
    when: 'Always',
    async getExtraOps(trc, ctx, op) {
      if (op.changeType !== 'Node:DELETE') return [];
      const note = ref(Note, op.nodeRef.id);
      const port = 'taskUserSettingsForDefaultNote';
      const settings = await ctx.traverseGraph(trc, note, [
        { edge: ['inputs', port], type: TaskUserSettings },
      ]);
      // The links are rebuilt from the settings found through the note's port. Without any, no
      // `modify` operation is added, but the command is still returned.
      const edges = settings.map((one) => link(one, 'defaultTaskNote', note, port));
      return [...(edges.length ? [modify([], edges)] : []), command(NOTE_DELETED, note.id)];
    },
  },
];
