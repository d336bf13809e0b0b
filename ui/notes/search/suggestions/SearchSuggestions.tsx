/*
 * Draws a live suggestion result as a scrolling list of titled sections. The saved searches that
 * match the search request join the suggestion data in buildSuggestionSections, and each item it
 * returns becomes either a saved-search row or a general suggestion row. A failure replaces the
 * whole list, and an empty view fills the space while there is nothing to list. The hook at the
 * top supplies the tooltip, and the first filter row is the anchor it points to.
 */
import { Fragment } from 'react';
import { ScrollView, View } from 'react-native';
import { includeCompare, type Live } from '../../../data';
import {
  ListSectionHeader,
  type Navigation,
  space,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useTheme,
} from '../../../kit';
import type { SuggestionData } from '../documents';
import { FailedLine } from '../FailedLine';
import { type SavedSearch, SavedSearchSuggestionRow, SearchSuggestionRow } from './rows';
import { buildSuggestionSections, SuggestionSectionTypes } from './sections';
import type { AddFilter } from './selectSuggestion';
import { useSearchSuggestionsTooltip } from './useSearchSuggestionsTooltip';

interface Props {
  suggestionList: Live<SuggestionData>;
  savedSearches: readonly { id: string; label: string }[];
  hasFiltersApplied: boolean;
  performSavedSearch(search: SavedSearch): void;
  addFilter: AddFilter;
  navigation: Navigation;
  searchText: string;
}
/**
 * Kept outside the component so that the anchor gets the same object at each render.
 */
const tooltipOffsets = { vertical: 0, horizontal: 6 };

/** What fits the letters typed so far. */
export function SearchSuggestions({
  suggestionList: { data, error },
  savedSearches,
  hasFiltersApplied,
  performSavedSearch,
  addFilter,
  navigation,
  searchText,
}: Props) {
  const { notelist } = useTheme();
  // Stands above the early returns, because hooks must run in the same order whether or not there
  // is data.
  useSearchSuggestionsTooltip();
  if (error) return <FailedLine error={error} />;
  if (!data || !(data.results.length || savedSearches.length)) return <View style={{ flex: 1 }} />;
  // The trimmed request decides both which saved searches match and which letters are bold: " oct
  // " counts as "oct". The searchText prop is separate and only travels on to the row's press
  // handler.
  const highlighted = navigation.getParam('searchRequest', '').trim();
  const matching = savedSearches.filter(({ label }) => includeCompare(label, highlighted));
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      style={{ flex: 1 }}
      contentContainerStyle={{ paddingBottom: 2 * space.xxxl }}
    >
      {buildSuggestionSections(data, hasFiltersApplied, matching).map(({ type, title, data: items }) => (
        <Fragment key={type}>
          {title !== '' && (
            <View style={{ paddingTop: space.xl }}>
              <ListSectionHeader title={title} backgroundColor={notelist.backgroundColor} />
            </View>
          )}
          {items.map((item) => {
            // listIndex restarts at 0 in each section, so the last row of a section has no
            // divider: of three items, 0 and 1 get one and 2 doesn't.
            const row = { item, highlighted, showDivider: item.listIndex < items.length - 1 };
            if (item.itemType === 'savedSearch')
              return (
                <SavedSearchSuggestionRow
                  key={item.listIndex}
                  {...row}
                  performSavedSearch={performSavedSearch}
                />
              );
            const suggestion = (
              <SearchSuggestionRow
                key={item.listIndex}
                {...row}
                addFilter={addFilter}
                navigation={navigation}
                searchText={searchText}
                searchSessionID={data.meta?.searchLogInfo?.searchGuid ?? ''}
              />
            );
            // Only the first row of the filter section gets the anchor. It needs the key itself,
            // since it then takes the row's place as the direct child of the list.
            return type === SuggestionSectionTypes.Filters && item.listIndex === 0 ? (
              <TooltipAnchor
                key={item.listIndex}
                tooltipLocation={TooltipLocation.SearchSuggestions}
                position={TooltipPosition.BottomLeft}
                offsets={tooltipOffsets}
              >
                {suggestion}
              </TooltipAnchor>
            ) : (
              suggestion
            );
          })}
        </Fragment>
      ))}
    </ScrollView>
  );
}
