/*
 * Shows a row of note cards, with an optional last card that leads on from it. CardStrip decides
 * which notes are drawn and whether the last card appears; this code supplies the functions that
 * render both. Presses are first reported through the callbacks, then the editor or the note list
 * is opened.
 */
import { useShowNewNoteEditor, useShowNoteList } from '../../app/shell/accessors';
import { NoteListQuery, notesCountQuery, useSubscription } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { NewNoteIcon, NoteIcon } from '../../kit';
import { NoteListRowsCommonProvider } from '../../notes/RowsCommon';
import type { WidgetMetric } from '../homeState';
import { CardStrip } from './CardStrip';
import { HomeNoteCard, type StripNote } from './HomeNoteCard';
import { LastCard } from './LastCard';

const text = textsOf('Home');

/** Callbacks for a row of notes. The last card is only shown if both of its callbacks are set. */
export interface NoteStripReports {
  /**
   * The index is the position among the cards, starting at 0. CardStrip drops notes without an id
   * before it counts.
   */
  onOpenNote(index: number, id: string): void;
  onCreateNew?: () => void;
  onGoToAll?: () => void;
}
interface Props extends NoteStripReports {
  /** Null until the notes are known. The cards load anything that is missing themselves. */
  notes: readonly StripNote[] | null;
  /**
   * Makes the cards show when a note was created instead of when it was updated.
   */
  showCreatedDate?: boolean;
  /** Reported by the first card. */
  performanceMetric?: WidgetMetric;
}
/**
 * The cards are keyed by note id, so a card keeps its state and subscription when the order of the
 * notes changes.
 */
export const HorizontalNoteList = ({
  notes,
  showCreatedDate = false,
  performanceMetric,
  onOpenNote,
  onCreateNew,
  onGoToAll,
}: Props) => (
  <NoteListRowsCommonProvider>
    <CardStrip
      items={notes}
      renderCard={({ id, label, updated }, index) => (
        <HomeNoteCard
          key={id}
          id={id}
          label={label}
          updated={updated}
          index={index}
          showCreatedDate={showCreatedDate}
          onPress={onOpenNote}
          performanceMetric={index === 0 ? performanceMetric : undefined}
        />
      )}
      lastCard={
        onCreateNew &&
        onGoToAll &&
        ((isCreateMode) => (
          <LastNoteCard isCreateMode={isCreateMode} onCreateNew={onCreateNew} onGoToAll={onGoToAll} />
        ))
      }
    />
  </NoteListRowsCommonProvider>
);

/**
 * CardStrip sets isCreateMode when there are fewer than two cards. With 0 or 1 notes the card
 * offers to create one; from 2 on it leads to all notes.
 */
function LastNoteCard({
  isCreateMode,
  onCreateNew,
  onGoToAll,
}: { isCreateMode: boolean } & Required<Pick<NoteStripReports, 'onCreateNew' | 'onGoToAll'>>) {
  // Hooks must run in every render, so the count is subscribed to in create mode too, although
  // only the other card shows it.
  const { data: count } = useSubscription(notesCountQuery);
  const showNewNoteEditor = useShowNewNoteEditor();
  const showNoteList = useShowNoteList();
  if (isCreateMode)
    return (
      <LastCard
        Icon={NewNoteIcon}
        label={text('cardCreateNewNote')}
        onPress={() => {
          onCreateNew();
          const noteViewEvent = { category: 'note', action: 'create-text', label: 'main-nav>new-note' };
          void showNewNoteEditor({ noteViewEvent });
        }}
      />
    );
  // While the count is undefined, LastCard leaves out the number.
  return (
    <LastCard
      Icon={NoteIcon}
      label={translate(I18NTable.Collections, 'allNotes')}
      count={count}
      onPress={() => {
        onGoToAll();
        showNoteList(NoteListQuery.allNotesQuery());
      }}
    />
  );
}
