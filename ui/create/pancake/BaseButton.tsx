/*
 * Draws the plus button of the pancake and catches a quick second tap on it. The first tap starts
 * two timers: one opens the menu, the other ends the time for a second tap. Meanwhile a
 * transparent layer lies over the button, outside the part that becomes invisible, so it still
 * takes taps when the menu has opened.
 */
import { useContext, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { SplitViewBarContext } from '../../app/split/SplitViewBar';
import { takesSecondTap } from '../../base/taps';
import { NoteEventCreationButtonLabels } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { PlusIcon, TooltipAnchor, TooltipLocation, TooltipPosition, useTheme } from '../../kit';
import { ButtonItem } from '../ButtonItem';
import { useTrackedTimeouts } from '../useTrackedTimeouts';

/**
 * The pancake also uses this size to place its columns around the button.
 */
export const baseSize = 50;
const OPENING_MS = 100;
const QUICK_MS = 1100;

interface Props {
  visible: boolean;
  /** The action of a second tap right after the first. */
  firstItemAction: (() => void) | undefined;
}
export function BaseButton({ visible, firstItemAction }: Props) {
  const { plusColor, plusButtonBackground } = useTheme().creationButtons;
  const { isBottomBarSplit } = useContext(SplitViewBarContext);
  const { openCreationButtonMenu, closeCreationButtonMenu } = useContext(MainStackContext);
  const { setTimeoutTracked, clearTimeoutTracked } = useTrackedTimeouts();
  const [isQuick, setIsQuick] = useState(false);
  return (
    <TooltipAnchor
      tooltipLocation={TooltipLocation.NewNoteButton}
      position={isBottomBarSplit ? TooltipPosition.TopLeft : TooltipPosition.TopCenter}
      offsets={{ vertical: 0, horizontal: 3 }}
    >
      <View style={{ width: baseSize, height: baseSize }}>
        <View
          aria-hidden={!visible}
          style={{ opacity: visible ? 1 : 0, pointerEvents: visible ? 'auto' : 'none' }}
        >
          <ButtonItem
            icon={PlusIcon}
            iconColor={plusColor}
            color={plusButtonBackground}
            size={baseSize}
            isExpanded={false}
            accessibilityLabel={translate(I18NTable.MainNavigation, 'newNoteButtonAccessibilityLabel')}
            onPress={() => {
              // The hidden button stays mounted, and turning off pointer events doesn't stop a
              // press from the keyboard.
              if (!visible) return;
              setIsQuick(true);
              setTimeoutTracked(
                () => openCreationButtonMenu(NoteEventCreationButtonLabels.Pancake),
                OPENING_MS,
                'open',
              );
              // The menu opens after 100 ms and the layer goes after 1100. A second tap at 60 ms
              // cancels the opening, while one at 400 ms finds the menu open and has to close it.
              setTimeoutTracked(() => setIsQuick(false), QUICK_MS, 'quick');
            }}
            testID="new-button"
          />
        </View>
        {isQuick && firstItemAction && (
          <Pressable
            {...takesSecondTap}
            aria-hidden
            tabIndex={-1}
            onPress={() => {
              // If the second tap comes before the menu is open, the menu isn't needed.
              clearTimeoutTracked('open');
              // The layer goes first, so a third tap can't run the action again.
              setIsQuick(false);
              closeCreationButtonMenu();
              firstItemAction();
            }}
            style={StyleSheet.absoluteFill}
            testID="quick-tap"
          />
        )}
      </View>
    </TooltipAnchor>
  );
}
