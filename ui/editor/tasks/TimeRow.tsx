/*
 * Shows the time of a date in an editable field, or a button that adds one while the whole day
 * counts. It keeps no choice itself: the caller owns the value and the switch, and learns of
 * changes through the callbacks.
 */
import { useRef } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  barMargin,
  ClockIcon,
  CloseIcon,
  HalcyonText,
  HeaderImageButton,
  looks,
  space,
  TimeField,
  useFocusOfSteps,
  useTheme,
} from '../../kit';

const text = textsOf('Tasks');

interface Props {
  /** Only its time counts. */
  value: Date;
  /** False for the whole day. */
  hasTime: boolean;
  /**
   * The pickers put this Date straight into their state, so it must carry the right day as well as
   * the new time.
   */
  onChange(value: Date): void;
  /** Absent where a time is needed. */
  onToggle?: (hasTime: boolean) => void;
}
export function TimeRow({ value, hasTime, onChange, onToggle }: Props) {
  const { primaryColor } = useTheme();
  const row = useRef<View>(null);
  // Called before the early return, since hooks must run in the same order on each render. Both
  // branches attach the ref.
  useFocusOfSteps(row, hasTime);
  if (!hasTime)
    return (
      <View ref={row}>
        <Pressable role="button" onPress={() => onToggle?.(true)} style={styles.row}>
          <ClockIcon />
          <HalcyonText style={looks.name}>{text('addTime')}</HalcyonText>
        </Pressable>
      </View>
    );
  // The visible name is hidden from screen readers because the field has the same text as its
  // label.
  return (
    <View ref={row} style={[styles.row, styles.wrapping]}>
      <ClockIcon />
      <HalcyonText aria-hidden style={[looks.name, styles.label]}>
        {text('time')}
      </HalcyonText>
      <View style={styles.field}>
        <TimeField
          accessibilityLabel={text('time')}
          value={value}
          onChange={onChange}
          style={{ color: primaryColor, fontSize: looks.name.fontSize, minHeight: 44 }}
        />
        {onToggle ? (
          <HeaderImageButton
            image={CloseIcon}
            accessibilityLabel={text('removeTime')}
            onPress={() => onToggle(false)}
          />
        ) : null}
      </View>
    </View>
  );
}

/**
 * The automatic margin keeps the field at the end of its line, also when it has wrapped.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingStart: space.lg,
    paddingEnd: barMargin,
  },
  /** With large fonts, the field is below its name. */
  wrapping: { flexWrap: 'wrap', rowGap: 0 },
  label: { flexGrow: 1, flexShrink: 1 },
  field: { flexDirection: 'row', alignItems: 'center', gap: space.lg, marginStart: 'auto' },
});
