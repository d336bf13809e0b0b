import { useContext } from 'react';
import { LayoutAnimation, Pressable, StyleSheet } from 'react-native';
import { MainStackContext } from '../app/shell/MainStackContext';
import { OverlayView, useCloseHandler, useTheme } from '../kit';
import { CreationButton, useCreationButton } from './buttonChoice';

/** The rows of the pancake button fold before its menu counts as closed. */
export function useDismissPancakeButton(): () => void {
  const { setIsPancakeButtonClosureRequested } = useContext(MainStackContext);
  return () => setIsPancakeButtonClosureRequested(true);
}

const spring = {
  duration: 200,
  create: { type: 'easeInEaseOut', property: 'opacity' },
  update: { type: 'spring', springDamping: 2.1 },
} as const;

/** How each button's menu dims the screen behind it, and how it goes. */
function useOverlay(button: CreationButton) {
  const { overlayType, creationButtons } = useTheme();
  const { closeCreationButtonMenu } = useContext(MainStackContext);
  const dismissPancake = useDismissPancakeButton();
  const after = (animation: Parameters<typeof LayoutAnimation.configureNext>[0]) => () => {
    LayoutAnimation.configureNext(animation);
    closeCreationButtonMenu();
  };
  const dense = creationButtons.pancakeButton.overlayOpacity;
  const usual = { type: 'dark', opacity: OverlayView.defaultOpacity, close: after(spring) } as const;
  switch (button) {
    case CreationButton.SplitNote:
      return { ...usual, type: overlayType };
    case CreationButton.Pancake:
      return { ...usual, opacity: dense, close: dismissPancake };
    case CreationButton.BottomsUp:
      return { ...usual, opacity: dense, close: after(LayoutAnimation.Presets.easeInEaseOut) };
    case CreationButton.AndroidFab:
      return { ...usual, opacity: 0.4 };
    default:
      return usual;
  }
}

/** Dims the screen behind an open menu; a press anywhere, or a step back, closes it. */
export function CreationButtonOverlay() {
  const { isNewNoteButtonMenuOpen } = useContext(MainStackContext);
  const { type, opacity, close } = useOverlay(useCreationButton());
  useCloseHandler(isNewNoteButtonMenuOpen, close);
  if (!isNewNoteButtonMenuOpen) return null;
  return (
    <Pressable
      aria-hidden
      tabIndex={-1}
      onPress={close}
      // Also cover what floats beside the list in a wide window.
      style={[StyleSheet.absoluteFill, { zIndex: 10 }]}
      testID="creation-overlay"
    >
      <OverlayView
        type={type}
        blurAmount={OverlayView.defaultBlurAmount}
        style={[StyleSheet.absoluteFill, { opacity }]}
      />
    </Pressable>
  );
}
