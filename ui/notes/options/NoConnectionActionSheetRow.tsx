import { I18NTable, translate } from '../../i18n';
import { ActionSheetRowTitle, type PictureLike, showAlert } from '../../kit';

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
    showAlert(translate(I18NTable.Login, 'noConnection'), alertDescription, [
      { text: translate(I18NTable.Alert, 'alertOKButtonTitle') },
    ]);
  };
  return <ActionSheetRowTitle title={title} image={image} isDestructive onPress={explain} />;
}
