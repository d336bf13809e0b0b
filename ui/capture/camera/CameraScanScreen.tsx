import { Zap, ZapOff } from 'lucide-react-native';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Animated, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import type { CameraHandle } from '../../../host/types';
import { useDelay } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  corners,
  HeaderImageButton,
  host,
  icon,
  space,
  useNativeDriver,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { CameraTrouble } from './CameraTrouble';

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
  camera: CameraHandle | null;
  onCamera(camera: CameraHandle | null): void;
  isTaking: boolean;
}
/** What the camera sees, or why there is nothing to see. */
export function CameraScanScreen({ camera, onCamera, isTaking }: Props) {
  const { CameraView } = host();
  const { textColor, fieldColor } = useTheme().camera;
  const { top } = useSafeAreaInsets();
  const [hasFailed, setFailed] = useState(!CameraView);
  const [isFlashOn, setFlashOn] = useState(false);
  const isInSight = useIsInSight();

  const follow = (next: CameraHandle | null) => {
    // Its light goes out with a camera.
    if (!next) setFlashOn(false);
    onCamera(next);
  };
  const fail = (error: Error) => {
    logger.warn('There is nothing to see:', error);
    setFailed(true);
  };
  if (!CameraView || hasFailed) return <CameraTrouble onRetry={() => setFailed(false)} />;
  return (
    <>
      {isInSight ? <CameraView facing="back" isFlashOn={isFlashOn} onCamera={follow} onError={fail} /> : null}
      {camera ? null : <Waiting />}
      <Blink isTaking={isTaking} />
      {camera?.hasFlash ? (
        <HeaderImageButton
          role="switch"
          aria-checked={isFlashOn}
          accessibilityLabel={text('toggleFlashButtonAccessibilityLabel')}
          image={isFlashOn ? FlashOnIcon : FlashOffIcon}
          tintColor={textColor}
          isRepeatable
          onPress={() => setFlashOn(!isFlashOn)}
          style={[styles.flash, { top: top + space.sm, backgroundColor: fieldColor }]}
        />
      ) : null}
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

/** The view goes dark for a moment, as behind a shutter. */
function Blink({ isTaking }: { isTaking: boolean }) {
  const { backgroundColor } = useTheme().camera;
  const opacity = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    if (!isTaking) return;
    const go = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: BLINK_MS, useNativeDriver });
    Animated.sequence([go(1), go(0)]).start();
  }, [isTaking, opacity]);
  return <Animated.View style={[StyleSheet.absoluteFill, styles.blink, { backgroundColor, opacity }]} />;
}

const styles = StyleSheet.create({
  waiting: { justifyContent: 'center' },
  blink: { pointerEvents: 'none' },
  /** It lies over what the camera sees, which may be as white as its icon. */
  flash: { position: 'absolute', end: space.sm, borderRadius: corners.round },
});
