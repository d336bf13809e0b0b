/*
 * Wraps a `CollectionListRow` for the list of shortcuts and adds the two ways to remove one: a
 * button in edit mode and a swipe outside it. The cell only reports these actions through its
 * callbacks; what is pending or open comes in as props. Its one piece of state is the measured
 * width, which sets how far a swipe must go to act at once. Recent notes and notebooks inside a
 * stack use the same cell without the swipe.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../../i18n';
import { Colors, MinusIcon, PlusIcon, space, TrashIcon, useTheme } from '../../../kit';
import { SwipeableRow } from '../../SwipeableRow';
import { CollectionListRow } from '../collectionListRows';
import type { CollectionListEntry } from '../rows';

/**
 * A function, so that the text is looked up when a row is drawn and not when the module loads.
 */
const removeLabel = () => textsOf('Shortcuts')('shortcutListDeleteAccessibilitylabel');
const ShortcutSwipeOption = { None: 0, Delete: 1 } as const;
const { Delete } = ShortcutSwipeOption;
/** Icon, margins and all that isn't the text of a row. */
const besideText = 72;

interface Props {
  entry: CollectionListEntry;
  /** False for a recent note. */
  isShortcut?: boolean;
  isEditMode?: boolean;
  /** The shortcut is removed when editing ends. */
  isPendingDeletion?: boolean;
  isExpanded?: boolean;
  isLast: boolean;
  height: number;
  onPress(options?: { isPartialNotebook: boolean }): void;
  onPressDelete?: () => void;
  onPressExpand?: () => void;
  onSwipeAction?: () => void;
}
export function ShortcutCell({
  entry,
  isShortcut = true,
  isEditMode = false,
  isPendingDeletion = false,
  isExpanded = false,
  isLast,
  height,
  onPress,
  onPressDelete,
  onPressExpand,
  onSwipeAction,
}: Props) {
  const { disabledColor, list, errorColor } = useTheme();
  const [width, setWidth] = useState(0);
  // A stack among the shortcuts has level 1 and its notebooks level 2, so only the notebooks count
  // as children. They are no shortcuts and can't be removed by themselves.
  const isChild = entry.nestingLevel > 1;
  // Pressing a second time takes the removal back, hence the plus.
  const Mark = isPendingDeletion ? PlusIcon : MinusIcon;
  // In edit mode a child gets an empty box as wide as the button, which keeps it in line with the
  // rows around it. Its press does nothing then, and no row can be opened or closed.
  const row = (
    <View
      style={{ height, backgroundColor: list.backgroundColor }}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      <CollectionListRow
        entry={entry}
        subscribeToChildrenCount
        divider={isLast ? 'none' : 'label'}
        tint={isPendingDeletion ? disabledColor : undefined}
        leading={
          !isEditMode ? null : isChild ? (
            <View style={styles.remove} />
          ) : (
            <Pressable
              role="button"
              accessibilityLabel={removeLabel()}
              aria-pressed={isPendingDeletion}
              onPress={onPressDelete}
              style={styles.remove}
            >
              <Mark color={isPendingDeletion ? disabledColor : errorColor} />
            </Pressable>
          )
        }
        isExpanded={isExpanded}
        onPress={isEditMode && isChild ? () => {} : onPress}
        onPressExpand={isEditMode ? undefined : onPressExpand}
      />
    </View>
  );
  if (!isShortcut || isEditMode || isChild || !onSwipeAction) return row;
  // A short swipe uncovers the delete button, and a long one removes at once. For a row 390 wide,
  // long means 0.9 × (390 − 72) = 286.2, rounded to 286.
  return (
    <SwipeableRow
      swipeOptions={Delete}
      lastOption={Delete}
      buttonPropsForSwipeOption={() => ({
        Icon: TrashIcon,
        color: Colors.Tomato,
        accessibilityLabel: removeLabel(),
      })}
      onSelectedSwipeOption={onSwipeAction}
      // Until the text's width is known, no swipe is long enough to act.
      activationDistance={width ? Math.round(0.9 * (width - besideText)) : undefined}
      onSwipeBeyondActivationDistance={onSwipeAction}
    >
      {row}
    </SwipeableRow>
  );
}

const styles = StyleSheet.create({
  remove: { width: 44, paddingStart: space.lg, alignItems: 'center', justifyContent: 'center' },
});
