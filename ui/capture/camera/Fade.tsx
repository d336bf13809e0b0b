import { useId } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';

const ways = {
  start: { x2: '1', y2: '0' },
  top: { x2: '0', y2: '1' },
  bottom: { x2: '0', y1: '1', y2: '0' },
} as const;

interface Props {
  color: string;
  /** The edge at which nothing of the colour is left. */
  clearAt: 'start' | 'top' | 'bottom';
  /** From there on the colour is whole, as a share of the way. */
  wholeAt?: number;
  style?: StyleProp<ViewStyle>;
}
/** A colour that fades away to one side. */
export function Fade({ color, clearAt, wholeAt = 1, style }: Props) {
  const name = useId();
  return (
    <Svg width="100%" height="100%" style={[{ pointerEvents: 'none' }, style]}>
      <Defs>
        <LinearGradient id={name} {...ways[clearAt]}>
          <Stop offset="0" stopColor={color} stopOpacity={0} />
          <Stop offset={String(wholeAt)} stopColor={color} />
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="100%" fill={`url(#${name})`} />
    </Svg>
  );
}
