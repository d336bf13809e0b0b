/*
 * Answers the two commands about the place where a widget's notes go: one checks the place in the
 * command, the other lets a person pick one. Both begin with containerOf, which looks the place up
 * and falls back to the default notebook, and both report a place through recordOf. The check
 * answers by itself, while the picker waits for a choice or is cancelled by closing or going back.
 */
import { useEffect, useState } from 'react';
import { logger } from '../../../core/logger';
import type { Container } from '../../capture/shareIn/places';
import { Sheet } from '../../capture/shareIn/Sheet';
import { NotebookSelector } from '../../capture/shareIn/selectors';
import {
  createNotebookMutation,
  defaultNotebookQuery,
  notebookLabelQuery,
  spaceLabelQuery,
} from '../../data/documents';
import { textsOf } from '../../i18n';
import { host, SettingsRow, showAlert, TextInputModal, ThemeProvider } from '../../kit';
import { type ActionProps, type Command, containerRecord } from './commands';

const text = textsOf('ShareExtension');

/** Where the command's notes go, or would go if that place is gone; null when the account has none at all. */
async function containerOf({ notebook_guid: id, is_workspace: isWorkspace }: Command) {
  // A command without an id skips the lookup and goes straight to the default notebook.
  if (id)
    try {
      // The await has to stay inside the try: a promise returned as it is would reject past the
      // catch, and the fallback would be lost. The label comes from the query, so the answer
      // doesn't depend on the name in the command.
      const label = await (isWorkspace ? spaceLabelQuery : notebookLabelQuery).execute({ id });
      return { id, label, isWorkspace };
    } catch (error) {
      // Whatever the reason for the failure, the default notebook takes over. If the lookup of 'n'
      // fails and the default is 'home', the result has the id 'home' and isWorkspace false.
      logger.warn('Target notebook or workspace is not found: ', error);
    }
  // A failure here isn't caught, so callers of containerOf must handle a rejection.
  const notebook = await defaultNotebookQuery.execute();
  return notebook && { ...notebook, isWorkspace: false };
}
const recordOf = ({ id, label, isWorkspace }: Container) => containerRecord(label, id, isWorkspace);

/**
 * Both a missing notebook and a failed lookup of the default are reported as success with '{}', so
 * the widget has to look at the text and not just at the code.
 */
export function VerifyNotebookAction({ command, onSuccess }: ActionProps): null {
  // biome-ignore lint/correctness/useExhaustiveDependencies: one command, one answer
  useEffect(() => {
    containerOf(command).then(
      (found) => onSuccess(found ? recordOf(found) : '{}'),
      (error: unknown) => {
        logger.error('VerifyNotebookAction: notebookVerification: err:', error);
        onSuccess('{}');
      },
    );
  }, []);
  return null;
}

/** The only action that shows something: the places for new notes, over the home screen. */
export const SelectNotebookAction = (props: ActionProps) => (
  <ThemeProvider themeName={host().theme.isDark() ? 'Dark' : 'Light'}>
    <NotebookPicker {...props} />
  </ThemeProvider>
);
function NotebookPicker({ command, onSuccess, onCancel }: ActionProps) {
  // Stays null while the lookup runs, and also when it fails or finds nothing. The picker is drawn
  // in any case, without a selected place.
  const [selected, setSelected] = useState<Container | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: one command, one answer
  useEffect(() => {
    containerOf(command).then(setSelected, (error) =>
      logger.error('SelectNotebookAction: Default notebook query failed (Not logged in?):', error),
    );
  }, []);
  const [isNaming, setIsNaming] = useState(false);
  // Serves as the key of NotebookSelector. Going from 0 to 1 after a creation makes React mount a
  // new selector, which drops the state of the old one.
  const [added, setAdded] = useState(0);
  const addNotebook = async (notebookName: string) => {
    // The name dialog closes before the request starts, so the alert about the outcome comes after
    // it.
    setIsNaming(false);
    try {
      await createNotebookMutation.execute({ notebookName });
      showAlert('Notice', 'Notebook created');
      setAdded(added + 1);
    } catch (error) {
      logger.error("Notebook couldn't be created", error);
      showAlert('ERROR', String((error as Error).message));
    }
  };
  const cancel = () => onCancel('');
  return (
    <Sheet title={text('notebookSelectorTitle')} isHigh onClose={cancel}>
      <NotebookSelector
        key={added}
        selected={selected}
        onSelect={(place) => onSuccess(recordOf(place))}
        onBack={cancel}
      />
      <SettingsRow text={text('notebookAddElement')} onPress={() => setIsNaming(true)} />
      <TextInputModal
        isVisible={isNaming}
        title={text('notebookAddElement')}
        cancelText={text('mainDialogCancel')}
        submitText={text('mainDialogSave')}
        onSubmitInput={(name) => void addNotebook(name)}
        onCloseDialog={() => setIsNaming(false)}
      />
    </Sheet>
  );
}
