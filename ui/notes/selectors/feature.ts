/*
 * Registers four selector screens as routes and declares which parameters each one takes. Openers
 * pass their starting values and callbacks as parameters, and the screens report the choice by
 * calling those callbacks. Screens are loaded by dynamic import when `getScreen` is called, and
 * the imports from their modules above are types only, so they load no screen code.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { type Doc, gql } from '../../data/client';
import type { FilterConditions, LocatedNote } from './locations';
import type { SelectedUser } from './SelectUser';

interface SelectLocationParams {
  title?: string;
  /** Narrows down what is offered. */
  filterConditions?: FilterConditions;
  initialLocation?: LocatedNote;
  /** Gets nothing when the choice was removed. */
  onSubmit(location: LocatedNote | undefined): void;
}
interface SelectUserParams {
  title?: string;
  initialUser?: SelectedUser;
  onSubmit(user: SelectedUser | undefined): void;
  /**
   * Takes no variables. Each item wraps its user, which may be missing; the screen skips such
   * items.
   */
  userProfilesQuery: Doc<readonly { user?: SelectedUser | null }[], Record<never, never>>;
}
interface SelectDateRangeParams {
  /**
   * In milliseconds, like the values that the two setters get.
   */
  initialFromDate: number;
  initialToDate: number;
  onSetFromDate(milliseconds: number): void;
  onSetToDate(milliseconds: number): void;
}
export interface SelectNoteParams {
  /** Chooses the note that is pinned to the home screen. */
  isPinModeEnabled?: boolean;
  /**
   * This note cannot be chosen by pressing it.
   */
  pinnedNoteID?: string;
  /** The choice goes back to the screen on which the home screen is arranged. */
  isCustomizeMode?: boolean;
  /**
   * Handed back unchanged together with the choice in customize mode.
   */
  pinnedWidgetId?: string;
  showReplaceTitle?: boolean;
  /** Open from the start. */
  expandedNotebookID?: string;
  expandedStackID?: string;
  expandedSpaceID?: string;
  /**
   * The title outside pin mode only.
   */
  screenTitle?: string;
  /**
   * Called outside pin mode only, and has to close the screen itself.
   */
  onPressDone?: (noteID: string) => void;
  onPressNewNote?: () => void;
  isNewNoteButtonEnabled?: boolean;
  disableViewOnlyNotes?: boolean;
  /** The chosen note stays chosen when it is pressed again. */
  isDeselectDisabled?: boolean;
  /**
   * Where the choice starts; later changes stay within the screen.
   */
  selectedNoteId?: string;
}
/**
 * Merges into the existing `Routes` interface, which is what gives `useNavigation` its parameter
 * types for these names.
 */
declare module '../../base/navigation' {
  interface Routes {
    SelectLocation: SelectLocationParams;
    SelectUser: SelectUserParams;
    SelectNoteStack: SelectNoteParams;
    SelectCustomDateRange: SelectDateRangeParams;
  }
}

export default defineFeature({
  routes: {
    SelectLocation: {
      level: 'over',
      sample: { title: 'Place', onSubmit() {} },
      getScreen: () => import('./SelectLocation').then((file) => file.SelectLocation),
    },
    SelectUser: {
      level: 'over',
      sample: {
        title: 'Person',
        userProfilesQuery: gql(
          '{ MembershipList { list { id user: recipient { id label name email photoUrl } } } }',
        ),
        onSubmit() {},
      },
      getScreen: () => import('./SelectUser').then((file) => file.SelectUser),
    },
    SelectNoteStack: {
      level: 'card',
      // Needs no sample, as every parameter is optional and the screen falls back to an empty
      // object.
      getScreen: () => import('./SelectNoteScreen').then((file) => file.SelectNoteScreen),
    },
    SelectCustomDateRange: {
      level: 'over',
      transition: 'transparent',
      sample: {
        initialFromDate: Date.UTC(2026, 4, 4, 12),
        initialToDate: Date.UTC(2026, 4, 10, 12),
        onSetFromDate() {},
        onSetToDate() {},
      },
      getScreen: () => import('./SelectDateRangeCustom').then((file) => file.SelectDateRangeCustom),
    },
  },
});
