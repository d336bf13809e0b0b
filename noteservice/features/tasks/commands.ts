/** The commands for tasks, their groups and reminders. */
import { ServiceError, serializeError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { isRecord } from '../../../core/immutable';
import { MILLIS_IN_THIRTY_DAYS } from '../../../core/time';
import {
  getNoteContentInfoIDByNoteID,
  REWORDED,
  ReminderStatus,
  reminderFields,
  reminderStatusFor,
  TaskStatus,
  taskFields,
  withoutLeftovers,
} from '../../../protocol/tasks';
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { Command, CommandCall } from '../../commands/commands';
import type { Audience, Entity } from '../../commands/entities';
import { Level } from '../../desk';
import { badData, missing, overLimit } from '../../failures';
import { unpinNotes } from '../boards/pins';
import { change, needEditable, needReadable, newRef, read, readText, readTexts, subjectOf } from '../calls';
import {
  changeCopies,
  commonStandIn,
  copiedRef,
  copiesToUpdate,
  copyIntoCopies,
  copyOf,
  copyReminder,
  copyTask,
  settleLists,
} from './copies';
import {
  addGroups,
  COPIES,
  changeGroups,
  changeReminders,
  copiesOf,
  entityOf,
  hasTask,
  isKeptApart,
  isLate,
  isTakenHome,
  mayChange,
  parentOf,
  putReminder,
  putTask,
  remindersOf,
  sortWeightOf,
  sourceOf,
  type TaskCopy,
  tasksIn,
} from './records';
import { forgetDefaultTaskNote } from './settings';

const { NOTE, REMINDER, TASK } = ClientVantleTypes.EntityType;
const status = Object.values(TaskStatus);

// ---------------------------------------------------------------------------------------------- groups

const taskGroupUpsertInNoteContentInfo: Command = (call) => {
  const noteID = readText(call.params, 'noteID');
  const taskGroupNoteLevelIDs = readTexts(call.params, 'taskGroupNoteLevelIDs');
  changeGroups(call, noteID, { taskGroupNoteLevelIDs, sourceOfChange: sourceOf(call) });
  return { result: { result: getNoteContentInfoIDByNoteID(noteID) } };
};
/** Stores the order of the groups in a saved text, unless that has been replaced since. */
const taskUpdateNoteTaskGroups: Command = (call) => {
  const { params, service } = call;
  const noteID = readText(params, 'noteID');
  needEditable(call, noteID);
  if (service.entities.noteOf(noteID)?.hash === params.noteContentHash)
    changeGroups(call, noteID, {
      taskGroupNoteLevelIDs: readTexts(params, 'taskGroups'),
      sourceOfChange: '',
    });
  return {};
};

// ---------------------------------------------------------------------------------------------- tasks

/** An answer instead of an exception, which would undo what was kept. */
const refusal = (type: string, key: string, more = {}): ReturnType<Command> => ({
  error: { ...serializeError(new ServiceError(type, key)), ...more },
});
const deniedAnswer = () => ({ ...refusal('PERMISSION_DENIED', 'Note'), isKept: true });
const goneAnswer = () => ({ ...refusal('QDRSNotFoundException', 'Note.guid'), isKept: true });
/** If nothing shows yet what was written for a note that is gone or closed, the device must make the note that does. */
function answerLate(call: CommandCall, task: Entity): ReturnType<Command> {
  const isGone = call.service.entities.hadNote(call.user, parentOf(task));
  const isThere = ({ noteID }: TaskCopy) => !call.service.entities.noteOf(noteID)?.deleted;
  if (!(isGone || isLate(call, task)) || copiesToUpdate(call, task).some(isThere)) return {};
  return isGone ? goneAnswer() : deniedAnswer();
}

/** An editor that misses its task, because the note was taken away, makes it again with what was written since. */
function dropEarlier(call: CommandCall, noteID: string, audience: Audience): void {
  const { service, user, params } = call;
  const copies = copiesOf(call, noteID).filter(({ userID }) => userID === user.id);
  for (const place of [audience, ...copies.map((copy) => ({ note: copy.noteID }))])
    for (const task of service.entities.list(place, TASK))
      if (task.noteLevelID && task.noteLevelID === params.noteLevelID) service.entities.remove(task.ref);
}

const taskCreate: Command = (call) => {
  const { params, service, user } = call;
  const noteID = readText(params, 'container');
  const ref = newRef(call, 'Task', TASK);
  const audience = mayChange(call, noteID) ? undefined : service.entities.lateAudience(user, noteID);
  if (audience) dropEarlier(call, noteID, audience);
  putTask(call, ref, noteID, params, audience);
  addGroups(call, noteID, [readText(params, 'taskGroupNoteLevelID')], sourceOf(call));
  const task = entityOf(call, ref.id, TASK)!;
  copyIntoCopies(call, task);
  return { result: { result: ref.id }, ...answerLate(call, task) };
};

/** Each is compared with the others, and copies of copies could double them each time. */
const MOST_IN_NOTE = 5000;
function checkCount(count: number): void {
  if (count > MOST_IN_NOTE) throw overLimit('Task');
}

/** Adds the tasks of a note that was created with them. */
const taskImportIntoNote: Command = (call) => {
  const { params, service, user } = call;
  const { entities } = service;
  const noteID = readText(params, 'noteID');
  // The note may have been closed to the user, or deleted for good, since. Its tasks go into one of their own, like those that
  // are made later.
  const isOpen = mayChange(call, noteID);
  const audience = isOpen ? { note: noteID } : entities.lateAudience(user, noteID);
  changeGroups(call, noteID, {
    taskGroupNoteLevelIDs: readTexts(params, 'taskGroupNoteLevelIDs'),
    sourceOfChange: sourceOf(call),
  });
  const given = (read(params, { tasks: 'unknown[]' }).tasks ?? []) as unknown[];
  const tasks = tasksIn(call, audience);
  checkCount(tasks.length + given.length);
  for (const task of given) {
    if (!isRecord(task)) throw badData('tasks');
    const ref = { id: readText(task, 'id'), type: TASK };
    if (entities.audienceOf(ref) || hasTask(tasks, task)) continue;
    putTask(call, ref, noteID, task, audience, tasks);
    const { reminders } = read(task, { reminders: 'unknown[]' });
    for (const reminder of (reminders ?? []) as unknown[]) {
      if (!isRecord(reminder)) throw badData('reminders');
      const own = { id: readText(reminder, 'id'), type: REMINDER };
      if (!entities.audienceOf(own)) putReminder(call, own, entities.get(ref)!, reminder, audience);
    }
  }
  if (entities.hadNote(user, noteID)) return goneAnswer();
  return isOpen ? {} : deniedAnswer();
};

/** Copies the tasks of some groups from another note, for a note with a copy of its text. */
const taskCopyIntoNote: Command = (call) => {
  const { params, service, user } = call;
  const noteID = readText(params, 'noteID');
  const sourceNoteID = readText(params, 'sourceNoteID');
  const taskGroupNoteLevelIDs = readTexts(params, 'taskGroupNoteLevelIDs');
  const { entities } = service;
  // If the service has lost the note, too, its tasks wait for the one that goes on in its place.
  const isLost = call.request.isLost && entities.libraryOf(noteID) === undefined;
  const audience = isLost ? entities.lateAudience(user, noteID) : needEditable(call, noteID);
  const isOpen = mayChange(call, sourceNoteID);
  const late = isOpen ? [] : entities.list(entities.lateAudience(user, sourceNoteID), TASK);
  const lost = isOpen ? undefined : entities.lostTasks(user, sourceNoteID);
  // If the service has lost the other note, its tasks are still to come.
  const isKnown = entities.libraryOf(sourceNoteID) !== undefined;
  if (!isOpen && !lost && !late.length && isKnown) needReadable(call, sourceNoteID);
  const isReadable = isOpen || entities.levelOf(user, sourceNoteID) > Level.NONE;
  const known = isReadable ? entities.list({ note: sourceNoteID }, TASK) : [];
  addGroups(call, noteID, taskGroupNoteLevelIDs, '');
  const copies = copiesOf(call, sourceNoteID);
  const before = copies.find((one) => one.noteID === noteID);
  const copy = {
    noteID,
    userID: user.id,
    time: service.now(),
    ...before,
    groups: [...new Set([...(before?.groups ?? []), ...taskGroupNoteLevelIDs])],
  };
  const others = (lost ?? known).filter(
    (task) =>
      late.every(({ noteLevelID }) => !noteLevelID || noteLevelID !== task.noteLevelID) &&
      // The user may also have deleted it since, or moved it elsewhere.
      (isOpen || !entities.audienceOf(lateRef(call, task))),
  );
  const tasks = tasksIn(call, audience);
  checkCount(late.length + others.length + tasks.length);
  for (const task of [...late, ...others])
    if (copy.groups.includes(String(task.taskGroupNoteLevelID))) copyTask(call, task, copy, tasks, audience);
  service.journal.set(COPIES, sourceNoteID, [...copies.filter((one) => one !== before), copy]);
  settleLists(call, sourceNoteID);
  return {};
};

const lateRef = ({ user }: CommandCall, task: Entity) =>
  copiedRef(task, { noteID: `${parentOf(task)}/${user.id}`, userID: user.id });
/** What somebody makes of a task who can no longer change its note. Null if they have deleted that, or can't change it either. */
function lateVersion(call: CommandCall, task: Entity): Entity | null {
  const { service, user } = call;
  const noteID = parentOf(task);
  const isReadable = service.entities.levelOf(user, noteID) > Level.NONE;
  // Who may no longer read the note doesn't learn what the task says since.
  const seen = isReadable
    ? task
    : service.entities.lostTasks(user, noteID)?.find(({ ref }) => ref.id === task.ref.id);
  // Strangers have none. If the task has gone where the user can't see it, nothing is left that a note of theirs could show.
  if (!seen) throw missing('Task.id', task.ref.id);
  const audience = service.entities.lateAudience(user, noteID);
  const ref = lateRef(call, task);
  if (!service.entities.audienceOf(ref))
    service.entities.put({ ...seen, ref, original: task.ref.id }, audience);
  const late = entityOf(call, ref.id, TASK);
  return late && (isLate(call, late) || mayChange(call, parentOf(late))) ? late : null;
}
/** Null if it was deleted elsewhere. Then all other changes of it are dropped. */
function editableTask(call: CommandCall): Entity | null {
  const task = subjectOf(call, 'task', TASK);
  return task && !mayChange(call, parentOf(task)) && !isLate(call, task) ? lateVersion(call, task) : task;
}
/** Whether others have given the task words that this user hadn't seen when writing new ones. */
function isReworded({ params, request }: CommandCall, { label: present }: Entity): boolean {
  const { label, formerLabel } = params;
  if (request.isLost || label === undefined || formerLabel === undefined) return false;
  return present !== '' && label !== formerLabel && present !== formerLabel && present !== label;
}

const taskUpdate: Command = (call) => {
  const task = editableTask(call);
  const { params, service, user, timestamp } = call;
  if (!task) {
    // A task that was deleted alone stays so, but those of a note that is gone were only forgotten.
    const place = service.entities.audienceOf({ id: readText(params, 'task'), type: TASK });
    const isForgotten = place && 'note' in place && !service.entities.noteOf(place.note);
    return isForgotten && params.label !== undefined ? refusal('QDRSNotFoundException', 'Task.id') : {};
  }
  const given = read(params, {
    ...taskFields,
    ...{ label: 'string', status, taskGroupNoteLevelID: 'string', sourceOfChange: 'string' },
  });
  // Reminders and copies don't follow it, either.
  for (const name of Object.keys(given)) if (service.entities.isOvertaken(task.ref, name)) delete given[name];
  const fields = withoutLeftovers(given);
  // What only a note of the user's own will show is theirs alone.
  const isRefused = isReworded(call, task) && !isKeptApart(call, task);
  // Words that were changed back are no change, either.
  if (isRefused || params.label === params.formerLabel) delete fields.label;
  const { taskGroupNoteLevelID } = fields as { taskGroupNoteLevelID?: string };
  if (fields.sortWeight !== undefined) {
    const group = taskGroupNoteLevelID ?? task.taskGroupNoteLevelID;
    const tasks = tasksIn(call, { note: parentOf(task) });
    fields.sortWeight = sortWeightOf(tasks, fields.sortWeight, group, task.ref.id);
  }
  if (fields.status) fields.statusUpdated = timestamp;
  changeCopies(call, task, fields);
  // Without the copy, nobody would see it.
  if (!task.inNote && !commonStandIn(call, task)) fields.inNote = true;
  const changed = change(call, task, { ...fields, lastEditor: user.id });
  if (taskGroupNoteLevelID) addGroups(call, parentOf(task), [taskGroupNoteLevelID], sourceOf(call));
  // The note that goes on with the text may have been made before the task.
  if (taskGroupNoteLevelID || isKeptApart(call, task)) copyIntoCopies(call, changed);
  changeReminders(call, task, fields);
  // Nobody needs to be asked about no words.
  if (isRefused && params.label) return refusal('DATA_CONFLICT', REWORDED, { label: task.label });
  return fields.label === undefined ? {} : answerLate(call, task);
};

const taskMove: Command = (call) => {
  const task = editableTask(call);
  if (!task || call.service.entities.isOvertaken(task.ref, 'taskGroupNoteLevelID')) return {};
  const { params, user } = call;
  const noteID = readText(params, 'destNoteID');
  const taskGroupNoteLevelID = readText(params, 'destTaskGroupNoteLevelID');
  const sourceOfChange = sourceOf(call);
  const target = needEditable(call, noteID);
  const reminders = remindersOf(call, task);
  const oldNoteID = parentOf(task);
  // A copy of a note has the ids of the original.
  const others = tasksIn(call, { note: noteID }).filter(({ id }) => id !== task.ref.id);
  const hasTwin = hasTask(others, task);
  if (oldNoteID === noteID && task.taskGroupNoteLevelID === taskGroupNoteLevelID && !hasTwin) return {};
  const noteLevelID = params.noteLevelID ?? (hasTwin ? uuid() : undefined);
  const fields = {
    ...(typeof noteLevelID === 'string' && { noteLevelID }),
    inNote: true,
    taskGroupNoteLevelID,
    sourceOfChange,
    lastEditor: user.id,
    parentEntity: { id: noteID, type: NOTE },
  };
  const moved = change(call, task, fields, target);
  if (oldNoteID !== noteID) {
    // Readers of the other note must learn of the reminders.
    for (const reminder of reminders) change(call, reminder, {}, target);
    changeGroups(call, oldNoteID, { sourceOfChange });
  }
  addGroups(call, noteID, [taskGroupNoteLevelID], sourceOfChange);
  copyIntoCopies(call, moved, oldNoteID);
  return {};
};

const taskDelete: Command = (call) => {
  const task = editableTask(call);
  const { entities } = call.service;
  if (!task || entities.isOvertaken(task.ref)) return {};
  for (const reminder of remindersOf(call, task)) entities.remove(reminder.ref);
  entities.remove(task.ref);
  changeGroups(call, parentOf(task), { sourceOfChange: sourceOf(call) });
  return {};
};

// ---------------------------------------------------------------------------------------------- reminders

/** If the user has taken the note home, their reminders are for the task there. */
const taskToRemindOf = (call: CommandCall, task: Entity | null | undefined) =>
  task && isTakenHome(call, parentOf(task)) && !isLate(call, task) ? lateVersion(call, task) : task;

const reminderCreate: Command = (call) => {
  const { params, service } = call;
  const source = taskToRemindOf(call, subjectOf(call, 'source', TASK));
  if (!source) return {};
  const task = (!source.inNote && commonStandIn(call, source)) || source;
  const isApart = isKeptApart(call, task);
  const audience = isApart ? service.entities.audienceOf(task.ref)! : needEditable(call, parentOf(task));
  const ref = newRef(call, 'Reminder', REMINDER);
  putReminder(call, ref, task, params, audience);
  if (!task.inNote) change(call, task, { inNote: true });
  if (isApart)
    for (const copy of copiesToUpdate(call, task))
      copyReminder(call, service.entities.get(ref)!, copyOf(call, task, copy)?.ref, copy);
  return { result: { result: ref.id } };
};
/** Where the task has gone on in another note, the reminder that rings there follows. */
function editableReminders(call: CommandCall): Entity[] {
  const reminder = subjectOf(call, 'reminder', REMINDER);
  const given = reminder && entityOf(call, parentOf(reminder), TASK);
  const task = taskToRemindOf(call, given);
  if (!reminder || !task) return [];
  if (!isKeptApart(call, task)) {
    needEditable(call, parentOf(task));
    return [reminder];
  }
  const copied = copiesToUpdate(call, task).flatMap((copy) => copyOf(call, task, copy) ?? []);
  const others = copied
    .flatMap((one) => remindersOf(call, one))
    .filter(({ noteLevelID }) => noteLevelID && noteLevelID === reminder.noteLevelID);
  return task === given ? [reminder, ...others] : others;
}
const reminderUpdate: Command = (call) => {
  const fields = read(call.params, reminderFields);
  for (const reminder of editableReminders(call)) change(call, reminder, fields);
  return {};
};
const reminderDelete: Command = (call) => {
  for (const reminder of editableReminders(call)) call.service.entities.remove(reminder.ref);
  return {};
};

// ---------------------------------------------------------------------------------------------- the note's own fate

const followNote =
  (isInTrash: boolean): Command =>
  (call) => {
    const noteID = readText(call.params, 'noteID');
    const audience = needEditable(call, noteID);
    // It may have lost that the note went there, too.
    const isThere = Boolean(call.service.entities.noteOf(noteID)?.deleted);
    if (call.request.isLost && isThere !== isInTrash) return {};
    // The device that moved it to the trash may not have known the pin.
    if (isInTrash) unpinNotes(call, [noteID]);
    for (const reminder of call.service.entities.list(audience, REMINDER)) {
      const task = entityOf(call, parentOf(reminder), TASK);
      // Reminders of completed tasks stay muted when the note comes back.
      const next = isInTrash ? ReminderStatus.muted : reminderStatusFor(task?.status);
      if (reminder.status !== next) change(call, reminder, { status: next });
    }
    return {};
  };

const taskNoteDelete: Command = (call) => {
  const { entities, now } = call.service;
  const noteID = readText(call.params, 'noteID');
  // The device may only have lost access to the note, which others may still have.
  if (entities.noteOf(noteID)) return {};
  // Its tasks are no longer shown. A device that is away may still need them for a text that goes on in a new note.
  entities.forgetNotes(now() - MILLIS_IN_THIRTY_DAYS);
  forgetDefaultTaskNote(call, noteID);
  return {};
};

export const taskCommands = {
  reminderCreate,
  reminderDelete,
  reminderUpdate,
  taskCopyIntoNote,
  taskCreate,
  taskDelete,
  taskGroupUpsertInNoteContentInfo,
  taskImportIntoNote,
  taskMove,
  taskNoteDelete,
  taskNoteMoveFromTrash: followNote(false),
  taskNoteMoveToTrash: followNote(true),
  taskUpdate,
  taskUpdateNoteTaskGroups,
};
