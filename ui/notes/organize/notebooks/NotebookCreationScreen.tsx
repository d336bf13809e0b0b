/*
 * Draws the name form and the header button for creating or renaming a notebook, without state of
 * its own: the name, the error and the validity come from the caller.
 */
import { textsOf } from '../../../i18n';
import { HeaderTextButton, NotebookIcon } from '../../../kit';
import { NameForm } from '../NameForm';

const text = textsOf('NotebookCreation');

interface Props {
  notebookName?: string;
  errorMessage?: string;
  onTextChanged(name: string): void;
  onPressKeyboardSubmit(): void;
}
/**
 * Submitting is blocked by an error message alone. An empty or unchanged name brings none, so
 * onPressKeyboardSubmit can be called with it and must check for itself.
 */
export const NotebookCreationScreen = ({
  notebookName = '',
  errorMessage,
  onTextChanged,
  onPressKeyboardSubmit,
}: Props) => (
  <NameForm
    icon={NotebookIcon}
    iconAccessibilityLabel={text('notebookIconAccessibilityLabel')}
    name={notebookName}
    placeholder={text('placeholderText')}
    description={text('descriptionText')}
    errorMessage={errorMessage}
    onTextChanged={onTextChanged}
    onSubmit={onPressKeyboardSubmit}
    isSubmitDisabled={!!errorMessage}
  />
);

interface ButtonProps {
  isValidLabel: boolean;
  isNewNotebook: boolean;
  onPress?: () => void;
}
/**
 * Unlike the form's submit, this follows isValidLabel, so it is also disabled for an empty or
 * unchanged name.
 */
export const NotebookCreationNavigationButton = ({ isValidLabel, isNewNotebook, onPress }: ButtonProps) => (
  <HeaderTextButton isBold disabled={!isValidLabel} onPress={onPress}>
    {text(isNewNotebook ? 'createNotebookNavigationAction' : 'renameNotebookNavigationAction')}
  </HeaderTextButton>
);
