/*
 * Shows the sizes and colours for the current tool in a panel at the bottom edge. It holds no
 * state: what is marked comes from the choice, and each press reports only the part that changed,
 * which the caller merges. It stays open after a press, so that a size and a colour can be chosen
 * one after the other.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { Swatch } from '../../editor/panels/Swatch';
import { textsOf } from '../../i18n';
import { corners, HalcyonText, shadows, sideKeys, space, useCloseHandler, useTheme } from '../../kit';
import { type Choice, dotSizes } from './inks';
import { Dot } from './ToolBar';

const text = textsOf('InkScreen');

interface Props {
  /**
   * Each cell is 200 / count percent wide, which puts an even number in two rows: ten colours get
   * 20% each, five to a row. The list must not contain a colour twice, since the colour is also
   * the key.
   */
  colors: readonly string[];
  /** What the sizes are called, from the finest to the broadest. */
  sizes: readonly string[];
  choice: Choice;
  onChoice(choice: Partial<Choice>): void;
  onClose(): void;
}
/** The colours and sizes of a sketch's tool, above the tools. */
export function InkSheet({ colors, sizes, choice, onChoice, onClose }: Props) {
  const { formattingBar, notelist, selectionColor } = useTheme();
  // Active as long as the panel is mounted, so the caller must mount it only while it is open.
  useCloseHandler(true, onClose);
  return (
    <View
      role="group"
      aria-label={text('inkColorAndWidth')}
      style={[styles.sheet, { backgroundColor: formattingBar.backgroundColor }]}
    >
      <View {...sideKeys} role="radiogroup" aria-label={text('inkWidths')} style={styles.row}>
        {dotSizes.map((size, i) => {
          // The choice holds the position among the dot sizes, not the size itself. Position 0 is
          // read out as width 1.
          const isOn = i === choice.size;
          return (
            <Pressable
              key={size}
              role="radio"
              accessibilityLabel={text('inkWidth', { SIZE: i + 1 })}
              aria-checked={isOn}
              onPress={() => onChoice({ size: i })}
              style={[styles.size, isOn && { backgroundColor: notelist.selectedRowColor }]}
            >
              <View style={styles.dot}>
                <Dot color={isOn ? selectionColor : formattingBar.iconColor} size={size * 0.75} />
              </View>
              <HalcyonText look="small">{sizes[i]}</HalcyonText>
            </Pressable>
          );
        })}
      </View>
      <View {...sideKeys} role="radiogroup" aria-label={text('inkColors')} style={styles.row}>
        {colors.map((color) => (
          <View key={color} style={[styles.cell, { width: `${200 / colors.length}%` }]}>
            <Swatch
              color={color}
              isOutlined
              isMarked={color === choice.color}
              onPress={() => onChoice({ color })}
            />
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * A size takes a fifth of the row, so five fit side by side and more would wrap.
 */
const styles = StyleSheet.create({
  sheet: {
    position: 'absolute',
    start: 0,
    end: 0,
    bottom: 0,
    alignItems: 'center',
    gap: space.lg,
    padding: space.lg,
    borderTopLeftRadius: corners.panel,
    borderTopRightRadius: corners.panel,
    ...shadows.sheet,
  },
  row: { width: '100%', maxWidth: 420, flexDirection: 'row', flexWrap: 'wrap', rowGap: space.sm },
  size: {
    width: '20%',
    minHeight: 60,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: corners.card,
  },
  dot: { height: 28, justifyContent: 'center' },
  cell: { alignItems: 'center' },
});
