/** The rows of the tasks area: under their notes, by their day, or the flagged ones alone. */
import { isElsewhere, isLate, type MaybeDue } from '../../../core/dueDates';
import { dayIn } from '../../../core/time';
import { byLabel, includeCompare } from '../../data/labels';
import { TaskDueDateUIOption, TaskStatus } from '../../data/schemaEnums.generated';
import { shownDueDate } from '../../editor/tasks/dueDates';
import type { TextKey } from '../../i18n';
import type { DateRange } from '../../notes/search/grammar/dateRanges';
import { byWeight } from '../operations/weights';
import { TabSelectedType, type TaskFilters } from '../state';
import { getDateForDefaultTime } from '../texts/dueDates';
import type { ListedTask } from './documents';

/**
 * One flat list for all tabs, in which headings and tasks are told apart by `kind`. `isLast`
 * refers to the group a task stands in, not to the whole list.
 */
export type Row =
  | { kind: 'note'; id: string; label: string; tasks: readonly ListedTask[]; isFirst: boolean }
  | { kind: 'section'; id: string; title: TextKey<'Tasks'> }
  | { kind: 'task'; id: string; task: ListedTask; isLast: boolean; hides: readonly Detail[] };
/** What a task's row needn't say, because the row's place does. */
export type Detail = 'note' | 'date' | 'reminder';

export const isOpen = ({ status }: ListedTask) => status === TaskStatus.Open;
/**
 * False for an empty list, as `every` is true of nothing.
 */
export const hasCompleted = (tasks: readonly ListedTask[]): boolean => !tasks.every(isOpen);
/** Completed ones come last. */
const openFirst = (a: ListedTask, b: ListedTask) => Number(isOpen(b)) - Number(isOpen(a));

/** A whole day is the same one in every time zone. */
const dueDay = ({ dueDate, dueDateUIOption, timeZone }: MaybeDue): number =>
  dayIn(dueDate ?? Number.NaN, dueDateUIOption === TaskDueDateUIOption.DateOnly ? timeZone : undefined);
/**
 * Lets every task through when either end of the range is missing. Otherwise both ends are
 * included and compared as days, so a task due at 18:00 on the last day is within, whatever time
 * `toDate` has.
 */
const isWithin = (task: MaybeDue, { fromDate, toDate }: DateRange): boolean =>
  fromDate === undefined ||
  toDate === undefined ||
  (dueDay(task) >= dayIn(fromDate) && dueDay(task) <= dayIn(toDate));

interface Narrowing {
  search: string;
  filters: TaskFilters;
}
/** What the data layer doesn't know of the filters: words, days, and places that hold others. */
export function narrowed(
  tasks: readonly (Omit<ListedTask, 'parent'> & { parent: ListedTask['parent'] | null })[],
  { search, filters: { dueDateRange, location } }: Narrowing,
): ListedTask[] {
  // Tasks without a note are dropped here, which is what makes the type predicate true. The
  // functions below read `parent` without checking it.
  return tasks.filter((task): task is ListedTask => {
    const { label, parent } = task;
    if (!parent || (search && !includeCompare(label, search))) return false;
    if (dueDateRange && !isWithin(task, dueDateRange)) return false;
    if (!location) return true;
    const { id, place } = parent;
    // A task matches by its note, the place of the note, or that place's stack or direct parent.
    // Levels that are missing add undefined to the array, which equals no location's id.
    return [id, place?.id, place?.stack?.id, place?.parent?.id].includes(location.id);
  });
}

const taskRows = (tasks: readonly ListedTask[], hides: (task: ListedTask) => readonly Detail[]): Row[] =>
  tasks.map((task, i) => ({
    kind: 'task',
    id: task.id,
    task,
    isLast: i === tasks.length - 1,
    hides: hides(task),
  }));

/** In the order of the note's text. */
function inNoteOrder(tasks: readonly ListedTask[]): ListedTask[] {
  // Read from the first task, so all tasks given must belong to one note. If the note lists no
  // groups, every task gets the same rank and the weights decide.
  const groups = tasks[0]?.parent.noteContentInfo?.taskGroupNoteLevelIDs ?? [];
  const groupOf = ({ taskGroupNoteLevelID: id }: ListedTask) => {
    const at = groups.indexOf(id);
    // An unknown group goes after the known ones: with groups b and a, an id of c gets 2.
    return at < 0 ? groups.length : at;
  };
  // Sorts a copy, because `sort` changes its array. Weights are compared only within a group and
  // among tasks equally open or completed.
  return [...tasks].sort((a, b) => openFirst(a, b) || groupOf(a) - groupOf(b) || byWeight(a, b));
}
function rowsByNote(tasks: readonly ListedTask[]): Row[] {
  const notes = new Map<string, ListedTask[]>();
  for (const task of tasks) {
    const together = notes.get(task.parent.id);
    if (together) together.push(task);
    else notes.set(task.parent.id, [task]);
  }
  // Each list was begun with a task, so its first one exists and can speak for the note. Notes
  // updated at the same time stay in the order in which they were met.
  const latestFirst = [...notes.values()].sort(([a], [b]) => b!.parent.updated - a!.parent.updated);
  return latestFirst.flatMap((own, i): Row[] => {
    const { id, label } = own[0]!.parent;
    const sorted = inNoteOrder(own);
    return [
      { kind: 'note', id, label, tasks: sorted, isFirst: i === 0 },
      ...taskRows(sorted, () => ['note']),
    ];
  });
}

/**
 * The order of the sections on screen. The type and the titles below follow from it, so a new
 * section won't compile without a title.
 */
const sections = ['overdue', 'today', 'tomorrow', 'later', 'noDate', 'completed'] as const;
type Section = (typeof sections)[number];
const titles: Record<Section, TextKey<'Tasks'>> = {
  overdue: 'overdue',
  today: 'editorDueDateOptionToday',
  tomorrow: 'editorDueDateOptionTomorrow',
  later: 'later',
  noDate: 'noDate',
  completed: 'completed',
};
/**
 * The order of the checks matters: a completed task that was due yesterday belongs to “completed”,
 * not to “overdue”.
 */
function sectionOf(task: ListedTask, now: number): Section {
  const { dueDate } = task;
  if (!isOpen(task)) return 'completed';
  if (!dueDate) return 'noDate';
  // Comes before the days are counted. At noon, a task due at 11:00 today is overdue, though its
  // day is today.
  if (isLate({ ...task, dueDate }, now)) return 'overdue';
  // A difference of 0 is today, 1 tomorrow, 7 later. Whatever is not late but has a smaller number
  // counts as today too.
  const days = dueDay(task) - dayIn(now);
  return days <= 0 ? 'today' : days === 1 ? 'tomorrow' : 'later';
}
/** A task for a whole day comes after those that have a time on that day. */
function lastTime({ dueDate, dueDateUIOption, timeZone }: ListedTask): number {
  // Puts tasks without a date at the end.
  if (!dueDate) return Number.POSITIVE_INFINITY;
  if (dueDateUIOption !== TaskDueDateUIOption.DateOnly) return dueDate;
  return getDateForDefaultTime(shownDueDate({ dueDate, dueDateUIOption, timeZone })).getTime();
}
/**
 * Two tasks without a date give Infinity − Infinity, which is NaN. `|| 0` makes that a tie, and
 * the label then decides.
 */
const byDate = (a: ListedTask, b: ListedTask) => lastTime(a) - lastTime(b) || 0;
const byDateAndLabel = (a: ListedTask, b: ListedTask) => byDate(a, b) || byLabel(a, b);

function rowsByDate(tasks: readonly ListedTask[], now: number): Row[] {
  // A list is made when its first task arrives, so a section without tasks has no entry and gets
  // no heading.
  const found: Partial<Record<Section, ListedTask[]>> = {};
  for (const task of tasks) (found[sectionOf(task, now)] ??= []).push(task);
  const shown = sections.filter((section) => found[section]);
  return shown.flatMap((section): Row[] => {
    const saysDay = section === 'today' || section === 'tomorrow';
    // The heading can stand in for the date only if it names a single day, the task is for a whole
    // day, and that day wasn't chosen in another zone. `dueDate` is set by then, since tasks
    // without one are in “noDate” or “completed”.
    const hides = ({ dueDate, dueDateUIOption, timeZone }: ListedTask): readonly Detail[] =>
      saysDay &&
      dueDateUIOption === TaskDueDateUIOption.DateOnly &&
      !isElsewhere({ dueDate: dueDate!, timeZone })
        ? ['date', 'reminder']
        : ['reminder'];
    // Sorting in place is fine here: these arrays were built above and are not the caller's.
    return [
      { kind: 'section', id: section, title: titles[section] },
      ...taskRows(found[section]!.sort(byDateAndLabel), hides),
    ];
  });
}

/**
 * `now` can be given, so that a test doesn't depend on the clock. The last case sorts the new
 * array that `filter` made, which leaves `tasks` as it was.
 */
export function rowsOf(tab: TabSelectedType, tasks: readonly ListedTask[], now = Date.now()): Row[] {
  if (tab === TabSelectedType.ByNote) return rowsByNote(tasks);
  if (tab === TabSelectedType.ByDate) return rowsByDate(tasks, now);
  const flagged = tasks.filter(({ flag }) => flag);
  return taskRows(
    flagged.sort((a, b) => openFirst(a, b) || byDateAndLabel(a, b)),
    () => ['reminder'],
  );
}
