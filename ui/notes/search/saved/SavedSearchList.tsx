/*
 * Lists the saved searches, one row per id. The parent passes only ids; a row subscribes to its
 * own search, shows a failure or an empty row while it has no data, and on a press hands id, label
 * and query back up together.
 */
import { ScrollView } from 'react-native';
import { savedSearchQuery, useSubscription } from '../../../data';
import { EmptyRow, SearchIcon, space, testIDs } from '../../../kit';
import { FailedLine } from '../FailedLine';
import type { SavedSearch } from '../suggestions/rows';
import { SuggestionLine } from '../suggestions/SuggestionLine';

interface Props {
  allSavedSearchIDs: readonly string[];
  onSavedSearchItemPressed(search: SavedSearch): void;
}
/**
 * With the default setting the first tap while the keyboard is open would only close it; "handled"
 * lets it reach the row.
 */
export const SavedSearchList = ({ allSavedSearchIDs, onSavedSearchItemPressed }: Props) => (
  <ScrollView
    keyboardShouldPersistTaps="handled"
    style={{ flex: 1 }}
    contentContainerStyle={{ paddingBottom: 2 * space.xxxl }}
  >
    {allSavedSearchIDs.map((id) => (
      <SavedSearchListItem
        key={`SavedSearch:${id}`}
        id={id}
        showDivider={id !== allSavedSearchIDs.at(-1)}
        onPress={onSavedSearchItemPressed}
      />
    ))}
  </ScrollView>
);

interface ItemProps {
  id: string;
  showDivider: boolean;
  onPress(search: SavedSearch): void;
}
function SavedSearchListItem({ id, showDivider, onPress }: ItemProps) {
  const { data, error } = useSubscription(savedSearchQuery, { id });
  if (error) return <FailedLine error={error} />;
  if (!data) return <EmptyRow />;
  // The defaults stand in for undefined only, not for null.
  const { label = '', query = '' } = data;
  return (
    <SuggestionLine
      id={testIDs.savedSearchItemId}
      picture={<SearchIcon />}
      label={label}
      showDivider={showDivider}
      onPress={() => onPress({ id, label, query })}
    />
  );
}
