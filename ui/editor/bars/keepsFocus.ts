import type { ComponentProps } from 'react';
import type { View } from 'react-native';
import { keepsFocus } from '../../kit';

export { keepsFocus };

/**
 * Everything in the editor's bars and panels, and in the bubbles that explain them. They would vanish if the text lost the
 * focus.
 */
export const inBars = '[data-editor-bars], [role=tooltip]';
export const barArea = { ...keepsFocus, dataSet: { editorBars: '' } } as ComponentProps<typeof View>;
