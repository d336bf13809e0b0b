/*
 * Serves both creating and renaming: a notebookId among the route's parameters makes it a rename.
 * The typed text is cleaned and checked against the names of the account's notebooks, and that
 * result drives both the error message and the header button. The button and the keyboard's submit
 * key share one press handler, which leads to save. After a successful save the screen closes, and
 * then either a toast or the opening of the new notebook follows.
 */
import { useState } from 'react';
import { isLimitReached } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useShowNotebook } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import {
  createNotebookMutation,
  failureText,
  MetricName,
  updateNotebookTitleMutation,
  useLoadStartedMeasurement,
  useSubscription,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { useKeptPress, useNavigation, useWork } from '../../../kit';
import { tellOf } from '../../options';
import { cleanName } from '../NameForm';
import { notebookNamesQuery } from './documents';
import { NotebookCreationNavigationButton, NotebookCreationScreen } from './NotebookCreationScreen';

const logger = createLogger('ui');
const text = textsOf('NotebookCreation');

/**
 * Case doesn't tell names apart: "Travel" and "travel" are the same.
 */
const isSameName = (a: string, b: string) => a.toLocaleLowerCase() === b.toLocaleLowerCase();

/** Names a new notebook, or renames one. */
export const NotebookCreation: Screen = () => {
  const navigation = useNavigation<'NotebookEditingStack'>();
  const { getParam } = navigation;
  const notebookId = getParam('notebookId');
  const showNotebook = useShowNotebook();
  useLoadStartedMeasurement(MetricName.NotebookCreateLoadStart);
  const { data: notebooks, loading } = useSubscription(notebookNamesQuery);
  const [typed, setTyped] = useState<string>();
  const [failure, setFailure] = useState<string>();

  // Stays undefined for a rename until the list has arrived; the old name then fills the field,
  // unless something was typed before.
  const oldName = notebookId && notebooks?.find(({ id }) => id === notebookId)?.label;
  // Only undefined falls through, so a field that the user has emptied stays empty and doesn't
  // jump back to the old name.
  const shownName = typed ?? oldName ?? '';
  const name = cleanName(shownName);
  // Somebody else's notebook may have any name.
  const isTaken = notebooks?.some(
    ({ id, label, isExternal }) => id !== notebookId && !isExternal && isSameName(label, name),
  );
  // A taken name hides the failure of an earlier save.
  const errorMessage = isTaken ? text('duplicatedNotebookNameError', { NOTEBOOK: name }) : failure;
  // The comparison with the old name is exact, and the notebook itself is left out of isTaken, so
  // "garden" can be renamed to "Garden".
  const isValidLabel = name !== '' && name !== oldName && !isTaken;

  const [save] = useWork(async () => {
    // The keyboard can submit while the header button is disabled, so the name is checked again
    // here.
    if (!isValidLabel) return;
    setFailure(undefined);
    try {
      if (notebookId) {
        await updateNotebookTitleMutation.execute({ notebookId, notebookName: name });
        logger.info('Renamed notebook:', `|${notebookId}|:`, name);
        // The screen closes only after the mutation has succeeded; on an error it stays, with the
        // typed name and the message.
        navigation.pop();
        tellOf(name, (NOTEBOOK_NAME) =>
          translate(I18NTable.Notebooks, 'renameNotebookToastMessage', { NOTEBOOK_NAME }),
        );
        return;
      }
      const containerID = getParam('containerID');
      const id = await createNotebookMutation.execute({ notebookName: name, containerID });
      logger.info('Created notebook:', `|${id}|:`, name);
      navigation.pop();
      // Without an id there is nothing to report or open, but the screen has already closed.
      if (!id) return;
      // The caller hears of the notebook before it opens, and also when opening is turned off.
      getParam('onNotebookCreated')?.(id, name);
      if (!getParam('disableOpenNotebookOnCreation')) showNotebook(id);
    } catch (error) {
      logger.error('Could not save notebook:', name, '->', error);
      setFailure(isLimitReached(error) ? text('notebooksCountLimitReachedError') : failureText(error));
    }
  });
  // Until the names have loaded, isTaken is undefined and a duplicate would pass as valid, so the
  // press is tied to the end of loading. The button is disabled while isDue is set.
  const [press, isDue] = useKeptPress(!loading, save);
  const isNewNotebook = !notebookId;
  useBar({
    title: translate(
      I18NTable.Actions,
      isNewNotebook ? 'newNotebookActionTitle' : 'renameNotebookActionTitle',
    ),
    leading: 'cancel',
    buttons: (
      <NotebookCreationNavigationButton
        isNewNotebook={isNewNotebook}
        isValidLabel={isValidLabel && !isDue}
        onPress={press}
      />
    ),
  });
  return (
    <NotebookCreationScreen
      notebookName={shownName}
      errorMessage={errorMessage}
      onTextChanged={(next) => {
        // An edit makes the last failure outdated; the check for a taken name runs again by itself
        // on the next render.
        setTyped(next);
        setFailure(undefined);
      }}
      onPressKeyboardSubmit={press}
    />
  );
};
