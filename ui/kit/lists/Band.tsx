import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useTheme } from '../theme/ThemeProvider';

/** Parts two groups of rows. */
export const Band = ({ style }: { style?: StyleProp<ViewStyle> }) => (
  <View style={[{ height: 8, backgroundColor: useTheme().bandColor }, style]} />
);
