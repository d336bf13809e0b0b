/*
 * Offers the things a note can hold as checkboxes and writes each tick as a `contains:` filter.
 * The ticks are derived from the filters in useFilters and not stored a second time, so list and
 * filter area can't disagree. Both of them change the filters through the same toggle.
 */
import type { Screen } from '../../../app/navigation/routes';
import { featuresEnabled } from '../../../data';
import { CheckboxIcon, EmptyCheckboxIcon } from '../../../kit';
import { getContainsFilterTitle, getContainsTypeFromQuery, SearchContainsFilter } from '../grammar/contains';
import { AnimatedFilterArea } from './AnimatedFilterArea';
import { ChoiceList } from './ChoiceList';
import { FilterMainRowType } from './kinds';
import { useFilters } from './selecting';

const { FlightNumber, Location, FileImageScrivo, Task, TaskCompleted, TaskNotCompleted } =
  SearchContainsFilter;
const neverOffered = new Set<string>([FlightNumber, Location, FileImageScrivo]);
const ofTasks = new Set<string>([Task, TaskCompleted, TaskNotCompleted]);

/**
 * Sorted by translated title, so the order depends on the language. Of the 35 words, 32 are left
 * with tasks and 29 without.
 */
export const offeredContents = (hasTasks = featuresEnabled.tasks) =>
  Object.values(SearchContainsFilter)
    .filter((type) => !neverOffered.has(type) && (hasTasks || !ofTasks.has(type)))
    .map((type) => ({ key: type, label: getContainsFilterTitle(type) }))
    .sort((a, b) => (a.label < b.label ? -1 : 1));

/** Any number of things that a note can hold. */
export const FilterSelectContains: Screen = () => {
  const { filters, add, remove } = useFilters(FilterMainRowType.Contains);
  const selected = new Set(filters.map(({ query }) => getContainsTypeFromQuery(query)));
  // Compares words, not whole queries: a given `contains:attachment` is found and removed although
  // this screen itself writes the word in quotes.
  const toggle = (type: string) => {
    if (selected.has(type)) remove(({ query }) => getContainsTypeFromQuery(query) === type);
    else add({ label: getContainsFilterTitle(type), icon: 'contains', query: `contains:"${type}"` });
  };
  return (
    <AnimatedFilterArea
      filters={filters}
      onPressDeleteFilter={({ query }) => toggle(getContainsTypeFromQuery(query))}
    >
      <ChoiceList
        choices={offeredContents().map((choice) => ({ ...choice, isSelected: selected.has(choice.key) }))}
        SelectedIcon={CheckboxIcon}
        OtherIcon={EmptyCheckboxIcon}
        isOneOfSeveral
        onPress={toggle}
      />
    </AnimatedFilterArea>
  );
};
