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
export const SavedSearchList = ({ allSavedSearchIDs, onSavedSearchItemPressed }: Props) => (
  <ScrollView
    keyboardShouldPersistTaps="handled"
    style={{ flex: 1 }}
    contentContainerStyle={{ paddingBottom: 2 * space.xxxl }}
  >
    {allSavedSearchIDs.map((id) => (
      <SavedSearchListItem key={`SavedSearch:${id}`} id={id} onPress={onSavedSearchItemPressed} />
    ))}
  </ScrollView>
);

function SavedSearchListItem({ id, onPress }: { id: string; onPress(search: SavedSearch): void }) {
  const { data, error } = useSubscription(savedSearchQuery, { id });
  if (error) return <FailedLine error={error} />;
  if (!data) return <EmptyRow />;
  const { label = '', query = '' } = data;
  return (
    <SuggestionLine
      id={testIDs.savedSearchItemId}
      picture={<SearchIcon />}
      label={label}
      onPress={() => onPress({ id, label, query })}
    />
  );
}
