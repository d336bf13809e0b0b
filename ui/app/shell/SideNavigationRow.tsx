import { StyleSheet, TouchableOpacity } from 'react-native';
import { HalcyonText, type IconComponent, useTheme } from '../../kit';
import { useCloseDrawer } from './accessors';

interface Props {
  icon: IconComponent;
  text: string;
  onPress(): void;
  /** A link leads to a screen and closes the drawer, a button does something right there. */
  role?: 'link' | 'button';
}
/** A row of the drawer. */
export function SideNavigationRow({ icon: Icon, text, onPress, role = 'link' }: Props) {
  const { collectionList: colors } = useTheme();
  const closeDrawer = useCloseDrawer();
  const press = () => {
    if (role === 'link') closeDrawer();
    onPress();
  };
  return (
    <TouchableOpacity role={role} style={styles.row} onPress={press}>
      <Icon color={colors.iconTintColor} />
      <HalcyonText style={{ color: colors.titleColor }}>{text}</HalcyonText>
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
