/** The copies of tasks that a conflict has made along with their note, and what becomes of them when the original changes. */
import { followDueDate } from '../../../core/dueDates';
import { pick } from '../../../core/immutable';
import { heirID, serviceGuid } from '../../../protocol/ids';
import { chosenFieldGroups, reminderStatusFor } from '../../../protocol/tasks';
import { ClientVantleTypes } from '../../../protocol/vantle';
import { taskGroupsIn } from '../../../qdml';
import type { CommandCall } from '../../commands/commands';
import type { Audience, Entity } from '../../commands/entities';
import { Level } from '../../desk';
import type { Service } from '../../service';
import { change } from '../calls';
import {
  type AtService,
  COPIES,
  changeReminders,
  copiesOf,
  entityOf,
  hasTask,
  isKeptApart,
  isLate,
  isOpen,
  parentOf,
  putTask,
  remindersOf,
  sourceOf,
  type TaskCopy,
  tasksIn,
} from './records';

const { REMINDER, TASK } = ClientVantleTypes.EntityType;

/** The copy's id for a task is always the same, so that a repeated command adds nothing. */
export const copiedRef = (task: Entity, { noteID, userID }: Pick<TaskCopy, 'noteID' | 'userID'>) => ({
  id: serviceGuid(`${noteID}/${task.original ?? task.ref.id}`, userID, 'Task'),
  type: TASK,
});
export function copyTask(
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
export function copyReminder(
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
/**
 * The copies whose texts show the task by now. None if the task's own note still does. That never shows what somebody wrote who
 * could no longer change it.
 */
function copiesShowing(call: CommandCall, task: Entity): ReadonlySet<TaskCopy> {
  const noteID = parentOf(task);
  const group = String(task.taskGroupNoteLevelID);
  const copiesHere = (id: string) => copiesOf(call, id).filter(({ groups }) => groups.includes(group));
  const copies = new Set(copiesHere(noteID));
  const isShown = () => taskGroupsIn(call.service.entities.noteOf(noteID)?.content ?? '').includes(group);
  if (!copies.size || (!isLate(call, task) && isShown())) return new Set();
  // The copy may have been moved on, or be in another user's own notebook.
  for (const copy of copies)
    if (!isOpen(call, copy.noteID)) for (const next of copiesHere(copy.noteID)) copies.add(next);
  return copies;
}
/**
 * Who may read what comes late for a task: all who can read its note, or could when that was deleted for good. What somebody
 * writes who can no longer change the note is for them alone.
 */
function whoMayRead(call: CommandCall, task: Entity): (id: number) => boolean {
  const { service, user } = call;
  if (isLate(call, task)) return (id) => id === user.id;
  const readers = new Set(service.entities.findPotentialReaders(parentOf(task)));
  const hadNote = service.entities.whoHad(parentOf(task));
  return (id) => id === user.id || readers.has(id) || (id > 0 && hadNote(id));
}
/**
 * The copies that get what comes late for a task: those whose readers may all read it, and the note of the user's own that has
 * taken the place of the task's note, whoever reads that.
 */
export function copiesToUpdate(call: CommandCall, task: Entity): readonly TaskCopy[] {
  const copies = copiesShowing(call, task);
  if (!copies.size) return [];
  const mayRead = whoMayRead(call, task);
  const heirs = isKeptApart(call, task) ? heirsAmong(call, copies, parentOf(task)) : null;
  return [...copies].filter(
    ({ noteID }) => isOpen(call, noteID) && (heirs?.has(noteID) || isOnlyFor(call, noteID, mayRead)),
  );
}
/** Whether nobody else may read the note, neither at a public address nor by an invitation. */
const isOnlyFor = ({ service: { entities } }: AtService, noteID: string, mayRead: (id: number) => boolean) =>
  !entities.noteOf(noteID)?.publicKey && entities.findPotentialReaders(noteID).every(mayRead);
/** The copies that have taken the note's place: the user has moved it, or has gone on writing when they no longer could there. */
function heirsAmong(
  { service: { entities }, user }: CommandCall,
  copies: ReadonlySet<TaskCopy>,
  noteID: string,
): ReadonlySet<string> {
  const heirs = new Set([noteID]);
  const known = new Map<number, Set<string>>();
  /** The ids that heirs of these notes have in an account. */
  const heirIDsIn = (owner: number) => {
    const ids = known.get(owner) ?? new Set();
    known.set(owner, ids);
    // Each is worked out once, since some notes were moved on hundreds of times.
    for (const id of [...heirs].slice(ids.size)) ids.add(heirID(id, owner));
    return ids;
  };
  for (const { noteID: copy, userID } of copies) {
    // Others can make a note with that id, too.
    if (userID !== user.id) continue;
    const owners = [user.id, user.business?.vaultUserID ?? 0, entities.libraryOf(copy) ?? 0];
    if (owners.some((owner) => heirIDsIn(owner).has(copy))) heirs.add(copy);
  }
  return heirs;
}
/** A task that was just taken out of a copy mustn't come back there. */
export function copyIntoCopies(call: CommandCall, task: Entity, oldNoteID?: string): void {
  for (const copy of copiesToUpdate(call, task)) if (copy.noteID !== oldNoteID) copyTask(call, task, copy);
  settleLists(call, parentOf(task));
}
/** With a note that was moved to another account, its tasks have come there under ids of their own. */
export const copyOf = (call: CommandCall, task: Entity, copy: TaskCopy): Entity | null | undefined =>
  entityOf(call, copiedRef(task, copy).id, TASK) ??
  call.service.entities
    .list({ note: copy.noteID }, TASK)
    .find(({ noteLevelID }) => noteLevelID && noteLevelID === task.noteLevelID);
/** Others have reworded the copied task since. What was written for the original becomes a task beside it. */
function keepWordsInNewTask(call: CommandCall, copied: Entity, label: unknown): void {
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
export function changeCopies(call: CommandCall, task: Entity, fields: Record<string, unknown>): void {
  for (const copy of copiesToUpdate(call, task)) {
    const isUnaware =
      isKeptApart(call, task) || !task.inNote || sourceOf(call) !== '' || call.timestamp < copy.time;
    const copied = isUnaware && copyOf(call, task, copy);
    // Another user may have moved it on to a note of their own.
    if (!copied || call.service.entities.levelOf(call.user, parentOf(copied)) < Level.EDIT) continue;
    if (fields.label && copied.label !== task.label && copied.label !== fields.label)
      keepWordsInNewTask(call, copied, fields.label);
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
 * shared alone, everybody has a copy of their own. None if somebody has no copy. Those that others can read don't count.
 */
function conflictCopiesOf(call: AtService, noteID: string): readonly (readonly TaskCopy[])[] {
  const { entities } = call.service;
  const noteReaders = new Set(entities.findPotentialReaders(noteID));
  const copies = copiesOf(call, noteID)
    .filter(({ noteID: id }) => {
      const copy = entities.noteOf(id);
      return copy?.attributes.conflictSourceNoteGuid === noteID && !copy.deleted;
    })
    .filter((copy) => isOnlyFor(call, copy.noteID, (id) => noteReaders.has(id)))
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
function standInsOf(
  call: AtService,
  task: Entity,
  conflictCopies = conflictCopiesOf(call, parentOf(task)),
): Entity[] {
  const found = new Map<string, Entity>();
  for (const copies of conflictCopies) {
    const copied = copies
      .map((copy) => ({ copy, task: entityOf(call, copiedRef(task, copy).id, TASK) }))
      .find(({ copy, task }) => task && parentOf(task) === copy.noteID)?.task;
    if (!copied) return [];
    found.set(copied.ref.id, copied);
  }
  return [...found.values()];
}
/** The stand-in that everybody sees, if the user may change it. Only there, what comes late for the task reaches them all. */
export function commonStandIn(call: CommandCall, task: Entity): Entity | undefined {
  const [copied, ...others] = standInsOf(call, task);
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
export function settleLists(call: AtService, noteID: string): void {
  const { entities } = call.service;
  const note = copiesOf(call, noteID).length ? entities.noteOf(noteID) : undefined;
  if (!note) return;
  const shown = new Set<unknown>(taskGroupsIn(note.content));
  const isShown = (task: Entity) => shown.has(task.taskGroupNoteLevelID);
  const changed = entities.list({ note: noteID }, TASK).filter((task) => isShown(task) !== task.inNote);
  const conflictCopies = changed.length
    ? conflictCopiesOf(call, noteID).map((copies) => copies.slice(0, MOST_COPIES))
    : [];
  const isApart = conflictCopies.length > 1;
  const ringing = new Set(isApart ? entities.list({ note: noteID }, REMINDER).map(parentOf) : []);
  const moves: ReminderMove[] = [];
  for (const task of changed) {
    const inNote = isShown(task);
    const copies = inNote || ringing.has(task.ref.id) ? [] : standInsOf(call, task, conflictCopies);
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
