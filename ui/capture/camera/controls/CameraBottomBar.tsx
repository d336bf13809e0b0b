/*
 * Draws the camera's controls: the mode switcher with cancel, capture and save beside it. It holds
 * no state; the caller decides what is disabled and handles each press. Upright, the parts are
 * stacked in a low bar, and in landscape they become a column at the side.
 */
import { Pressable, StyleSheet, TouchableOpacity, type TouchableOpacityProps, View } from 'react-native';
import type { CameraCaptureMode } from '../../../app/shell/NewNoteNavigation';
import { textsOf } from '../../../i18n';
import {
  barFontScale,
  corners,
  fonts,
  HalcyonText,
  heldOpacity,
  space,
  useBarScale,
  useIsDeviceLandscape,
  useSafeAreaInsets,
  useTheme,
} from '../../../kit';
import { CaptureModeSwitcher } from './CaptureModeSwitcher';

const text = textsOf('Camera');

/**
 * Upright, the switcher and the buttons share this height 35 to 100, which gives them about 29 and
 * 83. The safe area comes on top.
 */
const HEIGHT = 112;
/** Where the screen is wider than high, the bar stands at its end. */
const SIDE_WIDTH = 136;

interface Props {
  captureMode: CameraCaptureMode;
  setCaptureMode(mode: CameraCaptureMode): void;
  onCapture(): void;
  isCaptureDisabled: boolean;
  onPressCancel(): void;
  onPressSave(): void;
  isSaveDisabled: boolean;
}
export function CameraBottomBar({
  captureMode,
  setCaptureMode,
  onCapture,
  isCaptureDisabled,
  onPressCancel,
  onPressSave,
  isSaveDisabled,
}: Props) {
  const { bottom, right } = useSafeAreaInsets();
  const isLandscape = useIsDeviceLandscape();
  const scale = useBarScale();
  // The inset is added to the size and again as padding, so the controls keep their full room
  // beside it. At a scale of 1 with 44 on the right, the bar is 180 wide and 136 of that can be
  // used.
  const place = isLandscape
    ? { width: scale * SIDE_WIDTH + right, paddingRight: right }
    : { height: HEIGHT + bottom, paddingBottom: bottom };
  // The order is that of the upright row. The landscape column is reversed, which puts save at the
  // top and cancel at the bottom. The keys are used again for the cells around them.
  const cells = [
    <CameraTextButton key="cancel" title={text('cameraDiscardCancel')} onPress={onPressCancel} />,
    <CameraCaptureButton key="capture" disabled={isCaptureDisabled} onPress={onCapture} />,
    <CameraTextButton
      key="save"
      title={text('cameraCaptureActionSave')}
      disabled={isSaveDisabled}
      onPress={onPressSave}
    />,
  ];
  return (
    <View style={place}>
      <View style={isLandscape ? styles.topBand : styles.modes}>
        <CaptureModeSwitcher captureMode={captureMode} setCaptureMode={setCaptureMode} />
      </View>
      <View style={[styles.buttons, isLandscape && styles.column]}>
        {cells.map((cell) => (
          <View key={cell.key} style={styles.cell}>
            {cell}
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * The style comes after the spread properties, so a style from the caller has no effect, whereas
 * role and activeOpacity can be replaced. The colour follows disabled, because the text doesn't
 * change by itself.
 */
export function CameraTextButton({ title, ...touchable }: TouchableOpacityProps & { title: string }) {
  const { actionColor, disabledColor } = useTheme().camera;
  return (
    <TouchableOpacity role="button" activeOpacity={heldOpacity} {...touchable} style={styles.button}>
      <HalcyonText
        look="name"
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, { color: touchable.disabled ? disabledColor : actionColor }]}
      >
        {title}
      </HalcyonText>
    </TouchableOpacity>
  );
}

/**
 * Shows only a ring until it is pressed, when the ring's colour fills it. It has no text, so the
 * label is all that a screen reader can announce.
 */
function CameraCaptureButton({ disabled, onPress }: { disabled: boolean; onPress(): void }) {
  const { ringColor } = useTheme().camera;
  return (
    <Pressable
      role="button"
      accessibilityLabel={text('cameraCaptureButton')}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.capture,
        { borderColor: ringColor, opacity: disabled ? 0.4 : 1 },
        pressed && { backgroundColor: ringColor },
      ]}
    />
  );
}

/**
 * In landscape the switcher takes just the height it needs, and the buttons' flex fills the rest.
 */
const styles = StyleSheet.create({
  modes: { flex: 35, justifyContent: 'center' },
  topBand: { paddingTop: space.sm },
  buttons: { flex: 100, flexDirection: 'row', alignItems: 'center' },
  column: { flexDirection: 'column-reverse' },
  cell: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  capture: { width: 60, height: 60, borderRadius: corners.round, borderWidth: 4 },
  button: { minHeight: 44, minWidth: 44, paddingHorizontal: space.md, justifyContent: 'center' },
});
