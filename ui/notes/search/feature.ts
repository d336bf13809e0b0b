import { defineFeature } from '../../app/shell/defineFeature';
import type { SearchFilter } from './grammar';

interface SavedSearch {
  id: string;
  label: string;
  query: string;
}
export interface SaveSearchParams {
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
/** For the bar, set by the screen itself. */
interface SaveBarParams {
  onPressNavigationButton?: () => void;
  disableSave?: boolean;
}
declare module '../../base/navigation' {
  interface Routes {
    SearchScreen: {
      searchRequest?: string;
      /** Shows what is found; else somebody is still typing. */
      performSearch?: boolean;
      savedSearch?: { id: string; label: string; query?: string } | null;
      passedFilters?: readonly SearchFilter[] | null;
      /** Offered, as the place from which the search was opened. */
      suggestedFilter?: SearchFilter | null;
    };
    SaveSearchCreation: SaveSearchParams & SaveBarParams;
  }
}

export default defineFeature({
  routes: {
    SearchScreen: {
      level: 'main',
      path: 'SearchScreen',
      getScreen: () => import('./screen/SearchScreen').then((file) => file.SearchScreen),
    },
    SaveSearchCreation: {
      level: 'over',
      getScreen: () => import('./saved/SaveSearchCreation').then((file) => file.SaveSearchCreation),
    },
  },
});
