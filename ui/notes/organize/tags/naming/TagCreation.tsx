import { useCallback, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../../../../core/logger';
import type { Screen, ScreenPropsAndNavigation } from '../../../../app/navigation/routes';
import { createTagMutation, tagLabelQuery, updateTagTitleMutation, useSubscription } from '../../../../data';
import { I18NTable, textsOf, translate } from '../../../../i18n';
import { formHeader, HeaderTextButton, useNavigation } from '../../../../kit';
import { cleanName } from '../../NameForm';
import { hasComma } from '../createTag';
import { TagListQueryLabels } from '../documents';
import { showTagToast } from '../tagToast';
import { TagCreationScreen } from './TagCreationScreen';

const logger = createLogger('tags');
const text = textsOf('TagCreation');

const isInvalid = (name: string, isTaken: boolean) => !cleanName(name) || hasComma(name) || isTaken;
const isSame = (a: string, b: string) => cleanName(a).toLowerCase() === cleanName(b).toLowerCase();

/** Names a new tag, or renames one. */
export const TagCreation: Screen = () => {
  const navigation = useNavigation<'TagEditingStack'>();
  const tagID = navigation.getParam('tagID');
  const { data: tags } = useSubscription(TagListQueryLabels);
  const { data: oldName } = useSubscription(tagLabelQuery, { id: tagID ?? '' }, undefined, !tagID);
  /** Nothing until the first letter. */
  const [typed, setTyped] = useState<string>();
  const [hasFailed, setHasFailed] = useState(false);
  const name = typed ?? oldName ?? '';
  const isTaken = !!tags?.some(({ id, label }) => id !== tagID && isSame(label, name));

  const save = async () => {
    const tagName = cleanName(name);
    if (tagID) {
      await updateTagTitleMutation.execute({ tagId: tagID, tagName });
      navigation.getParam('stopEditMode')?.();
      navigation.pop();
      if (tagName !== oldName) showTagToast('renameTagSuccessfully', tagName);
      return;
    }
    const id = await createTagMutation.execute({ tagName, noteID: navigation.getParam('noteID') });
    if (!id) throw new Error('The new tag has no id');
    const addAndSelectTagToNote = navigation.getParam('addAndSelectTagToNote');
    navigation.pop();
    if (addAndSelectTagToNote) addAndSelectTagToNote(id, tagName);
    else showTagToast('tagSuccessfullyCreated', tagName);
  };
  const latest = useRef({ save, setParams: navigation.setParams, isSaving: false, isOff: true }).current;
  Object.assign(latest, { save, setParams: navigation.setParams, isOff: isInvalid(name, isTaken) });
  /** The button and the keyboard’s key are one: what they began is done once, unless it fails. */
  const press = useCallback(async () => {
    if (latest.isSaving || latest.isOff) return;
    latest.isSaving = true;
    try {
      await latest.save();
    } catch (error) {
      logger.error('Failed to name the tag:', error);
      latest.isSaving = false;
      setHasFailed(true);
      // A button that was pressed stays off, so another one takes its place.
      latest.setParams({ attempt: Date.now() });
    }
  }, [latest]);
  useEffect(() => {
    latest.setParams({ onPressNavigationButton: () => void press(), isRenaming: !!tagID });
  }, [latest, press, tagID]);
  useEffect(() => {
    latest.setParams({ tagName: name, tagExistsWithSameName: isTaken });
  }, [latest, name, isTaken]);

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
        setHasFailed(false);
      }}
      errorMessage={hasComma(name) ? text('tagInvalid') : failure}
      tagExistsWithSameName={isTaken}
      onPressKeyboardSubmit={() => void press()}
      hideDescription={!!tagID}
    />
  );
};
TagCreation.navigationOptions = (of: ScreenPropsAndNavigation) => {
  const { navigation } = of;
  return formHeader(of, {
    title: navigation.getParam('isRenaming', false) ? textsOf('Tags')('renameTagHeaderTitle') : undefined,
    button: (
      <TagCreationNavigationButton
        key={navigation.getParam('attempt', 0)}
        isNewTag={!navigation.getParam('tagID')}
        isTagInvalid={isInvalid(
          navigation.getParam('tagName', ''),
          navigation.getParam('tagExistsWithSameName', false),
        )}
        onPress={() => navigation.getParam<() => void>('onPressNavigationButton')?.()}
      />
    ),
  });
};

interface ButtonProps {
  onPress(): void;
  isTagInvalid: boolean;
  isNewTag: boolean;
}
/** Works once. */
export function TagCreationNavigationButton({ onPress, isTagInvalid, isNewTag }: ButtonProps) {
  const [isPressed, setIsPressed] = useState(false);
  return (
    <HeaderTextButton
      isBold
      disabled={isTagInvalid || isPressed}
      onPress={() => {
        onPress();
        setIsPressed(true);
      }}
    >
      {text(isNewTag ? 'create' : 'rename')}
    </HeaderTextButton>
  );
}
