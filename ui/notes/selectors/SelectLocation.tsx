/*
 * Lets one location be picked from the tree of stacks, notebooks and spaces. Three subscriptions
 * are joined into one sorted tree, which is given names, narrowed by the conditions and the search
 * text, and flattened into rows according to what is expanded. Pressing a row stores it as the
 * choice, which appears as a removable pill and goes to the done button along with the initial
 * location and the submit callback. Until there are rows, the screen shows placeholders or a
 * failure.
 */
import { useMemo, useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { QDRS_NOTE_TITLE_LEN_MAX } from '../../../protocol/service/limits';
import type { Screen } from '../../app/navigation/routes';
import { useSubscription } from '../../data/client';
import { byLabel } from '../../data/labels';
import { useListedName, useNamesOfUntitled } from '../../data/noteNames';
import { I18NTable, translate } from '../../i18n';
import {
  CheckIcon,
  type IconComponent,
  NotebookIcon,
  NoteIcon,
  PlaceRow,
  SearchInput,
  SelectorPill,
  SpaceIcon,
  StackIcon,
  space,
  useExpandedIds,
  useNavigation,
  usePlaceRowHeight,
  useTheme,
  VirtualList,
} from '../../kit';
import { FailedList } from '../lists/RowsToCome';
import { notebookLocationsQuery, spaceLocationsQuery, stackLocationsQuery } from './documents';
import { useDoneButton } from './doneButton';
import { SelectorLoadingItems } from './LoadingItems';
import {
  allNotesIn,
  type FlattenedLocation,
  flattenLocations,
  type LocatedNote,
  narrowed,
  withNames,
} from './locations';

const icons: Record<string, IconComponent> = {
  Note: NoteIcon,
  Notebook: NotebookIcon,
  Stack: StackIcon,
  Workspace: SpaceIcon,
};
/**
 * The own-property check keeps a type such as "constructor" from finding something that plain
 * objects inherit. An unknown type has no icon.
 */
const getIconForLocation = ({ type }: { type: string }): IconComponent | undefined =>
  Object.hasOwn(icons, type) ? icons[type] : undefined;

interface ItemProps {
  location: FlattenedLocation;
  /**
   * Compared by id alone, so a notebook that stands in several places is ticked in all of them.
   */
  isSelected: boolean;
  isExpanded: boolean;
  searchText: string;
  /**
   * Receives the label as shown, which may differ from the one in the location.
   */
  onPress(label: string): void;
  onPressCollapse(): void;
}
function SelectLocationItem({
  location,
  isSelected,
  isExpanded,
  searchText,
  onPress,
  onPressCollapse,
}: ItemProps) {
  const { selectionColor } = useTheme();
  // Each level indents by 28, so a row at level 2 starts at 56. Without children there is no
  // handler for expanding.
  const { indentation, childrenCount } = location;
  const label = useListedName(location, location.type === 'Note');
  return (
    <PlaceRow
      Icon={isSelected ? CheckIcon : getIconForLocation(location)}
      label={label}
      searchText={searchText}
      count={childrenCount}
      tint={isSelected ? selectionColor : undefined}
      indent={28 * indentation}
      isSelected={isSelected}
      onPress={() => onPress(label)}
      isExpanded={isExpanded}
      onToggleExpand={childrenCount ? onPressCollapse : undefined}
    />
  );
}

function useLocations() {
  const { data: stacks, error: stacksError } = useSubscription(stackLocationsQuery);
  const { data: allNotebooks, error: notebooksError } = useSubscription(notebookLocationsQuery);
  const { data: spaces, error: spacesError } = useSubscription(spaceLocationsQuery);
  const locations = useMemo(() => {
    // Waits for all three lists, so that a partial tree is never shown as if it were complete.
    if (!stacks || !allNotebooks || !spaces) return undefined;
    // Keeps just the notebooks that stand on their own. Those in a stack or space come with the
    // lists of stacks and spaces, and would otherwise appear twice.
    const notebooks = allNotebooks.filter(({ inWorkspace, stack }) => !inWorkspace && !stack);
    // The contents of a stack or space come in no useful order.
    const workspaces = spaces.map(({ children, ...space }) => ({
      ...space,
      children: children
        .toSorted(byLabel)
        .map(({ children: notes, ...child }) => (notes ? { ...child, children: notes } : child)),
    }));
    // toSorted returns a new array, which leaves the subscription's data as it was. Sorting in
    // place would change an array that this component doesn't own.
    const sortedStacks = stacks.map((stack) => ({ ...stack, notebooks: stack.notebooks.toSorted(byLabel) }));
    return { stacks: sortedStacks, notebooks, workspaces };
  }, [stacks, allNotebooks, spaces]);
  // An error counts only while there is no tree. If the lists are there, they stay on screen even
  // when a subscription reports an error.
  return { locations, hasFailed: !locations && !!(stacksError || notebooksError || spacesError) };
}

/** One place of the account, out of the tree of its stacks, notebooks and spaces. */
export const SelectLocation: Screen = () => {
  const { getParam } = useNavigation<'SelectLocation'>();
  const initial = getParam('initialLocation');
  const conditions = getParam('filterConditions');
  // Holds the label as it was shown when pressed, so the pill reads the same as the row. Removing
  // the pill sets this to undefined, and the done button is given that too.
  const [chosen, setChosen] = useState<LocatedNote | undefined>(initial);
  const [search, setSearch] = useState('');
  const { isExpanded, toggleExpanded } = useExpandedIds();
  useDoneButton(chosen, initial, getParam('onSubmit'));

  const { locations, hasFailed } = useLocations();
  // Notes are gathered only during a search, when their names matter for matching. With an empty
  // search the list is empty, and no names are asked for.
  const notes = useMemo(() => (locations && search ? allNotesIn(locations) : []), [locations, search]);
  const names = useNamesOfUntitled(notes);
  // Names go in before narrowing, so that the search can match a note by the name it is given.
  // Flattening comes last, as only what is left after narrowing should become rows. isExpanded is
  // a dependency because opening or closing a place changes which rows there are.
  const rows = useMemo(
    () =>
      locations && flattenLocations(narrowed(withNames(locations, names), conditions, search), isExpanded),
    [locations, names, conditions, search, isExpanded],
  );
  const height = usePlaceRowHeight();
  const { bgPrimaryColor } = useTheme();
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      {chosen && (
        <View style={styles.chosen}>
          <SelectorPill
            Icon={getIconForLocation(chosen)}
            label={chosen.label}
            onRemove={() => setChosen(undefined)}
          />
        </View>
      )}
      <View style={styles.search}>
        <SearchInput
          searchRequest={search}
          onChangeText={setSearch}
          // Nothing that is searched for here has a longer name.
          maxLength={QDRS_NOTE_TITLE_LEN_MAX}
          placeholder={translate(I18NTable.Selectors, 'locationSearchPlaceholder')}
          autoFocus={false}
          showMagnifyingGlass
          showCancelButton={search !== ''}
          onCancel={() => setSearch('')}
          onSubmitEditing={() => Keyboard.dismiss()}
        />
      </View>
      {rows ? (
        <VirtualList
          testID="location-list"
          data={rows}
          // A notebook may stand in several places.
          keyOf={({ id, indentation }, index) => `${id} ${indentation} ${rows[index - 1]?.id ?? ''}`}
          rowHeight={height}
          renderItem={(location) => (
            <SelectLocationItem
              location={location}
              isSelected={location.id === chosen?.id}
              isExpanded={isExpanded(location.id)}
              searchText={search}
              onPress={(label) => setChosen({ ...location, label })}
              onPressCollapse={() => toggleExpanded(location.id)}
            />
          )}
        />
      ) : hasFailed ? (
        <FailedList />
      ) : (
        <SelectorLoadingItems items={20} />
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  chosen: { flexDirection: 'row', paddingHorizontal: space.lg, paddingTop: space.sm },
  search: { flexDirection: 'row', paddingHorizontal: space.lg, paddingVertical: space.sm },
});
