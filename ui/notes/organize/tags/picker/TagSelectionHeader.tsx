import { Keyboard, View } from 'react-native';
import { host, type Navigation, space, useSafeAreaInsets } from '../../../../kit';
import { CreateButton, createMessage } from '../CreateButton';
import { hasComma } from '../createTag';
import type { TagRowItem } from '../hierarchy';
import { TagSearchInput } from '../TagSearchInput';

interface Props {
  allowCreateTag: boolean;
  noteID: string;
  items: readonly TagRowItem[];
  search: string;
  onSearch(text: string): void;
  onCreateTag(name: string): void;
  /** Enter was pressed after the name of this tag. */
  onEnterTag(tag: TagRowItem): void;
  navigation: Navigation;
  addAndSelectTagToNote(id: string, label: string): void;
}
/** Finds a tag, or makes the one that isn't there yet. */
export function TagSelectionHeader({
  allowCreateTag,
  items,
  search,
  onSearch,
  onEnterTag,
  ...create
}: Props) {
  // The bar, which usually keeps clear of the status bar, is hidden during a search.
  const { top } = useSafeAreaInsets();
  const named = items.find(({ label }) => label.toLowerCase() === search.toLowerCase());
  const enter = () => {
    if (named) onEnterTag(named);
    else if (search && allowCreateTag && !hasComma(search)) create.onCreateTag(search);
  };
  return (
    <View style={{ paddingTop: search ? top : 0 }}>
      <TagSearchInput
        tagName={search}
        onChangeText={onSearch}
        onEnter={enter}
        // A phone's keyboard would cover half of the tags.
        autoFocus={host().keyboard.isExternal()}
        style={{ marginHorizontal: space.lg, marginTop: space.md, marginBottom: space.xs }}
      />
      {allowCreateTag && !(search && named) && <TagSelectionCreateButton search={search} {...create} />}
    </View>
  );
}

function TagSelectionCreateButton({
  search,
  noteID,
  navigation,
  onCreateTag,
  addAndSelectTagToNote,
}: Pick<Props, 'search' | 'noteID' | 'navigation' | 'onCreateTag' | 'addAndSelectTagToNote'>) {
  const press = () => {
    if (!search) return navigation.push('TagEditingStack', { noteID, addAndSelectTagToNote });
    Keyboard.dismiss();
    onCreateTag(search);
  };
  return <CreateButton showDivider tagName={search} message={createMessage(search)} onPress={press} />;
}
