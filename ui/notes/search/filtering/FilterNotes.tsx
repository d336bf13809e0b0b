/*
 * Edits the filters of a search in a draft and hands them over only on Done. The draft is one flat
 * list: filtersOfKind takes out the part of a kind, and replaceKind puts a new one in its place.
 * Most kinds have a screen of their own, which gets its part and `set` to return it; the two dates
 * share a range screen, and reminders are a switch right here.
 */
import { useState } from 'react';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { textsOf } from '../../../i18n';
import { DoneButton, useNavigation } from '../../../kit';
import type { SearchFilter } from '../grammar';
import { DateRangeSuggestions, dateFilterOf, dateRangeOf } from '../grammar/dateRanges';
import { FilterNotesMainScreen } from './FilterNotesMainScreen';
import { areSameFilters, FilterMainRowType, filtersOfKind, replaceKind } from './kinds';

const text = textsOf('FilterNotes');
const { Reminder, Tag, LocatedIn, Contains, Source, CreatedDate, UpdatedDate } = FilterMainRowType;

const suggestions = [
  DateRangeSuggestions.today,
  DateRangeSuggestions.yesterday,
  DateRangeSuggestions.last7Days,
  DateRangeSuggestions.last30Days,
  DateRangeSuggestions.last90Days,
  DateRangeSuggestions.custom,
] as const;

/** The filters of a search by kind; the search gets them back with Done. */
export const FilterNotes: Screen = () => {
  const { getParam, push, pop } = useNavigation<'FilterNotes'>();
  const given = getParam('filters', []);
  const [filters, setFilters] = useState(given);
  const ofKind = (kind: FilterMainRowType) => filtersOfKind(filters, kind);
  // Works on the list as it is at that moment. A pushed screen may hold the `set` of an earlier
  // render, whose `filters` would lack later changes.
  const set = (next: readonly SearchFilter[], kind: FilterMainRowType) =>
    setFilters((old) => replaceKind(old, kind, next));

  const selectDates = (kind: FilterMainRowType, prefix: 'created' | 'updated') =>
    push('SelectDateRange', {
      title: text(prefix === 'created' ? 'filterTypeCreatedDate' : 'filterTypeUpdatedDate'),
      dateRangeSuggestions: suggestions,
      initialDateRange: dateRangeOf(ofKind(kind)[0]?.query, suggestions),
      onSubmit: (range) => set(dateFilterOf(prefix, range), kind),
      useCancelButton: true,
    });
  // Reminder has no branch, since its switch sets the filter directly.
  const navigateToFilterScreen = (kind: FilterMainRowType) => {
    const params = { rowSpecificFilters: ofKind(kind), setRowSpecificFilters: set };
    if (kind === LocatedIn) push('FilterSelectLocatedIn', { ...params, title: text('filterTypeLocatedIn') });
    else if (kind === Tag) push('FilterSelectTags', { ...params, title: text('filterTypeTags') });
    else if (kind === Source) push('FilterSelectSource', { ...params, title: text('filterTypeSource') });
    else if (kind === Contains)
      push('FilterSelectContains', { ...params, title: text('filterTypeContains') });
    else if (kind === CreatedDate) selectDates(kind, 'created');
    else if (kind === UpdatedDate) selectDates(kind, 'updated');
  };

  const finish = () => {
    // Leaves first, so that a callback which navigates itself starts from the screen below and not
    // from this one.
    pop();
    getParam('onSubmit')?.(filters);
  };
  useBar({
    title: text('screenTitle'),
    leading: 'cancel',
    onLeave: getParam('onCancel'),
    buttons: <DoneButton disabled={areSameFilters(filters, given)} onPress={finish} />,
    isList: true,
  });
  // Shows the label of the range read from the kind's first filter; without a range the label is
  // undefined.
  const dates = (kind: FilterMainRowType) => dateRangeOf(ofKind(kind)[0]?.query, suggestions)?.label;
  return (
    <FilterNotesMainScreen
      navigateToFilterScreen={navigateToFilterScreen}
      reminderSwitchValue={ofKind(Reminder).length > 0}
      onPressReminderSwitchValue={(isOn) => {
        const label = textsOf('Search')('remindersFilterLabel');
        // On puts this single filter in place of the kind's old ones, off an empty list, so
        // switching back and forth doesn't pile filters up.
        set(isOn ? [{ label, icon: 'reminder', query: 'reminderOrder:*' }] : [], Reminder);
      }}
      locatedInLabel={ofKind(LocatedIn)[0]?.label}
      createdLabel={dates(CreatedDate)}
      updatedLabel={dates(UpdatedDate)}
      tagCount={ofKind(Tag).length}
      containsCount={ofKind(Contains).length}
    />
  );
};
