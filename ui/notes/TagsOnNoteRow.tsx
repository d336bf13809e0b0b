import { memo, useMemo, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { HalcyonText, useFontScale, useTheme } from '../kit';
import { fitTags, smallestTagPill } from './tagLine';

interface PillProps {
  label: string;
  setPillWidth?: (width: number) => void;
  truncateSize?: number;
  isHidden?: boolean;
  useSecondaryColor?: boolean;
}
export function IndividualTagPill({
  label,
  setPillWidth,
  truncateSize,
  isHidden,
  useSecondaryColor,
}: PillProps) {
  const { tagBackgroundColor, tagSecondaryBackgroundColor, tagTextColor } = useTheme().notelist;
  return (
    <View
      onLayout={setPillWidth && (({ nativeEvent }) => setPillWidth(nativeEvent.layout.width))}
      style={[
        styles.pill,
        {
          maxWidth: truncateSize,
          opacity: isHidden ? 0 : 1,
          backgroundColor: useSecondaryColor ? tagSecondaryBackgroundColor : tagBackgroundColor,
        },
      ]}
    >
      <HalcyonText numberOfLines={1} style={[styles.label, { color: tagTextColor }]}>
        {label}
      </HalcyonText>
    </View>
  );
}

/** How wide the pills are. They look the same in every row, so each label is measured once. */
const measured = new Map<string, number>();

interface Props {
  tags: readonly { label: string }[];
  paddingLeft?: number;
  paddingTop?: number;
  useSecondaryColor?: boolean;
}
/** One line of tags, and how many more there are. */
export const TagsOnNoteRow = memo(function TagsOnNoteRow({
  tags,
  paddingLeft = 0,
  paddingTop = 0,
  useSecondaryColor,
}: Props) {
  const { tagTextColor } = useTheme().notelist;
  const fontScale = useFontScale();
  const [lineWidth, setLineWidth] = useState<number>();
  const [counterWidth, setCounterWidth] = useState<number>();
  const [, setMeasurements] = useState(0);
  const labels = useMemo(
    () => tags.map(({ label }) => label).sort((a, b) => (a < b ? -1 : a > b ? 1 : 0)),
    [tags],
  );
  const keyOf = (label: string) => `${fontScale} ${label}`;
  const isReady = lineWidth !== undefined && counterWidth !== undefined && labels.length > 0;
  const line = isReady
    ? fitTags(
        labels.map((label) => measured.get(keyOf(label))),
        lineWidth - paddingLeft,
        counterWidth,
      )
    : undefined;
  const take = (label: string) => (width: number) => {
    if (measured.get(keyOf(label)) === width) return;
    measured.set(keyOf(label), width);
    setMeasurements((count) => count + 1);
  };
  const widthOf = (set: (width: number) => void) => (event: LayoutChangeEvent) =>
    set(event.nativeEvent.layout.width);
  const look = { useSecondaryColor, isHidden: line?.isMeasuring };
  const rest = `+${line?.overflow ?? 0}`;
  return (
    <View onLayout={widthOf(setLineWidth)} style={[styles.line, { paddingLeft, paddingTop }]}>
      {line &&
        labels
          .slice(0, line.count)
          .map((label) => (
            <IndividualTagPill key={label} label={label} setPillWidth={take(label)} {...look} />
          ))}
      {line?.cutTo !== undefined && (
        <IndividualTagPill key="cut" label={labels[line.count]!} truncateSize={line.cutTo} {...look} />
      )}
      <View
        onLayout={widthOf(setCounterWidth)}
        aria-hidden={!line?.overflow}
        style={[styles.counter, { opacity: line?.overflow && !line.isMeasuring ? 1 : 0 }]}
      >
        <HalcyonText numberOfLines={1} style={[styles.label, { color: tagTextColor }]}>
          {rest}
        </HalcyonText>
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  line: { flex: 1, flexDirection: 'row', alignItems: 'center', overflow: 'hidden' },
  pill: {
    minWidth: smallestTagPill,
    flexShrink: 0,
    marginHorizontal: 1,
    paddingHorizontal: 7,
    borderRadius: 9,
  },
  label: { fontSize: 12, lineHeight: 18, textAlign: 'center' },
  counter: { minWidth: 21, paddingLeft: 4 },
});
