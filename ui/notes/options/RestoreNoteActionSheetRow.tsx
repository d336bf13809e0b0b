import type { Navigation } from '../../base/navigation';
import { ActionSheetRowTitle, type PictureLike } from '../../kit';
import { restoreNoteFromTrash } from './removal';

interface Props {
  /** Of the screen that the note's options were opened in. */
  navigation: Pick<Navigation, 'setParams'>;
  title: string;
  image: PictureLike;
  isDisabled: boolean;
  /** Closes the sheet. */
  onPress(): void;
  noteID: string;
  isSplitMounted: boolean;
}
/** Takes the note out of the trash. */
export function RestoreNoteActionSheetRow({
  navigation,
  title,
  image,
  isDisabled,
  onPress,
  noteID,
  isSplitMounted,
}: Props) {
  const restore = async () => {
    onPress();
    // Closes the note beside the list, since it is no longer in the trash.
    if ((await restoreNoteFromTrash(noteID)) && isSplitMounted) navigation.setParams({ noteID: undefined });
  };
  return <ActionSheetRowTitle {...{ title, image, isDisabled }} onPress={() => void restore()} />;
}
