import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { I18NTable, translate } from '../../i18n';
import { CloseIcon } from '../icons';
import { heldOpacity } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

/** For buttons that are pressed while typing: the field keeps the focus, and the keyboard stays. */
export const keepsFocus = {
  onMouseDown: (event: { preventDefault(): void }) => event.preventDefault(),
  // Browsers send no mouse events for disabled buttons. So prevent the one that follows a touch.
  onTouchEnd: (event: { target: unknown; preventDefault(): void }) => {
    if ((event.target as Element).closest('button:disabled')) event.preventDefault();
  },
} as object;

interface ClearButtonProps {
  onPress?: () => void;
  tabIndex?: -1;
  style?: StyleProp<ViewStyle>;
}
/** Empties a field, which keeps the focus: the user goes on typing, and the keyboard stays where it is. */
export function ClearButton({ style, ...rest }: ClearButtonProps) {
  const { clearButtonColor } = useTheme().searchInput;
  return (
    <Pressable
      role="button"
      accessibilityLabel={translate(I18NTable.NotebookSettings, 'clear')}
      {...keepsFocus}
      {...rest}
      style={({ pressed }) => [styles.target, pressed && { opacity: heldOpacity }, style]}
    >
      <CloseIcon size={18} color={clearButtonColor} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  target: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
