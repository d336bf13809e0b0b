/*
 * Draws a card with a round icon, a label and, if known, a count in brackets. It sits in the same
 * CardFrame as the other cards, so it matches their size. What a press does is left to the caller.
 */
import { StyleSheet, View } from 'react-native';
import { Disc, fonts, HalcyonText, type IconComponent, looks, space, useTheme } from '../../kit';
import { CardFrame } from './CardFrame';

/**
 * Turns 12 into "(12)". LastCard leaves out only an undefined count, so 0 is shown as "(0)".
 */
export const inBrackets = (count: number): string => `(${count})`;

interface Props {
  isNotebook?: boolean;
  Icon: IconComponent;
  label: string;
  /** How many there are in all. */
  count?: number | undefined;
  onPress(): void;
}
/** The card at the end of a row, which opens the complete list or creates something new. */
export function LastCard({ isNotebook, Icon, label, count, onPress }: Props) {
  const { list, textColor } = useTheme();
  return (
    <CardFrame isNotebook={isNotebook} onPress={onPress}>
      <View style={styles.content}>
        <Disc size={50} style={styles.circle}>
          <Icon size={30} color="#FFFFFF" />
        </Disc>
        <View style={styles.texts}>
          <HalcyonText style={[fonts.main.semiBold, styles.label, { color: textColor }]}>{label}</HalcyonText>
          {count !== undefined && (
            <HalcyonText look="body" style={{ color: list.subtitleColor }}>
              {inBrackets(count)}
            </HalcyonText>
          )}
        </View>
      </View>
    </CardFrame>
  );
}

/**
 * The texts may wrap, so the count moves to a second line when a long label leaves no room beside
 * it.
 */
const styles = StyleSheet.create({
  content: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space.sm, gap: space.md },
  circle: { backgroundColor: '#0E7C4A' },
  texts: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
  },
  label: { ...looks.name, maxWidth: '92%', textAlign: 'center' },
});
