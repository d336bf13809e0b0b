/*
 * Fills its parent with a dialog page whose content scrolls beneath a fixed close button. The
 * button and the close handler both call `onClose`; the page doesn't hide itself, so the caller
 * has to remove it.
 */
import type { ReactNode } from 'react';
import { ScrollView, useWindowDimensions, View } from 'react-native';
import { useCloseHandler } from '../../base/back';
import { CloseButton } from '../buttons';
import { useSafeAreaInsets } from '../environment';
import { FocusHolder } from '../FocusHolder';
import { useTheme } from '../theme/ThemeProvider';

export function HalcyonModal({ onClose, children }: { onClose: () => void; children?: ReactNode }) {
  const { bgPrimaryColor } = useTheme();
  const insets = useSafeAreaInsets();
  // The content is at least as high as the window below the top inset, 760 for a window of 800 and
  // an inset of 40, so short content spreads over the page.
  const { height } = useWindowDimensions();
  useCloseHandler(true, onClose);
  return (
    <View
      role="dialog"
      aria-modal
      style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingTop: insets.top }}
    >
      <FocusHolder />
      <CloseButton
        onPress={onClose}
        style={{ position: 'absolute', zIndex: 2, end: 18, top: 18 + insets.top }}
      />
      <ScrollView
        contentContainerStyle={{
          minHeight: height - insets.top,
          justifyContent: 'space-around',
          paddingBottom: insets.bottom,
        }}
      >
        {children}
      </ScrollView>
    </View>
  );
}
