import { useRef, useState } from 'react';
import { StyleSheet, TouchableOpacity, View } from 'react-native';
import { toError } from '../../../../core/errors';
import type { ImageChange } from '../../../../host/types';
import { host } from '../../../base/host';
import { useWork } from '../../../base/useWork';
import { barFontScale, useSafeAreaInsets } from '../../environment';
import { CachedImage } from '../../profile/CachedImage';
import { HalcyonText } from '../../text';
import { fonts, heldOpacity, space } from '../../theme';
import { useTheme } from '../../theme/ThemeProvider';
import { useKeptPress } from '../../useKeptPress';
import { CropFrame } from './CropFrame';
import type { Box } from './zoom';

interface ImageCropperProps {
  /** The picture's file, and its size in pixels. */
  picture: { path: string; width: number; height: number };
  /** Width divided by height. Without it, the corners of the frame can be dragged. */
  aspectRatio?: number;
  /** What is cropped is shown in a circle. */
  isRound?: boolean;
  /** What is cropped at first, in pixels. */
  crop?: Box;
  /** How the cropped picture is written; see `ImageEditor`. */
  change?: Omit<ImageChange, 'crop'>;
  /** What the frame is for, read to people who don't see it. */
  accessibilityLabel: string;
  doneText: string;
  cancelText: string;
  /** Called with a new file. The original stays unchanged. */
  onDone(cropped: { path: string; width: number; height: number }, crop: Box): void;
  onCancel(): void;
  /** The picture can't be read or written. */
  onError(error: Error): void;
}

/** Lets the user choose a part of a picture on the whole screen, and writes it to a file. */
export function ImageCropper(props: ImageCropperProps) {
  const { picture, aspectRatio, change, accessibilityLabel, doneText, cancelText, onCancel, onError } = props;
  const { backgroundColor } = useTheme().camera;
  const { top, bottom } = useSafeAreaInsets();
  const { width, height } = picture;
  const crop = useRef<Box>({ x: 0, y: 0, width, height });
  /** Whether the frame is placed over the picture. */
  const [isPlaced, setIsPlaced] = useState(false);
  const [write, isWriting] = useWork(async () => {
    const { current: chosen } = crop;
    try {
      props.onDone(
        await host().imageEditor.change(picture.path, { ...change, crop: inPixels(chosen) }),
        chosen,
      );
    } catch (error) {
      onError(toError(error));
    }
  });
  const [done, isDoneDue] = useKeptPress(isPlaced, write);
  return (
    <View style={[styles.screen, { backgroundColor, paddingTop: top, paddingBottom: bottom }]}>
      <CropFrame
        size={{ width, height }}
        aspectRatio={aspectRatio}
        isRound={props.isRound}
        crop={props.crop}
        accessibilityLabel={accessibilityLabel}
        onChange={(next) => {
          crop.current = next;
          setIsPlaced(true);
        }}
      >
        <CachedImage
          source={picture.path}
          onError={() => onError(new Error('The picture can’t be shown'))}
          style={styles.picture}
        />
      </CropFrame>
      <View style={styles.bar}>
        <TextButton title={cancelText} onPress={onCancel} />
        <TextButton title={doneText} disabled={isWriting || isDoneDue} onPress={done} />
      </View>
    </View>
  );
}

function inPixels({ x, y, width, height }: Box): Box {
  const [left, top] = [Math.max(0, Math.round(x)), Math.max(0, Math.round(y))];
  return {
    x: left,
    y: top,
    width: Math.max(1, Math.round(x + width) - left),
    height: Math.max(1, Math.round(y + height) - top),
  };
}

interface TextButtonProps {
  title: string;
  disabled?: boolean;
  onPress(): void;
}
function TextButton({ title, disabled = false, onPress }: TextButtonProps) {
  const { actionColor, disabledColor } = useTheme().camera;
  return (
    <TouchableOpacity
      role="button"
      activeOpacity={heldOpacity}
      disabled={disabled}
      onPress={onPress}
      style={styles.button}
    >
      <HalcyonText
        look="name"
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, { color: disabled ? disabledColor : actionColor }]}
      >
        {title}
      </HalcyonText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  picture: { width: '100%', height: '100%' },
  bar: { flexDirection: 'row', justifyContent: 'space-between', padding: space.md },
  button: { minHeight: 44, minWidth: 44, paddingHorizontal: space.md, justifyContent: 'center' },
});
