/*
 * Lays out one pressable row: a picture at the start, then a label whose matching letters stand
 * out. It holds no state and leaves both the choice of picture and the effect of a press to its
 * caller.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { withoutAccents } from '../../../data';
import {
  fonts,
  GrowingIcons,
  Highlighter,
  space,
  testID,
  useIsTypeLarge,
  usePlaceRowHeight,
  useTheme,
} from '../../../kit';

interface Props {
  /** An icon, or a person's picture. */
  picture: ReactNode;
  label: string;
  /**
   * When this is empty or absent, no words are searched for and the whole label takes the title
   * colour. Otherwise the label takes the subtitle colour, and just the matches are bold in the
   * title colour.
   */
  highlighted?: string;
  showDivider?: boolean;
  id?: string;
  onPress(): void;
}
/** One suggestion for what is being typed, with the matching letters in bold. */
export function SuggestionLine({ picture, label, highlighted, showDivider = true, id, onPress }: Props) {
  const { list } = useTheme();
  // Large type gets two lines for the label instead of one.
  const isLarge = useIsTypeLarge();
  // Used as a minimum, not a fixed height, so that a label of two lines can make the row taller.
  const minHeight = usePlaceRowHeight();
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { minHeight },
        pressed && { backgroundColor: list.highlightColor },
      ]}
      {...testID(id)}
    >
      <View style={styles.picture}>
        <GrowingIcons>{picture}</GrowingIcons>
      </View>
      <View
        style={[styles.label, showDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor }]}
      >
        <Highlighter
          look="name"
          numberOfLines={isLarge ? 2 : 1}
          textToHighlight={label}
          searchWords={highlighted ? [highlighted] : []}
          sanitize={withoutAccents}
          highlightStyle={[fonts.main.bold, { color: list.titleColor }]}
          style={{ color: highlighted ? list.subtitleColor : list.titleColor }}
        />
      </View>
    </Pressable>
  );
}

/**
 * The label stretches to the row's full height although the row centres its children, which puts
 * the divider at the bottom edge of the row and not right beneath the text.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingStart: space.lg },
  picture: { minWidth: 24, alignItems: 'center' },
  label: {
    flex: 1,
    alignSelf: 'stretch',
    justifyContent: 'center',
    marginStart: space.lg,
    paddingVertical: space.sm,
    paddingEnd: space.lg,
  },
});
