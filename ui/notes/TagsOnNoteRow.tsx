/*
 * Lays out a note's tags in one line, cutting or counting those that don't fit. The line's width
 * comes from the caller, from its own layout, or from an earlier line in the same place; with the
 * text widths it goes to fitTags, whose answer says how many pills are shown, where one is cut and
 * how many are left over. While that answer is still measuring, the pills are drawn at opacity 0
 * and the typeface is loaded, after which the line renders again.
 */
import { memo, useEffect, useMemo, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { corners, HalcyonText, space, useFontScale, useTheme } from '../kit';
import { pillLook } from './NoteListExtraInfoPill';
import { fitTags, smallestTagPill } from './tagLine';
import { loadTypeface, textWidth } from './textWidth';

interface PillProps {
  label: string;
  truncateSize?: number;
  isHidden?: boolean;
  useSecondaryColor?: boolean;
}
function IndividualTagPill({ label, truncateSize, isHidden, useSecondaryColor }: PillProps) {
  const { tagBackgroundColor, tagSecondaryBackgroundColor, tagTextColor } = useTheme().notelist;
  return (
    <View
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

const { fontSize } = pillLook;
const padding = 7;
const between = 1;
const smallestCounter = 21;
/**
 * Outlives the components, so rows mounted later start with a width. Neither an empty place nor a
 * width of 0 is stored.
 */
const lineWidths = new Map<string, number>();

interface Props {
  tags: readonly { label: string }[];
  paddingStart?: number;
  paddingTop?: number;
  useSecondaryColor?: boolean;
  /** Pass it where it can be worked out: then nothing is measured, and the tags come with the rest of the row. */
  width?: number;
  /** Lines in equal places are equally wide: only the first of them is measured. */
  place?: string;
}
/** One line of tags, and how many more there are. */
export const TagsOnNoteRow = memo(function TagsOnNoteRow({
  tags,
  paddingStart = 0,
  paddingTop = 0,
  useSecondaryColor,
  width,
  place = '',
}: Props) {
  const { tagTextColor } = useTheme().notelist;
  const fontScale = useFontScale();
  const size = fontSize * fontScale;
  const [ownWidth, setOwnWidth] = useState<number>();
  // Undefined until something is known; then no pills are drawn, and the first layout supplies
  // ownWidth.
  const lineWidth = width ?? ownWidth ?? lineWidths.get(place);
  const [, setIsLoaded] = useState(false);
  // map makes a new array, so the sort leaves the caller's tags alone. The comparison is by
  // character code: Z comes before a.
  const labels = useMemo(
    () => tags.map(({ label }) => label).sort((a, b) => (a < b ? -1 : a > b ? 1 : 0)),
    [tags],
  );
  // A missing text width is passed on to fitTags as it is. A text 40 wide gives 40 + 2 * 7 = 54,
  // unless smallestTagPill is more.
  const widthOf = (label: string) => {
    const width = textWidth(label, size);
    return width && Math.max(smallestTagPill, width + 2 * padding);
  };
  // Reserves room for the total, since the overflow is known only after fitting: with 12 tags it
  // measures +12 even if +9 is shown.
  const counterWidth = Math.max(smallestCounter, 4 + (textWidth(`+${labels.length}`, size) ?? 0));
  const line =
    lineWidth === undefined || labels.length === 0
      ? undefined
      : fitTags(labels.map(widthOf), lineWidth - paddingStart, counterWidth, fontScale);
  const isMeasuring = line?.isMeasuring ?? false;
  // The state's value isn't read; setting it only causes the render that measures again.
  useEffect(() => {
    if (isMeasuring) void loadTypeface(labels.join('')).then(() => setIsLoaded(true));
  }, [isMeasuring, labels]);
  const look = { useSecondaryColor, isHidden: isMeasuring };
  const rest = `+${line?.overflow}`;
  // The first tag is always shown, cut if necessary.
  const widest = lineWidth && lineWidth - paddingStart - 2 * between - (line?.overflow ? counterWidth : 0);
  const measure = ({ nativeEvent }: LayoutChangeEvent) => {
    const { width: measured } = nativeEvent.layout;
    // Below another screen a list isn't laid out, and its width is 0.
    if (!measured) return;
    // Lines mounted later in this place take the width from here; this one keeps its onLayout and
    // follows later changes itself.
    if (place) lineWidths.set(place, measured);
    setOwnWidth(measured);
  };
  return (
    <View
      // Only an element that had `onLayout` when it was mounted reports its width.
      key={place}
      onLayout={ownWidth === undefined && lineWidth !== undefined ? undefined : measure}
      style={[styles.line, { paddingStart, paddingTop }]}
    >
      {line &&
        labels
          .slice(0, line.count)
          .map((label) => <IndividualTagPill key={label} label={label} truncateSize={widest} {...look} />)}
      {line?.cutTo !== undefined && (
        <IndividualTagPill key="cut" label={labels[line.count]!} truncateSize={line.cutTo} {...look} />
      )}
      {line !== undefined && line.overflow > 0 && !isMeasuring && (
        <HalcyonText numberOfLines={1} style={[styles.label, styles.counter, { color: tagTextColor }]}>
          {rest}
        </HalcyonText>
      )}
    </View>
  );
});

const styles = StyleSheet.create({
  line: { flex: 1, flexDirection: 'row', alignItems: 'center', overflow: 'hidden' },
  pill: {
    minWidth: smallestTagPill,
    flexShrink: 0,
    marginHorizontal: between,
    paddingHorizontal: padding,
    borderRadius: corners.round,
  },
  label: { ...pillLook, textAlign: 'center' },
  counter: { minWidth: smallestCounter, paddingStart: space.xs },
});
