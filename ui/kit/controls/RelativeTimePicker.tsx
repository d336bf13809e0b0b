/*
 * Lets the user choose a duration with two scrolling wheels, and converts a unit to milliseconds.
 * The picker holds no value of its own: it builds the rows from its props, and a wheel reports the
 * row at which it stops through a callback. A changed prop then makes that wheel turn to the new
 * value. Such a turn causes the same scroll events as a finger, so each wheel keeps a goal, and a
 * turn that reaches its goal isn't reported.
 */
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useLatest } from '../../base/timing';
import { I18NTable, translate } from '../../i18n';
import { HalcyonText } from '../text';
import { looks } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

/** The unit; each value is also the key of its text. */
export const RelativeTimeType = {
  Days: 'relativeTimeDays',
  Hours: 'relativeTimeHours',
  Minutes: 'relativeTimeMinutes',
} as const;
export type RelativeTimeType = (typeof RelativeTimeType)[keyof typeof RelativeTimeType];

/**
 * Both limits are included and set the rows of the number wheel: minutes run from 0 to 90, which
 * makes 91 rows.
 */
const units: Record<RelativeTimeType, { milliseconds: number; min: number; max: number }> = {
  [RelativeTimeType.Days]: { milliseconds: 86_400_000, min: 1, max: 28 },
  [RelativeTimeType.Hours]: { milliseconds: 3_600_000, min: 1, max: 24 },
  [RelativeTimeType.Minutes]: { milliseconds: 60_000, min: 0, max: 90 },
};
/** Nothing for a unit that isn't known. */
const unitOf = (type: RelativeTimeType): (typeof units)[RelativeTimeType] | undefined =>
  Object.hasOwn(units, type) ? units[type] : undefined;
export const getMillisecondsFromType = (type: RelativeTimeType) => unitOf(type)?.milliseconds;

/**
 * Two marker positions and one row, 2 * 68 + 39 = 175, so the row between the lines is in the
 * middle. Change the three together.
 */
export const PICKER_HEIGHT = 175;
export const PICKER_ITEM_HEIGHT = 39;
/** The space between the two lines is exactly one row. */
export const MARKER_POSITION = 68;
export const GRADIENT_STEP = 0.04;
const SETTLE_AFTER_MS = 150;

interface WheelItem<Value> {
  /**
   * Must be unique in its list, as it is the row's key and is used to find the row.
   */
  value: Value;
  text: string;
}
interface ListProps<Value> {
  data: readonly WheelItem<Value>[];
  value: Value;
  onChange(value: Value): void;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
}

interface Wheel {
  offset: number;
  isDragging: boolean;
  /** The position to which the wheel is turning by itself. Null when it has arrived or was touched. */
  goal: number | null;
  /** The position at the last check. */
  seen: number;
}

/** A wheel that follows `value`, and reports the row at which the user stops it. */
export function RelativeTimePickerList<Value extends string | number>({
  data,
  value,
  onChange,
  style,
  accessibilityLabel,
}: ListProps<Value>) {
  const { textColor } = useTheme().relativeTimePicker;
  const scroller = useRef<ScrollView>(null);
  const wheel = useRef<Wheel>({ offset: 0, isDragging: false, goal: null, seen: 0 }).current;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // The timer may fire after a later render, so it reads the rows and the callback from here.
  const latest = useLatest({ data, onChange });

  const scrollTo = useCallback(
    (index: number) => {
      // With the padding above the rows, row 3 is between the lines at offset 3 * 39 = 117. The
      // goal is set first, so that the scroll events are known as the wheel's own.
      wheel.goal = PICKER_ITEM_HEIGHT * index;
      scroller.current?.scrollTo({ y: wheel.goal, animated: true });
    },
    [wheel],
  );
  useEffect(() => {
    const index = data.findIndex((item) => item.value === value);
    // A value without a row goes to the last row, but 0 goes to the first. If 45 minutes become
    // hours, 45 isn't found among 1 to 24, so the wheel turns to index 23, the row 24.
    scrollTo(index >= 0 ? index : value === 0 ? 0 : data.length - 1);
  }, [data, value, scrollTo]);
  useEffect(() => () => clearTimeout(timer.current), []);

  const settle = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      const { data: rows, onChange: report } = latest.current;
      // Letting go starts a new check, so nothing is lost by leaving here during a touch.
      if (wheel.isDragging || rows.length === 0) return;
      const { goal, offset, seen } = wheel;
      wheel.seen = offset;
      // Arrived, give or take a pixel. Without this return, a value set by the owner would be
      // reported back to it.
      if (goal !== null && Math.abs(offset - goal) < 1) {
        wheel.goal = null;
        return;
      }
      // On a busy device, the wheel may stop on its way. The user hasn't chosen that row.
      if (goal !== null && offset !== seen) return settle();
      // Offset 100 gives 100 / 39 = 2.56, so row 3. A wheel pulled beyond its ends can have an
      // offset outside the rows, hence the limits below.
      const nearest = Math.round(offset / PICKER_ITEM_HEIGHT);
      const index = Math.min(Math.max(0, nearest), rows.length - 1);
      report(rows[index]!.value);
      // Turns the rest of the way, here from 100 to 117. The effect doesn't do this if the owner
      // keeps its old value.
      scrollTo(index);
    }, SETTLE_AFTER_MS);
  };
  // A touch drops the goal, so the place where the user leaves the wheel counts as a choice.
  // Letting go must start the check itself, because a scroll event may not follow.
  const drag = (isDragging: boolean) => () => {
    wheel.isDragging = isDragging;
    wheel.goal = null;
    if (!isDragging) settle();
  };
  return (
    <ScrollView
      ref={scroller}
      accessibilityLabel={accessibilityLabel}
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        wheel.offset = nativeEvent.contentOffset.y;
        settle();
      }}
      onScrollBeginDrag={drag(true)}
      onScrollEndDrag={drag(false)}
      // A finger may rest on the wheel without a drag event.
      onTouchStart={drag(true)}
      onTouchEnd={drag(false)}
      contentContainerStyle={[styles.rows, style]}
    >
      {data.map((item) => (
        <View key={String(item.value)} style={styles.row}>
          <HalcyonText allowFontScaling={false} style={{ ...styles.text, color: textColor }}>
            {item.text}
          </HalcyonText>
        </View>
      ))}
    </ScrollView>
  );
}

interface PickerProps {
  amount: number;
  type: RelativeTimeType;
  onChangeAmount(amount: number): void;
  onChangeType(type: RelativeTimeType): void;
}
const order = [RelativeTimeType.Minutes, RelativeTimeType.Hours, RelativeTimeType.Days];
/**
 * 25 strips, one pixel high each. At the top edge their opacity falls from 0.96 to 0, and at the
 * bottom edge it rises from 0.04 to 1, so the rows fade towards both edges.
 */
const stripes = Array.from({ length: 1 / GRADIENT_STEP }, (_, i) => i);

/** Chooses a duration, such as thirty minutes, with a wheel for the number and one for the unit. */
export function RelativeTimePicker({ amount, type, onChangeAmount, onChangeType }: PickerProps) {
  const { bgPrimaryColor, relativeTimePicker } = useTheme();
  // Memoised because a wheel turns to its value again whenever it gets another array. Otherwise a
  // render of the picker could interrupt the user's scrolling.
  const amounts = useMemo(() => {
    const { min, max } = units[type];
    return Array.from({ length: max - min + 1 }, (_, i) => ({ value: min + i, text: String(min + i) }));
  }, [type]);
  const types = useMemo(
    () =>
      order.map((value) => ({
        value,
        // In some languages, these texts contain the number, but that is on the other wheel.
        text: translate(I18NTable.HalcyonUIComponents, value, { N: amount }).replace(`${amount} `, ''),
      })),
    [amount],
  );
  const line = { backgroundColor: relativeTimePicker.selectionLineColor };
  return (
    <View style={[styles.picker, { backgroundColor: bgPrimaryColor }]}>
      <View style={styles.wheel}>
        <RelativeTimePickerList data={amounts} value={amount} onChange={onChangeAmount} style={styles.end} />
      </View>
      <View style={styles.wheel}>
        <RelativeTimePickerList data={types} value={type} onChange={onChangeType} />
      </View>
      <View style={[styles.line, { top: MARKER_POSITION }, line]} />
      <View style={[styles.line, { bottom: MARKER_POSITION }, line]} />
      {stripes.map((i) => (
        <View
          key={i}
          style={[
            styles.stripe,
            { top: i, opacity: 1 - GRADIENT_STEP * (i + 1), backgroundColor: bgPrimaryColor },
          ]}
        />
      ))}
      {stripes.map((i) => (
        <View
          key={i}
          style={[
            styles.stripe,
            {
              bottom: stripes.length - 1 - i,
              opacity: GRADIENT_STEP * (i + 1),
              backgroundColor: bgPrimaryColor,
            },
          ]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  picker: { flexDirection: 'row', height: PICKER_HEIGHT, overflow: 'hidden' },
  wheel: { flex: 1 },
  rows: { minHeight: PICKER_HEIGHT + 2 * PICKER_ITEM_HEIGHT, paddingVertical: MARKER_POSITION },
  row: { height: PICKER_ITEM_HEIGHT, paddingHorizontal: 20, justifyContent: 'center' },
  text: { ...looks.heading, fontWeight: 'normal' },
  end: { alignItems: 'flex-end' },
  line: { position: 'absolute', start: 0, end: 0, height: 2, pointerEvents: 'none' },
  stripe: { position: 'absolute', start: 0, end: 0, height: 1, pointerEvents: 'none' },
});
