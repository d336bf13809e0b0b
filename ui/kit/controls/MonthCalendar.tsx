/*
 * Shows one month as a grid of days and reports the day that is pressed. The chosen day belongs to
 * the owner, while the month in view is local state: the arrows move it, and a new `value` from
 * outside resets it. Each render works out which date belongs in the top left cell and counts on
 * from there, leaving cells outside the month blank. The first weekday and the letters above the
 * columns come from the system locale.
 */
import { useMemo, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { dateFormat } from '../../../core/dateFormat';
import { calendarDaysFromNow } from '../../data/dates';
import { firstWeekday, formatLongDateForLocale, formatMonthName } from '../../data/dateTexts';
import { getSystemLocale, textsOf } from '../../i18n';
import { weekKeys } from '../arrowKeys';
import { barFontScale } from '../environment';
import { HeaderImageButton } from '../header';
import { ArrowLeftIcon, ArrowRightIcon } from '../icons';
import { HalcyonText } from '../text';
import { corners, fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

const text = textsOf('HalcyonUIComponents');
const DAYS = [0, 1, 2, 3, 4, 5, 6];
/**
 * Six rows are needed at worst: 6 blank cells before the 1st and 31 days make 37, more than five
 * rows hold. They're drawn for shorter months as well, so the height stays the same.
 */
const WEEKS = [0, 1, 2, 3, 4, 5];

/**
 * Midnight on the 1st, local time. Without a day, or with undefined, it's the current month.
 */
const monthOf = (day = new Date()): Date => new Date(day.getFullYear(), day.getMonth(), 1);

interface Props {
  /** While none is chosen, the current month is shown. */
  value: Date | undefined;
  /** Called with midnight of the day. */
  onChange(day: Date): void;
  /** Whether days before today can be chosen. */
  allowsPast?: boolean;
}
/** A month, from which a day can be chosen. */
export function MonthCalendar({ value, onChange, allowsPast = false }: Props) {
  const [month, setMonth] = useState(() => monthOf(value));
  // The `value` that `month` was last set for. It tells a new choice from paging with the arrows,
  // which must not be undone by the next render.
  const [shownFor, setShownFor] = useState(value);
  // If another day was chosen elsewhere, show its month.
  if (shownFor?.getTime() !== value?.getTime()) {
    // Setting state while rendering makes React render again at once, before the old month is
    // shown. It ends there because both are equal then. Times are compared, since an equal day may
    // come as a new `Date` object.
    setShownFor(value);
    setMonth(monthOf(value));
  }
  const locale = getSystemLocale();
  // `first` counts from 0 for Sunday, like `getDay`. If it's 1, the dates run from 3 to 9 January
  // 2000, so the letters go from Monday to Sunday.
  const { weekdays, first } = useMemo(() => {
    const first = firstWeekday(locale);
    const format = dateFormat(locale, { weekday: 'narrow' });
    // 2 January 2000 was a Sunday.
    return { first, weekdays: DAYS.map((day) => format.format(new Date(2000, 0, 2 + first + day))) };
  }, [locale]);
  const { actionMenu, selectionColor } = useTheme();
  // `Date` carries over into the next or previous year. Starting from the 1st matters: from the
  // 31st, a step could skip a shorter month.
  const step = (by: number) => setMonth(new Date(month.getFullYear(), month.getMonth() + by, 1));
  // Blocks the way back from the current month, as all days before it are past.
  const isFirst = !allowsPast && month.getTime() <= monthOf().getTime();
  // Day number of the top left cell, from 1 down to -5. If the month begins on a Wednesday (3) and
  // weeks on Monday (1), it's 1 - 2 = -1, so two cells stay blank and the 1st is in the third
  // column. Adding 7 keeps the remainder from being negative when the month begins on a Sunday.
  const start = 1 - ((month.getDay() - first + 7) % 7);

  // Draws one cell. Numbers below 1 or beyond the month's end become dates in a neighbouring
  // month, which is how blank cells are recognised. They still get an empty view, because the
  // columns share the width evenly.
  const draw = (week: number, weekday: number) => {
    const day = new Date(month.getFullYear(), month.getMonth(), start + week * 7 + weekday);
    if (day.getMonth() !== month.getMonth()) return <View key={weekday} style={styles.day} />;
    // Compares days without their time, so `value` needn't be midnight. Without a value, nothing
    // matches.
    const isChosen = day.toDateString() === value?.toDateString();
    // Today gives 0 and can be chosen. A chosen day that is past keeps its mark but can't be
    // pressed.
    const isPast = !allowsPast && calendarDaysFromNow(day.getTime()) < 0;
    return (
      <Pressable
        key={weekday}
        role="button"
        aria-pressed={isChosen}
        disabled={isPast}
        accessibilityLabel={formatLongDateForLocale(day)}
        onPress={() => onChange(day)}
        style={styles.day}
      >
        <View style={[styles.mark, isChosen && { backgroundColor: selectionColor }]}>
          <HalcyonText
            maxFontSizeMultiplier={barFontScale}
            style={[
              looks.body,
              isChosen && [fonts.main.semiBold, { color: actionMenu.backgroundColor }],
              isPast && !isChosen && { color: actionMenu.disabledButtonTextColor },
            ]}
          >
            {day.getDate()}
          </HalcyonText>
        </View>
      </Pressable>
    );
  };
  return (
    <View style={styles.calendar}>
      <View style={styles.month}>
        <HeaderImageButton
          image={ArrowLeftIcon}
          disabled={isFirst}
          isRepeatable
          accessibilityLabel={text('previousMonth')}
          onPress={() => step(-1)}
        />
        <HalcyonText
          aria-live="polite"
          maxFontSizeMultiplier={barFontScale}
          style={[looks.body, fonts.main.semiBold, styles.name]}
        >
          {formatMonthName(month)}
        </HalcyonText>
        <HeaderImageButton
          image={ArrowRightIcon}
          isRepeatable
          accessibilityLabel={text('nextMonth')}
          onPress={() => step(1)}
        />
      </View>
      <View aria-hidden style={styles.week}>
        {weekdays.map((letter, weekday) => (
          <HalcyonText
            // biome-ignore lint/suspicious/noArrayIndexKey: two days may have the same letter
            key={weekday}
            maxFontSizeMultiplier={barFontScale}
            style={[looks.detail, styles.letter, { color: actionMenu.subtitleTextColor }]}
          >
            {letter}
          </HalcyonText>
        ))}
      </View>
      <View {...weekKeys}>
        {WEEKS.map((week) => (
          <View key={week} style={styles.week}>
            {DAYS.map((weekday) => draw(week, weekday))}
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * The name has a fixed width, so the arrows don't move under the finger when a month's name is
 * longer or shorter.
 */
const styles = StyleSheet.create({
  calendar: { paddingHorizontal: space.md },
  month: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  name: { width: 180, textAlign: 'center' },
  week: { flexDirection: 'row' },
  letter: { flex: 1, textAlign: 'center', paddingVertical: space.sm },
  day: { flex: 1, height: 44, alignItems: 'center', justifyContent: 'center' },
  mark: {
    width: 40,
    height: 40,
    borderRadius: corners.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
