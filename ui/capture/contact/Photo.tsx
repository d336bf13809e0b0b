/*
 * Shows the portrait with a button to choose another. A press asks for the photo permission first,
 * then picks a photo and opens the cropping screen. The result doesn't come back here: onChange
 * travels along as a route parameter, and the cropping screen calls it.
 */
import { Pressable, StyleSheet } from 'react-native';
import { createLogger } from '../../../core/logger';
import type { PickedImage } from '../../../host/types';
import { pickPhotos } from '../../app/shell/pickPhotos';
import { tellFailedInsertion } from '../../editor/attachments/refusedFiles';
import { textsOf } from '../../i18n';
import { HalcyonText, ProfileImage, showAlert, space, useAnyNavigation, useTheme } from '../../kit';
import { checkAndRequestPermission } from '../../services/permissions/devicePermissions';

const logger = createLogger('camera');
const text = textsOf('ContactEditorScreen');
const camera = textsOf('Camera');

interface Props {
  uri: string | undefined;
  onChange(photo: PickedImage): void;
}
export function Photo({ uri, onChange }: Props) {
  const { primaryColor } = useTheme();
  const navigation = useAnyNavigation();
  // Catches its own failures, so the press handler can drop the promise.
  const choose = async () => {
    try {
      // Only the first picked photo counts. An empty list means that nothing was chosen, which
      // ends quietly without a message.
      const [photo] = await pickPhotos({ mediaType: 'photo' });
      if (!photo) return;
      // Without a size, the device can't draw the picture, so it can't crop it either.
      if (photo.width) navigation.navigate('ContactPhotoStack', { photo, onChange });
      else showAlert(camera('cameraPhotoRefusedTitle'), camera('cameraPhotoRefusedMessage'));
    } catch (error) {
      // Failures of the picker and of opening the next screen both end here, logged and told to
      // the user.
      logger.error('Unable to get image:', error);
      tellFailedInsertion(error);
    }
  };
  return (
    <Pressable
      role="button"
      onPress={() => void checkAndRequestPermission('photos', () => void choose())}
      style={styles.row}
    >
      <ProfileImage source={uri} circleSize={64} style={{ margin: 0 }} />
      <HalcyonText look="body" style={{ color: primaryColor, flexShrink: 1 }}>
        {text('choosePhoto')}
      </HalcyonText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingVertical: space.lg },
});
