import { createLogger } from '../../../core/logger';
import {
  featuresEnabled,
  gql,
  notePinMutation,
  noteUnpinMutation,
  recordClientEvent,
  useSubscription,
} from '../../data';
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
  return widgets.find(({ widgetType }) => widgetType === 'Pinned')?.contentProvider ?? null;
}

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
export async function pinNote(note: string, title = ''): Promise<void> {
  const isPinned = await run(notePinMutation, note);
  tellOf(title, (NOTE_TITLE) => text(isPinned ? 'pinNoteSuccess' : 'pinNoteFail', { NOTE_TITLE }));
}

const recordPin = (label: string, noteId: string) =>
  recordClientEvent({ category: 'note', action: 'note-header', label, noteId });

export async function unpinFromHome(note: string, title = ''): Promise<void> {
  recordPin('overflow>unpin-from-home', note);
  const isUnpinned = await run(noteUnpinMutation, note);
  tellOf(title, (NOTE_TITLE) => text(isUnpinned ? 'unpinNoteSuccess' : 'unpinNoteFail', { NOTE_TITLE }));
}
/** Asks before another note loses its place. */
export function pinToHome(
  note: string,
  title: string | undefined,
  pinned: PinnedNote | null | undefined,
): void {
  recordPin('overflow>pin-to-home', note);
  if (!pinned) return void pinNote(note, title);
  showAlert(
    translate(I18NTable.NoteEditor, 'noteEditorReplacePinnedAlertTitle'),
    translate(I18NTable.NoteEditor, 'noteEditorReplacePinnedAlertBody', { NOTE_TITLE: pinned.label ?? '' }),
    [
      {
        text: translate(I18NTable.Alert, 'alertCancelButtonTitle'),
        style: 'cancel',
        onPress: () => logger.info('Cancel Pressed'),
      },
      {
        text: translate(I18NTable.Alert, 'alertReplaceButtonTitle'),
        onPress: () => void pinNote(note, title),
      },
    ],
    { cancelable: true },
  );
}
