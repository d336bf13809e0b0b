/** What the list of tasks can be narrowed down by: its menu, and the pills of what is set. */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { OpenRoute } from '../../base/navigation';
import { textsOf } from '../../i18n';
import {
  type ActionSheetSection,
  ArrowRightIcon,
  CalendarIcon,
  CloseIcon,
  DoneIcon,
  FilterArea,
  HalcyonSwitch,
  HalcyonText,
  type IconComponent,
  NotebookIcon,
  PersonIcon,
  space,
  useTheme,
} from '../../kit';
import { DateRangeSuggestions } from '../../notes/search/grammar/dateRanges';
import { tasksCreatorsQuery } from '../operations/documents';
import { TaskKingdomFilterName as Name, type TaskFilters, type TasksKingdomAction } from '../state';

const text = textsOf('Tasks');
type Dispatch = (action: TasksKingdomAction) => void;

const { today, yesterday, next14Days, last14Days, custom } = DateRangeSuggestions;
/**
 * Handed to the date range screen as its suggestions, in this order.
 */
const suggestions = [today, yesterday, next14Days, last14Days, custom];

/**
 * Judges by the values and not by the keys, so a filter that was set back to undefined no longer
 * counts. `{ completed: false }` is not narrowed, `{ completed: true }` is.
 */
export const isNarrowed = (filters: TaskFilters): boolean => Object.values(filters).some(Boolean);

/** A row that leads to a screen, with what was chosen there. */
const leadingRow =
  (Icon: IconComponent, title: string, value: string | undefined) =>
  ({ onPress }: { onPress(): void }) => (
    <LeadingRow Icon={Icon} title={title} value={value} onPress={onPress} />
  );

/**
 * Returns a component, as the sheet wants one for each row. Every call makes a new component type,
 * so if sections are built again and rendered, React mounts a fresh SwitchRow that takes its start
 * value from `isOn` anew.
 */
const completedRow = (isOn: boolean, onToggle: (isOn: boolean) => void) => () => (
  <SwitchRow title={text('showCompletedTasks')} isOn={isOn} onToggle={onToggle} />
);

/** The menu that sets them. */
export function filterSections(
  { completed = false, dueDateRange, location, creator }: TaskFilters,
  dispatch: Dispatch,
  push: OpenRoute,
): ActionSheetSection[] {
  // Takes its parameter type from the action itself, so that a change to the action's filter shows
  // up in each row below as a type error. One call sets one filter and names no other.
  const set = (filter: Extract<TasksKingdomAction, { type: 'SetFilterByName' }>['filter']) =>
    dispatch({ type: 'SetFilterByName', filter });
  // The keys are the filter names, and the array gives the order of the rows. The switch row has
  // no `onDismissAfterPress`, while the three that lead to a screen have one.
  const data = [
    {
      key: Name.Completed,
      RowComponent: completedRow(completed, (value) => set({ name: Name.Completed, value })),
    },
    {
      key: Name.DueDateRange,
      RowComponent: leadingRow(CalendarIcon, text('dueDateTitle'), dueDateRange?.label),
      // The row component gets its `onPress` from the sheet. What a press opens is given apart
      // from it, here.
      onDismissAfterPress: () =>
        push('SelectDateRange', {
          title: text('dueDateTitle'),
          dateRangeSuggestions: suggestions,
          ...(dueDateRange && { initialDateRange: dueDateRange }),
          // A range without a start means that no range is wanted, so the filter is cleared rather
          // than set to an empty range, which `isNarrowed` would count as narrowing. Any other
          // range is kept whole, with the label that the row and the pill show.
          onSubmit: (range) =>
            set({ name: Name.DueDateRange, value: range.fromDate === undefined ? undefined : range }),
          useCancelButton: true,
        }),
    },
    {
      key: Name.Location,
      RowComponent: leadingRow(NotebookIcon, text('location'), location?.label),
      // As with the dates above, the key for the initial choice is left out when nothing is set,
      // instead of being passed as undefined.
      onDismissAfterPress: () =>
        push('SelectLocation', {
          title: text('location'),
          ...(location && { initialLocation: location }),
          onSubmit: (value) => set({ name: Name.Location, value }),
        }),
    },
    {
      key: Name.Creator,
      RowComponent: leadingRow(PersonIcon, text('creator'), creator?.label),
      onDismissAfterPress: () =>
        push('SelectUser', {
          title: text('creator'),
          userProfilesQuery: tasksCreatorsQuery,
          ...(creator && { initialUser: creator }),
          onSubmit: (value) => set({ name: Name.Creator, value }),
        }),
    },
  ];
  return [{ key: 'filters', title: text('filterTasks'), data }];
}

interface RowProps {
  Icon: IconComponent;
  title: string;
  /**
   * What stands after the title: the switch, or the chosen value with an arrow.
   */
  end: ReactNode;
  /** For those who use keys, the row itself is the button if its end is none. */
  role?: 'button';
  onPress(): void;
}
/**
 * With a role the row can be reached by the Tab key. Without one it gets `tabIndex` -1, so
 * keyboard users stop at the control in `end` and don't meet the same action twice, while a tap
 * anywhere on the row still works.
 */
function MenuRow({ Icon, title, end, role, onPress }: RowProps) {
  const { actionMenu } = useTheme();
  return (
    <Pressable
      role={role}
      tabIndex={role ? 0 : -1}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: actionMenu.rowHighlightColor }]}
    >
      <View style={styles.icon}>
        <Icon color={actionMenu.imageTintColor} />
      </View>
      <HalcyonText look="name" style={[styles.title, { color: actionMenu.textColor }]}>
        {title}
      </HalcyonText>
      {end}
    </Pressable>
  );
}
/**
 * With nothing chosen, `value` is undefined: the text stays empty and the arrow remains.
 */
function LeadingRow({ value, ...row }: Omit<RowProps, 'end'> & { value: string | undefined }) {
  const { actionMenu } = useTheme();
  const end = (
    <>
      <HalcyonText look="body" numberOfLines={1} style={{ color: actionMenu.selectedOptionTextColor }}>
        {value}
      </HalcyonText>
      <ArrowRightIcon size={20} color={actionMenu.subtitleTextColor} />
    </>
  );
  return <MenuRow {...row} role="button" end={end} />;
}
/** The other rows close the menu; this one stays, to show what it has done. */
function SwitchRow({
  title,
  isOn: wasOn,
  onToggle,
}: {
  title: string;
  isOn: boolean;
  /**
   * Gets the new state, not the one before the press.
   */
  onToggle(isOn: boolean): void;
}) {
  // `useState` reads `wasOn` at mount alone. From then on the switch shows its own state, so it
  // moves at once even if the sheet keeps the row it was first given.
  const [isOn, setIsOn] = useState(wasOn);
  // Shared by the row and its switch, so it ignores the value the switch passes and turns the
  // current one round. From off, both the local state and `onToggle` get true.
  const toggle = () => {
    setIsOn(!isOn);
    onToggle(!isOn);
  };
  const end = <HalcyonSwitch value={isOn} onValueChange={toggle} accessibilityLabel={title} />;
  return <MenuRow Icon={DoneIcon} title={title} end={end} onPress={toggle} />;
}

export function FilterPills({ filters, dispatch }: { filters: TaskFilters; dispatch: Dispatch }) {
  // Typed by Name, so that a new filter can't be added without deciding what its pill says. A
  // creator's name goes before the label, and `||` passes over an empty name too.
  const labels: Record<Name, string | undefined> = {
    completed: filters.completed ? text('completed') : undefined,
    dueDateRange: filters.dueDateRange?.label,
    location: filters.location?.label,
    creator: filters.creator?.name || filters.creator?.label,
  };
  // Goes through the names in the order of the enum, so the pills keep their order however the
  // filters were set. With completed tasks shown and a location labelled “Trip”, two pills come
  // out; names without a label yield an empty array, which `flatMap` drops.
  const pills = Object.values(Name).flatMap((name) => {
    const label = labels[name];
    return label ? { query: name, name, label, closeButtonIcon: CloseIcon } : [];
  });
  return (
    <FilterArea
      filters={Object.fromEntries(pills.map((pill) => [pill.name, pill]))}
      onPressDeleteFilter={({ name }) =>
        dispatch({ type: 'SetFilterByName', filter: { name, value: undefined } })
      }
    />
  );
}

/**
 * The title takes the room that is left, which pushes the end of each row to the far edge.
 */
const styles = StyleSheet.create({
  row: { minHeight: 50, flexDirection: 'row', alignItems: 'center', gap: space.xs, paddingEnd: space.lg },
  icon: { marginHorizontal: space.lg },
  title: { flex: 1, marginEnd: space.lg, marginVertical: space.xs },
});
