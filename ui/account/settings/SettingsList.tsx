import type { ReactNode } from 'react';
import { ScrollView } from 'react-native';
import { arrowKeys, GrowingIcons, space, useSafeAreaInsets, useTheme } from '../../kit';

interface Props {
  /** Its rows are the answers to one question. */
  role?: 'radiogroup';
  accessibilityLabel?: string;
  children: ReactNode;
}
/** The rows of a settings screen; what doesn't fit scrolls. */
export function SettingsList({ role, accessibilityLabel, children }: Props) {
  const { bottom } = useSafeAreaInsets();
  return (
    <ScrollView
      role={role}
      {...(role && arrowKeys)}
      accessibilityLabel={accessibilityLabel}
      keyboardDismissMode="on-drag"
      style={{ backgroundColor: useTheme().bgPrimaryColor }}
      contentContainerStyle={{ flexGrow: 1, paddingBottom: bottom + space.xl }}
    >
      <GrowingIcons>{children}</GrowingIcons>
    </ScrollView>
  );
}
