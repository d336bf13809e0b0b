/*
 * Lets the user cut the picked photo to a round, square portrait and hands the result to the
 * onChange from the route's params. Done, cancel and failure all close the screen, and its unmount
 * deletes the picked file, whichever way it ended.
 */
import { useEffect } from 'react';
import { createLogger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { tellFailedInsertion } from '../../editor/attachments/refusedFiles';
import { I18NTable, textsOf, translate } from '../../i18n';
import { host, ImageCropper, useNavigation } from '../../kit';

const logger = createLogger('camera');
const text = textsOf('Camera');

/** In pixels; cards show it small. */
const LARGEST = 512;

/** Cuts a photo down to what the contact's portrait shows. */
export const ContactPhotoScreen: Screen = () => {
  const navigation = useNavigation<'ContactPhotoStack'>();
  useBar(null);
  const photo = navigation.getParam('photo');
  const { path } = photo;
  // Waiting for the unmount keeps the file readable while the cropper works on it. A failed
  // deletion is only logged, as the portrait doesn't depend on it.
  useEffect(
    () => () =>
      void host()
        .files.unlink(path)
        .catch((error) => logger.warn('A chosen photo is still there', error)),
    [path],
  );
  return (
    <ImageCropper
      picture={photo}
      aspectRatio={1}
      isRound
      change={{ maxWidth: LARGEST, maxHeight: LARGEST }}
      accessibilityLabel={text('cameraCropImageTitle')}
      doneText={translate(I18NTable.HalcyonUIComponents, 'doneButton')}
      cancelText={translate(I18NTable.HalcyonUIComponents, 'cancelButton')}
      onCancel={() => navigation.pop()}
      onError={(error) => {
        navigation.pop();
        tellFailedInsertion(error);
      }}
      onDone={(cropped) => {
        navigation.pop();
        // The type and the name come after the spread, so they replace those of the cropped
        // picture.
        navigation.getParam('onChange')({ ...cropped, mime: 'image/jpeg', filename: 'Contact.jpg' });
      }}
    />
  );
};
