import { type ReactElement, useMemo } from 'react';
import { View } from 'react-native';
import {
  allTagsWithHierarchyQuery,
  userServiceLevelQuery,
  useSubscription,
  useTransitionSafeNavigate,
} from '../../../../data';
import { UserServiceLevel } from '../../../../data/schemaEnums.generated';
import { textsOf } from '../../../../i18n';
import {
  ListSectionHeader,
  space,
  useNavigation,
  usePullToRefresh,
  useScrollUpdatingNavigationHeaderCallback,
  VirtualList,
} from '../../../../kit';
import { CreateButton, createMessage } from '../CreateButton';
import { EmptyTagList } from '../EmptyTagList';
import { decorateTagListWithParents, type TagRowItem } from '../hierarchy';
import { useTagRowHeight } from '../TagCell';
import { isVisibleTag, tagListRows } from './tagRows';

const text = textsOf('Tags');

interface Props {
  /** What is searched for. */
  tagName: string;
  expandedTags: ReadonlySet<string>;
  isSortOrderAscending: boolean;
  isSortedByTitle: boolean;
  renderItem(row: TagRowItem, index: number): ReactElement;
  Header: ReactElement;
}
export function TagListFlatList({
  tagName,
  expandedTags,
  isSortOrderAscending,
  isSortedByTitle,
  renderItem,
  Header,
}: Props) {
  const navigation = useNavigation();
  const navigate = useTransitionSafeNavigate();
  const { data: tags } = useSubscription(allTagsWithHierarchyQuery);
  const rowHeight = useTagRowHeight();
  const refresh = usePullToRefresh();
  const onScroll = useScrollUpdatingNavigationHeaderCallback(navigation);
  const visible = useMemo(() => decorateTagListWithParents(tags)?.filter(isVisibleTag), [tags]);
  const rows = useMemo(
    () =>
      visible &&
      tagListRows(visible, {
        search: tagName,
        expanded: expandedTags,
        isByTitle: isSortedByTitle,
        isAscending: isSortOrderAscending,
      }),
    [visible, tagName, expandedTags, isSortedByTitle, isSortOrderAscending],
  );
  if (!visible || !rows) return null;

  const isSearching = navigation.getParam('isSearchBarFocus', false);
  const N = tagName ? rows.length : visible.length;
  const head = (
    <>
      {Header}
      <ListSectionHeader title={text(isSearching ? 'matchingTagsCount' : 'tagsCount', { N })} />
    </>
  );
  return (
    <View style={{ flex: 1 }}>
      {isSearching && head}
      <VirtualList
        data={rows}
        keyOf={({ id }) => id}
        rowHeight={rowHeight}
        renderItem={renderItem}
        header={isSearching ? null : head}
        footer={
          tagName === '' ? <TagListFooter onPress={() => navigate({ routeName: 'TagEditingStack' })} /> : null
        }
        empty={tags?.length === 0 && !tagName ? <EmptyTagList isInList /> : null}
        refresh={refresh}
        onScroll={onScroll}
        contentContainerStyle={{ paddingBottom: space.xxxl + 2 }}
      />
    </View>
  );
}

function TagListFooter({ onPress }: { onPress(): void }) {
  const { data: serviceLevel, loading } = useSubscription(userServiceLevelQuery);
  if (loading || serviceLevel === UserServiceLevel.Business) return null;
  return <CreateButton tagName="" message={createMessage('')} onPress={onPress} />;
}
