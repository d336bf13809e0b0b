/*
 * Shows one note as a card on the home screen and opens it in the editor when pressed. The row
 * hands over an id and perhaps a label and an update time; a subscription per card then fetches
 * the note. Both sources are merged into the props of NoteCard, so the card has something to show
 * while loading.
 */
import { memo } from 'react';
import { useShowNoteEditor } from '../../app/shell/accessors';
import {
  dateIsToday,
  formatDateToNoteListStyleRelative,
  homeNoteQuery,
  NoteListPreviewEnabledElements,
  UserPreferenceKeys,
  usePreference,
  useSubscription,
  useToday,
} from '../../data';
import { nameAbovePreview, useNoteName } from '../../data/noteNames';
import { NoteCard, NoteCardEmptyImageLayout } from '../../notes/NoteCard';
import { presentationOf } from '../../notes/presentation';
import { WrittenPage } from '../frame/drawings';
import { useReportWidgetLoaded } from '../HomeContext';
import type { WidgetMetric } from '../homeState';
import { CARD_PICTURE_HEIGHT, useCardSize } from './CardFrame';

export const openedFromHome = { category: 'note', action: 'view', label: 'home>note' };

/**
 * Only the id is required, since the card subscribes to the note by it.
 */
export interface StripNote {
  id: string;
  label?: string | null;
  updated?: number;
}
interface Props extends StripNote {
  index: number;
  showCreatedDate: boolean;
  onPress(index: number, id: string): void;
  performanceMetric?: WidgetMetric | undefined;
}
/** Shows what the row knows about a note until the note itself is loaded. */
export const HomeNoteCard = memo(function HomeNoteCard({
  id,
  label,
  updated,
  index,
  showCreatedDate,
  onPress,
  performanceMetric,
}: Props) {
  // Until this delivers, note is undefined, which is why it is read with ?. further down.
  const { data: note, loading } = useSubscription(homeNoteQuery, { id }, { isOneOfMany: true });
  useReportWidgetLoaded(!loading, performanceMetric);
  const elements = usePreference(UserPreferenceKeys.NoteListPreviewEnabledElements, Number);
  // The preference is a bit mask. If the Images bit is off, the card gets neither a thumbnail nor
  // a placeholder for it.
  const hasImages = (elements & NoteListPreviewEnabledElements.Images) !== 0;
  const showNoteEditor = useShowNoteEditor();
  const size = useCardSize();

  // The relative date and the due-today flag are computed while rendering, so they would go stale
  // at midnight if nothing rendered the card again.
  useToday();
  // The row's update time wins over the note's. A creation date comes from the note alone, so no
  // date is shown before it has loaded.
  const time = showCreatedDate ? note?.created : (updated ?? note?.updated);
  const Reminder = note?.Attributes.Reminder;
  // A missing time and 0 both become null, so the checks against null below are enough.
  const reminderTime = Reminder?.reminderTime || null;
  const isReminderDone = Reminder?.reminderDoneTime != null;
  const name = useNoteName(id, note, label ?? undefined, nameAbovePreview);
  return (
    <NoteCard
      {...presentationOf({}, undefined, elements, 0)}
      title={name}
      date={time ? formatDateToNoteListStyleRelative(time) : null}
      {...(!loading && { snippetContent: (note && nameAbovePreview(note).snippet) || null })}
      resourceURL={(hasImages && note?.thumbnailUrl) || null}
      reminderTime={reminderTime}
      isReminderExist={Reminder?.reminderOrder != null}
      isReminderDone={isReminderDone}
      isDueTodayReminder={!isReminderDone && reminderTime !== null && dateIsToday(reminderTime)}
      isShortcut={note?.shortcut != null}
      isShared={(note?.shareCount ?? 0) > 1}
      emptyImageLayout={hasImages ? NoteCardEmptyImageLayout.Placeholder : NoteCardEmptyImageLayout.Hide}
      emptyPicture={<WrittenPage />}
      pictureHeight={CARD_PICTURE_HEIGHT}
      hasIconsAtFoot
      // The reminder needs the third line.
      maxTitleLines={reminderTime !== null || Reminder?.reminderOrder != null ? 2 : 3}
      lineHeight={20}
      containerStyle={[size, { flex: undefined }]}
      onPress={() => {
        // Reports the press before the editor is opened; the editor's promise isn't awaited.
        onPress(index, id);
        void showNoteEditor(id, { noteViewEvent: openedFromHome });
      }}
    />
  );
});
