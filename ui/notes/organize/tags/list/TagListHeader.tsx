import { Keyboard, View } from 'react-native';
import { allTagsWithHierarchyQuery, useSubscription } from '../../../../data';
import { I18NTable, textsOf, translate } from '../../../../i18n';
import { HeaderLarge, SearchInputBar, space, useNavigation, useTraitCollection } from '../../../../kit';
import { CreateButton, createMessage } from '../CreateButton';

interface Props {
  /** What is searched for. */
  search: string;
  onSearch(text: string): void;
  onCreateTag(name: string): void;
}
export function TagListHeader({ search, onSearch, onCreateTag }: Props) {
  const { data: tags } = useSubscription(allTagsWithHierarchyQuery);
  const { isVerticalSizeCompact } = useTraitCollection();
  const { getParam } = useNavigation();
  const isSearching = getParam('isSearchBarFocus', false);
  const isTaken = tags?.some(({ label }) => label.toLowerCase() === search.toLowerCase());
  return (
    <>
      {!isVerticalSizeCompact && !isSearching && (
        <HeaderLarge
          title={translate(I18NTable.Collections, 'tags')}
          style={{ paddingTop: getParam('isBackButtonVisible', false) ? space.xs : space.md }}
        />
      )}
      <SearchInputBar
        elementLabel={search}
        placeholder={textsOf('Tags')('tagSearchPlaceholder')}
        shouldRenderSearchBarMockTouchable
        onChangeText={onSearch}
      />
      {search !== '' && !isTaken && <TagListCreateButton tagName={search} onPressCreate={onCreateTag} />}
    </>
  );
}

interface CreateProps {
  tagName: string;
  onPressCreate(name: string): void;
}
function TagListCreateButton({ tagName, onPressCreate }: CreateProps) {
  const press = () => {
    if (!tagName.trim()) return;
    Keyboard.dismiss();
    onPressCreate(tagName);
  };
  return (
    <View style={{ marginTop: -space.md, marginBottom: space.md }}>
      <CreateButton tagName={tagName} message={createMessage(tagName)} onPress={press} />
    </View>
  );
}
