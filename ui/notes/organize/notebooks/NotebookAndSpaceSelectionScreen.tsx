/*
 * Flattens the sections into one virtual list, because dividers and section ends depend on where a
 * row stands among its neighbours. Each row keeps its section's key, which also goes into its list
 * key. Typing and toggles pass straight up to the caller, while a press is first sorted by whether
 * the row brings its own action.
 */
import { Keyboard, View } from 'react-native';
import { usePlaceRowHeight, useTheme, VirtualList } from '../../../kit';
import { type ContainerSection, spaceSectionKey } from './containerSections';
import { MoveNoteListItem } from './MoveNoteListItem';
import { MoveNoteSearchInput } from './MoveNoteSearchInput';

interface Props {
  sections: readonly ContainerSection[];
  searchText: string;
  allowDisable: boolean;
  onSearchTextChange(text: string): void;
  onToggleExpand(id: string, isExpanded: boolean): void;
  onPressRow(id: string, label: string, kind: 'notebook' | 'space'): void;
}
/** The places of an account in sections, under a search field. */
export function NotebookAndSpaceSelectionScreen({
  sections,
  searchText,
  allowDisable,
  onSearchTextChange,
  onToggleExpand,
  onPressRow,
}: Props) {
  const { bgPrimaryColor } = useTheme();
  const height = usePlaceRowHeight();
  // A space section gets its closing mark only if the section after it has rows.
  const hasNextSection = (sections[1]?.data.length ?? 0) > 0;
  // An item can refuse its divider with false. Otherwise only the last row of the last section
  // lacks one: with sections of 2 and 3 rows, that is the row with i = 2 in the second.
  const rows = sections.flatMap(({ key, data }, section) =>
    data.map((item, i) => ({
      ...item,
      sectionKey: key,
      showDivider: item.showDivider !== false && (section < sections.length - 1 || i < data.length - 1),
      isSectionEnd: key === spaceSectionKey && hasNextSection && i === data.length - 1,
    })),
  );
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <MoveNoteSearchInput searchInput="" onChangeText={onSearchTextChange} />
      <VirtualList
        data={rows}
        keyOf={({ sectionKey, key }) => `${sectionKey} ${key}`}
        rowHeight={height}
        renderItem={({ key: _, sectionKey: __, onPress, ...item }) => (
          <MoveNoteListItem
            {...item}
            searchText={searchText}
            allowDisable={allowDisable}
            onToggleExpand={onToggleExpand}
            onPress={(...place) => {
              // A row with its own onPress, such as one that makes a new place, never reaches
              // onPressRow, so the caller isn't told of a chosen place.
              Keyboard.dismiss();
              if (onPress) onPress();
              else onPressRow(...place);
            }}
          />
        )}
      />
    </View>
  );
}
