import { View } from 'react-native';
import { useIsLate } from '../../data';
import { textsOf } from '../../i18n';
import { EmptyStateContent, useTheme } from '../../kit';
import { PlaceholderRow } from '../NoteListRow';

const text = textsOf('NoteList');
const ROWS = ['1', '2', '3', '4', '5', '6'];

export function FailedList() {
  const { emptyStateAssets } = useTheme();
  return (
    <EmptyStateContent
      image={emptyStateAssets.emptyNotesSrc()}
      mainText={text('failedListTitle')}
      secondaryText={text('failedListText')}
    />
  );
}

/** Stands in for the rows of a list whose notes aren't known yet, and says so when they can't be. */
export function RowsToCome({ hasFailed, height }: { hasFailed: boolean; height: number }) {
  const isLate = useIsLate();
  if (hasFailed) return <FailedList />;
  return (
    <View style={{ flex: 1 }}>
      {isLate && ROWS.map((row) => <PlaceholderRow key={row} height={height} />)}
    </View>
  );
}
