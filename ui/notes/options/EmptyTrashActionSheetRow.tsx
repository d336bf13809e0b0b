/*
 * Draws the destructive row that empties the trash, and asks before it does. A press opens an
 * alert, whose confirm button checks the network as it is at that moment, closes the sheet and
 * starts the expunging. That reads the notes to remove, sends their ids in one mutation and ends
 * in a toast. Offline, a second alert explains the matter and nothing is deleted.
 */
import { createLogger } from '../../../core/logger';
import { gql, notesForExpungeQuery, useIsInternetReachable } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { ActionSheetRowTitle, type PictureLike, showAlert, showToast, useLatest } from '../../kit';

const logger = createLogger('ui');
const text = textsOf('NoteList');
const notesExpungeMutation = gql(
  'mutation EmptyTrash($notes: [String!]!) { notesExpunge(notes: $notes) { leftOut } }',
);

async function emptyTrash(): Promise<void> {
  try {
    // No answer counts as an empty trash; the mutation then still runs, with an empty list of ids.
    const notes = (await notesForExpungeQuery.execute()) ?? [];
    const names = notes.map(({ id, label }) => `\n  [${id}]: ${label}`).join('');
    logger.info('Expunging notes from trash:', notes.length, names);
    const leftOut = await notesExpungeMutation.execute({ notes: notes.map(({ id }) => id) });
    showToast({
      data: text(leftOut ? 'trashEmptiedExceptOthersMsg' : 'trashEmptiedMsg'),
      position: 'bottom',
    });
  } catch (error) {
    logger.error('Failed to empty trash', error);
  }
}

interface Props {
  title: string;
  image: PictureLike;
  /** Closes the sheet. */
  onPress(): void;
}
export function EmptyTrashActionSheetRow({ title, image, onPress }: Props) {
  // The network may come or go while the question waits for its answer.
  const isReachable = useLatest(useIsInternetReachable() === true);
  const confirmed = () => {
    // Anything but a plain true from the hook counts as offline, so an undecided state deletes
    // nothing.
    if (isReachable.current) {
      onPress();
      // The promise can be dropped, because emptyTrash catches and logs its own errors.
      void emptyTrash();
      return;
    }
    showAlert(
      text('emptyTrashOfflineTitle'),
      text('emptyTrashOfflineDescription'),
      [{ text: translate(I18NTable.Alert, 'alertOKButtonTitle'), onPress }],
      { cancelable: false },
    );
  };
  const ask = () =>
    showAlert(
      text('emptyTrashConfirmationTitle'),
      text('emptyTrashConfirmationDescription'),
      [
        { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel', onPress },
        {
          text: translate(I18NTable.Actions, 'emptyTrashActionTitle'),
          style: 'destructive',
          onPress: confirmed,
        },
      ],
      { cancelable: false },
    );
  return <ActionSheetRowTitle title={title} image={image} isDestructive onPress={ask} />;
}
