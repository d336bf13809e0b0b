/*
 * Builds an SVG string from a named picture and the inks of the current theme, then renders it at
 * the asked width. It is hidden from screen readers, so the text beside it has to carry the
 * meaning.
 */
import { useMemo } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { SvgXml } from 'react-native-svg';
import { useTheme } from '../../kit';
import { dark, light } from './parts';
import { pictures } from './pictures';

export type DrawingName = keyof typeof pictures;

interface Props {
  name: DrawingName;
  width: number;
  style?: StyleProp<ViewStyle>;
}
/** A still picture of an introduction, in the colours of the theme. */
export function Drawing({ name, width, style }: Props) {
  const isDark = useTheme().name === 'Dark';
  const { size, draw } = pictures[name];
  // Keeps the proportions: a canvas of 390 by 400 at width 195 becomes 200 high.
  const height = (width * size[1]) / size[0];
  // A new width only scales the same string; another picture or theme rebuilds it.
  const xml = useMemo(
    () => `<svg viewBox="0 0 ${size.join(' ')}" fill="none">${draw(isDark ? dark : light).join('')}</svg>`,
    [size, draw, isDark],
  );
  return (
    <View aria-hidden style={[{ width, height }, style]}>
      <SvgXml xml={xml} width={width} height={height} />
    </View>
  );
}
