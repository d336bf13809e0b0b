/*
 * Fills the general name form with the icon, texts and length limit for tags. It keeps no state:
 * name, errors and submitting all belong to the caller.
 */
import { textsOf } from '../../../../i18n';
import { TagIcon } from '../../../../kit';
import { NameForm } from '../../NameForm';
import { TAG_NAME_LIMIT } from '../TagSearchInput';

const text = textsOf('TagCreation');

interface Props {
  tagName: string;
  onChangeText(text: string): void;
  errorMessage?: string;
  tagExistsWithSameName: boolean;
  onPressKeyboardSubmit(): void;
  hideDescription?: boolean;
}
/**
 * A duplicate name has its own message, which goes before `errorMessage`, and it disables
 * submitting. Other errors are only shown; the caller has to refuse those names itself.
 */
export const TagCreationScreen = ({
  tagName,
  onChangeText,
  errorMessage,
  tagExistsWithSameName,
  onPressKeyboardSubmit,
  hideDescription,
}: Props) => (
  <NameForm
    icon={TagIcon}
    iconAccessibilityLabel={text('tagIconAccessibilityLabel')}
    name={tagName}
    placeholder={text('placeholderText')}
    description={hideDescription ? undefined : text('descriptionText')}
    errorMessage={tagExistsWithSameName ? text('tagDuplicated') : errorMessage}
    inputLimit={TAG_NAME_LIMIT}
    onTextChanged={onChangeText}
    onSubmit={onPressKeyboardSubmit}
    isSubmitDisabled={tagExistsWithSameName}
  />
);
