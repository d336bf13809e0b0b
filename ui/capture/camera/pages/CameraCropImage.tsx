/*
 * Lets the user draw a frame over a page and writes the framed part to a new file. The crop
 * position arrives as fractions of the unturned picture, becomes a box on the turned one for
 * CropFrame, and is turned back into fractions and then pixels on saving. The result goes to the
 * caller through the onSaveCrop param, after the screen has closed.
 */
import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  type Box,
  CachedImage,
  CropFrame,
  HalcyonText,
  host,
  showAlert,
  space,
  useNavigation,
  useSafeAreaInsets,
  useScreenTitleID,
  useTheme,
  useWork,
} from '../../../kit';
import { CameraTextButton } from '../controls/CameraBottomBar';
import { writtenMime } from '../files';
import { frameIn, positionOf, turnedSize } from './cropping';

const logger = createLogger('camera');
const text = textsOf('Camera');

/** Cuts a page down to what is wanted of it. The picture itself stays as it is; the part becomes a new one. */
export const CameraCropImage: Screen = () => {
  const navigation = useNavigation<'CameraCropImageStack'>();
  useBar(null);
  const { backgroundColor, quietColor } = useTheme().camera;
  const { top, bottom } = useSafeAreaInsets();
  const titleID = useScreenTitleID();
  const picture = navigation.getParam('pictureResponse');
  const rotation = navigation.getParam('rotation');
  const shown = turnedSize(picture, rotation);
  const first = frameIn(shown, navigation.getParam('cropPosition'), rotation);
  // Starts with the first box, so saving works even if the frame was never moved. As a ref, it
  // follows the finger without drawing the screen again.
  const frame = useRef<Box>(first);

  const [save, isWriting] = useWork(async () => {
    const { url, width, height, mime } = picture;
    const cropPosition = positionOf(shown, frame.current, rotation);
    // The editor cuts the unturned file, hence rotation 0. On a 100 by 200 picture shown at 90
    // degrees, the box x 60, y 40, 120 by 40 becomes x 40, y 20, 40 by 120.
    const whole = frameIn({ width, height }, cropPosition, 0);
    const [x, y] = [Math.round(whole.x), Math.round(whole.y)];
    // Rounds the far edges rather than the size: from 10.4 with a width of 20.4, the edge 30.8
    // becomes 31 and the width 21. A very thin frame still keeps one pixel.
    const crop = {
      x,
      y,
      width: Math.max(1, Math.round(whole.x + whole.width) - x),
      height: Math.max(1, Math.round(whole.y + whole.height) - y),
    };
    try {
      const written = await host().imageEditor.change(url, {
        crop,
        mime: writtenMime(mime),
      });
      // Comes after the writing, so a failed crop leaves the screen and its frame in place for
      // another try.
      navigation.pop();
      navigation.getParam('onSaveCrop')({
        uri: written.path,
        width: written.width,
        height: written.height,
        cropPosition,
      });
    } catch (error) {
      logger.error('A page wasn’t cropped:', error);
      showAlert(text('cameraPageFailedTitle'), text('cameraPageFailedMessage'));
    }
  });
  // The unturned size, since the style's rotation turns the picture about its centre inside a box
  // of the turned size.
  const size = { width: picture.width, height: picture.height };
  return (
    <View
      id={titleID}
      aria-label={text('cameraCropImageTitle')}
      style={[styles.screen, { backgroundColor, paddingTop: top, paddingBottom: bottom }]}
    >
      <HalcyonText look="detail" style={[styles.advice, { color: quietColor }]}>
        {text('cameraCropImageText')}
      </HalcyonText>
      <CropFrame
        size={shown}
        crop={first}
        accessibilityLabel={text('cameraCropImageTitle')}
        onChange={(next) => {
          frame.current = next;
        }}
      >
        <View style={[shown, styles.centre]}>
          <CachedImage
            source={picture.url}
            style={[size, styles.picture, { transform: [{ rotate: `${rotation}deg` }] }]}
          />
        </View>
      </CropFrame>
      <View style={styles.ends}>
        <CameraTextButton
          title={translate(I18NTable.HalcyonUIComponents, 'cancelButton')}
          onPress={() => navigation.pop()}
        />
        <CameraTextButton
          title={translate(I18NTable.HalcyonUIComponents, 'saveButton')}
          disabled={isWriting}
          onPress={save}
        />
      </View>
    </View>
  );
};

const styles = StyleSheet.create({
  screen: { flex: 1 },
  advice: { textAlign: 'center', marginTop: space.xl, paddingHorizontal: space.lg },
  centre: { alignItems: 'center', justifyContent: 'center' },
  picture: { flexShrink: 0 },
  ends: {
    height: 71,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: space.md,
  },
});
