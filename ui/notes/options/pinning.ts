/*
 * Pins a note to the home board, takes it off again and tells the user how that went. Changes go
 * through `run`, which turns failures into false, so the callers choose a toast by a boolean and
 * need no error handling of their own. The header actions record an event first, and pinning asks
 * before it replaces a note that the caller says is pinned.
 */
import { createLogger } from '../../../core/logger';
import {
  featuresEnabled,
  gql,
  notePinMutation,
  noteUnpinMutation,
  recordClientEvent,
  useSubscription,
} from '../../data';
import { listedNameQuery } from '../../data/noteNames';
import { I18NTable, textsOf, translate } from '../../i18n';
import { showAlert } from '../../kit';
import { tellOf } from './tellOf';

const logger = createLogger('ui');
const text = textsOf('Home');

const pinnedNoteQuery = gql(`query PinnedNote {
  HomeBoards(pageInfo: { pageSize: 1 }) {
    list {
      unindexed {
        platformWidgets(platform: mobile) {
          list { widgetType contentProvider { id label } }
        }
      }
    }
  }
}`);

export interface PinnedNote {
  id: string;
  label: string;
}
/** The note that the home board shows: null when there is none, and absent until that is known. */
export function useCurrentPinnedNote(): PinnedNote | null | undefined {
  const { data, loading } = useSubscription(pinnedNoteQuery, {}, { skip: !featuresEnabled.home });
  if (loading) return undefined;
  const widgets = data?.[0]?.unindexed?.platformWidgets?.list ?? [];
  // A loaded board without a "Pinned" widget, or with one that has no content, gives null.
  // Undefined is kept for the time of loading, so callers can tell the two apart.
  return widgets.find(({ widgetType }) => widgetType === 'Pinned')?.contentProvider ?? null;
}

/**
 * Never rejects: an error is logged and becomes false, and so does any answer other than true.
 * That lets callers drop the promise with `void`.
 */
async function run(
  mutation: typeof notePinMutation | typeof noteUnpinMutation,
  note: string,
): Promise<boolean> {
  try {
    return (await mutation.execute({ note })) === true;
  } catch (error) {
    logger.error('Changing the pinned note failed:', `[${note}]`, error);
    return false;
  }
}
async function tell(
  note: string,
  outcome: 'pinNoteSuccess' | 'pinNoteFail' | 'unpinNoteSuccess' | 'unpinNoteFail',
) {
  // A failed title lookup must not hide the outcome, so the toast then appears with an empty name.
  const title = await listedNameQuery.execute({ id: note }).catch(() => '');
  tellOf(title, (NOTE_TITLE) => text(outcome, { NOTE_TITLE }));
}
/** Call it when a pinned note gets another id. */
export const keepPinned = (note: string): void => void run(notePinMutation, note);
export const pinNote = async (note: string): Promise<void> =>
  tell(note, (await run(notePinMutation, note)) ? 'pinNoteSuccess' : 'pinNoteFail');
/** Shows no toast. */
export const unpinQuietly = (note: string): Promise<boolean> => run(noteUnpinMutation, note);
export const unpinNote = async (note: string): Promise<void> =>
  tell(note, (await unpinQuietly(note)) ? 'unpinNoteSuccess' : 'unpinNoteFail');

const recordPin = (label: string, noteId: string) =>
  recordClientEvent({ category: 'note', action: 'note-header', label, noteId });

export function unpinFromHome(note: string): void {
  recordPin('overflow>unpin-from-home', note);
  void unpinNote(note);
}
/** If another note is pinned, asks first whether to replace it. */
export async function pinToHome(note: string, pinned: PinnedNote | null | undefined): Promise<void> {
  // Recorded before the question is asked, so a pin that the user then cancels is counted as well.
  recordPin('overflow>pin-to-home', note);
  // Null and undefined are treated alike: without a known pinned note there is nothing to ask
  // about.
  if (!pinned) return pinNote(note);
  // The alert names the note that would be replaced, not the new one. If its title can't be looked
  // up, the label that came with the board is used.
  const NOTE_TITLE = await listedNameQuery.execute({ id: pinned.id }).catch(() => pinned.label ?? '');
  showAlert(
    translate(I18NTable.NoteEditor, 'noteEditorReplacePinnedAlertTitle'),
    translate(I18NTable.NoteEditor, 'noteEditorReplacePinnedAlertBody', { NOTE_TITLE }),
    [
      {
        text: translate(I18NTable.Alert, 'alertCancelButtonTitle'),
        style: 'cancel',
        onPress: () => logger.info('Cancel Pressed'),
      },
      {
        text: translate(I18NTable.Alert, 'alertReplaceButtonTitle'),
        onPress: () => void pinNote(note),
      },
    ],
    { cancelable: true },
  );
}
