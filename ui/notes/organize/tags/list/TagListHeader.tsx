/*
 * Draws the search bar above the tag list and, below it, an offer to create a tag named like the
 * search. The caller owns the search text; typing and creating go back through the callbacks. The
 * service level isn't looked at here.
 */
import { Keyboard, View } from 'react-native';
import { allTagsWithHierarchyQuery, useSubscription } from '../../../../data';
import { textsOf } from '../../../../i18n';
import { SearchInputBar, space } from '../../../../kit';
import { CreateButton, createMessage } from '../CreateButton';

interface Props {
  search: string;
  onSearch(text: string): void;
  onCreateTag(name: string): void;
}
export function TagListHeader({ search, onSearch, onCreateTag }: Props) {
  const { data: tags } = useSubscription(allTagsWithHierarchyQuery);
  // Only a whole label counts as taken, in any case: "bak" is still offered beside "Baking".
  // Undefined until the tags are there, which counts as not taken.
  const isTaken = tags?.some(({ label }) => label.toLowerCase() === search.toLowerCase());
  return (
    <>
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
    // A search of spaces alone isn't '' and so shows the button; its press ends here.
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
