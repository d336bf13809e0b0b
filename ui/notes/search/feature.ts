/*
 * Declares the screens of the search, of saved searches and of filters: the parameters each one
 * takes, its level and the module it comes from. The parameters are merged into the Routes of the
 * navigation, which ties them to the route names. Screens hand their results back through
 * callbacks among these parameters. The modules are imported on demand, so a screen's code isn't
 * loaded along with this definition.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import type { FilterMainRowType } from './filtering/kinds';
import type { SearchFilter } from './grammar';
import type { DateRange, DateRangeSuggestions } from './grammar/dateRanges';

interface SavedSearch {
  id: string;
  label: string;
  query: string;
}
/**
 * One set of parameters serves both a new search and a renaming, so all of them are optional and
 * the screen has to manage without those not given.
 */
interface SaveSearchParams {
  /** The name to begin with. */
  saveSearchLabel?: string;
  isSavedAsShortcut?: boolean;
  isRenaming?: boolean;
  originalLabel?: string;
  savedSearchID?: string;
  /** The names that are taken, trimmed and in lower case. */
  allSavedSearchLabels?: ReadonlySet<string>;
  searchQuery?: string;
  searchSessionID?: string;
  addSavedSearchToShortcuts?: (id: string) => unknown;
  removeSavedSearchFromShortcuts?: (id: string) => unknown;
  /** Shows what the search finds. */
  performSavedSearch?: (search: SavedSearch) => Promise<void>;
}
/** The screens of one kind of filter get those of their kind, and hand back others. */
interface FilterSelectParams {
  title?: string;
  rowSpecificFilters?: readonly SearchFilter[];
  /**
   * Takes the complete new list for the kind, not a change to it; FilterNotes passes its own
   * setter here.
   */
  setRowSpecificFilters?: (filters: readonly SearchFilter[], kind: FilterMainRowType) => void;
}
interface DateRangeParams {
  title?: string;
  dateRangeSuggestions?: readonly DateRangeSuggestions[];
  initialDateRange?: DateRange;
  /**
   * Gets the bare range; turning it into a filter is up to the caller, as FilterNotes does for
   * created and updated dates.
   */
  onSubmit?: (range: DateRange) => void;
  useCancelButton?: boolean;
}
/**
 * TypeScript merges this with the interface declared in that module, so a route name can't be
 * declared a second time with other parameters.
 */
declare module '../../base/navigation' {
  interface Routes {
    SearchScreen: {
      searchRequest?: string;
      /** True shows the results; false, suggestions for what is being typed. */
      performSearch?: boolean;
      /**
       * The query may be missing here, unlike in the SavedSearch that performSavedSearch takes.
       */
      savedSearch?: { id: string; label: string; query?: string } | null;
      passedFilters?: readonly SearchFilter[] | null;
      /** Offered, as the place from which the search was opened. */
      suggestedFilter?: SearchFilter | null;
    };
    SaveSearchCreation: SaveSearchParams;
    FilterNotes: {
      filters?: readonly SearchFilter[];
      /**
       * Receives the filters of all kinds in one list, and only on Done. Leaving the screen
       * otherwise goes through onCancel.
       */
      onSubmit?: (filters: readonly SearchFilter[]) => void;
      onCancel?: () => void;
    };
    FilterSelectLocatedIn: FilterSelectParams;
    FilterSelectTags: FilterSelectParams;
    FilterSelectSource: FilterSelectParams;
    FilterSelectContains: FilterSelectParams;
    SelectDateRange: DateRangeParams;
  }
}

export default defineFeature({
  routes: {
    SearchScreen: {
      level: 'main',
      path: 'SearchScreen',
      // A dynamic import resolves to the whole module, so the component is picked by its export
      // name. Renaming the export means changing it here too.
      getScreen: () => import('./screen/SearchScreen').then((file) => file.SearchScreen),
    },
    SaveSearchCreation: {
      level: 'over',
      getScreen: () => import('./saved/SaveSearchCreation').then((file) => file.SaveSearchCreation),
    },
    FilterNotes: {
      level: 'over',
      getScreen: () => import('./filtering/FilterNotes').then((file) => file.FilterNotes),
    },
    FilterSelectLocatedIn: {
      level: 'over',
      getScreen: () => import('./filtering/FilterSelectLocatedIn').then((file) => file.FilterSelectLocatedIn),
    },
    FilterSelectTags: {
      level: 'over',
      getScreen: () => import('./filtering/FilterSelectTags').then((file) => file.FilterSelectTags),
    },
    FilterSelectSource: {
      level: 'over',
      getScreen: () => import('./filtering/FilterSelectSource').then((file) => file.FilterSelectSource),
    },
    FilterSelectContains: {
      level: 'over',
      getScreen: () => import('./filtering/FilterSelectContains').then((file) => file.FilterSelectContains),
    },
    SelectDateRange: {
      level: 'over',
      getScreen: () => import('./filtering/SelectDateRange').then((file) => file.SelectDateRange),
    },
  },
});
