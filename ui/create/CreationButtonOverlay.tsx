import { useContext } from 'react';
import { LayoutAnimation, Pressable, StyleSheet } from 'react-native';
import { MainStackContext } from '../app/MainStackContext';
import { OverlayView, useBackHandler, useTheme } from '../kit';

/** Dims the screen behind an open menu; a press anywhere, or a step back, closes it. */
export function CreationButtonOverlay() {
  const { isNewNoteButtonMenuOpen, closeCreationButtonMenu } = useContext(MainStackContext);
  const { overlayType } = useTheme();
  const close = () => {
    LayoutAnimation.configureNext(LayoutAnimation.create(200, 'easeInEaseOut', 'opacity'));
    closeCreationButtonMenu();
  };
  useBackHandler(isNewNoteButtonMenuOpen, close);
  if (!isNewNoteButtonMenuOpen) return null;
  return (
    <Pressable
      aria-hidden
      tabIndex={-1}
      onPress={close}
      style={[StyleSheet.absoluteFill, { zIndex: 9 }]}
      testID="creation-overlay"
    >
      <OverlayView type={overlayType} style={StyleSheet.absoluteFill} />
    </Pressable>
  );
}
