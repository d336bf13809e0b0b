/*
 * Draws the bold header button that the stack screens share, with a label that depends on the
 * task.
 */
import { textsOf } from '../../../i18n';
import { HeaderTextButton } from '../../../kit';

const text = textsOf('NotebookCreation');

/**
 * A new stack takes precedence over renaming if both are set; with neither, the label is that for
 * moving a notebook into a stack.
 */
interface Props {
  isNewStack?: boolean;
  isRenaming?: boolean;
  disableSave: boolean;
  onPress?: () => void;
}
/** Makes a stack, renames it, or puts a notebook into it. */
export const StackCreationNavigationButton = ({ isNewStack, isRenaming, disableSave, onPress }: Props) => (
  <HeaderTextButton isBold disabled={disableSave} onPress={onPress}>
    {text(
      isNewStack
        ? 'createNotebookNavigationAction'
        : isRenaming
          ? 'renameNotebookNavigationAction'
          : 'moveToStackNotebookNavigationAction',
    )}
  </HeaderTextButton>
);
