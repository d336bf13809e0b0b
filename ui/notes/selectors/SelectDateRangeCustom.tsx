/*
 * Shows a bottom sheet with two day fields, one for each end of a range. The screen holds both
 * times and which field is open, starting from its navigation parameters. Setting a day first
 * calls the matching callback from the parameters and then updates the screen, so there is no
 * separate step to confirm. The close button only asks the sheet to close, and the screen is
 * popped once the sheet reports that it has.
 */
import { useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { DatePicker } from '../../../host/web/DatePicker';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { formatDateNumeric } from '../../data/dateTexts';
import { textsOf } from '../../i18n';
import {
  BottomSheet,
  type BottomSheetHandle,
  barFontScale,
  barMargin,
  CalendarIcon,
  CloseButton,
  corners,
  fonts,
  GrowingIcons,
  HalcyonText,
  looks,
  space,
  useNavigation,
  useTheme,
} from '../../kit';

const text = textsOf('Selectors');

interface DayProps {
  label: string;
  /**
   * In milliseconds, like the bounds and what onSet receives. It becomes a Date only for the
   * picker.
   */
  value: number;
  /**
   * Without a value there is no bound. The test is against undefined, so a bound of 0 still
   * counts.
   */
  min?: number;
  max?: number;
  isOpen: boolean;
  onOpen(): void;
  onSet(milliseconds: number): void;
}
/**
 * A change that comes without a date is ignored, so onSet is called only with a real time.
 */
function Day({ label, value, min, max, isOpen, onOpen, onSet }: DayProps) {
  const { highlightColor, textColor, name } = useTheme();
  // Counts presses to serve as the picker's key. When the field is already open, isOpen doesn't
  // change, but going from 1 to 2 gives a new key, so a new picker is mounted and opens again.
  const [presses, setPresses] = useState(0);
  return (
    <View style={{ gap: space.sm }}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => {
          setPresses(presses + 1);
          onOpen();
        }}
        style={[styles.day, { backgroundColor: highlightColor }]}
      >
        <CalendarIcon size={20} />
        <HalcyonText look="body" style={fonts.main.semiBold}>
          {label}
        </HalcyonText>
      </Pressable>
      {isOpen && (
        <DatePicker
          // Each press opens the calendar, also after it was closed.
          key={presses}
          opensAtOnce
          accessibilityLabel={label}
          value={new Date(value)}
          minimumDate={min === undefined ? undefined : new Date(min)}
          maximumDate={max === undefined ? undefined : new Date(max)}
          isDark={name === 'Dark'}
          style={{ ...styles.picker, color: textColor } as object}
          onChange={(_, date) => date && onSet(date.getTime())}
        />
      )}
    </View>
  );
}

/** The start and the end of a range, each told as soon as it is set. */
export const SelectDateRangeCustom: Screen = () => {
  useBar(null);
  const navigation = useNavigation<'SelectCustomDateRange'>();
  const { getParam } = navigation;
  // The parameters supply only the first values. From then on this state drives the labels and the
  // bounds.
  const [from, setFrom] = useState(getParam('initialFromDate'));
  const [to, setTo] = useState(getParam('initialToDate'));
  // Neither field is open at first. One value serves both, so opening one closes the other.
  const [open, setOpen] = useState<'from' | 'to'>();
  // Lets the close button go through the sheet, whose onClosed then pops the screen. Popping
  // directly would skip the sheet's own closing.
  const sheet = useRef<BottomSheetHandle>(null);
  return (
    <BottomSheet ref={sheet} onClosed={() => navigation.pop()}>
      <View style={styles.title}>
        <HalcyonText role="heading" look="head" style={{ flex: 1 }}>
          {text('dateRangeCustomTitle')}
        </HalcyonText>
        <GrowingIcons most={barFontScale}>
          <CloseButton onPress={() => sheet.current?.close()} />
        </GrowingIcons>
      </View>
      <View style={styles.days}>
        <Day
          label={text('dateRangeCustomFrom', { DATE: formatDateNumeric(from) })}
          value={from}
          max={to}
          isOpen={open === 'from'}
          onOpen={() => setOpen('from')}
          onSet={(date) => {
            // The callback is looked up when a day is set, and called before the state changes.
            // The end of the range is this field's latest day, and the start is the other's
            // earliest: with 3 to 10 May, the start is bounded by the 10th and the end by the 3rd.
            getParam('onSetFromDate')(date);
            setFrom(date);
          }}
        />
        <Day
          label={text('dateRangeCustomTo', { DATE: formatDateNumeric(to) })}
          value={to}
          min={from}
          isOpen={open === 'to'}
          onOpen={() => setOpen('to')}
          onSet={(date) => {
            // Only the end is passed on, and the start stays as it was.
            getParam('onSetToDate')(date);
            setTo(date);
          }}
        />
      </View>
    </BottomSheet>
  );
};

const styles = StyleSheet.create({
  title: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 44,
    paddingStart: space.lg,
    paddingEnd: barMargin,
  },
  days: { gap: space.md, paddingHorizontal: space.lg, paddingVertical: space.sm },
  day: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    minHeight: 48,
    paddingHorizontal: space.md,
    borderRadius: corners.button,
  },
  // A field of the browser's own would read a line's height as so many times its letters.
  picker: {
    fontSize: looks.body.fontSize,
    ...fonts.main.regular,
    minHeight: 44,
    borderWidth: 0,
    backgroundColor: 'transparent',
  },
});
