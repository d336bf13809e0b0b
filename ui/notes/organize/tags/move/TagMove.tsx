/*
 * Shows the tree of visible tags so that one can be chosen as the new parent of the tag named by
 * the `tagID` parameter. The header names the moved tag and, if it has a parent, offers the top
 * level. Rows and header button hand their step to `moveTag.ts` together with `navigation.pop`,
 * which closes the screen from there.
 */
import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Screen } from '../../../../app/navigation/routes';
import { useBar } from '../../../../app/shell/useBar';
import { allTagsWithHierarchyQuery, tagLabelQuery, useSubscription } from '../../../../data';
import { textsOf } from '../../../../i18n';
import {
  HalcyonText,
  MoveIcon,
  space,
  useExpandedIds,
  useNavigation,
  usePlaceRowHeight,
  useTheme,
  useWork,
  VirtualList,
} from '../../../../kit';
import { FailedList } from '../../../lists/RowsToCome';
import { CreateButton } from '../CreateButton';
import { EmptyTagList } from '../EmptyTagList';
import { tagListItemHierarchy, visibleTags } from '../hierarchy';
import { TagCell } from '../TagCell';
import { useTagsTooltip } from '../useTagsTooltip';
import { moveTagToTopLevel, moveTagUnder } from './moveTag';

const text = textsOf('Tags');

/**
 * Moves to the top level need no target, so the name stays empty and the message carries the whole
 * text.
 */
const TagMoveTopLevelButton = ({ onPress }: { onPress(): void }) => (
  <CreateButton
    showDivider
    tagName=""
    message={text('tagMoveSelectedToTop')}
    Icon={MoveIcon}
    onPress={onPress}
  />
);

/** Puts a tag under another one, or back to the top. */
export const TagMove: Screen = () => {
  const navigation = useNavigation<'TagMoveStack'>();
  useBar({ title: text('tagMove'), leading: 'cancel' });
  const tagID = navigation.getParam('tagID', '');
  const { list } = useTheme();
  const rowHeight = usePlaceRowHeight();
  const { data: label, loading: isLabelLoading } = useSubscription(tagLabelQuery, { id: tagID });
  const { data: tags, error } = useSubscription(allTagsWithHierarchyQuery);
  const [isTagsTooltipEnabled, onTagsTooltipDismiss] = useTagsTooltip();
  const { expanded, isExpanded, toggleExpanded } = useExpandedIds();
  // Kept apart from `rows`, so that expanding a tag rebuilds the rows without filtering all tags
  // again. It also serves to look up the parent below.
  const listed = useMemo(() => tags && visibleTags(tags), [tags]);
  // The tree always ascends by name here, whatever order is stored for the tag list.
  const rows = useMemo(
    () => listed && tagListItemHierarchy(undefined, listed, expanded, true),
    [listed, expanded],
  );
  // Takes the step itself as its argument, so that the header button and all rows go through the
  // same `useWork`.
  const [move] = useWork((work: () => Promise<void>) => work());

  // An error matters only while there are no tags; once some have arrived, the list stays.
  if (!tags && error) return <FailedList />;
  // A plain background until both the tags and the label are there, so that the empty list below
  // doesn't flash up while loading.
  if (!tags || !listed || !rows || isLabelLoading)
    return <View style={{ flex: 1, backgroundColor: list.backgroundColor }} />;
  // Without a label there is no tag to name in the header, so this is treated like having no tags.
  if (!tags.length || !label) return <EmptyTagList />;
  // A tag that isn't among the visible ones counts as having no parent, and the button is left
  // out.
  const hasParent = !!listed.find(({ id }) => id === tagID)?.parent;
  // The moved tag's own row is disabled, as it can't go under itself. Rows below it can still be
  // pressed: `moveTagUnder` takes such a target out first.
  return (
    <VirtualList
      data={rows}
      keyOf={({ id }) => id}
      rowHeight={rowHeight}
      style={{ backgroundColor: list.backgroundColor }}
      header={
        <>
          <HalcyonText look="body" numberOfLines={3} style={[styles.heading, { color: list.subtitleColor }]}>
            {text('tagMoveTagSelected', { tag_name: label })}
          </HalcyonText>
          {hasParent && (
            <TagMoveTopLevelButton onPress={() => move(() => moveTagToTopLevel(tagID, navigation.pop))} />
          )}
        </>
      }
      renderItem={({ id, label: target, refsCount, nestingLevel, hasNestedTags }, index) => (
        <TagCell
          id={id}
          index={index}
          refsCount={refsCount}
          nestingLevel={nestingLevel}
          expandable={hasNestedTags}
          isExpanded={isExpanded(id)}
          onExpand={toggleExpanded}
          disabledSwipeableRow
          disabled={id === tagID}
          isTagsTooltipEnabled={isTagsTooltipEnabled}
          onTagsTooltipDismiss={onTagsTooltipDismiss}
          onPress={() => move(() => moveTagUnder(tagID, { id, label: target }, navigation.pop))}
        />
      )}
    />
  );
};

const styles = StyleSheet.create({
  heading: { marginHorizontal: space.lg, marginTop: space.sm, marginBottom: space.md },
});
