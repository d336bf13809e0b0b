import { Pressable, StyleSheet, View } from 'react-native';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  CheckIcon,
  ExpandCollapseArrow,
  HalcyonText,
  HeaderImageButton,
  Highlighter,
  looks,
  OverflowIcon,
  space,
  TagIcon,
  TooltipAnchor,
  TooltipLocation,
  useTheme,
} from '../../../kit';
import { lookOfSwipeOption } from '../../rowOptions';
import { getDefaultSwipeableRowActivationDistance, SwipeableRow } from '../../SwipeableRow';
import { useTagLabel } from './useTagLabel';
import { useTagCellTooltips } from './useTagsTooltip';

const text = textsOf('Tags');

export const ROW_HEIGHT = 50;
const INDENT = 30;

/** Bits, the same as those of a note's row. */
export const TagListSwipeOption = { None: 0, Overflow: 1 } as const;

export interface TagCellProps {
  id: string;
  /** How many notes carry the tag. */
  refsCount?: number;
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
  const { disabledSwipeableRow, onSelectedSwipeOption, index = 0 } = props;
  useTagCellTooltips(!!props.isTagsTooltipEnabled && index === 0, props.onTagsTooltipDismiss);
  const content = <Content {...props} />;
  const row =
    index === 0 ? <TooltipAnchor tooltipLocation={TooltipLocation.TagRow}>{content}</TooltipAnchor> : content;
  if (disabledSwipeableRow || !onSelectedSwipeOption) return row;
  return (
    <SwipeableRow
      swipeOptions={TagListSwipeOption.Overflow}
      lastOption={TagListSwipeOption.Overflow}
      buttonPropsForSwipeOption={lookOfSwipeOption}
      onSelectedSwipeOption={onSelectedSwipeOption}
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
  const { list, selectionColor, iconTintColor, navbar } = useTheme();
  const label = useTagLabel(id);
  const isSelected = showSelectIcon && isSelectedTags;
  const Icon = isSelected ? CheckIcon : TagIcon;
  const hasCount = refsCount !== undefined && !hideCount;
  const color = disabled ? navbar.disabledButtonTextColor : isSelected ? selectionColor : undefined;
  return (
    <View
      style={[styles.row, { backgroundColor: list.backgroundColor, paddingLeft: 16 + nestingLevel * INDENT }]}
    >
      <Pressable
        role={showSelectIcon ? 'checkbox' : 'button'}
        aria-checked={showSelectIcon ? isSelected : undefined}
        accessibilityLabel={
          hasCount ? `${label ?? ''}, ${text('notesInTagAccessibilityLabel', { N: refsCount })}` : label
        }
        disabled={disabled}
        onPress={() => onPress?.(id, label)}
        style={styles.press}
      >
        <Icon color={color ?? iconTintColor} />
        <View
          style={[
            styles.texts,
            showDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
            { paddingRight: space.lg + (expandable ? 36 : 0) + (isEditMode ? 44 : 0) },
          ]}
        >
          <Highlighter
            numberOfLines={1}
            textToHighlight={label ?? ''}
            searchWords={searchedLabel ? [searchedLabel] : []}
            highlightStyle={{ fontWeight: '600' }}
            style={[styles.name, { color: color ?? list.titleColor }]}
          />
          {hasCount && (
            <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
              {text('notesInTagCount', { NOTES_COUNT: refsCount })}
            </HalcyonText>
          )}
        </View>
      </Pressable>
      <View style={styles.controls}>
        {isEditMode && (
          <HeaderImageButton
            image={OverflowIcon}
            accessibilityLabel={translate(I18NTable.MainNavigation, 'tagOptionsAccessibilityLabel')}
            onPress={() => onPressOptionsCell?.(id)}
          />
        )}
        {expandable && <ExpandCollapseArrow isExpanded={isExpanded} onPress={() => onExpand?.(id)} />}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flex: 1, minHeight: ROW_HEIGHT },
  press: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.lg },
  texts: {
    flex: 1,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
  },
  name: { ...looks.name, flexShrink: 1 },
  controls: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
});
