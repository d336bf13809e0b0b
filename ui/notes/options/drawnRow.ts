import { type ComponentType, createElement } from 'react';
import type { ActionSheetOption } from '../../kit';

/** A row of an action sheet that draws itself; the `onPress` that it is given closes the sheet. */
export function drawnRow<P extends { onPress: () => void }>(
  key: string,
  Row: ComponentType<P>,
  props: Omit<P, 'onPress'>,
): ActionSheetOption {
  const draw = ({ onPress }: { onPress: () => void }) => createElement(Row, { ...props, onPress } as P);
  return { key, onPress: () => true, RowComponent: draw };
}
