/*
 * Draws what floats over the toolbar's edge: a button that starts editing, or a plain badge that
 * says the note can only be viewed. Both hand their own height and the measures of the toolbar to
 * one container, which works out the position and draws nothing while the keyboard is open. The
 * edit button also vanishes in edit mode, whereas the badge doesn't look at that mode.
 */
import { type ReactNode, useContext } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AddOnProps } from '../../../app/shell/addOns';
import { SplitViewBarContext } from '../../../app/split/SplitViewBar';
import { textsOf } from '../../../i18n';
import {
  barFontScale,
  EditIcon,
  EyeIcon,
  fonts,
  GrowingIcons,
  HalcyonText,
  shadows,
  space,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useTheme,
} from '../../../kit';
import { keepsFocus } from '../../bars/keepsFocus';

const text = textsOf('NoteEditor');
/**
 * Used for the container's position and for the button's own style. If the two differed, the
 * button would no longer sit centred on the edge.
 */
const editButtonHeight = 40;
/**
 * Half of it, 22, is the corner radius of both shapes. That is more than half of 40, so the lower
 * edit button gets fully round ends too.
 */
const viewOnlyButtonHeight = 44;
const tooltipOffsets = { horizontal: 3, vertical: 0 };

/** Centres a button on the toolbar's upper edge, or on the part of it that is below the note. */
function OverToolbarButtonContainer(
  props: Pick<AddOnProps, 'toolbarHeight' | 'bottomInset' | 'isKeyboardOpen'> & {
    /**
     * Has to equal the height that the child's style sets, since half of it is subtracted to find
     * the position.
     */
    buttonHeight: number;
    children: ReactNode;
  },
) {
  const { toolbarHeight, bottomInset, isKeyboardOpen, buttonHeight, children } = props;
  const { isDetailFullWidth, isBottomBarSplit, detailViewWidth } = useContext(SplitViewBarContext);
  if (isKeyboardOpen) return null;
  // Only if the bottom bar is split and the note doesn't fill the width does the container shrink
  // to the note's part, held at the end side. Otherwise it spans everything and centres there.
  const isBesideList = isBottomBarSplit && !isDetailFullWidth;
  // With a toolbar of 50, an inset of 34 and a button of 40, bottom is 50 - 20 + 34 = 64. The
  // button then reaches from 64 to 104, and its middle, 84, is the toolbar's upper edge.
  return (
    <View
      // Otherwise the browser might move the focus here just after the page has taken it.
      {...keepsFocus}
      style={[
        styles.container,
        { bottom: toolbarHeight - buttonHeight / 2 + bottomInset, height: buttonHeight },
        isBesideList ? { width: detailViewWidth, end: 0 } : { start: 0, end: 0 },
      ]}
    >
      <GrowingIcons most={barFontScale}>{children}</GrowingIcons>
    </View>
  );
}

interface EditButtonProps extends AddOnProps {
  /**
   * Only blocks the press; the colours stay the same.
   */
  isDisabled?: boolean;
  onPress(): void;
}
export function OverToolbarEditButton({ isDisabled = false, onPress, ...place }: EditButtonProps) {
  const { editButton } = useTheme();
  const { isInEditMode } = useContext(SplitViewBarContext);
  if (isInEditMode) return null;
  return (
    <OverToolbarButtonContainer {...place} buttonHeight={editButtonHeight}>
      <TooltipAnchor
        tooltipLocation={TooltipLocation.EditButton}
        position={TooltipPosition.TopRight}
        offsets={tooltipOffsets}
      >
        <Pressable
          role="button"
          disabled={isDisabled}
          onPress={onPress}
          style={[styles.button, styles.edit, { backgroundColor: editButton.backgroundColor }]}
        >
          <EditIcon size={20} color={editButton.titleColor} />
          <HalcyonText
            look="name"
            maxFontSizeMultiplier={barFontScale}
            style={[fonts.main.semiBold, { color: editButton.titleColor }]}
          >
            {text('editButtonTitle')}
          </HalcyonText>
        </Pressable>
      </TooltipAnchor>
    </OverToolbarButtonContainer>
  );
}

/**
 * Has no press handler and doesn't decide when it is shown: whoever renders it does.
 */
export function OverToolbarViewOnlyButton(place: AddOnProps) {
  const { viewOnlyButton } = useTheme();
  return (
    <OverToolbarButtonContainer {...place} buttonHeight={viewOnlyButtonHeight}>
      <View style={[styles.button, styles.viewOnly, { backgroundColor: viewOnlyButton.backgroundColor }]}>
        <EyeIcon size={20} color={viewOnlyButton.titleColor} />
        <HalcyonText
          look="body"
          maxFontSizeMultiplier={barFontScale}
          style={{ color: viewOnlyButton.titleColor }}
        >
          {text('viewOnlyButtonTitle')}
        </HalcyonText>
      </View>
    </OverToolbarButtonContainer>
  );
}

/**
 * The container can be as wide as the screen, so box-none lets touches beside the button through
 * to what lies below, while the button itself still receives them.
 */
const styles = StyleSheet.create({
  container: { position: 'absolute', zIndex: 9, alignItems: 'center', pointerEvents: 'box-none' },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    paddingHorizontal: space.lg,
    borderRadius: viewOnlyButtonHeight / 2,
    ...shadows.low,
  },
  edit: { height: editButtonHeight, minWidth: 93 },
  viewOnly: { height: viewOnlyButtonHeight, minWidth: 140 },
});
