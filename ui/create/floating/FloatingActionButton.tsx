/*
 * Draws a round menu button at the side of the user's hand and, while the menu is open, its
 * actions in columns above it. The window's height decides how many actions fit in a column, and
 * the list is then cut up from its end. Whether the menu is open comes from MainStackContext; what
 * an action shows and does comes from useItem.
 */
import { useContext } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { ButtonAction, NoteEventCreationButtonLabels } from '../../data';
import { arrowKeys, FadeInOut, FocusHolder, space, useTheme } from '../../kit';
import { ButtonItem } from '../ButtonItem';
import { ButtonKeyboardHider } from '../ButtonKeyboardHider';
import { useItem, useOfferedActions } from '../items';
import { MenuButton } from '../MenuButton';
import { LabelBox } from './LabelBox';

const { Audio, Attachment, Sketch, Camera, Task, NewNote } = ButtonAction;
/**
 * Listed from top to bottom, so NewNote ends up nearest to the button.
 */
const usual = [Audio, Attachment, Sketch, Camera, Task, NewNote];
const size = 56;
/**
 * Also used to centre the column over the button: (56 - 48) / 2 = 4 from its edge.
 */
const itemHeight = 48;
/** The distance from the bottom of the window to the lowest item, and the free space above the highest. */
const below = 142;
const above = 16;

interface Props {
  /** It stands where the thumb of that hand is. */
  leftHandMode: boolean;
  /** How long its movements take, as a share of the usual. */
  animationScale: number;
}
/** A button at the side of the hand; its actions stand above it, each with its name. */
export function FloatingActionButton({ leftHandMode, animationScale }: Props) {
  const { isNewNoteButtonMenuOpen: isOpen } = useContext(MainStackContext);
  const { height } = useWindowDimensions();
  const actions = useOfferedActions(usual);
  // A height of 400 leaves 242 for items; if an item and its gap took 60, four would fit. The
  // minimum of 1 keeps a very low window from giving 0, which would make the number of columns
  // infinite.
  const perColumn = Math.max(1, Math.floor((height - below - above) / (itemHeight + space.md)));
  // Six actions at four per column give the last four, then the first two. Math.max is needed for
  // that second column: its start would be 6 - 8 = -2, which slice counts from the end, leaving
  // the column empty. Without actions there are no columns.
  const columns = Array.from({ length: Math.ceil(actions.length / perColumn) }, (_, i) =>
    // The last actions are nearest to the button.
    actions.slice(Math.max(0, actions.length - (i + 1) * perColumn), actions.length - i * perColumn),
  );
  // The first column stands at this same side and further ones are added towards the middle, by
  // way of row or row-reverse.
  const toSide = leftHandMode ? ({ left: space.lg } as const) : ({ right: space.lg } as const);
  // Lower items have shorter durations: at a scale of 1, a column of four takes 400, 350, 300 and
  // 250 ms from top to bottom.
  return (
    <ButtonKeyboardHider bottomOffset={44} style={toSide}>
      <View {...arrowKeys}>
        {isOpen && <FocusHolder />}
        {isOpen && (
          <View
            {...({ dir: 'ltr' } as object)} // The side of the hand is the same in every language.
            role="menu"
            style={[
              styles.columns,
              leftHandMode ? { left: (size - itemHeight) / 2 } : { right: (size - itemHeight) / 2 },
              { flexDirection: leftHandMode ? 'row' : 'row-reverse' },
            ]}
          >
            {columns.map((column) => (
              <View key={column.join()} style={styles.column}>
                {column.map((action, i) => (
                  <FadeInOut
                    key={action}
                    visible={false}
                    duration={animationScale * (200 + 50 * (column.length - i))}
                  >
                    <FloatingItem action={action} isLeft={leftHandMode} />
                  </FadeInOut>
                ))}
              </View>
            ))}
          </View>
        )}
        <MenuButton label={NoteEventCreationButtonLabels.Floating} size={size} />
      </View>
    </ButtonKeyboardHider>
  );
}

/**
 * The round button is on the hand's side and the label on the other; both run the same onPress.
 */
function FloatingItem({ action, isLeft }: { action: ButtonAction; isLeft: boolean }) {
  const { creationButtons: colors, iconTintColor, textColor } = useTheme();
  const { icon, accessibilityLabel, label, colour, onPress } = useItem(
    action,
    NoteEventCreationButtonLabels.Floating,
  );
  // An item with a colour is filled with it and takes plusColor for its icon; one without gets the
  // plain background and the usual tint.
  const { greenButtonColor: green, purpleButtonColor: purple } = colors.defaultButton;
  return (
    <View style={[styles.item, { flexDirection: isLeft ? 'row' : 'row-reverse' }]}>
      <ButtonItem
        role="menuitem"
        icon={icon}
        iconColor={colour ? colors.plusColor : iconTintColor}
        color={colour ? { green, purple }[colour] : colors.backgroundColor}
        accessibilityLabel={accessibilityLabel}
        onPress={onPress}
      />
      <LabelBox text={label} textColor={textColor} labelColor={colors.backgroundColor} onPress={onPress} />
    </View>
  );
}

/**
 * The columns lie in a row, so flex-end aligns them at the bottom, and a shorter column stays
 * within the thumb's reach.
 */
const styles = StyleSheet.create({
  columns: {
    direction: 'ltr',
    position: 'absolute',
    bottom: size + space.md,
    alignItems: 'flex-end',
    gap: space.lg,
  },
  column: { gap: space.md },
  item: { alignItems: 'center', gap: space.md },
});
