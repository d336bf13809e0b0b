import type { ComponentProps } from 'react';
import type { View } from 'react-native';

/** A press on a bar must leave the caret, and with it the keyboard, where they are. */
export const keepsFocus = {
  onMouseDown: (event: { preventDefault(): void }) => event.preventDefault(),
  // A mouse on a disabled button raises no event; without this, no mouse follows the finger there.
  onTouchEnd: (event: { target: unknown; preventDefault(): void }) => {
    if ((event.target as Element).closest('button:disabled')) event.preventDefault();
  },
} as ComponentProps<typeof View>;

/** What stands in a bar or panel of the editor, or in a bubble that explains one: it would go with the text's focus. */
export const inBars = '[data-editor-bars], [role=tooltip]';
export const barArea = { ...keepsFocus, dataSet: { editorBars: '' } } as ComponentProps<typeof View>;
