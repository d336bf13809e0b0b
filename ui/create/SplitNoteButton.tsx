/*
 * Shows the button for new notes, which gives way to a menu in the same frame while the context
 * says that the menu is open. The title is measured first: until a width is known the closed frame
 * has no height, and a title too wide for its limit is replaced by a shorter one. A press on the
 * title creates a note and records an event; the arrow opens the menu, where picking a row closes
 * it before the action runs. Onboarding lessons and a tooltip anchor surround it all.
 */
import { type ReactElement, useContext, useState } from 'react';
import { LayoutAnimation, type LayoutChangeEvent, Pressable, StyleSheet, View } from 'react-native';
import { FlowManagerContext, Flows, NoteCreationLessonsContext } from '../app/shell/later';
import { MainStackContext } from '../app/shell/MainStackContext';
import { SplitViewBarContext } from '../app/split/SplitViewBar';
import { ButtonAction, NoteEventCreationButtonLabels, recordClientEvent } from '../data';
import { I18NTable, translate } from '../i18n';
import {
  ArrowDownIcon,
  barFontScale,
  corners,
  fonts,
  GrowingIcons,
  shadows,
  space,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useTextScale,
  useTheme,
} from '../kit';
import { useCreateButtonActions } from './actions';
import { NewTitle } from './NewTitle';
import { OnboardingAnimations } from './OnboardingAnimations';
import { SplitNoteMenu, useMenuActions } from './SplitNoteMenu';
import { NEW_NOTE_BUTTON_HEIGHT, NEW_NOTE_BUTTON_MIN_WIDTH } from './sizes';

/**
 * In a split window, a list of at most this width gets the short title without waiting for a
 * measurement: 240 does, 241 does not.
 */
const narrowWidth = 240;
const reducedMinWidth = 100;

/**
 * The configuration applies to the next layout, so this has to be called in the same handler that
 * opens or closes the menu.
 */
const openClose = () =>
  LayoutAnimation.configureNext({
    duration: 310,
    create: { type: 'easeInEaseOut', property: 'opacity' },
    update: { type: 'spring', springDamping: 1.9 },
  });

/** One half begins a blank note at once; the other turns the button into a menu of all that can be created. */
export function SplitNoteButton({ onArrowLayout }: { onArrowLayout?: (event: LayoutChangeEvent) => void }) {
  const { newNoteButton, newNoteMenu } = useTheme();
  const { isNewNoteButtonMenuOpen, openCreationButtonMenu, closeCreationButtonMenu } =
    useContext(MainStackContext);
  const { isBottomBarSplit, masterViewWidth } = useContext(SplitViewBarContext);
  const { newNote } = useCreateButtonActions(NoteEventCreationButtonLabels.SplitQuickAccess);
  const { afterFirstNote } = useContext(NoteCreationLessonsContext);
  // The other half begins a blank note.
  const hasMenu = useMenuActions().some((action) => action !== ButtonAction.NewNote);
  const isNarrow = isBottomBarSplit && masterViewWidth <= narrowWidth;
  /** Undefined until the title was measured. If it is too long in this language, a short one is used. */
  const [title, setTitle] = useState<{ isTooLong: boolean; isFinal: boolean }>();
  // Before the first measurement the long title is tried, unless the list is narrow.
  const isShort = isNarrow || title?.isTooLong;
  // The limits for the title are meant for unscaled text, so they are multiplied by its growth,
  // with the same barFontScale as maximum that NewTitle sets.
  const scale = useTextScale({ maxFontSizeMultiplier: barFontScale });
  const text = translate(
    I18NTable.MainNavigation,
    isShort ? 'newNoteButtonTitleShortened' : 'newNoteButtonTitle',
  );
  const measureTitle = ({ nativeEvent }: LayoutChangeEvent) => {
    // Don't decide by the fallback typeface, which may be wider than the app's own.
    const { fontWeight, fontFamily } = fonts.main.semiBold;
    // False while the typeface is still loading. Such a measurement never counts as too long, and
    // a later one may replace it, but it is enough to give the button its height.
    const isFinal = document.fonts.check(`${fontWeight} ${fonts.md}px ${fontFamily}`, text);
    // With a scale of 1.2 the usual limit is 91.2, so a final width of 90 fits and one of 95 is
    // too long.
    const isTooLong = isFinal && nativeEvent.layout.width > (isNarrow ? 16 : 76) * scale;
    // The first final result is kept. Otherwise the short title, once laid out, could be found to
    // fit, bring the long one back and start the exchange again.
    setTitle((known) => (known?.isFinal ? known : { isTooLong, isFinal }));
  };
  const isKnown = title !== undefined;
  const minWidth = !isKnown ? 0 : isShort ? reducedMinWidth : NEW_NOTE_BUTTON_MIN_WIDTH;
  const create = () => {
    newNote();
    recordClientEvent({ category: 'note', action: 'create-text', label: 'main-nav>new-note' });
  };
  const closed = (
    <View style={styles.row}>
      <Pressable
        role="button"
        onPress={create}
        style={({ pressed }) => [
          styles.main,
          !hasMenu && { paddingEnd: space.lg },
          pressed && { backgroundColor: newNoteButton.pressedColor },
        ]}
        testID="new-note-button"
      >
        <NewTitle onLayout={measureTitle}>{text}</NewTitle>
      </Pressable>
      {hasMenu && (
        <Pressable
          role="button"
          accessibilityLabel={translate(I18NTable.MainNavigation, 'newNoteButtonAccessibilityLabel')}
          aria-expanded={false}
          onPress={() => {
            openClose();
            openCreationButtonMenu(NoteEventCreationButtonLabels.Split);
            // Opening the menu also ends the first lesson, which would otherwise still be enabled
            // when the menu closes, and show its disc again.
            if (afterFirstNote.isEnabled) afterFirstNote.setAnimationAsShown({ finished: true });
          }}
          style={({ pressed }) => [
            styles.arrow,
            { borderStartColor: newNoteButton.dividerColor },
            pressed && { backgroundColor: newNoteButton.pressedColor },
          ]}
          testID="new-note-menu-button"
        >
          <GrowingIcons most={barFontScale}>
            <ArrowDownIcon size={20} color={newNoteButton.disclosureButtonColor} />
          </GrowingIcons>
        </Pressable>
      )}
    </View>
  );
  // The larger press area comes before the frame, so the frame lies above it and takes the presses
  // on itself. onArrowLayout gets the layout of the whole frame, open or closed, not that of the
  // arrow.
  return (
    <OnboardingAnimations>
      <Anchored isSplit={isBottomBarSplit}>
        <View>
          {!isNewNoteButtonMenuOpen && !hasMenu && (
            <Pressable aria-hidden tabIndex={-1} onPress={create} style={styles.reach} />
          )}
          <View
            onLayout={onArrowLayout}
            style={[
              styles.frame,
              { minWidth, backgroundColor: newNoteButton.backgroundColor },
              isNewNoteButtonMenuOpen
                ? { marginBottom: space.sm, backgroundColor: newNoteMenu.backgroundColor }
                : { height: isKnown ? NEW_NOTE_BUTTON_HEIGHT : 0 },
            ]}
          >
            {isNewNoteButtonMenuOpen ? (
              <SplitNoteMenu
                onPressItem={() => {
                  closeCreationButtonMenu();
                  openClose();
                }}
              />
            ) : (
              closed
            )}
          </View>
        </View>
      </Anchored>
    </OnboardingAnimations>
  );
}

function Anchored({ isSplit, children }: { isSplit: boolean; children: ReactElement }) {
  // During this tour the anchor answers to another tooltip location, and its position and offsets
  // no longer depend on whether the bar is split.
  const isTour = useContext(FlowManagerContext).currentFlow === Flows.TaskIntroTour;
  return (
    <TooltipAnchor
      tooltipLocation={isTour ? TooltipLocation.TasksNewNoteButton : TooltipLocation.NewNoteButton}
      position={
        isTour ? TooltipPosition.TopRight : isSplit ? TooltipPosition.TopLeft : TooltipPosition.TopCenter
      }
      offsets={
        isTour
          ? { horizontal: -60, vertical: 0, triangleOffsets: { horizontal: 63, vertical: 0 } }
          : { horizontal: 3, vertical: 0 }
      }
    >
      {children}
    </TooltipAnchor>
  );
}

/**
 * The frame's clipping keeps the pressed colours of both halves inside the rounded ends, and hides
 * the title while the height is 0.
 */
const styles = StyleSheet.create({
  // Fingers need a larger area than the visible button.
  reach: { position: 'absolute', top: -4, bottom: -4, start: -4, end: -4 },
  frame: {
    // Also around the open menu, which is higher.
    borderRadius: NEW_NOTE_BUTTON_HEIGHT / 2,
    overflow: 'hidden',
    ...shadows.low,
  },
  row: { height: NEW_NOTE_BUTTON_HEIGHT, flexDirection: 'row', flexGrow: 1 },
  main: {
    borderRadius: corners.round,
    flexGrow: 1,
    maxWidth: 250,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    paddingStart: space.md,
    paddingEnd: space.lg,
  },
  arrow: { minWidth: 40, alignItems: 'center', justifyContent: 'center', borderStartWidth: 1 },
});
