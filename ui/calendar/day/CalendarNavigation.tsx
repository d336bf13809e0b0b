/*
 * Moves the calendar from day to day, by arrows or by a month in a sheet. Both ways end in
 * `setDate` of `CalendarContext`, and no day is held here, so whatever else reads that context
 * follows.
 */
import { useContext } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { addDaysToDate, formatDayName, formatLongDateForLocale } from '../../data';
import { getLocale, textsOf } from '../../i18n';
import {
  ArrowLeftIcon,
  ArrowRightIcon,
  barFontScale,
  barMargin,
  fonts,
  HalcyonText,
  HeaderImageButton,
  looks,
  MonthCalendar,
  space,
  useAnyNavigation,
  useTheme,
} from '../../kit';
import { CalendarContext } from '../../services/calendar/CalendarProvider';

const text = textsOf('CalendarWidget');

/** The day that is shown, with those beside it; its name opens the month. */
export function CalendarNavigation() {
  const { date, setDate } = useContext(CalendarContext);
  const { calendar } = useTheme();
  const navigation = useAnyNavigation();

  // The sheet gets the component for its row and no date, since the picker reads the day itself.
  // Capitals follow the app's language, because some, such as Turkish, have their own rules for
  // them.
  const choose = () =>
    navigation.navigate('ActionSheet', {
      sections: [
        {
          key: 'date-picker-bottom-sheet',
          title: text('selectDate').toLocaleUpperCase(getLocale()),
          data: [{ key: 'dateTimePicker', RowComponent: CalendarDatePicker, onPress: () => true }],
        },
      ],
    });
  // The sign of `by` picks icon and label, its value the number of days. The step counts from the
  // day of the latest drawing, so repeated presses go on from what is shown.
  const arrow = (by: number) => (
    <HeaderImageButton
      image={by < 0 ? ArrowLeftIcon : ArrowRightIcon}
      tintColor={calendar.iconsFillColor}
      isRepeatable
      accessibilityLabel={text(by < 0 ? 'previousDay' : 'nextDay')}
      onPress={() => setDate(addDaysToDate(date, by))}
    />
  );
  return (
    <View style={styles.row}>
      {arrow(-1)}
      <Pressable role="button" onPress={choose} style={styles.name}>
        <HalcyonText
          aria-live="polite"
          look="body"
          maxFontSizeMultiplier={barFontScale}
          style={[fonts.main.semiBold, { color: calendar.textColor, textAlign: 'center' }]}
        >
          {formatDayName(date)}
        </HalcyonText>
      </Pressable>
      {arrow(1)}
    </View>
  );
}

/** A day is shown as soon as it is chosen. Closing the sheet without a choice changes nothing. */
function CalendarDatePicker({ onPress: close }: { onPress: () => void }) {
  // Taken from the context and not from the sheet's parameters, so the line above the month stays
  // current. The sheet must therefore be drawn below the context's provider.
  const { date, setDate } = useContext(CalendarContext);
  const { selectionColor } = useTheme();
  return (
    <View style={styles.picker}>
      <HalcyonText style={[looks.name, fonts.main.semiBold, styles.chosen, { color: selectionColor }]}>
        {formatLongDateForLocale(date)}
      </HalcyonText>
      <MonthCalendar
        value={date}
        allowsPast
        onChange={(day) => {
          // The choice goes to the context, so closing has no value to hand back.
          setDate(day);
          close();
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: barMargin },
  name: { flex: 1, minHeight: 44, justifyContent: 'center' },
  picker: { paddingBottom: space.sm },
  chosen: { textAlign: 'center', paddingVertical: space.md },
});
