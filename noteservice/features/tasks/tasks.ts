/** The commands for tasks, their groups and reminders. */
import { followDueDate } from '../../../core/dueDates';
import { ServiceError, serializeError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { isRecord, pick } from '../../../core/immutable';
import { LexoRankSafeMinChar } from '../../../core/ranks';
import { MILLIS_IN_THIRTY_DAYS } from '../../../core/time';
import { serviceGuid } from '../../../protocol/ids';
import {
  chosenFieldGroups,
  getNoteContentInfoIDByNoteID,
  REWORDED,
  ReminderDateUIOption,
  ReminderStatus,
  reminderFields,
  reminderStatusFor,
  TaskStatus,
  taskFields,
  withoutLeftovers,
} from '../../../protocol/tasks';
import { ClientVantleTypes } from '../../../protocol/vantle';
import { taskGroupsIn } from '../../../qdml';
import type { Command, CommandCall } from '../../commands';
import { Level } from '../../desk';
import { type Audience, type Entity, isSame } from '../../entities';
import { badData, missing, overLimit } from '../../failures';
import type { Service } from '../../service';
import { unpinNotes } from '../boards/pins';
import {
  change,
  freeWeight,
  needEditable,
  needReadable,
  newRef,
  read,
  readText,
  readTexts,
  subjectOf,
} from '../calls';
import { forgetDefaultTaskNote } from './settings';

const { NOTE, NOTE_CONTENT_INFO, REMINDER, TASK } = ClientVantleTypes.EntityType;
const status = Object.values(TaskStatus);

interface ParentEntity {
  id: string;
  type: number;
}
type AtService = Pick<CommandCall, 'service'>;
const parentOf = (entity: Entity) => (entity.parentEntity as ParentEntity).id;
const entityOf = ({ service }: AtService, id: string, type: number) => service.entities.get({ id, type });

// ---------------------------------------------------------------------------------------------- groups

/**
 * A device that was away goes on with the tasks of a note that has been deleted for good. They stay with that note, where
 * they aren't shown, until the text that shows them is in another one and gets copies.
 */
const mayChange = ({ service: { entities }, user }: CommandCall, noteID: string): boolean =>
  entities.hadNote(user, noteID) || entities.levelOf(user, noteID) >= Level.EDIT;

interface Groups {
  taskGroupNoteLevelIDs?: readonly string[];
  sourceOfChange: string;
}
function changeGroups(call: CommandCall, noteID: string, groups: Groups): void {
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
const sourceOf = ({ params: { sourceOfChange } }: CommandCall): string =>
  typeof sourceOfChange === 'string' ? sourceOfChange : '';
function addGroups(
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

/**
 * Whether it was written by somebody who could no longer change the note. It is kept for a note of their own, where its
 * text goes, too.
 */
const isLate = ({ service: { entities }, user }: CommandCall, task: Entity): boolean =>
  isSame(entities.audienceOf(task.ref)!, entities.lateAudience(user, parentOf(task)));
/** Whether only a note that goes on with its text can show it. */
const isKeptApart = (call: CommandCall, task: Entity): boolean =>
  isLate(call, task) || call.service.entities.hadNote(call.user, parentOf(task));

/** What a task is compared by when another one comes into its note. */
interface Neighbour {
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
const tasksIn = ({ service }: CommandCall, audience: Audience): Neighbour[] =>
  service.entities.list(audience, TASK).map(neighbourOf);
/** The sort key of the task within its group. */
function sortWeightOf(tasks: readonly Neighbour[], given: unknown, group: unknown, id: string): string {
  const weight = given === null ? LexoRankSafeMinChar : ((given as string | undefined) ?? '');
  const others = tasks.filter((task) => task.group === group && task.id !== id);
  return freeWeight(
    weight,
    others.map(({ sortWeight }) => sortWeight),
  );
}
function putTask(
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

/** A note that has got the tasks of some groups from another one. */
interface TaskCopy {
  noteID: string;
  userID: number;
  groups: readonly string[];
  /** When it was made. */
  time: number;
}
const COPIES = 'taskCopies';
const copiesOf = ({ service }: AtService, noteID: string): readonly TaskCopy[] =>
  service.journal.table<readonly TaskCopy[]>(COPIES).get(noteID) ?? [];

/** The copy's id for a task is always the same, so that a repeated command adds nothing. */
const copiedRef = (task: Entity, { noteID, userID }: Pick<TaskCopy, 'noteID' | 'userID'>) => ({
  id: serviceGuid(`${noteID}/${task.original ?? task.ref.id}`, userID, 'Task'),
  type: TASK,
});
/** Whether the task has come into the note by another road, such as a move. */
const hasTask = (tasks: readonly Neighbour[], { noteLevelID }: Record<string, unknown>): boolean =>
  Boolean(noteLevelID) && tasks.some((task) => task.noteLevelID === noteLevelID);
function copyTask(
  call: CommandCall,
  task: Entity,
  copy: TaskCopy,
  tasks = tasksIn(call, { note: copy.noteID }),
  audience?: Audience,
): void {
  const ref = copiedRef(task, copy);
  if (call.service.entities.audienceOf(ref) || hasTask(tasks, task)) return;
  putTask(call, ref, copy.noteID, { ...task }, audience, tasks);
  // Those of a note that is still there ring on, and needn't ring twice.
  if (isKeptApart(call, task))
    for (const reminder of remindersOf(call, task)) copyReminder(call, reminder, ref, copy, audience);
}
/** Where a late task is kept, its reminders don't ring. */
function copyReminder(
  { service: { entities } }: CommandCall,
  reminder: Entity,
  parentEntity: Entity['ref'] | undefined,
  { noteID, userID }: TaskCopy,
  audience: Audience = { note: noteID },
): void {
  const ref = { id: serviceGuid(`${noteID}/${reminder.ref.id}`, userID, 'Reminder'), type: REMINDER };
  const task = parentEntity && entities.get(parentEntity);
  // It is silent if the other note was in the trash.
  const status = reminderStatusFor(task?.status);
  if (task && !entities.audienceOf(ref)) entities.put({ ...reminder, ref, parentEntity, status }, audience);
}
/** What comes late for a task goes where its group is: the text that shows it may be in a copy by now. */
function copiesWith(call: CommandCall, task: Entity): readonly TaskCopy[] {
  const { entities } = call.service;
  const noteID = parentOf(task);
  const group = String(task.taskGroupNoteLevelID);
  const copies = copiesOf(call, noteID).filter(({ groups }) => groups.includes(group));
  const isShown = () => taskGroupsIn(entities.noteOf(noteID)?.content ?? '').includes(group);
  if (!copies.length || (!isLate(call, task) && isShown())) return [];
  // The copy may be in another user's own notebook.
  return copies.filter((copy) => entities.levelOf(call.user, copy.noteID) >= Level.EDIT);
}
/** A task that was just taken out of a copy mustn't come back there. */
function copyIntoCopies(call: CommandCall, task: Entity, oldNoteID?: string): void {
  for (const copy of copiesWith(call, task)) if (copy.noteID !== oldNoteID) copyTask(call, task, copy);
  settleLists(call, parentOf(task));
}
/** With a note that was moved to another account, its tasks have come there under ids of their own. */
const copyOf = (call: CommandCall, task: Entity, copy: TaskCopy): Entity | null | undefined =>
  entityOf(call, copiedRef(task, copy).id, TASK) ??
  call.service.entities
    .list({ note: copy.noteID }, TASK)
    .find(({ noteLevelID }) => noteLevelID && noteLevelID === task.noteLevelID);
/** Others have reworded the copied task since. What was written for the original becomes a task beside it. */
function keepBeside(call: CommandCall, copied: Entity, label: unknown): void {
  const { entities } = call.service;
  const ref = { id: serviceGuid(`${copied.ref.id}/${call.user.id}`, call.user.id, 'Task'), type: TASK };
  const before = entities.get(ref);
  if (before) change(call, before, { label });
  else if (!entities.audienceOf(ref))
    putTask(call, ref, parentOf(copied), { ...copied, noteLevelID: ref.id, label });
}
/** The copy has an order of its own. */
const CHANGED_TOGETHER: readonly (readonly string[])[] = [...[['label'], ['status']], ...chosenFieldGroups];
/**
 * Only what was written without knowing of the copy, and hasn't changed there since. An editor that shows the task
 * still has the older text. For other changes the time must do, though the device's clock may differ from ours.
 */
function changeCopies(call: CommandCall, task: Entity, fields: Record<string, unknown>): void {
  for (const copy of copiesWith(call, task)) {
    const isUnaware = !task.inNote || sourceOf(call) !== '' || call.timestamp < copy.time;
    const copied = isUnaware && copyOf(call, task, copy);
    // Another user may have moved it on to a note of their own.
    if (!copied || call.service.entities.levelOf(call.user, parentOf(copied)) < Level.EDIT) continue;
    if (fields.label && copied.label !== task.label && copied.label !== fields.label)
      keepBeside(call, copied, fields.label);
    // Without the due date, or its time, a reminder that was added to the copy would have to go.
    const keepsDueDate =
      fields.dueDate !== undefined &&
      remindersOf(call, copied).some(
        (reminder) => followDueDate(reminder as object, copied as object, fields) === null,
      );
    const names = CHANGED_TOGETHER.filter((all) => all.every((name) => copied[name] === task[name]))
      .filter(([first]) => !(keepsDueDate && first === 'dueDate'))
      .flat()
      .filter((name) => name in fields);
    if (!names.length) continue;
    const changes = pick(fields, ...names);
    change(call, copied, {
      ...changes,
      lastEditor: call.user.id,
      ...(names.includes('status') && { statusUpdated: fields.statusUpdated ?? copied.statusUpdated }),
    });
    // Reminders are silent in the trash, and follow their tasks again when the note comes back.
    if (call.service.entities.noteOf(parentOf(copied))?.deleted) delete changes.status;
    changeReminders(call, copied, changes);
  }
}

/**
 * The copies that conflicts have made of a note, the latest first: a list of them for each group of readers. Of a note that is
 * shared alone, everybody has a copy of their own. None if somebody has no copy.
 */
function copiesBeside(call: AtService, noteID: string): readonly (readonly TaskCopy[])[] {
  const { entities } = call.service;
  const copies = copiesOf(call, noteID)
    .filter(({ noteID: id }) => {
      const copy = entities.noteOf(id);
      return copy?.attributes.conflictSourceNoteGuid === noteID && !copy.deleted;
    })
    .map((copy) => ({ copy, readers: new Set(entities.readers({ note: copy.noteID })) }))
    .reverse();
  const found = new Map<string, TaskCopy[]>();
  for (const reader of entities.readers({ note: noteID })) {
    const seen = copies.flatMap(({ copy, readers }) => (readers.has(reader) ? copy : []));
    if (!seen.length) return [];
    found.set(seen.map((copy) => copy.noteID).join(), seen);
  }
  return [...found.values()];
}
/**
 * What the note's readers see in their copies in place of the task: one copied task for each group of readers. Empty if some
 * of them have none, since only the note shows them the task.
 */
function tasksBeside(call: AtService, task: Entity, beside = copiesBeside(call, parentOf(task))): Entity[] {
  const found = new Map<string, Entity>();
  for (const copies of beside) {
    const copied = copies
      .map((copy) => ({ copy, task: entityOf(call, copiedRef(task, copy).id, TASK) }))
      .find(({ copy, task }) => task && parentOf(task) === copy.noteID)?.task;
    if (!copied) return [];
    found.set(copied.ref.id, copied);
  }
  return [...found.values()];
}
/** The one that everybody sees, if the user may change it. Only there, what comes late for the task reaches them all. */
function taskBeside(call: CommandCall, task: Entity): Entity | undefined {
  const [copied, ...others] = tasksBeside(call, task);
  const isOpen = copied && call.service.entities.levelOf(call.user, parentOf(copied)) >= Level.EDIT;
  return isOpen && !others.length ? copied : undefined;
}
/** Each task is looked for in that many of a reader's copies, the latest. */
const MOST_COPIES = 5;
/**
 * Once another text was written over that of a note, a list may stand in a copy alone. Then the note's own tasks aren't listed
 * any more, and their reminders ring for the copy. The tasks themselves stay: what comes late for them goes on from there, and
 * the note may get a text again that shows them. If people have copies of their own, a task with a reminder stays
 * listed, so that the reminder is there once, and for all.
 */
function settleLists(call: AtService, noteID: string): void {
  const { entities } = call.service;
  const note = copiesOf(call, noteID).length ? entities.noteOf(noteID) : undefined;
  if (!note) return;
  const shown = new Set<unknown>(taskGroupsIn(note.content));
  const isShown = (task: Entity) => shown.has(task.taskGroupNoteLevelID);
  const changed = entities.list({ note: noteID }, TASK).filter((task) => isShown(task) !== task.inNote);
  const beside = changed.length
    ? copiesBeside(call, noteID).map((copies) => copies.slice(0, MOST_COPIES))
    : [];
  const isApart = beside.length > 1;
  const ringing = new Set(isApart ? entities.list({ note: noteID }, REMINDER).map(parentOf) : []);
  const moves: ReminderMove[] = [];
  for (const task of changed) {
    const inNote = isShown(task);
    const copies = inNote || ringing.has(task.ref.id) ? [] : tasksBeside(call, task, beside);
    const isSameIn = (copied: Entity) => CHANGED_TOGETHER.flat().every((name) => copied[name] === task[name]);
    // Words that a copy hasn't got stay in sight.
    if (!inNote && !(copies.length && copies.every(isSameIn))) continue;
    // The copy may have been thrown away since.
    const listed = task.listedAs ? entityOf(call, String(task.listedAs), TASK) : undefined;
    const copied = inNote ? listed : isApart ? undefined : copies[0];
    entities.put({ ...task, inNote, listedAs: copied?.ref.id }, { note: noteID }, ['inNote']);
    if (copied) moves.push(inNote ? { from: copied, to: task } : { from: task, to: copied });
  }
  moveReminders(call, moves);
}
/** From one task to another. */
interface ReminderMove {
  from: Entity;
  to: Entity;
}
function moveReminders({ service: { entities } }: AtService, moves: readonly ReminderMove[]): void {
  const next = new Map(moves.map(({ from, to }) => [from.ref.id, to]));
  const notes = new Set(moves.flatMap(({ from, to }) => [parentOf(from), parentOf(to)]));
  const reminders = [...notes].flatMap((note) => entities.list({ note }, REMINDER));
  const placeIn = (taskID: string, { noteLevelID }: Entity) => noteLevelID && `${taskID} ${noteLevelID}`;
  const taken = new Set(reminders.map((reminder) => placeIn(parentOf(reminder), reminder)));
  for (const reminder of reminders) {
    const to = next.get(parentOf(reminder));
    const place = to && placeIn(to.ref.id, reminder);
    // A list that was pasted from the copy has brought its own.
    if (!to || (place && taken.has(place))) continue;
    taken.add(place);
    const moved = { ...reminder, parentEntity: to.ref, status: reminderStatusFor(to.status) };
    entities.put(moved, { note: parentOf(to) }, ['parentEntity']);
  }
}
/** Notes get other texts without any command. */
export function followTexts(service: Service): void {
  const { journal } = service;
  journal.follow((changes) => {
    const copied = journal.table(COPIES);
    const notes = changes.flatMap(([table, key]) => (/^note:/.test(table) && copied.has(key) ? key : []));
    for (const note of new Set(notes)) settleLists({ service }, note);
  });
}

/** An answer instead of an exception, which would undo what was kept. */
const refusal = (type: string, key: string, more = {}): ReturnType<Command> => ({
  error: { ...serializeError(new ServiceError(type, key)), ...more },
});
const deniedAnswer = () => ({ ...refusal('PERMISSION_DENIED', 'Note'), isKept: true });
const goneAnswer = () => ({ ...refusal('QDRSNotFoundException', 'Note.guid'), isKept: true });
/** If nothing shows yet what was written for a note that is gone or closed, the device must make the note that does. */
function answerLate(call: CommandCall, task: Entity): ReturnType<Command> {
  const isGone = call.service.entities.hadNote(call.user, parentOf(task));
  if (!(isGone || isLate(call, task)) || copiesWith(call, task).length) return {};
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
const remindersOf = ({ service }: CommandCall, task: Entity): Entity[] =>
  service.entities
    .list(service.entities.audienceOf(task.ref)!, REMINDER)
    .filter((reminder) => parentOf(reminder) === task.ref.id);

/** Adapts the reminders to a change of their task, which is given as it was before. */
function changeReminders(call: CommandCall, task: Entity, fields: Record<string, unknown>): void {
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
  if (!task.inNote && !taskBeside(call, task)) fields.inNote = true;
  const changed = change(call, task, { ...fields, lastEditor: user.id });
  if (taskGroupNoteLevelID) {
    addGroups(call, parentOf(task), [taskGroupNoteLevelID], sourceOf(call));
    copyIntoCopies(call, changed);
  }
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

function putReminder(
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
const reminderCreate: Command = (call) => {
  const { params, service } = call;
  const source = subjectOf(call, 'source', TASK);
  if (!source) return {};
  const task = (!source.inNote && taskBeside(call, source)) || source;
  const isApart = isKeptApart(call, task);
  const audience = isApart ? service.entities.audienceOf(task.ref)! : needEditable(call, parentOf(task));
  const ref = newRef(call, 'Reminder', REMINDER);
  putReminder(call, ref, task, params, audience);
  if (!task.inNote) change(call, task, { inNote: true });
  if (isApart)
    for (const copy of copiesWith(call, task))
      copyReminder(call, service.entities.get(ref)!, copyOf(call, task, copy)?.ref, copy);
  return { result: { result: ref.id } };
};
function editableReminder(call: CommandCall): Entity | null {
  const reminder = subjectOf(call, 'reminder', REMINDER);
  const task = reminder && entityOf(call, parentOf(reminder), TASK);
  if (!task) return null;
  if (!isLate(call, task)) needEditable(call, parentOf(task));
  return reminder;
}
const reminderUpdate: Command = (call) => {
  const reminder = editableReminder(call);
  if (reminder) change(call, reminder, read(call.params, reminderFields));
  return {};
};
const reminderDelete: Command = (call) => {
  const reminder = editableReminder(call);
  if (reminder) call.service.entities.remove(reminder.ref);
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
