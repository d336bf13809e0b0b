import type { ScrollViewProps } from 'react-native';
import { Keyboard, ScrollView as Scrolling } from 'react-native-web';

const hideKeyboard: ScrollViewProps['onTouchMove'] = ({ target }) => {
  if ((target as unknown) !== document.activeElement) Keyboard.dismiss();
};

/**
 * The web library hides the keyboard whenever something scrolls. But the browser itself scrolls to the field that was just
 * touched, once the keyboard covers it, and nobody could write there.
 */
export function ScrollView({ keyboardDismissMode, ...props }: ScrollViewProps) {
  return <Scrolling onTouchMove={keyboardDismissMode === 'on-drag' ? hideKeyboard : undefined} {...props} />;
}
