/*
 * Draws one tag as a row of a list and connects its gestures to the caller. TagCell settles the
 * wrapping from the inside out: the content first, a tooltip anchor around it at index 0, then a
 * swipeable row if swiping is wanted. Content looks the name up by id through useTagLabel, which
 * is why callers pass no name and get it back from onPress. A press and a chosen swipe option both
 * call closeOpenSwipe before the caller's handler.
 */
import { View } from 'react-native';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  CheckIcon,
  HeaderImageButton,
  OverflowIcon,
  PlaceRow,
  TagIcon,
  TooltipAnchor,
  TooltipLocation,
  usePlaceRowHeight,
  useTheme,
} from '../../../kit';
import { lookOfSwipeOption } from '../../rowOptions';
import { getDefaultSwipeableRowActivationDistance, SwipeableRow, useActiveSwipe } from '../../SwipeableRow';
import { useTagLabel } from './useTagLabel';
import { useTagCellTooltips } from './useTagsTooltip';

const text = textsOf('Tags');

/**
 * Multiplied by the nesting level: a tag at level 2 is indented by 60.
 */
const INDENT = 30;

/** Bits, the same as those of a note's row. */
const TagListSwipeOption = { None: 0, Overflow: 1 } as const;

interface TagCellProps {
  id: string;
  /** How many notes carry the tag. */
  refsCount?: number;
  /**
   * Takes the count out of the accessibility label too, even if refsCount is given.
   */
  hideCount?: boolean;
  /** What was searched for; it stands out in the name. */
  searchedLabel?: string;
  nestingLevel?: number;
  expandable?: boolean;
  isExpanded?: boolean;
  onExpand?: (id: string) => void;
  /** A check mark takes the place of the icon while the tag is selected. */
  showSelectIcon?: boolean;
  isSelectedTags?: boolean;
  /** The name is missing as long as it isn't known. */
  onPress?: (id: string, label?: string) => void;
  disabled?: boolean;
  isEditMode?: boolean;
  onPressOptionsCell?: (id: string) => void;
  disabledSwipeableRow?: boolean;
  onSelectedSwipeOption?: (option: number) => void;
  onSwipeBeyondActivationDistance?: () => void;
  onSwipeOpen?: (recenter: () => void) => void;
  changeIsAnySwipeOpen?: (isOpen: boolean) => void;
  /** The row's place in its list: the hint shows at the first one. */
  index?: number;
  showDivider?: boolean;
  isTagsTooltipEnabled?: boolean;
  onTagsTooltipDismiss?: () => void;
}

/** A tag in any list of tags. */
export function TagCell(props: TagCellProps) {
  // Without an index a row counts as the first one and gets the tooltip anchor; the hint itself
  // also needs isTagsTooltipEnabled.
  const { disabledSwipeableRow, onSelectedSwipeOption, index = 0 } = props;
  useTagCellTooltips(!!props.isTagsTooltipEnabled && index === 0, props.onTagsTooltipDismiss);
  const { closeOpenSwipe } = useActiveSwipe();
  const press = (id: string, label?: string) => {
    closeOpenSwipe();
    props.onPress?.(id, label);
  };
  // onPress has to follow the spread, or the caller's own handler would win and a press would skip
  // closeOpenSwipe.
  const content = <Content {...props} onPress={press} />;
  const row =
    index === 0 ? <TooltipAnchor tooltipLocation={TooltipLocation.TagRow}>{content}</TooltipAnchor> : content;
  // The handler for options is what makes a row swipeable: without it, the other swipe callbacks
  // are never passed on.
  if (disabledSwipeableRow || !onSelectedSwipeOption) return row;
  return (
    <SwipeableRow
      swipeOptions={TagListSwipeOption.Overflow}
      lastOption={TagListSwipeOption.Overflow}
      buttonPropsForSwipeOption={lookOfSwipeOption}
      onSelectedSwipeOption={(option) => {
        closeOpenSwipe();
        onSelectedSwipeOption(option);
      }}
      activationDistance={getDefaultSwipeableRowActivationDistance()}
      onSwipeBeyondActivationDistance={props.onSwipeBeyondActivationDistance}
      onSwipeOpen={props.onSwipeOpen}
      changeIsAnySwipeOpen={props.changeIsAnySwipeOpen}
    >
      {row}
    </SwipeableRow>
  );
}

function Content({
  id,
  refsCount,
  hideCount = false,
  searchedLabel,
  nestingLevel = 0,
  expandable,
  isExpanded = false,
  onExpand,
  showSelectIcon = false,
  isSelectedTags = false,
  onPress,
  disabled = false,
  isEditMode = false,
  onPressOptionsCell,
  showDivider = true,
}: TagCellProps) {
  const { list, selectionColor, navbar } = useTheme();
  const label = useTagLabel(id);
  // isSelectedTags has no effect unless showSelectIcon is set as well.
  const isSelected = showSelectIcon && isSelectedTags;
  // A count of 0 is still handed on and read out; only undefined leaves it away.
  const count = hideCount ? undefined : refsCount;
  // A name that isn't known yet is drawn as empty text, while onPress still gets undefined, so the
  // caller can tell the difference.
  const named = label ?? '';
  return (
    <View style={{ height: usePlaceRowHeight(), backgroundColor: list.backgroundColor }}>
      <PlaceRow
        Icon={isSelected ? CheckIcon : TagIcon}
        label={named}
        accessibilityLabel={
          count === undefined ? named : `${named}, ${text('notesInTagAccessibilityLabel', { N: count })}`
        }
        searchText={searchedLabel}
        count={count}
        tint={disabled ? navbar.disabledButtonTextColor : isSelected ? selectionColor : undefined}
        indent={nestingLevel * INDENT}
        divider={showDivider ? 'label' : 'none'}
        isSelected={showSelectIcon ? isSelected : undefined}
        isOneOfSeveral
        isDisabled={disabled}
        onPress={() => onPress?.(id, label)}
        isExpanded={isExpanded}
        onToggleExpand={expandable ? () => onExpand?.(id) : undefined}
        controls={
          isEditMode && (
            <HeaderImageButton
              image={OverflowIcon}
              accessibilityLabel={translate(I18NTable.MainNavigation, 'tagOptionsAccessibilityLabel')}
              onPress={() => onPressOptionsCell?.(id)}
            />
          )
        }
      />
    </View>
  );
}
