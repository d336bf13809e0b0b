/*
 * Shows the current colour as a round button that opens into a list of colours and strokes. Only
 * whether it is open is held here; colour and stroke come from the choice and go back through the
 * two callbacks. Choosing either one closes the list, as do the close handler and a new selection
 * on the paper.
 */
import { useEffect, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { Swatch } from '../../editor/panels/Swatch';
import { textsOf } from '../../i18n';
import { arrowKeys, corners, shadows, sideKeys, space, useCloseHandler, useTheme } from '../../kit';
import type { Choice } from './inks';
import { Dot } from './ToolBar';

const text = textsOf('InkScreen');
/**
 * Counted from 1 for the labels and the thickness of the rings, while the choice counts from 0.
 * Stroke 3 is size 2 and has a ring 6 wide.
 */
const strokes = [1, 2, 3, 4, 5] as const;

interface Props {
  colors: readonly string[];
  choice: Choice;
  hasElementsSelected: boolean;
  /** Draws the picker horizontally if the window is too low. */
  compact: boolean;
  onSelectColor(color: string): void;
  onSelectStroke(size: number): void;
}
/** A dot that opens into all colours and strokes. */
export function ModifierPicker(props: Props) {
  const { colors, choice, hasElementsSelected, compact, onSelectColor, onSelectStroke } = props;
  const { formattingBar } = useTheme();
  const [isOpen, setOpen] = useState(false);
  useCloseHandler(isOpen, () => setOpen(false));
  // Runs when a selection appears, not while it lasts, so the list can be opened again to recolour
  // the selected marks.
  useEffect(() => {
    if (hasElementsSelected) setOpen(false);
  }, [hasElementsSelected]);
  const ground = { backgroundColor: formattingBar.backgroundColor };
  if (!isOpen)
    return (
      <Pressable
        role="button"
        aria-expanded={false}
        accessibilityLabel={text('inkColorAndWidth')}
        onPress={() => setOpen(true)}
        style={[styles.island, styles.closed, ground]}
      >
        <Dot color={choice.color} size={34} />
      </Pressable>
    );
  // Keep the chosen colour at the place where the closed picker has shown it.
  const inOrder = [...colors.filter((color) => color !== choice.color), choice.color];
  // Upright, the colours come first and then the strokes from 5 down to 1. Sideways, everything is
  // reversed: strokes 1 to 5, then green, blue, red. The chosen colour thus lies next to the
  // broadest stroke in both.
  const swatches = (compact ? inOrder.toReversed() : inOrder).map((color) => (
    <Swatch
      key={color}
      color={color}
      isOutlined
      isMarked={color === choice.color}
      onPress={() => {
        onSelectColor(color);
        setOpen(false);
      }}
    />
  ));
  const sizes = (compact ? strokes : strokes.toReversed()).map((stroke) => (
    <Pressable
      key={stroke}
      role="radio"
      accessibilityLabel={text('inkWidth', { SIZE: stroke })}
      aria-checked={stroke === choice.size + 1}
      onPress={() => {
        // Back to counting from 0, as the choice does.
        onSelectStroke(stroke - 1);
        setOpen(false);
      }}
      style={[
        styles.stroke,
        { borderColor: stroke === choice.size + 1 ? formattingBar.activeIconColor : 'transparent' },
      ]}
    >
      <View style={[styles.ring, { borderColor: formattingBar.iconColor, borderWidth: 2 * stroke }]} />
    </Pressable>
  ));
  // The arrow keys follow the direction in which the list runs.
  return (
    <View
      {...(compact ? sideKeys : arrowKeys)}
      role="radiogroup"
      aria-label={text('inkColorAndWidth')}
      style={[styles.island, styles.open, ground]}
    >
      <ScrollView
        horizontal={compact}
        showsVerticalScrollIndicator={false}
        showsHorizontalScrollIndicator={false}
      >
        {compact ? [...sizes, ...swatches] : [...swatches, ...sizes]}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  island: {
    position: 'absolute',
    end: space.md,
    bottom: space.md,
    padding: space.xs,
    borderRadius: corners.round,
    alignItems: 'center',
    ...shadows.low,
  },
  closed: { width: 48, height: 48, justifyContent: 'center' },
  open: { maxHeight: '96%', maxWidth: '94%' },
  stroke: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: corners.round,
  },
  ring: { width: 30, height: 30, borderRadius: corners.round },
});
