/*
 * Lays the offered actions out as labelled circles at the bottom of the window for as long as the
 * menu flag in MainStackContext is set. A fixed list passes through useOfferedActions, and what
 * comes back is drawn in its order. The circles sit under one font size provider, with 14 as the
 * initial size and 12 as the smallest.
 */
import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { ButtonAction, NoteEventCreationButtonLabels } from '../../data';
import {
  corners,
  FadeInOut,
  FocusHolder,
  shadows,
  sideKeys,
  space,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { Circle } from '../default/items';
import { SharedFontSizeProvider } from '../default/ShrinkableText';
import { useOfferedActions } from '../items';

const { NewNote, Task, Camera, Scan, Sketch, Attachment, Audio, Template } = ButtonAction;
const usual = [NewNote, Task, Camera, Scan, Sketch, Attachment, Audio, Template];

/** A sheet of all that can be created comes up from the bottom. */
export function BottomsUpButton() {
  const { backgroundColor, defaultButton } = useTheme().creationButtons;
  const { isNewNoteButtonMenuOpen } = useContext(MainStackContext);
  const { bottom } = useSafeAreaInsets();
  const actions = useOfferedActions(usual);
  // This exit comes after the hooks, since React needs the same hooks in the same order at each
  // render, open or closed.
  if (!isNewNoteButtonMenuOpen) return null;
  return (
    <FadeInOut visible={false} duration={200} style={styles.place}>
      <View {...sideKeys} style={[styles.sheet, { backgroundColor, paddingBottom: space.lg + bottom }]}>
        <FocusHolder />
        <View style={[styles.handle, { backgroundColor: defaultButton.buttonBorderColor }]} />
        <View role="menu" style={styles.circles}>
          <SharedFontSizeProvider initialFontSize={14} minFontSize={12}>
            {actions.map((action) => (
              <Circle key={action} action={action} from={NoteEventCreationButtonLabels.BottomsUp} />
            ))}
          </SharedFontSizeProvider>
        </View>
      </View>
    </FadeInOut>
  );
}

/**
 * The width of the circles is four items of 72 with a gap each, one gap more than four need. A
 * fifth would take 360 and four gaps where there are 288 and four gaps, so it wraps.
 */
const styles = StyleSheet.create({
  place: { position: 'absolute', bottom: 0, width: '100%', maxWidth: 400, alignSelf: 'center' },
  sheet: {
    gap: space.lg,
    paddingTop: space.sm,
    borderTopStartRadius: corners.panel,
    borderTopEndRadius: corners.panel,
    ...shadows.high,
  },
  handle: { alignSelf: 'center', width: 36, height: 4, borderRadius: corners.round },
  // Four in a row also in the narrowest window.
  circles: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: space.lg,
    columnGap: space.sm,
    width: 4 * (72 + space.sm),
    alignSelf: 'center',
  },
});
