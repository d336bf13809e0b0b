/*
 * Takes a search from its first letter to its results. Words, filters, the opened saved search and
 * whether results are shown live in the navigation parameters: the handlers write them with
 * setParams, and the next render derives the searched text and the visible half from them. While
 * typing, that half is the suggestions or the saved searches; submitting swaps in the results.
 * Local state covers just the chosen tab and the delayed suggestion text, and a ref shares the
 * session id with the results and the saving screen.
 */
import { useContext, useEffect, useMemo, useRef, useState } from 'react';
import { Keyboard, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { markedWordsOf } from '../../../../protocol/search';
import type { Screen } from '../../../app/navigation/routes';
import { useShowSavedSearchResults } from '../../../app/shell/accessors';
import { SearchContext, SearchContextReducerActions } from '../../../app/shell/SearchContext';
import { useBar } from '../../../app/shell/useBar';
import {
  everySavedSearchQuery,
  useEffectSafeNavMethods,
  useSubscription,
  useUserPreferences,
} from '../../../data';
import { textsOf } from '../../../i18n';
import {
  FilterArea,
  FilterIcon,
  HeaderImageButton,
  keepsFocus,
  OverflowButton,
  SearchIcon,
  showToast,
  useDebounced,
  useNavigation,
  useTheme,
} from '../../../kit';
import { isShortcut } from '../../options';
import { useKeptData } from '../../useKeptData';
import { suggestionsQuery } from '../documents';
import { recordSearchEvent, SearchEventEnum } from '../events';
import { pillOf, pillsOf, searchTextOf, withFilter, withoutApplied } from '../filters';
import type { SearchFilter } from '../grammar';
import { buildSearchResultsOptions } from '../results/resultsOptions';
import { SearchResults } from '../results/SearchResults';
import {
  removeSearchFromShortcuts,
  saveSearchAsShortcut,
  showDeleteSavedSearchAlert,
} from '../results/savedSearches';
import { ListHeaderButtons } from '../saved/ListHeaderButtons';
import { SavedSearchList } from '../saved/SavedSearchList';
import type { SavedSearch } from '../suggestions/rows';
import { SearchSuggestions } from '../suggestions/SearchSuggestions';
import { SuggestionLine } from '../suggestions/SuggestionLine';
import { SearchField } from './SearchField';

const logger = createLogger('search');
const text = textsOf('Search');

/**
 * One shared array, so that a search without filters gets the same reference on every render.
 */
const noFilters: readonly SearchFilter[] = [];

/** The parameters hold everything about a search, so it is the same after a restart. */
export const SearchScreen: Screen = () => {
  const navigation = useNavigation<'SearchScreen'>();
  const { getParam } = navigation;
  const { setParams, push } = useEffectSafeNavMethods();
  const userPrefs = useUserPreferences();
  const { list } = useTheme();
  const showSavedSearchResults = useShowSavedSearchResults();
  const [, dispatch] = useContext(SearchContext);
  const searchRequest = getParam('searchRequest', '');
  const isShowingResults = getParam('performSearch', false);
  const filters = getParam('passedFilters') ?? noFilters;
  const suggestedFilter = getParam('suggestedFilter');
  // Words and filters joined into one text. It is empty when there are neither, which showFiltered
  // and submit use to refuse an empty search.
  const searchText = searchTextOf(searchRequest, filters);

  const [isOnSuggestions, setIsOnSuggestions] = useState(true);
  /** The text for which suggestions are shown. It follows the field a moment after the last letter. */
  const [typed, setTyped] = useState(searchText);
  const follow = useDebounced(setTyped, 300);
  // Runs when words or filters change. Typing "gar" quickly asks for suggestions once, 300 ms
  // after the "r", not three times. On mount typed already has this value, so nothing changes.
  useEffect(() => follow(searchText), [searchText, follow]);
  const suggestionList = useKeptData(
    useSubscription(suggestionsQuery, { text: typed }, { skip: isShowingResults }),
  );
  const { data: savedSearches } = useSubscription(everySavedSearchQuery);
  // The saved search as it was when opened. It serves until the list has loaded; from then on the
  // list's entry with the same id wins, which gives the new label after a rename and undefined
  // after a deletion. The searched text doesn't depend on it, so results stay when the name goes.
  const opened = getParam('savedSearch');
  // Another device may have renamed or deleted it since.
  const savedSearch = savedSearches ? savedSearches.find(({ id }) => id === opened?.id) : opened;

  /** Of the results that are shown. */
  const searchSessionID = useRef<string>(undefined);
  // Memoized so that the effect below dispatches when the words change, not on every render.
  const highlightTerms = useMemo(() => markedWordsOf(searchRequest), [searchRequest]);
  // The terms are published only with results on screen. Going back to typing leaves the last ones
  // in the context.
  useEffect(() => {
    if (isShowingResults)
      dispatch({ type: SearchContextReducerActions.SetSearchHighlightTerms, value: highlightTerms });
  }, [isShowingResults, highlightTerms, dispatch]);

  // Records an event only if a filter is new by its query: from [a] to [a, c] counts once, from
  // [a, c] to [a] not at all. The opened saved search is let go, because other filters make it
  // another search. The entries of more come last and so win over both.
  const setFilters = (passedFilters: readonly SearchFilter[], more = {}) => {
    if (passedFilters.some(({ query }) => !filters.some((filter) => filter.query === query)))
      recordSearchEvent(SearchEventEnum.AddSearchFilter);
    setParams({ passedFilters, savedSearch: null, ...more });
  };
  /** Without words and filters there is nothing to show. */
  const showFiltered = (next: readonly SearchFilter[], performSearch: boolean) =>
    setFilters(next, { performSearch: performSearch && searchTextOf(searchRequest, next) !== '' });
  // Coming back from the filter screen asks for results even if the user was still typing;
  // showFiltered falls back to typing when nothing is left to search for.
  const openFilters = () => push('FilterNotes', { filters, onSubmit: (next) => showFiltered(next, true) });
  // Saves a new search or renames the opened one. Without a saved search, kept is empty, so label
  // and id are undefined and isRenaming is false. The screen is pushed only after the shortcut
  // lookup has answered, and a failed lookup rejects before the push. Labels go along trimmed and
  // in lower case, so "Octopus " is compared as "octopus".
  const openSaving = async () => {
    const kept: Partial<SavedSearch> = savedSearch ?? {};
    recordSearchEvent(SearchEventEnum.OpenSavedSearchOverlay);
    push('SaveSearchCreation', {
      saveSearchLabel: kept.label,
      originalLabel: kept.label,
      isRenaming: !!savedSearch,
      isSavedAsShortcut: !!kept.id && (await isShortcut(kept.id)),
      savedSearchID: kept.id,
      allSavedSearchLabels: new Set(savedSearches?.map(({ label }) => label.trim().toLowerCase())),
      searchQuery: searchText,
      searchSessionID: searchSessionID.current,
      addSavedSearchToShortcuts: saveSearchAsShortcut,
      removeSavedSearchFromShortcuts: removeSearchFromShortcuts,
      // Words and filters stay as they are, since they are what was just saved; only the name is
      // attached.
      performSavedSearch: async (search: SavedSearch) => setParams({ savedSearch: search }),
    });
  };
  const remove = () => {
    if (!savedSearch) return;
    // What follows waits for the alert's callback, so until then the search keeps its name.
    showDeleteSavedSearchAlert(savedSearch.id, savedSearch.label, () => {
      recordSearchEvent(SearchEventEnum.DeleteSavedSearch);
      setParams({ savedSearch: null });
      showToast({ data: textsOf('SaveSearch')('savedSearchDeleted'), position: 'bottom' });
    });
  };
  const openOptions = () =>
    push('ActionSheet', {
      sections: buildSearchResultsOptions(savedSearch, userPrefs, {
        // The menu entry can't await, so a rejected lookup is caught here and logged instead of
        // going unhandled.
        onSave: () => void openSaving().catch((error) => logger.error('Failed to open a search', error)),
        onDelete: remove,
        onFilter: openFilters,
      }),
    });
  const change = (next: string) => {
    // searchRequest is still the text before this edit, so the event marks the first letter in an
    // empty field and not each further one.
    if (!searchRequest) recordSearchEvent(SearchEventEnum.TypeSearchInput);
    // Any edit leaves the results and detaches the saved search, but the chosen filters stay.
    setParams({ searchRequest: next, performSearch: false, savedSearch: null });
  };
  const submit = (next: string) => {
    // Filters alone are enough to search; without them, blank words do nothing and the keyboard
    // stays.
    if (!searchTextOf(next, filters)) return;
    Keyboard.dismiss();
    recordSearchEvent(SearchEventEnum.ExecuteSearch);
    setParams({ searchRequest: next.trim(), performSearch: true });
  };
  // Typing, the bar offers filters; with results under it, what can be done with them.
  useBar({
    isList: true,
    title: (
      <SearchField
        text={searchRequest}
        isShowingResults={isShowingResults}
        onChangeText={change}
        onFocus={() => {
          recordSearchEvent(SearchEventEnum.FocusSearchInput);
          // Focusing the field over results goes back to typing. The saved search is kept here, so
          // submitting the same words again still shows its name; an edit is what drops it.
          setParams({ performSearch: false });
        }}
        onClear={() => setParams({ searchRequest: '', performSearch: false, savedSearch: null })}
        onSubmit={submit}
      />
    ),
    buttons: isShowingResults ? (
      <OverflowButton accessibilityLabel={text('searchResultsOptions')} onPress={openOptions} />
    ) : (
      <HeaderImageButton
        image={FilterIcon}
        accessibilityLabel={text('searchFilterButtonAccessibilityLabel')}
        onPress={openFilters}
      />
    ),
  });

  const performSavedSearch = ({ id, label, query }: SavedSearch) => {
    // Only the id is logged, not the label or query the user wrote.
    logger.debug('Saved search:', id);
    recordSearchEvent(SearchEventEnum.ExecuteSavedSearch);
    Keyboard.dismiss();
    showSavedSearchResults(id, label, query);
  };
  // The filter pills stand above both halves. Removing one over results searches again with the
  // rest, or returns to typing if nothing remains; removing one while typing stays there. The
  // suggested filter is offered only while typing, and accepting it clears it so that it isn't
  // offered twice.
  const applied = (
    <FilterArea
      filters={pillsOf(filters)}
      onPressDeleteFilter={({ query }) =>
        showFiltered(
          filters.filter((filter) => filter.query !== query),
          isShowingResults,
        )
      }
      suggestedFilter={!isShowingResults && suggestedFilter ? pillOf(suggestedFilter) : null}
      onPressSuggestedFilter={() =>
        suggestedFilter && setFilters(withFilter(filters, suggestedFilter), { suggestedFilter: null })
      }
    />
  );
  return (
    <View {...(!isShowingResults && keepsFocus)} style={{ flex: 1, backgroundColor: list.backgroundColor }}>
      {applied}
      {isShowingResults ? (
        <SearchResults
          searchText={searchText}
          searchRequest={searchRequest}
          highlightTerms={highlightTerms}
          savedSearchID={savedSearch?.id}
          searchSessionID={searchSessionID}
        />
      ) : (
        <>
          <ListHeaderButtons
            accessibilityLabel={text('searchInputAccessibilityLabel')}
            leftHeader={text('searchSuggestionsHeader')}
            rightHeader={text('searchSavedSearchesHeader')}
            isFocusedOnLeftButton={isOnSuggestions}
            onPressLeftButton={() => setIsOnSuggestions(true)}
            onPressRightButton={() => setIsOnSuggestions(false)}
          />
          {/* Only names are suggested. What stands in the notes themselves is found from here. */}
          {isOnSuggestions && searchRequest.trim() !== '' && (
            <SuggestionLine
              id="search"
              picture={<SearchIcon />}
              label={searchRequest.trim()}
              showDivider={false}
              onPress={() => submit(searchRequest)}
            />
          )}
          {isOnSuggestions ? (
            <SearchSuggestions
              suggestionList={{ ...suggestionList, data: withoutApplied(suggestionList.data, filters) }}
              savedSearches={savedSearches ?? []}
              hasFiltersApplied={filters.length > 0}
              performSavedSearch={performSavedSearch}
              addFilter={(filter) => {
                // What was typed only served to find the filter, so it is cleared.
                setFilters(withFilter(filters, filter), { searchRequest: '' });
              }}
              navigation={navigation}
              searchText={searchRequest}
            />
          ) : (
            <SavedSearchList
              allSavedSearchIDs={savedSearches?.map(({ id }) => id) ?? []}
              onSavedSearchItemPressed={performSavedSearch}
            />
          )}
        </>
      )}
    </View>
  );
};
