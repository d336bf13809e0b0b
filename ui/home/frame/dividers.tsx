import { View } from 'react-native';
import { useTheme } from '../../kit';

/** The light one stands between rows, the other across the whole screen. */
export function CustomizeDivider({ isLightDivider = false }: { isLightDivider?: boolean }) {
  const { home, list } = useTheme();
  return (
    <View
      style={{
        height: 1,
        width: isLightDivider ? '75%' : '100%',
        alignSelf: 'center',
        backgroundColor: isLightDivider ? list.dividerColor : home.customizeDividerColor,
      }}
    />
  );
}
