/*
 * Lays the same text out twice: visibly at a computed scale, and unseen at full size in a box
 * squeezed to the longest word. The widths of the available room and of that box land in one state
 * object, and their ratio sets the visible size. Because the unseen copy stays at scale 1,
 * shrinking the visible one doesn't feed back into the measurement.
 */
import { useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { FormattedMessage, fonts, HalcyonText, useTheme } from '../../../kit';

const FONT_SIZE = 36;

/** In large type, but small enough that the longest word fits on a line. */
export function StatText({ text, highlightColor }: { text: string; highlightColor: string }) {
  const { cardTextColor } = useTheme().gamificationStats;
  const [widths, setWidths] = useState({ room: 0, longestWord: 0 });
  // Makes the layout handler for one of the two widths. For an unchanged width it returns the old
  // object, so React sees no new state.
  const measure =
    (name: keyof typeof widths) =>
    ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
      setWidths((old) => (old[name] === layout.width ? old : { ...old, [name]: layout.width }));
  // A room of 0 means not measured yet, so the text starts at full size. With a room of 180 and a
  // longest word of 358 the scale is 179 / 358 = 0.5, so 36 becomes 18.
  const { room, longestWord } = widths;
  // A point less than the room, in case widths were rounded.
  const scale = room && longestWord > room ? (room - 1) / longestWord : 1;
  const tags = {
    highlight: (enclosed: string) => (
      <HalcyonText style={[fonts.main.semiBoldItalic, { color: highlightColor }]}>{enclosed}</HalcyonText>
    ),
  };
  const look = (size: number) => [
    fonts.main.bold,
    { fontSize: FONT_SIZE * size, lineHeight: (FONT_SIZE + 4) * size, color: cardTextColor },
  ];
  return (
    <View onLayout={measure('room')}>
      <FormattedMessage text={text} tags={tags} style={look(scale)} />
      <View aria-hidden style={styles.unseen}>
        <View style={styles.asNarrowAsCanBe} onLayout={measure('longestWord')}>
          <FormattedMessage text={text} tags={tags} style={look(1)} />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  unseen: { position: 'absolute', width: 0, height: 0, overflow: 'hidden', opacity: 0 },
  asNarrowAsCanBe: { width: 'min-content' as never },
});
