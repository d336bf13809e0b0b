/** Tasks, their groups and reminders as they are stored, and what changes them. */
import { followDueDate } from '../../../core/dueDates';
import { LexoRankSafeMinChar } from '../../../core/ranks';
import { heirID } from '../../../protocol/ids';
import {
  getNoteContentInfoIDByNoteID,
  ReminderDateUIOption,
  reminderFields,
  reminderStatusFor,
  TaskStatus,
  taskFields,
} from '../../../protocol/tasks';
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { CommandCall } from '../../commands/commands';
import { type Audience, type Entity, isSame } from '../../commands/entities';
import { Level } from '../../desk';
import { change, freeWeight, read } from '../calls';

const { NOTE, NOTE_CONTENT_INFO, REMINDER, TASK } = ClientVantleTypes.EntityType;

interface ParentEntity {
  id: string;
  type: number;
}
export type AtService = Pick<CommandCall, 'service'>;
export const parentOf = (entity: Entity) => (entity.parentEntity as ParentEntity).id;
export const entityOf = ({ service }: AtService, id: string, type: number) =>
  service.entities.get({ id, type });

/** A note that has got the tasks of some groups from another one. */
export interface TaskCopy {
  noteID: string;
  userID: number;
  groups: readonly string[];
  /** When it was made. */
  time: number;
}
export const COPIES = 'taskCopies';
export const copiesOf = ({ service }: AtService, noteID: string): readonly TaskCopy[] =>
  service.journal.table<readonly TaskCopy[]>(COPIES).get(noteID) ?? [];

// ---------------------------------------------------------------------------------------------- groups

/**
 * A device that was away goes on with the tasks of a note that has been deleted for good. They stay with that note, where
 * they aren't shown, until the text that shows them is in another one and gets copies.
 */
export const mayChange = (call: CommandCall, noteID: string): boolean =>
  isOpen(call, noteID) || call.service.entities.hadNote(call.user, noteID);
export const isOpen = (call: CommandCall, noteID: string): boolean =>
  call.service.entities.levelOf(call.user, noteID) >= Level.EDIT && !isTakenHome(call, noteID);
/**
 * Whether the user has moved it from a business, or from somebody who shares it, to their own account. The old one is in the
 * trash, where others can read it. What the user still writes is for the new one alone.
 */
export function isTakenHome(call: CommandCall, noteID: string): boolean {
  const { service, user } = call;
  const { entities } = service;
  if (!entities.noteOf(noteID)?.deleted || entities.libraryOf(noteID) === user.id) return false;
  const moved = heirID(noteID, user.id);
  // It may have been moved on, or deleted for good.
  if (entities.noteOf(moved) || copiesOf(call, noteID).some((copy) => copy.noteID === moved)) return true;
  const isBack = entities.noteOf(heirID(moved, user.business?.vaultUserID ?? 0)) !== undefined;
  return !isBack && entities.hadNote(user, moved);
}

interface Groups {
  taskGroupNoteLevelIDs?: readonly string[];
  sourceOfChange: string;
}
export function changeGroups(call: CommandCall, noteID: string, groups: Groups): void {
  if (!mayChange(call, noteID)) return;
  const { service, user, timestamp } = call;
  const id = getNoteContentInfoIDByNoteID(noteID);
  const known = entityOf(call, id, NOTE_CONTENT_INFO);
  if (known) change(call, known, { ...groups });
  else if (groups.taskGroupNoteLevelIDs)
    service.entities.put(
      {
        ref: { id, type: NOTE_CONTENT_INFO },
        parentEntity: { id: noteID, type: NOTE },
        ownerId: user.id,
        created: timestamp,
        updated: timestamp,
        ...groups,
      },
      { note: noteID },
    );
}
/** The editor that has made the change, and needn't apply it again. */
export const sourceOf = ({ params: { sourceOfChange } }: CommandCall): string =>
  typeof sourceOfChange === 'string' ? sourceOfChange : '';
export function addGroups(
  call: CommandCall,
  noteID: string,
  groups: readonly string[],
  sourceOfChange: string,
): void {
  const info = entityOf(call, getNoteContentInfoIDByNoteID(noteID), NOTE_CONTENT_INFO);
  const known = (info?.taskGroupNoteLevelIDs as readonly string[] | undefined) ?? [];
  const taskGroupNoteLevelIDs = [...new Set([...known, ...groups])];
  if (taskGroupNoteLevelIDs.length > known.length)
    changeGroups(call, noteID, { taskGroupNoteLevelIDs, sourceOfChange });
}

// ---------------------------------------------------------------------------------------------- tasks

/**
 * Whether it was written by somebody who could no longer change the note. It is kept for a note of their own, where its
 * text goes, too.
 */
export const isLate = ({ service: { entities }, user }: CommandCall, task: Entity): boolean =>
  isSame(entities.audienceOf(task.ref)!, entities.lateAudience(user, parentOf(task)));
/** Whether only a note that goes on with its text can show it. */
export const isKeptApart = (call: CommandCall, task: Entity): boolean =>
  isLate(call, task) || call.service.entities.hadNote(call.user, parentOf(task));

/** What a task is compared by when another one comes into its note. */
export interface Neighbour {
  id: string;
  group: unknown;
  noteLevelID: unknown;
  sortWeight: string;
}
const neighbourOf = ({ ref, taskGroupNoteLevelID, noteLevelID, sortWeight }: Entity): Neighbour => ({
  id: ref.id,
  group: taskGroupNoteLevelID,
  noteLevelID,
  sortWeight: String(sortWeight ?? ''),
});
/** Whoever puts many tasks into a note asks once, and goes on with that list. */
export const tasksIn = ({ service }: CommandCall, audience: Audience): Neighbour[] =>
  service.entities.list(audience, TASK).map(neighbourOf);
/** The sort key of the task within its group. */
export function sortWeightOf(
  tasks: readonly Neighbour[],
  given: unknown,
  group: unknown,
  id: string,
): string {
  const weight = given === null ? LexoRankSafeMinChar : ((given as string | undefined) ?? '');
  const others = tasks.filter((task) => task.group === group && task.id !== id);
  return freeWeight(
    weight,
    others.map(({ sortWeight }) => sortWeight),
  );
}
export function putTask(
  call: CommandCall,
  ref: Entity['ref'],
  noteID: string,
  given: Record<string, unknown>,
  audience: Audience = { note: noteID },
  tasks = tasksIn(call, { note: noteID }),
): void {
  const { service, user, timestamp } = call;
  service.entities.put(
    {
      ...read(given, {
        ...taskFields,
        sourceOfChange: 'string',
        label: 'string',
        noteLevelID: 'string',
        taskGroupNoteLevelID: 'string',
      }),
      ref,
      sortWeight: sortWeightOf(tasks, given.sortWeight, given.taskGroupNoteLevelID, ref.id),
      status: given.status === TaskStatus.completed ? TaskStatus.completed : TaskStatus.open,
      inNote: true,
      parentEntity: { id: noteID, type: NOTE },
      ownerId: user.id,
      creator: user.id,
      lastEditor: user.id,
      created: call.request.isLost ? Number(given.created ?? timestamp) : timestamp,
      updated: timestamp,
      statusUpdated: timestamp,
    },
    audience,
  );
  tasks.push(neighbourOf(entityOf(call, ref.id, TASK)!));
}

/** Whether the task has come into the note by another road, such as a move. */
export const hasTask = (tasks: readonly Neighbour[], { noteLevelID }: Record<string, unknown>): boolean =>
  Boolean(noteLevelID) && tasks.some((task) => task.noteLevelID === noteLevelID);

// ---------------------------------------------------------------------------------------------- reminders

export const remindersOf = ({ service }: CommandCall, task: Entity): Entity[] =>
  service.entities
    .list(service.entities.audienceOf(task.ref)!, REMINDER)
    .filter((reminder) => parentOf(reminder) === task.ref.id);

/** Adapts the reminders to a change of their task, which is given as it was before. */
export function changeReminders(call: CommandCall, task: Entity, fields: Record<string, unknown>): void {
  const { status } = fields;
  for (const reminder of remindersOf(call, task)) {
    const reminderDate = followDueDate(reminder as object, task as object, fields);
    if (reminderDate === null) {
      call.service.entities.remove(reminder.ref);
      continue;
    }
    const changes = {
      ...(reminderDate && { reminderDate }),
      ...(status ? { status: reminderStatusFor(status) } : {}),
    };
    if (Object.keys(changes).length) change(call, reminder, changes);
  }
}

export function putReminder(
  { service, user, timestamp }: CommandCall,
  ref: Entity['ref'],
  task: Entity,
  given: Record<string, unknown>,
  audience: Audience,
): void {
  const fields = read(given, { ...reminderFields, noteLevelID: 'string' });
  const { dueDate } = task as { dueDate?: number | null };
  if (fields.reminderDate == null && dueDate && fields.dueDateOffset != null)
    fields.reminderDate = dueDate + (fields.dueDateOffset as number);
  service.entities.put(
    {
      reminderDateUIOption: ReminderDateUIOption.date_time,
      ...fields,
      ref,
      status: reminderStatusFor(task.status),
      parentEntity: task.ref,
      ownerId: user.id,
      created: timestamp,
      updated: timestamp,
    },
    audience,
  );
}
