/*
 * Subscribes to the notes that match a search text and shows them as a list, an empty state or an
 * error. The first request is limited; scrolling near its end flips one state, which repeats the
 * subscription with a higher limit. The id of the search session travels from the result into a
 * ref owned by the caller and into the event for a corrected typo. A correction goes into the
 * screen's parameters.
 */
import { type RefObject, useEffect, useMemo, useState } from 'react';
import { View } from 'react-native';
import { causesOf } from '../../../../core/errors';
import { withOpenWords } from '../../../../protocol/search';
import { QDRS_BUSINESS_NOTES_MAX } from '../../../../protocol/service/limits';
import { useShowNoteEditor } from '../../../app/shell/accessors';
import { searchResultsSortType, UserPreferenceKeys, usePreference, useSubscription } from '../../../data';
import { textsOf } from '../../../i18n';
import { EmptyStateContent, ListSectionHeader, space, useNavigation, useSaid, useTheme } from '../../../kit';
import { NoteList } from '../../NoteList';
import { NoteListSortOptionType } from '../../options/noteSorting';
import { useKeptData } from '../../useKeptData';
import { foundNotesQuery } from '../documents';
import { recordSearchEvent, SearchEventEnum } from '../events';
import { FailedLine } from '../FailedLine';
import { NoSearchResultsView } from './NoSearchResultsView';
import { SavedSearchLabel } from './SavedSearchLabel';

const text = textsOf('Search');

/** So many notes are asked for at first. The others follow once somebody scrolls to a row this close to the last of them. */
const FIRST = 1000;
/**
 * With 1000 of 2400 notes loaded, the rest is asked for once a row beyond 700 is visible.
 */
const AHEAD = 300;

/**
 * The sorting is read from the preferences and is part of the query's variables, so a changed
 * preference asks for the notes in their new order.
 */
function useFoundNotes(searchText: string, isWhole: boolean) {
  const option = usePreference(UserPreferenceKeys.SearchResultsSortOption, Number);
  const ascending = usePreference(UserPreferenceKeys.SearchResultsIsAscendingSortOrder, Boolean);
  const sort = searchResultsSortType(option);
  // Matches the beginnings of words, so that "lantern" also finds "lanterns".
  const text = withOpenWords(searchText);
  // A higher limit asks for the whole list again from its start, not for a second page to be
  // appended.
  const most = isWhole ? QDRS_BUSINESS_NOTES_MAX : FIRST;
  return useKeptData(useSubscription(foundNotesQuery, { text, sort, ascending, most }));
}

function SearchUnavailable() {
  const { emptyStateAssets } = useTheme();
  return (
    <View style={{ flex: 1, justifyContent: 'center' }}>
      <EmptyStateContent
        image={emptyStateAssets.offlineSrc()}
        imageAccessibilityLabel={text('searchOfflineImageAccessiblilityLabel')}
        mainText={text('searchOfflineWarningTitle')}
        secondaryText={text('searchOfflineWarningMessage')}
      />
    </View>
  );
}

interface Props {
  /** Words and filters. */
  searchText: string;
  /** The words alone, as they were typed. */
  searchRequest: string;
  highlightTerms: readonly string[];
  savedSearchID?: string;
  /** Gets the id by which the service knows this search. */
  searchSessionID: RefObject<string | undefined>;
}
/** The notes that fit. */
export function SearchResults({
  searchText,
  searchRequest,
  highlightTerms,
  savedSearchID,
  searchSessionID,
}: Props) {
  const { setParams } = useNavigation<'SearchScreen'>();
  const showNoteEditor = useShowNoteEditor();
  // Never set back while this component stays mounted, so a later search text is asked for with
  // the high limit from the start.
  const [isWhole, setIsWhole] = useState(false);
  const { data: found, ...state } = useFoundNotes(searchText, isWhole);
  // The empty dependency list ties the two events to mounting and unmounting; a new search text
  // records neither.
  useEffect(() => {
    recordSearchEvent(SearchEventEnum.EnterSearchResults);
    return () => recordSearchEvent(SearchEventEnum.ExitSearchResults);
  }, []);
  const session = found?.meta?.searchLogInfo?.searchGuid ?? undefined;
  // Writing to the ref draws nothing again. A result without an id clears it, so the id of an
  // earlier search doesn't linger.
  useEffect(() => {
    searchSessionID.current = session;
  }, [session, searchSessionID]);
  const group = found?.results[0];
  // Stays undefined until there is a result, which keeps loading apart from an empty list. A
  // result without a group does become an empty list. Notes without a time of change get 0.
  const data = useMemo(
    () =>
      found &&
      (group?.results ?? []).map((note) => ({
        id: note.id,
        label: note.label ?? '',
        updated: ('updated' in note && note.updated) || 0,
      })),
    [found, group],
  );
  // Counts all matches, not just the loaded ones: the heading can say 2400 while the list holds
  // 1000.
  const total = group?.totalResultCount ?? 0;
  const count = text('searchResultsCount', { N: total });
  // Before a result the count would read as zero, so it is held back until then.
  useSaid(found && count);

  const applyTypoCorrection = (corrected: string) => {
    recordSearchEvent(
      SearchEventEnum.ClickTypoCorrection,
      session ? { 'search-session-id': session } : undefined,
    );
    setParams({ searchRequest: corrected });
  };
  // These early returns must stay below all hooks, whose order has to be the same on each render.
  // A RetryError counts wherever it sits among the causes, so an error wrapped around it still
  // leads to the offline message.
  if (state.error)
    return causesOf(state.error).some(({ name }) => name === 'RetryError') ? (
      <SearchUnavailable />
    ) : (
      <FailedLine error={state.error} />
    );
  // An undefined list doesn't end up here, so nobody is told that nothing was found while the
  // search is still loading.
  if (data?.length === 0) {
    const { lastRelevantSuggestion } = (found?.custom ?? {}) as { lastRelevantSuggestion?: string };
    return (
      <NoSearchResultsView
        searchRequest={searchRequest}
        suggestion={lastRelevantSuggestion}
        onPressSuggestion={applyTypoCorrection}
      />
    );
  }
  return (
    <NoteList
      noteSubscription={{
        ...state,
        data,
        onVisibleRange: (_, last) => {
          // Once all matches are loaded the first comparison fails, and further scrolling asks for
          // nothing.
          if (data && data.length < total && last > data.length - AHEAD) setIsWhole(true);
        },
      }}
      sortOptionType={NoteListSortOptionType.SearchResults}
      searchHighlightTerms={highlightTerms}
      onOpen={(id) => void showNoteEditor(id, { searchRequest })}
      ListHeader={
        data && (
          <View style={{ paddingTop: space.md }}>
            {savedSearchID && <SavedSearchLabel id={savedSearchID} />}
            <ListSectionHeader title={count} style={{ borderBottomWidth: 0 }} />
          </View>
        )
      }
    />
  );
}
