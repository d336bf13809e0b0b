import type { ComponentProps, ReactNode } from 'react';
import { View, type ViewStyle } from 'react-native';
import { GrowingIcons, useKeyboardHeight, useSafeAreaInsets, useTheme, useTraitCollection } from '../../kit';
import { RecipientField } from './RecipientField';
import type { ContactsSelection } from './useContactsSelectionReducer';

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

/**
 * For what stands below the people. A phone on its side only has room for one of both, so this hides while a name is typed.
 */
export const useFootStyle = ({ filterValue }: ContactsSelection): ViewStyle =>
  useTraitCollection().isVerticalSizeCompact && filterValue.trim() ? { display: 'none' } : {};
