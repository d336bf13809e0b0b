import type { ComponentProps } from 'react';
import type { View } from 'react-native';

/** A press on a bar must leave the caret, and with it the keyboard, where they are. */
export const keepsFocus = {
  onMouseDown: (event: { preventDefault(): void }) => event.preventDefault(),
} as ComponentProps<typeof View>;
