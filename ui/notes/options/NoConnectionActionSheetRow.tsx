import { ActionSheetRowTitle, type PictureLike, showNoConnection } from '../../kit';

interface Props {
  title: string;
  image: PictureLike;
  alertDescription: string;
  /** Closes the sheet. */
  onPress(): void;
}
/** Takes the place of a row whose action needs the network while there is none. */
export function NoConnectionActionSheetRow({ title, image, alertDescription, onPress }: Props) {
  const explain = () => {
    onPress();
    showNoConnection(alertDescription);
  };
  return <ActionSheetRowTitle title={title} image={image} isDestructive onPress={explain} />;
}
