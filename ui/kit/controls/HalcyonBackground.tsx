/*
 * A view filled with `color`, which a background colour in `style` overrides; children and other
 * props are passed on unchanged.
 */
import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewProps, type ViewStyle } from 'react-native';

interface HalcyonBackgroundProps extends ViewProps {
  color?: string;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export const HalcyonBackground = ({ color, style, ...rest }: HalcyonBackgroundProps) => (
  <View {...rest} style={[{ backgroundColor: color }, style]} />
);
