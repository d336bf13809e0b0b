import { textsOf } from '../../i18n';
import { EmptyStateContent, useTheme } from '../../kit';

const text = textsOf('NoteList');

export function AllNotesEmptyState() {
  const { emptyStateAssets } = useTheme();
  return (
    <EmptyStateContent
      image={emptyStateAssets.emptyNotesSrc()}
      imageAccessibilityLabel={text('emptyNoteListImageAccessibilityLabel')}
      mainText={text('emptyNoteListTitle')}
      secondaryText={text('emptyNoteListSubTitle')}
    />
  );
}
export function TrashEmptyState() {
  const { emptyStateAssets } = useTheme();
  return (
    <EmptyStateContent
      image={emptyStateAssets.emptyTrashSrc()}
      imageAccessibilityLabel={text('emptyTrashListImageAccessibilityLabel')}
      mainText={text('emptyTrashListTitle')}
      secondaryText={text('emptyTrashListSubTitle')}
    />
  );
}
