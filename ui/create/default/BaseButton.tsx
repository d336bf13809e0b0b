/*
 * Draws the closed state's button and opens the panel when it is pressed. The width found by
 * onLayout goes into state and from there two ways: to the Pressable as its minimum width, and to
 * ButtonGestures, which works out from it how far a swipe has to go. A press asks MainStackContext
 * to open the menu, while swipes are handled wholly by the wrapper.
 */
import { useContext, useState } from 'react';
import { LayoutAnimation, Pressable, StyleSheet, View } from 'react-native';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { NoteEventCreationButtonLabels } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { shadows, space, TooltipAnchor, TooltipLocation, TooltipPosition, useTheme } from '../../kit';
import { NewTitle } from '../NewTitle';
import { ButtonGestures } from './ButtonGestures';

/**
 * ButtonGestures takes this off the width to get the length of a swipe, so 105 wide and 44 high
 * leaves 61 to travel.
 */
const height = 44;
const startWidth = 105;

/** A tap opens the panel; a swipe from end to end creates at once. */
export function BaseButton() {
  const { newNoteButton } = useTheme();
  const { openCreationButtonMenu } = useContext(MainStackContext);
  // Undefined until the first layout, and swipes are ignored that long. A first layout of 90
  // stores 105, a later one of 130 stores 130.
  const [measured, setMeasured] = useState<number>();
  return (
    <TooltipAnchor
      tooltipLocation={TooltipLocation.NewNoteButton}
      position={TooltipPosition.TopCenter}
      offsets={{ vertical: 0, horizontal: 3 }}
    >
      <View
        style={styles.frame}
        // Keep the largest width, so that a shorter text doesn't make the button jump.
        onLayout={({ nativeEvent: { layout } }) =>
          setMeasured((old = startWidth) => Math.max(old, layout.width))
        }
      >
        <ButtonGestures width={measured} height={height}>
          <Pressable
            role="button"
            accessibilityLabel={translate(I18NTable.MainNavigation, 'newNoteButtonAccessibilityLabel')}
            aria-expanded={false}
            onPress={() => {
              // Applies to the next layout change, so it has to come before the call that opens
              // the menu.
              LayoutAnimation.configureNext(LayoutAnimation.Presets.easeInEaseOut);
              openCreationButtonMenu(NoteEventCreationButtonLabels.Default);
            }}
            style={({ pressed }) => [
              styles.button,
              { minWidth: measured ?? startWidth },
              { backgroundColor: pressed ? newNoteButton.pressedColor : newNoteButton.backgroundColor },
            ]}
            testID="new-button"
          >
            <NewTitle>{translate(I18NTable.MainNavigation, 'new')}</NewTitle>
          </Pressable>
        </ButtonGestures>
      </View>
    </TooltipAnchor>
  );
}
const styles = StyleSheet.create({
  frame: { borderRadius: height / 2, overflow: 'hidden', ...shadows.low },
  button: {
    height,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    paddingStart: space.lg,
    paddingEnd: space.lg,
  },
});
