import { useRef } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { CachedImage } from '../../kit';
import { Picture } from '../../kit/profile/Picture';

/** One of the app's drawings, or a file on the device or at the service. */
export type PictureAddress = { drawing: string } | { file: string };

/** Suns and towers stand in the upper half of the drawings, which are cut where there is less room. */
export const skyline = { objectPosition: 'center 36%' } as ViewStyle;

/** Keeps showing the last drawing until a new file is loaded. */
export function HomePicture({ of, style }: { of: PictureAddress; style?: StyleProp<ViewStyle> }) {
  const drawing = useRef<string>(undefined);
  if ('drawing' in of) {
    drawing.current = of.drawing;
    return <Picture uri={of.drawing} style={[style, skyline]} />;
  }
  const before = drawing.current && (
    <Picture uri={drawing.current} style={[StyleSheet.absoluteFill, skyline]} />
  );
  // A drawing that was chosen comes back from the service as a file.
  return <CachedImage source={of.file} style={[style, skyline]} {...(before && { defaultSource: before })} />;
}
