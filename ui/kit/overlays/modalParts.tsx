/*
 * Draws a modal's picture from either a function or an ordinary image source, and holds the green
 * button background.
 */
import {
  Image,
  type ImageSourcePropType,
  type ImageStyle,
  type StyleProp,
  View,
  type ViewStyle,
} from 'react-native';
import { Colors, type PictureSource } from '../theme';

export type ModalPicture = PictureSource | ImageSourcePropType;

/**
 * A function is told the width alone; the View around its result keeps the same box an image would
 * get.
 */
export const ModalImage = ({
  source,
  width,
  height,
  style,
}: {
  source: ModalPicture;
  width: number;
  height: number;
  style?: StyleProp<ViewStyle>;
}) =>
  typeof source === 'function' ? (
    <View style={[{ width, height, alignItems: 'center', justifyContent: 'center' }, style]}>
      {source({ width })}
    </View>
  ) : (
    <Image source={source} resizeMode="contain" style={[{ width, height }, style as StyleProp<ImageStyle>]} />
  );

export const green: ViewStyle = { backgroundColor: Colors.QuilldexGreen };
