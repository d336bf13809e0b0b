import type { ComponentProps, ReactNode } from 'react';
import { View } from 'react-native';
import { GrowingIcons, useKeyboardHeight, useSafeAreaInsets, useTheme } from '../../kit';
import { RecipientField } from './RecipientField';

/** Below the field for the people that something is for, all ends above the keyboard. */
export function RecipientScreen({
  children,
  ...field
}: ComponentProps<typeof RecipientField> & { children: ReactNode }) {
  const { bgPrimaryColor } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const keyboardHeight = useKeyboardHeight();
  return (
    <View
      style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingBottom: Math.max(bottom, keyboardHeight) }}
    >
      <GrowingIcons>
        <RecipientField {...field} />
        {children}
      </GrowingIcons>
    </View>
  );
}
