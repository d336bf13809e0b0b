/** What the tasks area shares with the rest of the app. */
import { createContext } from 'react';
import type { DateRange } from '../notes/search/grammar/dateRanges';

/**
 * The values are also the keys of TaskFilters. The reducer writes a filter under its name, so the
 * two must be changed together.
 */
export const TaskKingdomFilterName = {
  Completed: 'completed',
  DueDateRange: 'dueDateRange',
  Location: 'location',
  Creator: 'creator',
} as const;
export type TaskKingdomFilterName = (typeof TaskKingdomFilterName)[keyof typeof TaskKingdomFilterName];

/**
 * ByNote is 0 and so counts as false: compare with it instead of testing for truth.
 */
export const TabSelectedType = { ByNote: 0, ByDate: 1, Flagged: 2 } as const;
export type TabSelectedType = (typeof TabSelectedType)[keyof typeof TabSelectedType];

/** The introductions that a screen can ask for. */
export const FleFlow = {
  Beta: 'Beta',
  Intro: 'Intro',
  Drawer: 'Drawer',
  EditorDefaultTaskNote: 'EditorDefaultTaskNote',
  EditorMetadata: 'EditorMetadata',
  Kingdom: 'Kingdom',
  Tabs: 'Tabs',
} as const;
export type FleFlow = (typeof FleFlow)[keyof typeof FleFlow];

interface Place {
  id: string;
  type: string;
  label: string;
}
interface Person {
  id: string;
  label: string;
  name?: string | null;
  email?: string | null;
  photoUrl?: string | null;
}
/**
 * A filter that isn't set is undefined or absent. Taking one off by name leaves its key behind, so
 * the number of keys doesn't tell how many filters are set.
 */
export interface TaskFilters {
  /** Completed tasks are shown, too. */
  completed?: boolean | undefined;
  dueDateRange?: DateRange | undefined;
  location?: Place | undefined;
  creator?: Person | undefined;
}

/** The task button among the creation buttons: its index among those that are shown, and their number. */
export interface TaskButtonPlace {
  isActive: boolean;
  /**
   * Null as long as no place is known, which differs from 0, the first button.
   */
  position: number | null;
  activeButtonsLength: number | null;
}

interface TasksKingdomState {
  filters: TaskFilters;
  /** What is asked for next. */
  fleFlow: FleFlow | undefined;
  searchValue: string;
  tabSelectedIndex: TabSelectedType;
  newTaskNoteId: string | null;
  tasksNoteCreationButton: TaskButtonPlace;
}
/**
 * Also what the context gives outside a provider.
 */
export const initialValue: TasksKingdomState = {
  filters: {},
  fleFlow: undefined,
  searchValue: '',
  tabSelectedIndex: TabSelectedType.ByNote,
  newTaskNoteId: null,
  tasksNoteCreationButton: { isActive: false, position: null, activeButtonsLength: null },
};

/**
 * A union with one member for each name, which ties the value to it: 'completed' takes a boolean,
 * 'creator' a person, and a mix of the two doesn't compile.
 */
type Filter = {
  [Name in TaskKingdomFilterName]: { name: Name; value: TaskFilters[Name] };
}[TaskKingdomFilterName];
export type TasksKingdomAction =
  | { type: 'SetFilterByName'; filter: Filter }
  | { type: 'SetFilters'; filters: TaskFilters }
  | { type: 'SetFleFlow'; value?: FleFlow | undefined }
  | { type: 'SetSearchValue'; value: string }
  | { type: 'SetTabSelected'; value: TabSelectedType }
  | { type: 'SetNewTaskNoteId'; value: string | null }
  | { type: 'SetTaskButtonPosition'; value: TaskButtonPlace };

/**
 * Never alters the given state: it answers a new object in which untouched parts stay the same
 * objects. There is no default case, so under strict checks a new kind of action without a case
 * here fails to compile.
 */
export function tasksKingdomContextReducer(
  state: TasksKingdomState,
  action: TasksKingdomAction,
): TasksKingdomState {
  switch (action.type) {
    case 'SetFilterByName':
      // Changes one filter and keeps the rest: { completed: true } with a creator added has both.
      return { ...state, filters: { ...state.filters, [action.filter.name]: action.filter.value } };
    case 'SetFilters':
      // Replaces the whole set, so filters that the action leaves out are gone.
      return { ...state, filters: action.filters };
    case 'SetFleFlow':
      // An action without a value clears the introduction that was asked for.
      return { ...state, fleFlow: action.value };
    case 'SetSearchValue':
      return { ...state, searchValue: action.value };
    case 'SetTabSelected':
      return { ...state, tabSelectedIndex: action.value };
    case 'SetNewTaskNoteId':
      return { ...state, newTaskNoteId: action.value };
    case 'SetTaskButtonPosition':
      return { ...state, tasksNoteCreationButton: action.value };
  }
}

/**
 * State first, then the function that takes actions, in the order in which React's useReducer
 * returns them.
 */
type Shared = readonly [TasksKingdomState, (action: TasksKingdomAction) => void];
/** Outside a provider that holds the state, nothing changes. */
export const TasksKingdomContext = createContext<Shared>([initialValue, () => {}]);
