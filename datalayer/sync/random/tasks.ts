/**
 * Tasks, reminders and the home board in a storm: what people do with them, and what the devices and the service have
 * of them.
 */
import type { Chance } from '../../../core/chance';
import { lexoRank } from '../../../core/ranks';
import { homeWidgetID } from '../../../protocol/boards';
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { NodeRecord } from '../../contracts/graph';
import type { Device } from './device';
import type { Life, Weighted } from './people';

const { EntityType } = ClientVantleTypes;
export type Fields = Record<string, unknown>;
/** What the user sees of each thing, by its id. */
export type Things = Record<string, Fields>;
interface Entities {
  list(
    audience: { user: number } | { note: string },
    type: number,
  ): { ref: { id: string }; [field: string]: unknown }[];
}

/**
 * GraphQL takes enum values without quotes and other strings with them: { task: 't1', status:
 * 'open' } gives task: "t1", status: open. An enum argument with another name must be added here.
 */
const ENUMS = ['status', 'reminderDateUIOption', 'tabToSelect'];
export const argsOf = (args: Fields): string =>
  Object.entries(args)
    .map(([name, value]) => `${name}: ${ENUMS.includes(name) ? value : JSON.stringify(value)}`)
    .join(', ');

/**
 * Gives the source of the first link at a port, or undefined if nothing is linked there.
 */
const sourceOf = (inputs: NodeRecord['inputs'], port: string) => Object.values(inputs[port] ?? {})[0]?.srcID;
/**
 * Builds the same fields as serviceThings, so that both results can be compared by id. A field
 * added or changed in one must be in the other; a missing date becomes null in both.
 */
export async function shownThings(nodes: (type: string) => Promise<readonly NodeRecord[]>): Promise<Things> {
  const all: Things = {};
  for (const { id, label, NodeFields: f, inputs } of await nodes('Task'))
    all[id] = {
      ...{ label, note: sourceOf(inputs, 'parent'), status: f.status, dueDate: f.dueDate ?? null },
      ...{ sortWeight: f.sortWeight, group: f.taskGroupNoteLevelID },
    };
  const notifications = await nodes('ScheduledNotification');
  // Whether a reminder is muted is read from a separate notification, whose id is TaskReminder:
  // and the reminder's id. Without such a notification, isSilent is undefined.
  const silent = new Map(notifications.map(({ id, NodeFields }) => [id, NodeFields.mute]));
  for (const { id, NodeFields: f, inputs } of await nodes('Reminder'))
    all[id] = {
      ...{ task: sourceOf(inputs, 'source'), date: f.reminderDate ?? null, status: f.status },
      isSilent: silent.get(`TaskReminder:${id}`),
    };
  for (const { id, NodeFields: f } of await nodes('NoteContentInfo'))
    all[id] = { groups: f.taskGroupNoteLevelIDs };
  for (const { id, NodeFields: f, outputs } of await nodes('Widget'))
    all[id] = {
      place: (f.mobile as Fields).sortWeight,
      ...{ isEnabled: f.isEnabled, text: (f.content as Fields).content },
      pin: Object.values(outputs.contentProvider ?? {})[0]?.dstID ?? null,
    };
  return all;
}
/**
 * Tasks, reminders and content infos are listed note by note, widgets once for the user. What
 * belongs to a note outside notes is left out, so the caller decides which notes count.
 */
export function serviceThings(entities: Entities, userID: number, notes: Iterable<string>): Things {
  const all: Things = {};
  const parentOf = (entity: Fields) => (entity.parentEntity as { id: string }).id;
  for (const note of notes) {
    for (const task of entities.list({ note }, EntityType.TASK))
      all[task.ref.id] = {
        ...{ label: task.label, note: parentOf(task), status: task.status, dueDate: task.dueDate ?? null },
        ...{ sortWeight: task.sortWeight, group: task.taskGroupNoteLevelID },
      };
    for (const one of entities.list({ note }, EntityType.REMINDER))
      all[one.ref.id] = {
        ...{ task: parentOf(one), date: one.reminderDate ?? null, status: one.status },
        isSilent: one.status === 'muted',
      };
    for (const info of entities.list({ note }, EntityType.NOTE_CONTENT_INFO))
      all[info.ref.id] = { groups: info.taskGroupNoteLevelIDs };
  }
  for (const widget of entities.list({ user: userID }, EntityType.WIDGET))
    all[widget.ref.id] = {
      place: (widget.mobile as Fields).sortWeight,
      ...{ isEnabled: widget.isEnabled, text: (widget.content as Fields).content },
      pin: widget.pinnedNoteID ?? null,
    };
  return all;
}

/** A random place among the existing tasks. */
export function rankAmong(tasks: readonly NodeRecord[], chance: Chance): string {
  const ranks = tasks.map(({ NodeFields }) => String(NodeFields.sortWeight)).sort();
  // There is one more place than there are ranks: with B and D, 0 is before B, 1 between them and
  // 2 after D.
  const at = chance.below(ranks.length + 1);
  const [low, high] = [ranks[at - 1] ?? '', ranks[at] ?? ''];
  // Equal neighbours leave no rank between them, so theirs is used again. With no tasks there is
  // no neighbour on either side, and lexoRank is left to choose.
  return low && low === high ? low : lexoRank(low, high);
}

const GROUPS = ['x', 'y', 'z'];
const WIDGETS = ['Notes', 'Tags', 'Pinned', 'Clipped'] as const;

/**
 * Gives what people do with tasks, reminders and the board, with weights. Deeds are noted after
 * the device has taken the change, so a change that throws leaves no mark there.
 */
export function taking({ chance, deeds, tally, tell, newWord, userID }: Life): Weighted[] {
  const one = async (device: Device, type: string) => chance.of(await device.nodes(type));
  const liveNote = async (device: Device) =>
    chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
  return [
    [
      5,
      'task',
      async (device) => {
        const note = await liveNote(device);
        if (!note) return;
        const sortWeight = rankAmong(await device.nodes('Task'), chance);
        const task = { label: newWord(), taskGroupNoteLevelID: chance.of(GROUPS)!, sortWeight };
        const id = await device.change('taskCreate', { ...task, container: note.id });
        tell(`  ${id} in ${note.id}`);
        deeds.made.set(id, 'Task');
        deeds.keepIn(id, note.id);
        tally.tasks++;
      },
    ],
    [
      4,
      'change a task',
      async (device) => {
        const task = await one(device, 'Task');
        // The list is built in full before one is picked, so newWord is called even if its word
        // isn't used. As completed stands twice, it comes up in two of seven changes.
        const changes = [
          ...['completed', 'completed', 'open'].map((status) => ({ status })),
          { dueDate: 1000 + chance.below(1000) },
          { dueDate: null },
          { label: newWord() },
          { sortWeight: rankAmong(await device.nodes('Task'), chance) },
        ];
        if (task) await device.change('taskUpdate', { task: task.id, ...chance.of(changes) });
      },
    ],
    [
      1,
      'move a task',
      async (device) => {
        const [task, note] = [await one(device, 'Task'), await liveNote(device)];
        if (!task || !note) return;
        const to = { destNoteID: note.id, destTaskGroupNoteLevelID: chance.of(GROUPS)! };
        await device.change('taskMove', { task: task.id, ...to });
        tell(`  ${task.id} to ${note.id}`);
        // The note recorded when the task was made no longer holds, so the new one is recorded.
        deeds.keepIn(task.id, note.id);
      },
    ],
    [
      2,
      'reminder',
      async (device) => {
        const source = await one(device, 'Task');
        const reminderDateUIOption = chance.of(['date_time', 'relative_to_due'])!;
        // Reminder dates run from 500 to 999 and due dates from 1000 to 1999, so a reminder comes
        // before any due date set here. The offset goes down to -499, which still gives 501 or
        // later.
        const when = { reminderDate: 500 + chance.below(500), dueDateOffset: -chance.below(500) };
        if (!source) return;
        await device.change('reminderCreate', { source: source.id, ...when, reminderDateUIOption });
        tally.reminders++;
      },
    ],
    [
      1,
      'delete a task or reminder',
      async (device) => {
        const [task, reminder] = [await one(device, 'Task'), await one(device, 'Reminder')];
        // Half of the time a task goes. Otherwise, or with no task, a reminder does if there is
        // one.
        if (task && chance.next() < 0.5) {
          await device.change('taskDelete', { task: task.id });
          tell(`  ${task.id} is gone`);
          deeds.gone.add(task.id);
        } else if (reminder) await device.change('reminderDelete', { reminder: reminder.id });
      },
    ],
    [
      3,
      'home board',
      async (device) => {
        // On a device that shows no widgets, this step sets up the board and does nothing more.
        if (!(await one(device, 'Widget'))) {
          await device.change('boardBootstrap', { features: null });
          return;
        }
        tally.widgets++;
        const widget = homeWidgetID(userID, chance.of(WIDGETS)!);
        const note = await liveNote(device);
        // Of the rolls, 30% change the place, 20% set isEnabled, 30% pin a note and 20% write on
        // the scratch pad. Without a live note the pins become scratch pad writes too, 50% in all.
        const roll = chance.next();
        if (roll < 0.3)
          await device.change('widgetCustomize', { widget, mobileSortWeight: `${1 + chance.below(9)}` });
        else if (roll < 0.5)
          await device.change('widgetCustomize', { widget, isEnabled: chance.next() < 0.5 });
        else if (roll < 0.8 && note) await device.change('notePin', { note: note.id });
        else
          await device.change('widgetScratchPadSetContent', {
            widget: homeWidgetID(userID, 'ScratchPad'),
            scratchPadContent: newWord(),
          });
      },
    ],
  ];
}
