import type { ComponentProps } from 'react';
import type { View } from 'react-native';

/** A press on a bar must not take the caret out of the text, since the keyboard would close. */
export const keepsFocus = {
  onMouseDown: (event: { preventDefault(): void }) => event.preventDefault(),
  // Browsers send no mouse events for disabled buttons. So prevent the one that follows a touch.
  onTouchEnd: (event: { target: unknown; preventDefault(): void }) => {
    if ((event.target as Element).closest('button:disabled')) event.preventDefault();
  },
} as ComponentProps<typeof View>;

/**
 * Everything in the editor's bars and panels, and in the bubbles that explain them. They would vanish if the text lost the
 * focus.
 */
export const inBars = '[data-editor-bars], [role=tooltip]';
export const barArea = { ...keepsFocus, dataSet: { editorBars: '' } } as ComponentProps<typeof View>;
