import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { DropdownItemBox, space, useTheme } from '../../kit';

type BoxProps = ComponentProps<typeof DropdownItemBox>;
export interface DropdownItem extends Pick<BoxProps, 'title' | 'open' | 'disabled'> {
  id: string;
  description?: BoxProps['description'];
}
interface Props extends Pick<BoxProps, 'openBackgroundColor' | 'closedBackgroundColor' | 'dividerColor'> {
  dropdownItems: readonly DropdownItem[];
}
/** Rows that open. The screen around them scrolls. */
export function DropdownPanel({ dropdownItems, closedBackgroundColor, ...colors }: Props) {
  const { dropdownPanel } = useTheme();
  const ground = closedBackgroundColor ?? dropdownPanel.closedBackgroundColor;
  return (
    <View style={{ paddingBottom: BOTTOM_INSET, backgroundColor: ground }}>
      {dropdownItems.map(({ id, description, ...item }) => (
        <DropdownItemBox
          key={id}
          {...item}
          {...colors}
          description={description}
          closedBackgroundColor={ground}
        />
      ))}
    </View>
  );
}
const BOTTOM_INSET = 60;

/** Stands in the middle of a closed row, which is 7 higher. */
export const DropdownTitle = ({ minHeight, children }: { minHeight: number; children: ReactNode }) => (
  <View style={[styles.title, { minHeight }]}>{children}</View>
);

const styles = StyleSheet.create({
  // The row has 10 above its title, and 7 more than the title’s height.
  title: { flexDirection: 'row', alignItems: 'center', gap: space.md, paddingVertical: space.sm, top: -6 },
});
