/*
 * Lays out template items in a row that scrolls sideways, and draws a single item as a disc with
 * an icon, a title and a line below. The row leaves drawing to its caller through `render`, so the
 * item component can be given a press handler there. Neither keeps state: which item is chosen
 * comes in with the item's `focused`.
 */
import type { ReactElement } from 'react';
import { Fragment } from 'react';
import { Pressable, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import {
  barFontScale,
  Colors,
  Disc,
  fonts,
  HalcyonText,
  space,
  useResponsiveStylesheet,
  useTheme,
} from '../../kit';
import type { MicrotemplateItem } from './items';

/**
 * Keys name the size classes a value is for. In a window compact both ways, two keys of
 * `paddingTop` fit, but both say 14, so their order doesn't matter.
 */
const sheet = {
  row: {
    width: { compactX: '100%', regularX: '75%' },
    paddingTop: { compactX: 14, compactY: 14, regularXRegularY: 28 },
    paddingBottom: { compactXRegularY: 14, compactY: 28, regularXRegularY: 42 },
  },
} as const;

interface RowProps {
  items: readonly MicrotemplateItem[];
  /**
   * The result needs no key, as the row wraps it in a keyed fragment.
   */
  render(item: MicrotemplateItem): ReactElement;
  /**
   * Applied last, so it overrides the row's own width, padding and background.
   */
  forwardedStyles?: StyleProp<ViewStyle>;
}
/** Kinds of notes, side by side. */
export function MicrotemplateToolbar({ items, render, forwardedStyles }: RowProps) {
  const { bgPrimaryColor } = useTheme();
  const sized = useResponsiveStylesheet(sheet);
  return (
    <View style={[styles.row, sized.row, { backgroundColor: bgPrimaryColor }, forwardedStyles]}>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.items}>
        {items.map((item) => (
          <Fragment key={item.key}>{render(item)}</Fragment>
        ))}
      </ScrollView>
    </View>
  );
}

interface ItemProps {
  item: MicrotemplateItem;
  onPress(): void;
  /** Only the chosen one is filled, and underlined; else all are. */
  whiteIconOnlyWhenFocus?: boolean;
}
export function MicrotemplateToolbarItem({ item, onPress, whiteIconOnlyWhenFocus = false }: ItemProps) {
  const { actionMenu, list, primaryColor } = useTheme();
  const { title, icon: Icon, focused = false } = item;
  // Without `whiteIconOnlyWhenFocus`, each item is lit and none is chosen, whatever `focused`
  // says. With it, a focused item is both and the others are neither.
  const isLit = !whiteIconOnlyWhenFocus || focused;
  const isChosen = whiteIconOnlyWhenFocus && focused;
  // `aria-pressed` is left out where there is no choice to make, so the item is announced as a
  // plain button and not as a toggle.
  return (
    <Pressable
      role="button"
      aria-pressed={whiteIconOnlyWhenFocus ? focused : undefined}
      onPress={onPress}
      style={styles.item}
    >
      <Disc
        size={35}
        style={[
          styles.circle,
          { borderColor: isLit ? Colors.QuilldexGreen : primaryColor },
          isLit && { backgroundColor: Colors.QuilldexGreen },
        ]}
      >
        <Icon size={20} color={isLit ? Colors.White : primaryColor} />
      </Disc>
      <HalcyonText
        look="body"
        maxFontSizeMultiplier={barFontScale}
        style={[
          styles.title,
          isChosen && fonts.main.semiBold,
          { color: isLit ? actionMenu.textColor : list.subtitleColor },
        ]}
      >
        {title}
      </HalcyonText>
      <View style={[styles.line, isChosen && { backgroundColor: primaryColor }]} />
    </Pressable>
  );
}

/**
 * `line` takes up its height even when uncoloured, so choosing an item doesn't move the layout.
 * `flexGrow` spreads a few items over the row, while more scroll: four need at least 4 * 90 = 360.
 */
const styles = StyleSheet.create({
  row: { alignSelf: 'center' },
  items: { flexGrow: 1, justifyContent: 'space-evenly' },
  item: { minWidth: 90, paddingHorizontal: space.xs, alignItems: 'center', gap: space.xs },
  circle: { borderWidth: 1.5 },
  title: { textAlign: 'center' },
  line: { width: 44, height: 2 },
});
