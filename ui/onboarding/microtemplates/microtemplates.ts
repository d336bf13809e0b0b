import dayjs from 'dayjs';
import { type TextKey, textsOf } from '../../i18n';
import {
  DailyReflectionMicrotemplate,
  IdeaNoteV2Microtemplate,
  LectureMicrotemplate,
  MeetingMicrotemplate,
  MonthlyGoalsMicrotemplate,
  ToDoV2Microtemplate,
} from './bodies';
import type { MicrotemplateButtonData } from './events';

const text = textsOf('Microtemplates');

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

export interface MicrotemplateObject {
  /** Of the note that is filled with it. */
  title(): string;
  /** The whole body as markup. */
  content(): string;
  /** Its word in what is counted. */
  trackingEvent: string;
}

const today = () => dayjs().format('M/D/YYYY');

export const fullMicrotemplateData: Readonly<Record<string, MicrotemplateObject>> = {
  todoList: {
    title: () => text('todoNoteTitle'),
    content: ToDoV2Microtemplate,
    trackingEvent: 'todo-list',
  },
  ideaNote: {
    title: () => text('ideaNoteTitle'),
    content: IdeaNoteV2Microtemplate,
    trackingEvent: 'idea-note',
  },
  meetingNote: {
    title: () => text('meetingNoteListTitle', { DATE: today() }),
    content: MeetingMicrotemplate,
    trackingEvent: 'meeting-note',
  },
  lectureNotes: {
    title: () => text('lectureNotesTitle', { DATE: today() }),
    content: LectureMicrotemplate,
    trackingEvent: 'lecture-notes',
  },
  dailyReflection: {
    title: () => text('dailyReflectionNote'),
    content: DailyReflectionMicrotemplate,
    trackingEvent: 'daily-reflection',
  },
  monthlyGoals: {
    title: () => text('monthlyGoalsNote'),
    content: MonthlyGoalsMicrotemplate,
    trackingEvent: 'monthly-goals',
  },
};

const choices: readonly [id: string, title: TextKey<'Microtemplates'>, isSelected: boolean][] = [
  [MICROTEMPLATE_IDS.TODO_LIST, 'todoNote', true],
  [MICROTEMPLATE_IDS.IDEA_NOTE, 'ideaNote', true],
  [MICROTEMPLATE_IDS.MEETING_NOTE, 'meetingNoteList', true],
  [MICROTEMPLATE_IDS.LECTURE_NOTES, 'lectureNotes', false],
  [MICROTEMPLATE_IDS.DAILY_REFLECTION, 'dailyReflectionNote', false],
  [MICROTEMPLATE_IDS.MONTHLY_GOALS, 'monthlyGoalsNote', false],
];

/** In the order in which they are shown, with the choice of a user who hasn't made one. */
export const defaultMicrotemplates = (): MicrotemplateButtonData[] =>
  choices.map(([id, title, selected]) => ({ id, buttonText: text(title), selected }));
