import { StyleSheet, TouchableOpacity } from 'react-native';
import { fonts, HalcyonText, type IconComponent, useTheme } from '../../kit';
import { useCloseDrawer } from './accessors';

interface Props {
  icon: IconComponent;
  text: string;
  onPress(): void;
  /** A link leads to a screen and closes the drawer, a button does something right there. */
  role?: 'link' | 'button';
  /** Its place is the one on the screen. */
  isCurrent?: boolean;
}
/** A row of the drawer. */
export function SideNavigationRow({ icon: Icon, text, onPress, role = 'link', isCurrent = false }: Props) {
  const { collectionList: colors, selectionColor } = useTheme();
  const closeDrawer = useCloseDrawer();
  const press = () => {
    if (role === 'link') closeDrawer();
    onPress();
  };
  return (
    <TouchableOpacity
      role={role}
      aria-current={isCurrent ? 'page' : undefined}
      style={[styles.row, isCurrent && { backgroundColor: colors.selectedRowColor }]}
      onPress={press}
    >
      <Icon color={isCurrent ? selectionColor : colors.iconTintColor} />
      <HalcyonText
        look="name"
        style={[isCurrent && fonts.main.semiBold, { color: isCurrent ? selectionColor : colors.titleColor }]}
      >
        {text}
      </HalcyonText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 16,
    minHeight: 48,
    paddingVertical: 8,
    paddingHorizontal: 19,
  },
});
