/*
 * Draws the sheet with everything that can be created, and stays mounted while closed.
 * panelActions turns the stored choice into pills and circles, usePlace finds the position for the
 * device and window, and the item maps supply a component for each action. Opening and closing
 * merely changes the bottom offset and whether the sheet is inert. Stacked pills depend on the
 * context of DefaultButtonProvider, which has to be around it.
 */
import { useContext } from 'react';
import { StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { SplitViewBarContext } from '../../app/split/SplitViewBar';
import { ButtonAction, useCreateButtonSelectedActions } from '../../data';
import {
  arrowKeys,
  corners,
  FocusHolder,
  host,
  shadows,
  space,
  useSafeAreaInsets,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { isButtonActionHere } from '../actions';
import { DefaultButtonContext } from './DefaultButtonContext';
import { buttonItemsCircle, buttonItemsPill } from './items';
import { SharedFontSizeProvider } from './ShrinkableText';

/**
 * The order decides the shape: without a stored choice, NewNote and Task become the pills.
 */
const usualActions: readonly ButtonAction[] = [
  ButtonAction.NewNote,
  ButtonAction.Task,
  ButtonAction.Camera,
  ButtonAction.Sketch,
  ButtonAction.Attachment,
  ButtonAction.Audio,
];
/** The first two are pills, the next four circles; an empty choice is none. */
export function panelActions(
  stored: readonly ButtonAction[],
  isThere: (action: ButtonAction) => boolean = isButtonActionHere,
) {
  // Filtering comes before slicing, so the next action moves up: the usual ones without Task give
  // NewNote and Camera as pills. A choice of which nothing remains does not fall back to the usual
  // actions.
  const actions = (stored.length ? stored : usualActions).filter(
    (action) => buttonItemsPill[action] && isThere(action),
  );
  // Whatever comes after the sixth is dropped.
  return { pills: actions.slice(0, 2), circles: actions.slice(2, 6) };
}

const maxWidth = 400;
const tabletMargin = 12;
/**
 * Puts the panel's lower edge 700 below its container, which hides it as long as it is no taller
 * than that.
 */
const away = -700;

function usePlace(): ViewStyle {
  const window = useWindowDimensions();
  const { isHorizontalSizeCompact } = useTraitCollection();
  const { isBottomBarSplit } = useContext(SplitViewBarContext);
  const width = Math.min(window.width, maxWidth);
  // Outside tablets the panel touches the bottom edge; it is limited to 400 and centred at compact
  // width, and otherwise as wide as its container.
  if (!host().device.isTablet)
    return isHorizontalSizeCompact ? { width, alignSelf: 'center', bottom: 0 } : { width: '100%', bottom: 0 };
  if (isBottomBarSplit) return { width, start: tabletMargin, bottom: tabletMargin };
  // A window narrower than 400 is filled from side to side, so the margin below goes as well; at
  // exactly 400 it is 12.
  return { width, alignSelf: 'center', bottom: window.width < maxWidth ? 0 : tabletMargin };
}

/** Everything that can be created; it waits below the screen until the button calls it. */
export function Panel() {
  const { defaultButton: colors } = useTheme().creationButtons;
  const { isNewNoteButtonMenuOpen: isOpen } = useContext(MainStackContext);
  // The bottom inset is added to the padding only where the panel touches the edge; with a margin
  // of 12 below it is left out.
  const insets = useSafeAreaInsets();
  const place = usePlace();
  const { pills, circles } = panelActions(useCreateButtonSelectedActions()[0]);
  const { twoPillRows } = useContext(DefaultButtonContext);
  // While the panel is closed, keys and screen readers must not reach it.
  const reach = { inert: !isOpen } as object;
  // The style for the closed state stands last, since it has to override the bottom that comes
  // from place.
  return (
    <View
      {...arrowKeys}
      {...reach}
      style={[
        styles.panel,
        place,
        {
          backgroundColor: colors.backgroundColor,
          paddingBottom: space.lg + (place.bottom ? 0 : insets.bottom),
        },
        !isOpen && { bottom: away },
      ]}
    >
      {isOpen && <FocusHolder />}
      <View role="menu">
        {circles.length > 0 && (
          <View style={[styles.circles, { borderBottomColor: colors.dividerColor }]}>
            <SharedFontSizeProvider initialFontSize={14} minFontSize={12}>
              {circles.map((action) => {
                // Can't be undefined: panelActions keeps only actions with a pill, and both maps
                // are built from the same items.
                const Item = buttonItemsCircle[action]!;
                return <Item key={action} />;
              })}
            </SharedFontSizeProvider>
          </View>
        )}
        <View style={[styles.pills, twoPillRows && styles.stacked]}>
          {pills.map((action) => {
            const Item = buttonItemsPill[action]!;
            return <Item key={action} />;
          })}
        </View>
      </View>
    </View>
  );
}
const styles = StyleSheet.create({
  panel: {
    position: 'absolute',
    borderRadius: corners.panel,
    paddingTop: space.lg,
    ...shadows.high,
  },
  circles: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    // Four in a row also in the narrowest window.
    justifyContent: 'space-evenly',
    rowGap: space.lg,
    marginHorizontal: space.lg,
    paddingBottom: space.lg,
    marginBottom: space.lg,
    borderBottomWidth: 1,
  },
  pills: { flexDirection: 'row', gap: space.md, paddingHorizontal: space.lg },
  stacked: { flexDirection: 'column' },
});
