import { type StyleProp, View, type ViewStyle } from 'react-native';
import { testID } from '../testing';
import { Colors } from '../theme';

interface OverlayViewProps {
  type: 'light' | 'dark';
  color?: string;
  style?: StyleProp<ViewStyle>;
  /** Accepted for callers that scale it; nothing is blurred. */
  blurAmount?: number;
  testId?: string;
}

const defaultOpacity = 0.75;

/** Dims what lies behind a menu or panel; the caller places it. */
export function OverlayView({ type, color, style, testId }: OverlayViewProps) {
  const backgroundColor = color ?? (type === 'light' ? Colors.Gray95 : Colors.Black);
  return <View style={[{ backgroundColor, opacity: defaultOpacity }, style]} {...testID(testId)} />;
}
OverlayView.defaultOpacity = defaultOpacity;
OverlayView.defaultBlurAmount = 25;
