/*
 * Shows a form for the name of a stack and then creates the stack around a notebook or renames an
 * existing one, depending on the mode. What is typed is cleaned, and a subscription looks up
 * whether a stack with that name exists. The bar's button and the field's submit share one press,
 * which is kept until that answer is there. A failure stays on the screen with the typed name;
 * success shows a toast and leaves.
 */
import { useState } from 'react';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import {
  createStackMutation,
  failureText,
  NoteListQuery,
  renameStackMutation,
  stackLabelQuery,
  useSubscription,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { StackIcon, useKeptPress, useNavigation, useWork } from '../../../kit';
import { addShortcut, isShortcut, removeFromShortcuts, tellOf } from '../../options';
import { cleanName, NameForm } from '../NameForm';
import { StackOperations } from './operations';
import { StackCreationNavigationButton } from './StackCreationNavigationButton';

const logger = createLogger('ui');
const text = textsOf('StackCreation');

/**
 * A stack's id is made from its name, so “Home” has the id “Stack:Home” and a rename changes the
 * id as well.
 */
const idOf = (name: string) => `Stack:${name}`;

/** Renaming a stack also moves its shortcut. If the old one is still there, this moves it. */
async function moveStackShortcut(oldID: string, newID: string): Promise<void> {
  // Errors end here with a log entry: the rename has already succeeded, and its caller doesn't
  // wait for the shortcut.
  try {
    if (!(await isShortcut(oldID))) return;
    await removeFromShortcuts(oldID);
    await addShortcut(newID);
  } catch (error) {
    logger.warn('Could not move the shortcut of a stack: ', error);
  }
}

/** Names a new stack for a notebook, or renames one. */
export const StackCreation: Screen = () => {
  const navigation = useNavigation<'StackCreationStack'>();
  const { getParam } = navigation;
  const originalName = getParam('originalStackName', '');
  const [typed, setTyped] = useState<string>();
  const [failure, setFailure] = useState<string>();

  // Undefined means that nothing has been typed. A field that the user has emptied holds an empty
  // string, which must not bring the original name back.
  const shownName = typed ?? originalName;
  const name = cleanName(shownName);
  // Without the check for typing, a rename would begin by reporting the stack's own name as taken.
  const isAsked = typed !== undefined && name !== '';
  const { data: takenBy, loading } = useSubscription(stackLabelQuery, { id: idOf(name) }, { skip: !isAsked });
  const isTaken = isAsked && takenBy != null;
  const errorMessage = isTaken
    ? text('stackRenameErrorMessageStackAlreadyExists', { stack_name: name })
    : failure;
  const disableSave = shownName === originalName || name === '' || isTaken;

  const rename = async () => {
    // In this mode the parameter holds the stack's id; when creating, it holds the notebook's.
    const stack = getParam('containerID');
    try {
      await renameStackMutation.execute({ stack, name });
    } catch (error) {
      logger.error('Error renaming stack:', stack, name, '->', error);
      setFailure(failureText(error));
      return;
    }
    logger.info('Renamed stack:', stack, name);
    tellOf(name, (stack_name) => translate(I18NTable.Actions, 'renamedStackTo', { stack_name }));
    void moveStackShortcut(idOf(originalName), idOf(name));
    // Whoever passed a callback stays open beneath and needs a query for the new id, so only this
    // screen closes. Otherwise the parent navigator goes back to its first screen, or this one
    // does if it has no parent.
    const onReturn = getParam('onReturn');
    if (onReturn) {
      onReturn(NoteListQuery.notesInStackQuery(idOf(name)));
      navigation.pop();
    } else (navigation.getParent() ?? navigation).popToTop();
  };
  const create = async () => {
    try {
      const result = await createStackMutation.execute({
        stackName: name,
        notebook: getParam('containerID'),
      });
      logger.info('Created stack:', result, name);
      tellOf(name, (stack_name) => translate(I18NTable.Actions, 'addedToNewStack', { stack_name }));
      (navigation.getParent() ?? navigation).popToTop();
    } catch (error) {
      logger.error('Error creating stack:', name, '->', error);
      setFailure(failureText(error));
    }
  };
  const isRenaming = getParam('mode') === StackOperations.Rename;
  const [save] = useWork(async () => {
    // Checked again at the time of running, since a kept press may run after the name has turned
    // out to be taken.
    if (disableSave) return;
    setFailure(undefined);
    await (isRenaming ? rename() : create());
  });
  // Waits until it is known whether the name is taken: two stacks with the same name would become one.
  const [press, isDue] = useKeptPress(!loading, save);
  useBar({
    leading: 'cancel',
    buttons: (
      <StackCreationNavigationButton
        isNewStack={!isRenaming}
        isRenaming={isRenaming}
        disableSave={disableSave || isDue}
        onPress={press}
      />
    ),
  });
  return (
    <NameForm
      icon={StackIcon}
      name={shownName}
      placeholder={text('stackCreationNamePlaceholderText')}
      description={text('stackCreationStackdescription')}
      errorMessage={errorMessage}
      onTextChanged={(next) => {
        setTyped(next);
        // The message belonged to the attempt with the earlier name.
        setFailure(undefined);
      }}
      onSubmit={press}
      isSubmitDisabled={disableSave}
    />
  );
};
