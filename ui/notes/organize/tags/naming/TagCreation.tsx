/*
 * Holds the state behind the form that creates a tag, or renames one if the `tagID` parameter is
 * given. The name goes from the text field through the checks for emptiness, commas and duplicates
 * into `save`, which runs the mutation, closes the screen and reports success. Failures keep the
 * screen open with a message until the text changes.
 */
import { useState } from 'react';
import { createLogger } from '../../../../../core/logger';
import type { Screen } from '../../../../app/navigation/routes';
import { useBar } from '../../../../app/shell/useBar';
import { createTagMutation, tagLabelQuery, updateTagTitleMutation, useSubscription } from '../../../../data';
import { I18NTable, textsOf, translate } from '../../../../i18n';
import { HeaderTextButton, useKeptPress, useNavigation, useWork } from '../../../../kit';
import { cleanName } from '../../NameForm';
import { hasComma } from '../createTag';
import { TagListQueryLabels } from '../documents';
import { showTagToast } from '../tagToast';
import { TagCreationScreen } from './TagCreationScreen';

const logger = createLogger('tags');
const text = textsOf('TagCreation');

const isInvalid = (name: string, isTaken: boolean) => !cleanName(name) || hasComma(name) || isTaken;
/**
 * Compares names as they would be saved and ignores case, so "Home" and "home" are the same.
 */
const isSame = (a: string, b: string) => cleanName(a).toLowerCase() === cleanName(b).toLowerCase();

/** Names a new tag, or renames one. */
export const TagCreation: Screen = () => {
  const navigation = useNavigation<'TagEditingStack'>();
  const tagID = navigation.getParam('tagID');
  // Until the labels are there no name counts as taken, which is why `loading` goes into
  // `useKeptPress` below.
  const { data: tags, loading } = useSubscription(TagListQueryLabels);
  // A new tag has no old name, so the query is skipped and the empty id isn't used.
  const { data: oldName } = useSubscription(tagLabelQuery, { id: tagID ?? '' }, { skip: !tagID });
  /** Undefined until something is typed. */
  const [typed, setTyped] = useState<string>();
  const [hasFailed, setHasFailed] = useState(false);
  // Only undefined falls through to the old name. A field that was cleared holds '' and stays
  // empty instead of filling up again.
  const name = typed ?? oldName ?? '';
  // The tag itself is left out, so that "home" can be renamed to "Home". For a new tag `tagID` is
  // undefined and every label is compared.
  const isTaken = !!tags?.some(({ id, label }) => id !== tagID && isSame(label, name));

  const save = async () => {
    const tagName = cleanName(name);
    if (tagID) {
      await updateTagTitleMutation.execute({ tagId: tagID, tagName });
      navigation.getParam('stopEditMode')?.();
      navigation.pop();
      // Saving the same name closes the screen without a toast.
      if (tagName !== oldName) showTagToast('renameTagSuccessfully', tagName);
      return;
    }
    const id = await createTagMutation.execute({ tagName, noteID: navigation.getParam('noteID') });
    // Caught in `saveOnce`, before the screen has been closed, so the user sees the failure there.
    if (!id) throw new Error('The new tag has no id');
    // With this callback the caller puts the new tag to use itself, and it replaces the toast.
    const addAndSelectTagToNote = navigation.getParam('addAndSelectTagToNote');
    navigation.pop();
    if (addAndSelectTagToNote) addAndSelectTagToNote(id, tagName);
    else showTagToast('tagSuccessfullyCreated', tagName);
  };
  const isOff = isInvalid(name, isTaken);
  const [saveOnce, isSaving] = useWork(async () => {
    // The return key doesn't go through the button and its `disabled`, so the name is checked here
    // too.
    if (isOff) return;
    try {
      await save();
    } catch (error) {
      logger.error('Failed to name the tag:', error);
      setHasFailed(true);
    }
  });
  /** The button and the keyboard's return key share this, so that only one of them acts. */
  const [press, isDue] = useKeptPress(!loading, saveOnce);
  useBar({
    title: tagID && textsOf('Tags')('renameTagHeaderTitle'),
    leading: 'cancel',
    buttons: (
      <HeaderTextButton isBold disabled={isOff || isSaving || isDue} onPress={press}>
        {text(tagID ? 'rename' : 'create')}
      </HeaderTextButton>
    ),
  });

  // Shown only if the name has no comma, since that message comes first.
  const failure = hasFailed
    ? tagID
      ? text('renamingFailed')
      : translate(I18NTable.Errors, 'errorMessage_TagCreationFailed')
    : undefined;
  return (
    <TagCreationScreen
      tagName={name}
      onChangeText={(next) => {
        setTyped(next);
        // A changed name makes the last failure obsolete.
        setHasFailed(false);
      }}
      errorMessage={hasComma(name) ? text('tagInvalid') : failure}
      tagExistsWithSameName={isTaken}
      onPressKeyboardSubmit={press}
      hideDescription={!!tagID}
    />
  );
};
