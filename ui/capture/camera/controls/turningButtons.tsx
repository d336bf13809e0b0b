/** Buttons over what the camera sees. Their icons stay upright when the phone is turned. */
import { Image, SwitchCamera, Zap, ZapOff } from 'lucide-react-native';
import { useEffect, useRef, useState } from 'react';
import { Animated, Pressable, StyleSheet } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { textsOf } from '../../../i18n';
import {
  CachedImage,
  corners,
  GrowingIcons,
  HeaderImageButton,
  type HeaderImageButtonProps,
  host,
  icon,
  useNativeDriver,
  useTheme,
} from '../../../kit';

const logger = createLogger('camera');
const text = textsOf('Camera');
const FlashOnIcon = icon(Zap);
const FlashOffIcon = icon(ZapOff);
const SwitchIcon = icon(SwitchCamera);
const PictureIcon = icon(Image);

const TURN_MS = 200;
const ROLL_SIZE = 48;

/** An angle as styles take it. */
type Spin = Animated.AnimatedInterpolation<string>;

/** How far icons are turned while the phone is held like that. */
export function useSpinAnimation(orientationValue: number): Spin {
  // Take the short way: if the phone is turned to the left, the icons turn to the right.
  const target = orientationValue === 270 ? 90 : -orientationValue;
  const angle = useRef(new Animated.Value(target)).current;
  useEffect(() => {
    Animated.timing(angle, { toValue: target, duration: TURN_MS, useNativeDriver }).start();
  }, [angle, target]);
  return angle.interpolate({ inputRange: [-90, 90], outputRange: ['-90deg', '90deg'] });
}

interface ButtonProps {
  onPress(): void;
  spinAnimation: Spin;
}
function TurningButton({
  spinAnimation,
  ...button
}: HeaderImageButtonProps & Pick<ButtonProps, 'spinAnimation'>) {
  const { textColor, overlayColor } = useTheme().camera;
  return (
    <Animated.View
      style={[styles.disc, { backgroundColor: overlayColor, transform: [{ rotate: spinAnimation }] }]}
    >
      <HeaderImageButton tintColor={textColor} isRepeatable {...button} />
    </Animated.View>
  );
}
export const CameraSwitchButton = (props: ButtonProps) => (
  <TurningButton
    {...props}
    image={SwitchIcon}
    accessibilityLabel={text('cameraSwitchButtonAccessibilityLabel')}
  />
);
export const CameraFlashButton = ({ isFlashOn, ...props }: ButtonProps & { isFlashOn: boolean }) => (
  <TurningButton
    {...props}
    role="switch"
    aria-checked={isFlashOn}
    image={isFlashOn ? FlashOnIcon : FlashOffIcon}
    accessibilityLabel={text('toggleFlashButtonAccessibilityLabel')}
  />
);

/** Lets the user choose photos of the device. The button shows the latest of them. */
export function CameraRollButton({ onPress, spinAnimation }: ButtonProps) {
  const { fieldColor, textColor } = useTheme().camera;
  const newest = useNewestPhoto();
  return (
    <Animated.View style={{ transform: [{ rotate: spinAnimation }] }}>
      <Pressable
        role="button"
        accessibilityLabel={text('cameraRollEntryPointAccessibilityLabel')}
        onPress={onPress}
        style={[styles.roll, { backgroundColor: fieldColor, borderColor: textColor }]}
      >
        {newest ? (
          <CachedImage source={newest} style={styles.photo} />
        ) : (
          <GrowingIcons most={1}>
            <PictureIcon size={0.7 * (ROLL_SIZE - 2 * BORDER)} color={textColor} />
          </GrowingIcons>
        )}
      </Pressable>
    </Animated.View>
  );
}

/** Updates when the app comes back, since the user may have taken a photo elsewhere. */
function useNewestPhoto(): string | null {
  const { appState, imagePicker } = host();
  const [state, setState] = useState(appState.current());
  const [newest, setNewest] = useState<string | null>(null);
  useEffect(() => appState.onChange(setState), [appState]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the app's state may bring another photo
  useEffect(() => {
    let isHere = true;
    imagePicker.newestPhoto().then(
      (photo) => isHere && photo && setNewest(photo),
      (error) => logger.error('Failed to get top camera roll photo: ', error),
    );
    return () => {
      isHere = false;
    };
  }, [imagePicker, state, newest]);
  return newest;
}

const BORDER = 2;
const styles = StyleSheet.create({
  disc: { borderRadius: corners.round },
  roll: {
    width: ROLL_SIZE,
    height: ROLL_SIZE,
    borderWidth: BORDER,
    borderRadius: corners.thumbnail,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
  },
  photo: { width: '100%', height: '100%' },
});
