/*
 * Subscribes to the tags and turns them into the rows of the list, with the count above and the
 * button for a new tag at the end. The entries are first narrowed to those that may be listed,
 * then tagListRows applies the search, the order and the expanded ids. The two steps are memoised
 * apart, so expanding a tag doesn't repeat the first.
 */
import { type ReactElement, useMemo } from 'react';
import {
  allTagsWithHierarchyQuery,
  userServiceLevelQuery,
  useSubscription,
  useTransitionSafeNavigate,
} from '../../../../data';
import { UserServiceLevel } from '../../../../data/schemaEnums.generated';
import { I18NTable, textsOf, translate } from '../../../../i18n';
import { ListSectionHeader, useNavigation, usePlaceRowHeight } from '../../../../kit';
import { TitledList } from '../../../TitledList';
import { CreateButton, createMessage } from '../CreateButton';
import { EmptyTagList } from '../EmptyTagList';
import { decorateTagListWithParents, type TagRowItem, visibleTags } from '../hierarchy';
import { type TagOrder, tagListRows } from './tagRows';

const text = textsOf('Tags');

interface Props {
  /** What is searched for. */
  tagName: string;
  expandedTags: ReadonlySet<string>;
  isSortOrderAscending: boolean;
  order: TagOrder;
  renderItem(row: TagRowItem, index: number): ReactElement;
  Header: ReactElement;
}
export function TagListFlatList({
  tagName,
  expandedTags,
  isSortOrderAscending,
  order,
  renderItem,
  Header,
}: Props) {
  const navigation = useNavigation<'TagList'>();
  const navigate = useTransitionSafeNavigate();
  const { data: tags, error } = useSubscription(allTagsWithHierarchyQuery);
  const rowHeight = usePlaceRowHeight();
  // A search covers all tags, including those without notes that visibleTags would hide.
  const listed = useMemo(
    () => tags && (tagName ? decorateTagListWithParents(tags) : visibleTags(tags)),
    [tags, tagName],
  );
  const rows = useMemo(
    () =>
      listed &&
      tagListRows(listed, {
        search: tagName,
        expanded: expandedTags,
        order,
        isAscending: isSortOrderAscending,
      }),
    [listed, tagName, expandedTags, order, isSortOrderAscending],
  );
  // An error while tags are still at hand doesn't count: they stay on show.
  const hasFailed = !!error && !tags;
  // Nothing is drawn until the first answer. This return has to stay below the hooks, which React
  // needs in the same order on each render.
  if (!listed && !hasFailed) return null;

  const isSearching = navigation.getParam('isSearchBarFocus', false);
  // Without a search, tags under closed parents are counted as well.
  const N = (tagName ? rows : listed)?.length ?? 0;
  const footer =
    tagName === '' && !hasFailed ? (
      <TagListFooter onPress={() => navigate({ routeName: 'TagEditingStack' })} />
    ) : null;
  // An empty list has its button in the header, above the empty state, and none in the footer, so
  // it never appears twice. A search without matches isn't empty in this sense.
  const isEmpty = rows?.length === 0 && !tagName;
  return (
    <TitledList
      title={translate(I18NTable.Collections, 'tags')}
      header={
        hasFailed ? null : (
          <>
            {Header}
            <ListSectionHeader title={text(isSearching ? 'matchingTagsCount' : 'tagsCount', { N })} />
            {isEmpty && footer}
          </>
        )
      }
      data={rows ?? []}
      keyOf={({ id }) => id}
      rowHeight={rowHeight}
      renderItem={renderItem}
      footer={isEmpty ? null : footer}
      empty={isEmpty ? <EmptyTagList isInList /> : null}
      hasFailed={hasFailed}
    />
  );
}

function TagListFooter({ onPress }: { onPress(): void }) {
  const { data: serviceLevel, loading } = useSubscription(userServiceLevelQuery);
  // Waiting for the service level keeps the button from appearing briefly for a business user.
  if (loading || serviceLevel === UserServiceLevel.Business) return null;
  return <CreateButton tagName="" message={createMessage('')} onPress={onPress} />;
}
