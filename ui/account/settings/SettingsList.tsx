import type { ReactNode } from 'react';
import { ScrollView } from 'react-native';
import { space, useSafeAreaInsets, useTheme } from '../../kit';

interface Props {
  /** Its rows are the answers to one question. */
  role?: 'radiogroup';
  children: ReactNode;
}
/** The rows of a settings screen; what doesn't fit scrolls. */
export function SettingsList({ role, children }: Props) {
  const { bottom } = useSafeAreaInsets();
  return (
    <ScrollView
      role={role}
      keyboardDismissMode="on-drag"
      style={{ backgroundColor: useTheme().bgPrimaryColor }}
      contentContainerStyle={{ flexGrow: 1, paddingBottom: bottom + space.xl }}
    >
      {children}
    </ScrollView>
  );
}
