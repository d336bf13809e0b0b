import { Zap, ZapOff } from 'lucide-react-native';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Animated, Pressable, StyleSheet, View } from 'react-native';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { CameraHandle } from '../../../host/types';
import { useDelay } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  corners,
  HeaderImageButton,
  host,
  icon,
  showAlert,
  space,
  useNativeDriver,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { CameraBottomBar, CameraTextButton } from './CameraBottomBar';
import { CameraPreviewBar } from './CameraPreviewBar';
import { CameraTrouble } from './CameraTrouble';
import { type CapturedPage, PageCameraResultType } from './pageCamera';

const logger = createLogger('camera');
const text = textsOf('Camera');
const FlashOnIcon = icon(Zap);
const FlashOffIcon = icon(ZapOff);

const BLINK_MS = 50;
const PATIENCE_MS = 2000;

/** False while the app is out of sight, where no camera may look. */
function useIsInSight(): boolean {
  const { appState } = host();
  const [isInSight, setInSight] = useState(appState.current() !== 'background');
  useEffect(() => appState.onChange((state) => setInSight(state !== 'background')), [appState]);
  return isInSight;
}

interface Props {
  pictures: readonly CapturedPage[];
  onCapture(page: CapturedPage): void;
  onPressPicture(index: number): void;
  onCancel(): void;
  onSave(): void;
}
/** What the camera sees, with its shutter and what was taken so far. */
export function CameraScanScreen({ pictures, onCapture, onPressPicture, onCancel, onSave }: Props) {
  const { CameraView } = host();
  const colors = useTheme().camera;
  const { top } = useSafeAreaInsets();
  const [camera, setCamera] = useState<CameraHandle | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const [isFlashOn, setFlashOn] = useState(false);
  const [isTaking, setTaking] = useState(false);
  const isInSight = useIsInSight();
  const blink = useRef(new Animated.Value(0)).current;

  const fail = (error: Error) => {
    logger.warn('There is nothing to see:', error);
    setFailed(true);
  };
  const take = async () => {
    if (!camera || isTaking) return;
    setTaking(true);
    const go = (toValue: number) => Animated.timing(blink, { toValue, duration: BLINK_MS, useNativeDriver });
    Animated.sequence([go(1), go(0)]).start();
    try {
      const { originalImageURI: url, width, height } = await camera.takePicture();
      const { Photo: type } = PageCameraResultType;
      onCapture({ type, url, originalUrl: url, mime: 'image/jpeg', width, height, dateTaken: Date.now() });
    } catch (error) {
      logger.error('A picture wasn’t kept:', toError(error));
      showAlert(text('cameraPictureFailedTitle'), text('cameraPictureFailedMessage'));
    }
    setTaking(false);
  };
  const isReady = camera !== null && !isTaking;
  return (
    <>
      <View style={styles.view}>
        {hasFailed || !CameraView ? (
          <CameraTrouble onRetry={() => setFailed(false)} />
        ) : isInSight ? (
          <CameraView facing="back" isFlashOn={isFlashOn} onCamera={setCamera} onError={fail} />
        ) : null}
        {camera || hasFailed ? null : <Waiting />}
        <Animated.View
          style={[
            StyleSheet.absoluteFill,
            styles.blink,
            { backgroundColor: colors.backgroundColor, opacity: blink },
          ]}
        />
        {camera?.hasFlash ? (
          <HeaderImageButton
            role="switch"
            aria-checked={isFlashOn}
            accessibilityLabel={text('toggleFlashButtonAccessibilityLabel')}
            image={isFlashOn ? FlashOnIcon : FlashOffIcon}
            tintColor={colors.textColor}
            isRepeatable
            onPress={() => setFlashOn(!isFlashOn)}
            style={[styles.flash, { top: top + space.sm }]}
          />
        ) : null}
      </View>
      <CameraPreviewBar pictures={pictures} onPress={onPressPicture} />
      <CameraBottomBar>
        <CameraTextButton title={text('cameraDiscardCancel')} onPress={onCancel} />
        <Pressable
          role="button"
          accessibilityLabel={text('cameraCaptureButton')}
          disabled={!isReady}
          onPress={() => void take()}
          style={({ pressed }) => [
            styles.shutter,
            { borderColor: colors.ringColor, opacity: isReady ? 1 : 0.4 },
            pressed && { backgroundColor: colors.ringColor },
          ]}
        />
        <CameraTextButton
          title={text('cameraCaptureActionSave')}
          disabled={!pictures.length || isTaking}
          onPress={onSave}
        />
      </CameraBottomBar>
    </>
  );
}

/** Most cameras start before anybody wonders. */
function Waiting() {
  const { textColor } = useTheme().camera;
  if (!useDelay(PATIENCE_MS)) return null;
  const label = translate(I18NTable.Alert, 'Loading');
  return (
    <View style={[StyleSheet.absoluteFill, styles.waiting]}>
      <ActivityIndicator size="large" color={textColor} accessibilityLabel={label} />
    </View>
  );
}

const styles = StyleSheet.create({
  view: { flex: 1, overflow: 'hidden' },
  waiting: { justifyContent: 'center' },
  blink: { pointerEvents: 'none' },
  flash: { position: 'absolute', right: space.sm },
  shutter: { width: 60, height: 60, borderRadius: corners.round, borderWidth: 4 },
});
