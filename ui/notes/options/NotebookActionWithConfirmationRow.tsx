import { ActionSheetRowTitle, type PictureLike, showAlert } from '../../kit';
import { tellOf } from './tellOf';

interface Props {
  rowTitle: string;
  rowIcon: PictureLike;
  /** The question. */
  messageTitle: string;
  messageBody: string;
  notebookName: string | undefined;
  /** The text with the mark that it is given in place of the notebook's name. */
  toastMessage: (mark: string) => string;
  cancelButtonText: string;
  actionButtonText: string;
  /** Answers whether it worked; who fails has told the person. */
  onActionPress(): Promise<boolean>;
  isDisabled?: boolean;
  /** Closes the sheet. */
  onPress(): void;
}
/** Does something to a notebook that can't be taken back, if the person means it. */
export function NotebookActionWithConfirmationRow(props: Props) {
  const act = async () => {
    props.onPress();
    if (!(await props.onActionPress())) return;
    tellOf(props.notebookName ?? '', props.toastMessage);
  };
  const ask = () =>
    showAlert(
      props.messageTitle,
      props.messageBody,
      [
        { text: props.cancelButtonText, style: 'cancel' },
        { text: props.actionButtonText, style: 'destructive', onPress: () => void act() },
      ],
      { cancelable: false },
    );
  return (
    <ActionSheetRowTitle
      title={props.rowTitle}
      image={props.rowIcon}
      isDestructive
      isDisabled={props.isDisabled}
      onPress={ask}
    />
  );
}
