/*
 * Holds the catalogue of templates and the order in which each use of the app offers them. An id
 * ties everything together: the lists at the end turn ids into buttons, and the same id later
 * finds the title and body in fullMicrotemplateData. Titles and bodies are functions, so their
 * dates are worked out when a note is made and not when the module loads.
 */
import { formatDateNumeric } from '../../data/dateTexts';
import { type TextKey, textsOf } from '../../i18n';
import {
  DailyReflectionMicrotemplate,
  EssayResearchMicrotemplate,
  HabitTrackerMicrotemplate,
  IdeaNoteV2Microtemplate,
  LectureMicrotemplate,
  MeetingMicrotemplate,
  MonthlyGoalsMicrotemplate,
  monthName,
  ProjectPlanMicrotemplate,
  ReadingListMicrotemplate,
  StrategyPlanMicrotemplate,
  startOfWeek,
  ToDoV2Microtemplate,
  WeeklyPlannerMicrotemplate,
} from './bodies';
import type { MicrotemplateButtonData } from './events';

/**
 * Plain text for titles and buttons. The function of the same name in bodies.ts gives escaped
 * markup.
 */
const text = textsOf('Microtemplates');

/**
 * The ids are also stored with the user's choice. If one is renamed, a stored choice of it no
 * longer matches and is dropped.
 */
export const MICROTEMPLATE_IDS = {
  MEETING_NOTE: 'meetingNote',
  PROJECT_PLAN: 'projectPlan',
  TODO_LIST: 'todoList',
  LECTURE_NOTES: 'lectureNotes',
  ESSAY_RESEARCH: 'essayResearch',
  READING_LIST: 'readingList',
  DAILY_REFLECTION: 'dailyReflection',
  WEEKLY_PLANNER: 'weeklyPlanner',
  MONTHLY_GOALS: 'monthlyGoals',
  STRATEGY_PLAN: 'strategyPlan',
  HABIT_TRACKER: 'habitTracker',
  IDEA_NOTE: 'ideaNote',
} as const;
type MicrotemplateID = (typeof MICROTEMPLATE_IDS)[keyof typeof MICROTEMPLATE_IDS];

export interface MicrotemplateObject {
  /** Of the note that is filled with it. */
  title(): string;
  /** The whole body as markup. */
  content(): string;
  /** Its word in what is counted. */
  trackingEvent: string;
}

/**
 * A function, so that a title made after midnight gets the new date.
 */
const today = () => ({ DATE: formatDateNumeric(Date.now()) });
type Key = TextKey<'Microtemplates'>;
/** A template without a title of its own is named after its button. */
const template = (
  trackingEvent: string,
  name: Key,
  content: () => string,
  title = () => text(name),
): MicrotemplateObject & { name: Key } => ({ trackingEvent, name, content, title });

/**
 * The "satisfies" demands a template for each id but keeps the exact type, so set() can still read
 * the name, which MicrotemplateObject doesn't have. The planner takes its date from startOfWeek(),
 * as its body does, so title and days agree.
 */
const templates = {
  meetingNote: template('meeting-note', 'meetingNotesTemplate', MeetingMicrotemplate, () =>
    text('meetingNoteListTitle', today()),
  ),
  projectPlan: template('project-plan', 'projectPlanNote', ProjectPlanMicrotemplate),
  todoList: template('todo-list', 'todoNoteTitle', ToDoV2Microtemplate),
  lectureNotes: template('lecture-notes', 'lectureNotesTemplate', LectureMicrotemplate, () =>
    text('lectureNotesTitle', today()),
  ),
  essayResearch: template('essay-research', 'essayResearchNote', EssayResearchMicrotemplate),
  readingList: template('reading-list', 'readingListNote', ReadingListMicrotemplate),
  dailyReflection: template('daily-reflection', 'dailyReflectionNote', DailyReflectionMicrotemplate, () =>
    text('dailyReflectionTitle', today()),
  ),
  weeklyPlanner: template('weekly-planner', 'weeklyPlannerNote', WeeklyPlannerMicrotemplate, () =>
    text('weeklyPlannerTitle', { DATE: formatDateNumeric(startOfWeek()) }),
  ),
  monthlyGoals: template('monthly-goals', 'monthlyGoalsNote', MonthlyGoalsMicrotemplate, () =>
    text('monthlyGoalsTitle', { MONTH: monthName() }),
  ),
  strategyPlan: template('strategy-plan', 'strategyPlanNote', StrategyPlanMicrotemplate),
  habitTracker: template('habit-tracker', 'habitTrackerNote', HabitTrackerMicrotemplate),
  ideaNote: template('idea-note', 'ideaNote', IdeaNoteV2Microtemplate, () => text('ideaNoteTitle')),
} satisfies Record<MicrotemplateID, MicrotemplateObject>;
/**
 * Open to any string, since ids also come from outside this list. A lookup can therefore find
 * nothing, and getMicrotemplateObject() passes that on as undefined.
 */
export const fullMicrotemplateData: Readonly<Record<string, MicrotemplateObject>> = templates;

/**
 * Compared with the index, so positions 0, 1 and 2 start out selected. Moving an id across that
 * border in a list below changes what new users see above the keyboard.
 */
const SELECTED_AT_FIRST = 3;
const { MEETING_NOTE, PROJECT_PLAN, TODO_LIST, LECTURE_NOTES, ESSAY_RESEARCH, READING_LIST } =
  MICROTEMPLATE_IDS;
const { DAILY_REFLECTION, WEEKLY_PLANNER, MONTHLY_GOALS, STRATEGY_PLAN, HABIT_TRACKER, IDEA_NOTE } =
  MICROTEMPLATE_IDS;
/** All templates, the most useful ones first. Those stand above the keyboard until the user chooses. */
const set =
  (...ids: MicrotemplateID[]) =>
  (): MicrotemplateButtonData[] =>
    ids.map((id, index) => ({
      id,
      buttonText: text(templates[id].name),
      selected: index < SELECTED_AT_FIRST,
    }));

/**
 * Also used as long as the use of the app isn't known. Each of these lists has to name every id
 * once: the compiler doesn't notice a missing one, which couldn't be chosen then, and two buttons
 * with one id would be toggled together.
 */
export const defaultMicrotemplates = set(
  TODO_LIST,
  IDEA_NOTE,
  MEETING_NOTE,
  PROJECT_PLAN,
  WEEKLY_PLANNER,
  DAILY_REFLECTION,
  MONTHLY_GOALS,
  HABIT_TRACKER,
  READING_LIST,
  LECTURE_NOTES,
  ESSAY_RESEARCH,
  STRATEGY_PLAN,
);
export const workMicrotemplates = set(
  MEETING_NOTE,
  PROJECT_PLAN,
  TODO_LIST,
  WEEKLY_PLANNER,
  STRATEGY_PLAN,
  IDEA_NOTE,
  DAILY_REFLECTION,
  MONTHLY_GOALS,
  READING_LIST,
  HABIT_TRACKER,
  LECTURE_NOTES,
  ESSAY_RESEARCH,
);
/**
 * Starts with lectureNotes, essayResearch and readingList selected.
 */
export const schoolMicrotemplates = set(
  LECTURE_NOTES,
  ESSAY_RESEARCH,
  READING_LIST,
  TODO_LIST,
  WEEKLY_PLANNER,
  PROJECT_PLAN,
  IDEA_NOTE,
  HABIT_TRACKER,
  DAILY_REFLECTION,
  MONTHLY_GOALS,
  MEETING_NOTE,
  STRATEGY_PLAN,
);
export const personalMicrotemplates = set(
  DAILY_REFLECTION,
  HABIT_TRACKER,
  TODO_LIST,
  IDEA_NOTE,
  MONTHLY_GOALS,
  WEEKLY_PLANNER,
  READING_LIST,
  PROJECT_PLAN,
  MEETING_NOTE,
  LECTURE_NOTES,
  ESSAY_RESEARCH,
  STRATEGY_PLAN,
);
