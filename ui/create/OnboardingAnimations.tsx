/*
 * Wraps the creation button in two lessons that a context switches on, each a disc with a message
 * behind the button. The first stays until the disc is pressed or the menu is opened, while the
 * second runs its course and reports its own end. A ring, and for the first lesson a pulse, set
 * the button off from the disc. The layer that holds the discs is measured, so that the text can
 * be kept within its width.
 */
import { type ReactNode, useContext, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { NoteCreationLessonsContext } from '../app/shell/later';
import { MainStackContext } from '../app/shell/MainStackContext';
import { I18NTable, translate } from '../i18n';
import { Colors, corners, PulseCircle, space, useSafeAreaInsets } from '../kit';
import { ButtonKeyboardHider } from './ButtonKeyboardHider';
import { mainToolbarContentHeight } from './MainToolbar';
import { NoteCreationAnimation, NoteCreationAnimationBehaviour } from './NoteCreationAnimation';
import { NEW_NOTE_BUTTON_HEIGHT, NEW_NOTE_BUTTON_MIN_WIDTH } from './sizes';

/** What a new user hears after the first and the second note, around the button that made them. */
export function OnboardingAnimations({ children }: { children: ReactNode }) {
  const { afterFirstNote, afterSecondNote, tellMenuOpened } = useContext(NoteCreationLessonsContext);
  const { isNewNoteButtonMenuOpen } = useContext(MainStackContext);
  const { bottom } = useSafeAreaInsets();
  // An open menu hides the first lesson but doesn't end it; that takes a call to
  // setAnimationAsShown, which SplitNoteButton makes when its arrow opens the menu.
  const isFirst = afterFirstNote.isEnabled && !isNewNoteButtonMenuOpen;
  const toolbarHeight = mainToolbarContentHeight + bottom;
  /** On wide windows, the list is narrower than the window. */
  const [width, setWidth] = useState(0);
  // Inset and height add up to the room below the text, for a button whose middle lies on the
  // toolbar's upper edge. The extra 24 is for the ring, 12 above and 12 below. With a toolbar of
  // 84 and a button of 40, that is 64 + 64 = 128.
  const message = {
    maxWidth: width - 2 * space.xl,
    minWidth: NEW_NOTE_BUTTON_MIN_WIDTH,
    bottomInset: toolbarHeight - NEW_NOTE_BUTTON_HEIGHT / 2,
    newNoteButtonHeight: NEW_NOTE_BUTTON_HEIGHT + 24,
  };
  // The outer view ends and clips at the toolbar's upper edge, while the inner one reaches down by
  // the toolbar's height. So the disc rises from the lower edge of the whole area without covering
  // the toolbar.
  return (
    <>
      <View
        style={[styles.aboveToolbar, { bottom: toolbarHeight }]}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      >
        <View style={[StyleSheet.absoluteFill, styles.disc, { bottom: -toolbarHeight }]}>
          {isFirst && (
            <NoteCreationAnimation
              {...message}
              behaviour={NoteCreationAnimationBehaviour.ShowMessageAndStay}
              text={translate(I18NTable.NotebookCreation, 'secondNoteCreationAnimationTitle')}
              onClose={() => {
                // This message stays, so the end of its animation says nothing about the user; the
                // press itself reports it as shown.
                tellMenuOpened?.();
                afterFirstNote.setAnimationAsShown({ finished: true });
              }}
            />
          )}
          {afterSecondNote.isEnabled && (
            <NoteCreationAnimation
              {...message}
              behaviour={NoteCreationAnimationBehaviour.ShowMessageAndHide}
              text={translate(
                I18NTable.NoteCreationOnboardingExperience,
                'thirdNoteCreationAnimationMessage',
              )}
              onFinish={afterSecondNote.setAnimationAsShown}
            />
          )}
        </View>
      </View>
      <ButtonKeyboardHider>
        {isFirst && (
          <PulseCircle
            backgroundColor={Colors.White}
            initialDiameter={64}
            diameter={88}
            delay={200}
            duration={1250}
            style={styles.pulse}
          />
        )}
        {!isNewNoteButtonMenuOpen && (isFirst || afterSecondNote.isEnabled) && <View style={styles.ring} />}
        {children}
      </ButtonKeyboardHider>
    </>
  );
}

/**
 * The ring's offsets equal its border width, so it begins where the button ends. Change them
 * together.
 */
const styles = StyleSheet.create({
  // Keep the menu and the search visible.
  aboveToolbar: {
    position: 'absolute',
    top: 0,
    start: 0,
    end: 0,
    overflow: 'hidden',
    pointerEvents: 'box-none',
  },
  disc: { pointerEvents: 'box-none' },
  ring: {
    position: 'absolute',
    top: -12,
    end: -12,
    bottom: -12,
    start: -12,
    borderWidth: 12,
    borderRadius: corners.round,
    borderColor: Colors.White,
    pointerEvents: 'none',
  },
  pulse: { position: 'absolute', left: NEW_NOTE_BUTTON_MIN_WIDTH - NEW_NOTE_BUTTON_HEIGHT, bottom: -24 },
});
