import { useRef } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { CachedImage } from '../../kit';
import { Picture } from '../../kit/profile/Picture';

/** One of the app's drawings, or a file on the device or at the service. */
export type PictureAddress = { drawing: string } | { file: string };

/** Keeps showing the last drawing until a new file is loaded. */
export function HomePicture({ of, style }: { of: PictureAddress; style?: StyleProp<ViewStyle> }) {
  const drawing = useRef<string>(undefined);
  if ('drawing' in of) {
    drawing.current = of.drawing;
    return <Picture uri={of.drawing} style={style} />;
  }
  const before = drawing.current && <Picture uri={drawing.current} style={StyleSheet.absoluteFill} />;
  return <CachedImage source={of.file} style={style} {...(before && { defaultSource: before })} />;
}
