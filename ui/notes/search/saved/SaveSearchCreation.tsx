/*
 * Holds the state behind the form that names a new search or renames a saved one. What to do, the
 * query and the callbacks come from the route's parameters. A press saves first, then updates the
 * shortcut, lets the caller show the search, leaves the screen and shows a toast. An error before
 * the screen is left keeps it open with a message, and the next press continues from what was
 * already made.
 */
import { useRef, useState } from 'react';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { createSavedSearchMutation, failureText, renameSavedSearchMutation } from '../../../data';
import { textsOf } from '../../../i18n';
import { SaveButton, showToast, useNavigation, useWork } from '../../../kit';
import { recordSearchEvent, SearchEventEnum } from '../events';
import { SaveSearchScreen } from './SaveSearchScreen';

const logger = createLogger('search');
const text = textsOf('SaveSearch');

/** Keeps a search under a name, or gives another one to a search that was kept. */
export const SaveSearchCreation: Screen = () => {
  const { getParam, setParams, pop } = useNavigation<'SaveSearchCreation'>();
  const originallyInShortcuts = getParam('isSavedAsShortcut', false);
  const [isInShortcuts, setIsInShortcuts] = useState(originallyInShortcuts);
  const [typed, setTyped] = useState(getParam('saveSearchLabel', ''));
  const [failure, setFailure] = useState<string>();
  const isRenaming = getParam('isRenaming', false);
  const name = typed.trim();
  // Upper and lower case don't count, so the set has to hold its labels in lower case. A search
  // being renamed may keep its own label: "Trips" can become "trips". Without a set no name is
  // taken.
  const isTaken =
    !!getParam('allSavedSearchLabels')?.has(name.toLowerCase()) &&
    !(isRenaming && name.toLowerCase() === getParam('originalLabel', '').toLowerCase());
  const cannotSave = name === '' || isTaken;

  const finish = async (id: string, toast: 'savedSearchToast' | 'renamedSavedSearchToast') => {
    // One of the two is called after each save, even if the switch wasn't touched, so both must
    // cope with a shortcut that is already there or already gone. Nothing waits for it, and its
    // failure doesn't stop the save.
    const pin = getParam(isInShortcuts ? 'addSavedSearchToShortcuts' : 'removeSavedSearchFromShortcuts');
    void pin?.(id);
    // Awaited before the screen is left, so that a failure here can still be shown in the form.
    await getParam('performSavedSearch')?.({ id, label: name, query: getParam('searchQuery', '') });
    pop();
    showToast({ data: text(toast), position: 'bottom' });
  };
  /** What a first try has made, so that a second one doesn't make it again. */
  const created = useRef<{ id: string; name: string }>(undefined);
  const rename = async (savedSearchID: string) => {
    await renameSavedSearchMutation.execute({ savedSearchID, newLabel: name });
    logger.info('Renamed saved search:', savedSearchID, name);
  };
  const save = async () => {
    if (isRenaming) {
      const savedSearchID = getParam('savedSearchID');
      if (!savedSearchID) throw new Error('Nothing says which saved search to rename');
      recordSearchEvent(SearchEventEnum.EditSavedSearch);
      await rename(savedSearchID);
      return finish(savedSearchID, 'renamedSavedSearchToast');
    }
    const session = getParam('searchSessionID');
    recordSearchEvent(
      SearchEventEnum.CreateSavedSearch,
      session ? { 'search-session-id': session } : undefined,
    );
    // If "Trips" was created but showing it failed, a second press finds its id here. With the
    // name changed to "Trips 2" by then, the saved search is renamed instead of a second one being
    // made.
    if (!created.current) {
      const query = { saveSearchLabel: name, saveSearchQuery: getParam('searchQuery', '') };
      const id = await createSavedSearchMutation.execute(query);
      if (!id) throw new Error('The new saved search has no id');
      // Set only once there is an id; after an earlier failure the next press creates the search
      // anew.
      created.current = { id, name };
      logger.info('Created saved search:', id, name);
    } else if (created.current.name !== name) {
      await rename(created.current.id);
      created.current.name = name;
    }
    return finish(created.current.id, 'savedSearchToast');
  };
  const [press] = useWork(async () => {
    // The form's own submit leads here too, so the check can't rest on the disabled button alone.
    if (cannotSave) return;
    setFailure(undefined);
    try {
      await save();
    } catch (error) {
      logger.error('Failed to save search: ', error);
      setFailure(failureText(error));
    }
  });
  useBar({
    title: text(isRenaming ? 'editSearchTitle' : 'saveSearchTitle'),
    leading: 'cancel',
    buttons: <SaveButton disabled={cannotSave} onPress={press} />,
    isList: true,
  });
  return (
    <SaveSearchScreen
      isSavingToShortcuts={isInShortcuts}
      onToggleInShortcuts={() => setIsInShortcuts((old) => !old)}
      originallyInShortcuts={originallyInShortcuts}
      saveSearchLabel={typed}
      errorMessage={isTaken ? text('errorDuplicateLabel') : failure}
      onChangeText={(next) => {
        // An old failure says nothing about the new name, so typing clears it. The text also goes
        // into the route's parameters, from which the field takes its first value when the screen
        // is mounted.
        setTyped(next);
        setFailure(undefined);
        setParams({ saveSearchLabel: next });
      }}
      onSubmit={press}
      disableSubmit={cannotSave}
    />
  );
};
