/*
 * Lets a suggested or a custom range of days be chosen and gives it to onSubmit on Done. A
 * suggestion picked here is stored by name alone, and its dates are worked out on each render; a
 * custom range stores the dates themselves. Choosing custom pushes another screen, whose callbacks
 * write into the state held here.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import type { Screen } from '../../../app/navigation/routes';
import { useTransitionSafePush } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  BlankIcon,
  CalendarIcon,
  CheckIcon,
  GrowingIcons,
  HalcyonText,
  SelectorPill,
  space,
  useNavigation,
  useTheme,
} from '../../../kit';
import { useDoneBar } from '../../selectors/doneButton';
import {
  type DateRange,
  DateRangeSuggestions,
  endOfDay,
  formatDateRange,
  getValuesforDateRangeSuggestion,
  startOfDay,
} from '../grammar/dateRanges';

const text = textsOf('Selectors');
const { custom } = DateRangeSuggestions;

/** A range of days, such as "last week" or between two dates. */
export const SelectDateRange: Screen = () => {
  const { getParam } = useNavigation<'SelectDateRange'>();
  const push = useTransitionSafePush();
  const { bgPrimaryColor } = useTheme();
  // Read again on each render, while the state keeps only the first value. The check for Done
  // compares single fields, so a fresh empty object does no harm.
  const initial: DateRange = getParam('initialDateRange') ?? {};
  const [range, setRange] = useState<DateRange>(initial);
  const { selectedOption } = range;
  // For a suggestion the dates follow from its name, and dates held in the range don't count.
  const bounds =
    selectedOption && selectedOption !== custom ? getValuesforDateRangeSuggestion(selectedOption) : range;
  const label = selectedOption && formatDateRange(bounds.fromDate, bounds.toDate);

  // Each date falls back on its own: first the one held, then that of the chosen suggestion, then
  // today. After "Today" is picked the range holds no dates, so those of the suggestion are used.
  const openCustom = () => {
    const held = {
      fromDate: range.fromDate ?? bounds.fromDate ?? startOfDay(Date.now()),
      toDate: range.toDate ?? bounds.toDate ?? endOfDay(Date.now()),
    };
    // Set before the push, so that the custom option is chosen with both dates even if the other
    // screen reports nothing.
    setRange({ ...held, selectedOption: custom });
    push('SelectCustomDateRange', {
      initialFromDate: held.fromDate,
      initialToDate: held.toDate,
      // These run later, when the range seen by this render may be out of date, so they build on
      // the current state. Setting one date keeps the other.
      onSetFromDate: (date) => setRange((old) => ({ ...old, fromDate: startOfDay(date) })),
      onSetToDate: (date) => setRange((old) => ({ ...old, toDate: endOfDay(date) })),
    });
  };

  // A suggestion counts as changed by its name alone, a custom range also by its dates. Removing
  // the pill enables Done only if something was chosen at the start.
  const isDoneDisabled =
    selectedOption === initial.selectedOption &&
    (selectedOption !== custom || (range.fromDate === initial.fromDate && range.toDate === initial.toDate));
  useDoneBar({
    leading: getParam('useCancelButton', false) ? 'cancel' : 'back',
    isDoneDisabled,
    // Sends the dates worked out along with the name. After the pill is removed, all four fields
    // are undefined, which tells the receiver that nothing is chosen.
    onDone: () =>
      getParam('onSubmit')?.({ fromDate: bounds.fromDate, toDate: bounds.toDate, selectedOption, label }),
  });

  const suggestions = getParam('dateRangeSuggestions', []);
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      {label && (
        <View style={styles.pill}>
          <SelectorPill
            Icon={CalendarIcon}
            label={label}
            onPress={openCustom}
            onRemove={() => setRange({})}
          />
        </View>
      )}
      <ScrollView>
        {suggestions.map((suggestion) => {
          const isSelected = suggestion === selectedOption;
          // The details need both ends, and they show only while the custom option is the chosen
          // one.
          const hasDates = range.fromDate !== undefined && range.toDate !== undefined;
          return (
            <SelectDateRangeOption
              key={suggestion}
              isSelected={isSelected}
              showDivider={suggestion !== suggestions.at(-1)}
              label={text(suggestion)}
              labelDetails={
                suggestion === custom && isSelected && hasDates
                  ? formatDateRange(range.fromDate, range.toDate)
                  : undefined
              }
              onPress={() =>
                suggestion === custom ? openCustom() : setRange({ selectedOption: suggestion })
              }
            />
          );
        })}
      </ScrollView>
    </View>
  );
};

interface OptionProps {
  isSelected: boolean;
  showDivider: boolean;
  label: string;
  labelDetails?: string;
  onPress(): void;
}
/**
 * The radio role and the checked state are also how the tests find an option and see whether it is
 * chosen.
 */
function SelectDateRangeOption({ isSelected, showDivider, label, labelDetails, onPress }: OptionProps) {
  const { list, selectionColor } = useTheme();
  return (
    <Pressable role="radio" aria-checked={isSelected} onPress={onPress} style={styles.option}>
      <GrowingIcons>{isSelected ? <CheckIcon color={selectionColor} /> : <BlankIcon />}</GrowingIcons>
      <View
        style={[styles.texts, showDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor }]}
      >
        <HalcyonText look="name" style={{ color: isSelected ? selectionColor : list.titleColor }}>
          {label}
        </HalcyonText>
        {labelDetails && (
          <HalcyonText look="body" style={{ color: list.subtitleColor }}>
            {labelDetails}
          </HalcyonText>
        )}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  pill: { flexDirection: 'row', paddingHorizontal: space.lg, paddingTop: space.sm },
  option: { flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingStart: space.lg },
  texts: {
    flex: 1,
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingEnd: space.lg,
  },
});
