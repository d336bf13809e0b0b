/*
 * Fills the shared empty state with a picture from the theme and words from the `NoteList` texts,
 * for lists that have no rows or whose container is gone.
 */
import { textsOf } from '../../i18n';
import { EmptyStateContent, useTheme } from '../../kit';

const text = textsOf('NoteList');

/**
 * The list of a notebook shows this too, so the words have to suit both.
 */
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
/** The notebook, stack or tag was deleted, perhaps on another device, while its list was open. */
export function GoneList() {
  // Borrows the picture of an empty list, but gives it no label and no second text.
  const { emptyStateAssets } = useTheme();
  return <EmptyStateContent image={emptyStateAssets.emptyNotesSrc()} mainText={text('failedListTitle')} />;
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
