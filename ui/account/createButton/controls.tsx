/*
 * The parts from which the settings of the creation button are built: a radio card with a drawing,
 * a dot, and a checkbox button that shows its place in the choice. They keep no state of their
 * own. What is selected or disabled comes in through the props, and presses are handed to the
 * caller, who renders them again with new values.
 */
import type { ReactNode } from 'react';
import {
  Pressable,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import {
  animateNextLayout,
  barFontScale,
  Colors,
  corners,
  Disc,
  fonts,
  HalcyonText,
  looks,
  RadioButtonStandalone,
  space,
  useTheme,
} from '../../kit';

/** Longer names are written in smaller letters. */
const LONG_NAME = 24;
/**
 * Below this width, SettingsButton writes its name in smaller letters: a window of 374 gets
 * 'detail', one of 375 gets 'body'.
 */
const NARROW_WINDOW = 375;
/**
 * The room around each card and button, so neighbours stand 12 apart. besideCards is smaller by
 * the same amount: its padding and this margin add up to space.lg, where the texts begin.
 */
const MARGIN = 6;
/** Aligns cards and buttons with the texts of the screen. */
export const besideCards = space.lg - MARGIN;
const INNER_SPACE = 10;

interface CardProps {
  text: string;
  /**
   * Called during each render of the card, so it should do no more than return the drawing.
   */
  svg(): ReactNode;
  selected: boolean;
  onPress?(): void;
  style?: StyleProp<ViewStyle>;
}
/** One style of the creation button. */
export function SettingsCard({ text, svg, selected, onPress, style }: CardProps) {
  const { creationButtonSettings: colours, textColor } = useTheme();
  // The Pressable carries the role, the state and the label. The row with the name is therefore
  // hidden and inert, or its text and inner radio button could be met a second time. The cast lets
  // inert through, which the props of View don't declare. A name of 23 characters is still written
  // as 'detail', one of 24 as 'small'.
  return (
    <Pressable
      role="radio"
      aria-checked={selected}
      accessibilityLabel={text}
      onPress={() => {
        // Comes before onPress, because it is meant for the change of layout that the press brings
        // about.
        animateNextLayout();
        onPress?.();
      }}
      style={[
        styles.card,
        { borderColor: selected ? colours.borderSelectedColor : colours.borderColor },
        style,
      ]}
    >
      <View
        style={[
          styles.drawing,
          { backgroundColor: selected ? colours.backgroundSelectedColor : colours.accentColor },
        ]}
      >
        {svg()}
      </View>
      <View aria-hidden {...({ inert: true } as object)} style={styles.name}>
        <View style={styles.ring}>
          <RadioButtonStandalone
            selected={selected}
            color={selected ? colours.borderSelectedColor : Colors.Gray45}
          />
        </View>
        <HalcyonText
          look={text.length < LONG_NAME ? 'detail' : 'small'}
          maxFontSizeMultiplier={barFontScale}
          style={[fonts.main.semiBold, styles.nameText, { color: textColor }]}
        >
          {text}
        </HalcyonText>
      </View>
    </Pressable>
  );
}

/**
 * The given style comes last, so it can override the size and even the colour.
 */
export const Dot = ({ color, style }: { color: string; style?: StyleProp<ViewStyle> }) => (
  <View style={[styles.dot, { backgroundColor: color }, style]} />
);

interface ButtonProps {
  text: string;
  selected: boolean;
  /** Only changes the colours. The caller decides what a press does. */
  disabled: boolean;
  /** Its place among the chosen ones. */
  number: number;
  /**
   * Also called while disabled is true, so the caller has to check that itself.
   */
  onPress(): void;
}
export function SettingsButton({ text, selected, disabled, number, onPress }: ButtonProps) {
  const { creationButtonSettings: colours } = useTheme();
  const isNarrow = useWindowDimensions().width < NARROW_WINDOW;
  // Disabled wins over selected in the choice of the background. The Pressable gets aria-disabled
  // but not disabled, so it still takes presses. The number is part of the content, so a button
  // chosen second reads 'Attach2'.
  return (
    <Pressable
      role="checkbox"
      aria-checked={selected}
      aria-disabled={disabled}
      onPress={onPress}
      style={[
        styles.half,
        {
          backgroundColor: disabled
            ? colours.buttonDisabledColor
            : selected
              ? colours.buttonSelectedColor
              : colours.buttonColor,
        },
      ]}
    >
      <View style={styles.button}>
        <HalcyonText
          look={isNarrow ? 'detail' : 'body'}
          numberOfLines={1}
          style={[
            fonts.main.semiBold,
            { flexShrink: 1, color: disabled ? colours.buttonTextDisabledColor : colours.buttonTextColor },
          ]}
        >
          {text}
        </HalcyonText>
        {selected && (
          <Disc size={16} style={styles.number}>
            <HalcyonText style={[fonts.main.semiBold, styles.numberText]}>{number}</HalcyonText>
          </Disc>
        )}
      </View>
    </Pressable>
  );
}

/**
 * The height of a card adds up: 90 for the drawing, 31 for the name and twice 1.5 for the border
 * make 124. The corners of half are rounder by MARGIN, since clipping the background to the
 * content takes the padding off the radius again, which leaves corners.thumbnail for the visible
 * shape.
 */
const styles = StyleSheet.create({
  card: {
    flexGrow: 0.5,
    flexBasis: 0,
    minHeight: 124,
    margin: MARGIN,
    borderWidth: 1.5,
    borderRadius: corners.thumbnail,
    overflow: 'hidden',
  },
  drawing: { height: 90, alignItems: 'center', justifyContent: 'center' },
  name: { minHeight: 31, flexDirection: 'row', alignItems: 'center', pointerEvents: 'none' },
  /** The card takes its touches. */
  ring: { marginVertical: -space.sm },
  nameText: { flex: 1, paddingVertical: space.xs },
  dot: { width: 8, height: 8, borderRadius: corners.round },
  // Its colour, and the shade below a mouse, leave out the room between the buttons.
  half: {
    width: '50%',
    padding: MARGIN,
    borderRadius: corners.thumbnail + MARGIN,
    ...({ backgroundClip: 'content-box' } as object),
  },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 36,
    paddingVertical: space.xs,
    paddingHorizontal: INNER_SPACE,
  },
  number: { backgroundColor: Colors.OceanBoatBlueDarker },
  numberText: { ...looks.small, color: 'white' },
});
