import { Pressable, StyleSheet } from 'react-native';
import type { PickedImage } from '../../../host/types';
import { leaveForDeviceScreen } from '../../base/deviceScreen';
import { tellFailedInsertion } from '../../editor/attachments/refusedFiles';
import { textsOf } from '../../i18n';
import { HalcyonText, host, ProfileImage, space, useTheme } from '../../kit';
import { checkAndRequestPermission } from '../../services/permissions/devicePermissions';

const text = textsOf('ContactEditorScreen');

/** In pixels; cards show it small. */
const LARGEST = 512;

async function choosePhoto(): Promise<PickedImage | null> {
  leaveForDeviceScreen();
  const { imagePicker, imageEditor, files } = host();
  const [photo] = (await imagePicker.openPicker({ mediaType: 'photo' })) ?? [];
  if (!photo) return null;
  const { path, width, height } = photo;
  const side = Math.min(width, height);
  const crop = { x: (width - side) / 2, y: (height - side) / 2, width: side, height: side };
  const small = await imageEditor.change(path, { crop, maxWidth: LARGEST, maxHeight: LARGEST });
  await files.unlink(path);
  return { ...small, mime: 'image/jpeg', filename: 'Contact.jpg' };
}

interface Props {
  uri: string | undefined;
  onChange(photo: PickedImage): void;
}
export function Photo({ uri, onChange }: Props) {
  const { primaryColor } = useTheme();
  const choose = async () => {
    try {
      const photo = await choosePhoto();
      if (photo) onChange(photo);
    } catch (error) {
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
      <HalcyonText look="body" style={{ color: primaryColor }}>
        {text('choosePhoto')}
      </HalcyonText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingVertical: space.lg },
});
