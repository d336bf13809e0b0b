/*
 * Shows one button whose icon, background and press all depend on whether the creation menu is
 * open. That state lives in the main stack's context, not here, so the button also changes when
 * something else, such as a press on the dimmed screen, closes the menu. The tooltip around it is
 * placed at the top left when the bar is split, and at the top centre otherwise.
 */
import { useContext } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { MainStackContext } from '../app/shell/MainStackContext';
import { SplitViewBarContext } from '../app/split/SplitViewBar';
import type { NoteEventCreationButtonLabels } from '../data';
import { I18NTable, translate } from '../i18n';
import {
  animateNextLayout,
  CloseIcon,
  PlusIcon,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useTheme,
} from '../kit';
import { ButtonItem } from './ButtonItem';

interface Props {
  /** Under which name its menu is opened. */
  label: NoteEventCreationButtonLabels;
  size?: number;
  hasOpacity?: boolean;
  style?: StyleProp<ViewStyle>;
}
/** The green plus that opens a menu, and the cross that closes it. */
export function MenuButton({ label, size = 52, hasOpacity, style }: Props) {
  const { plusColor, plusButtonBackground, closeButtonBackground } = useTheme().creationButtons;
  const { isNewNoteButtonMenuOpen, openCreationButtonMenu, closeCreationButtonMenu } =
    useContext(MainStackContext);
  const { isBottomBarSplit } = useContext(SplitViewBarContext);
  return (
    <TooltipAnchor
      tooltipLocation={TooltipLocation.NewNoteButton}
      position={isBottomBarSplit ? TooltipPosition.TopLeft : TooltipPosition.TopCenter}
      offsets={{ vertical: 0, horizontal: 3 }}
    >
      <ButtonItem
        icon={isNewNoteButtonMenuOpen ? CloseIcon : PlusIcon}
        iconColor={plusColor}
        color={isNewNoteButtonMenuOpen ? closeButtonBackground : plusButtonBackground}
        size={size}
        hasOpacity={hasOpacity}
        isExpanded={isNewNoteButtonMenuOpen}
        accessibilityLabel={translate(I18NTable.MainNavigation, 'newNoteButtonAccessibilityLabel')}
        onPress={() => {
          if (isNewNoteButtonMenuOpen) return closeCreationButtonMenu();
          // Opening alone asks for an animated layout and passes on the label; closing has already
          // returned above.
          animateNextLayout();
          openCreationButtonMenu(label);
        }}
        style={style}
        testID="new-button"
      />
    </TooltipAnchor>
  );
}
