/*
 * Shows the tags that a note may get, lets the user tick, search and create them, and hands the
 * result to Done. Two sources feed it: live subscriptions tell which tags exist and are allowed,
 * while useNoteTags holds the choice that isn't stored yet. Without a search the rows form an
 * expandable tree below a strip of chosen tags; with one they are a flat, sorted list, and both
 * strip and bar are gone. Whatever ends a search clears tagName, which brings the strip, the tree
 * and the bar with Done back.
 */
import { useContext, useEffect, useMemo, useState } from 'react';
import { Keyboard, View } from 'react-native';
import type { Screen } from '../../../../app/navigation/routes';
import { useBar } from '../../../../app/shell/useBar';
import { SplitViewBarContext } from '../../../../app/split/SplitViewBar';
import {
  allTagsWithHierarchyQuery,
  byLabel,
  includeCompare,
  notePermissionQuery,
  TagsAllowed,
  useSubscription,
} from '../../../../data';
import { textsOf } from '../../../../i18n';
import {
  DoneButton,
  EmptyStateContent,
  TitleAroundName,
  ToastPresenter,
  useExpandedIds,
  useNavigation,
  useTheme,
} from '../../../../kit';
import { FailedList } from '../../../lists/RowsToCome';
import { tagInNotes } from '../documents';
import { type DecoratedTag, type TagRowItem, tagListItemHierarchy, visibleTags } from '../hierarchy';
import { TagCell } from '../TagCell';
import { TagSelectionList } from '../TagSelectionList';
import { useTagsTooltip } from '../useTagsTooltip';
import { PillStrip } from './PillStrip';
import { checkTagsWithRemote, type TagRef } from './picks';
import { TagSelectionHeader } from './TagSelectionHeader';
import { useNoteTags } from './useNoteTags';

/** The tags of one note. */
export const TagSelection: Screen = () => {
  const { shouldShowToastInModal, setShouldShowToastInModal } = useContext(SplitViewBarContext);
  const [isTagsTooltipEnabled, onTagsTooltipDismiss] = useTagsTooltip();
  // The flag is shared through the context, so it has to be reset when the screen goes away.
  useEffect(() => {
    setShouldShowToastInModal(true);
    return () => setShouldShowToastInModal(false);
  }, [setShouldShowToastInModal]);
  return <TagSelectionImpl {...{ shouldShowToastInModal, isTagsTooltipEnabled, onTagsTooltipDismiss }} />;
};

/** What the screen needs to know of the note and its account, once all of it is loaded. */
function useTagsOfAccount(noteID: string) {
  const all = useSubscription(allTagsWithHierarchyQuery);
  const allowed = useSubscription(TagsAllowed, { id: noteID });
  const ofNote = useSubscription(tagInNotes, { id: noteID });
  const rights = useSubscription(notePermissionQuery, { id: noteID });
  // The rights only have to finish loading. If they bring no data, the screen still opens, without
  // the means to create a tag. Each of the other three must have data, and an error counts as a
  // failure only where there is none.
  if (!all.data || !allowed.data || !ofNote.data || rights.loading)
    return { hasFailed: [all, allowed, ofNote].some(({ data, error }) => !data && error) };
  const account = {
    allTags: all.data,
    allowedTags: allowed.data,
    noteTags: ofNote.data,
    canCreateTag: rights.data?.canCreateTag ?? false,
  };
  return { account, hasFailed: false };
}

/**
 * Search results have no tree around them, so each row stands at level 0 with nothing to expand.
 */
const flatRow = ({ id, label }: TagRef): TagRowItem => ({
  id,
  label: label ?? '',
  nestingLevel: 0,
  hasNestedTags: false,
});
/**
 * Of two tags with one id the later one wins, but it takes the place of the first.
 */
const byId = (tags: readonly TagRef[]) => [...new Map(tags.map((tag) => [tag.id, tag])).values()];
/**
 * Copies the last row instead of changing it, because the rows come from a memo and are used
 * again.
 */
const withoutLastDivider = (rows: readonly TagRowItem[]): TagRowItem[] =>
  rows.map((row, i) => (i === rows.length - 1 ? { ...row, showDivider: false } : row));

const titleFor = (note_name: string) => textsOf('Tags')('tagSelectionNoteTitle', { note_name });

interface ImplProps {
  shouldShowToastInModal: boolean;
  isTagsTooltipEnabled: boolean;
  onTagsTooltipDismiss(): void;
}
function TagSelectionImpl({ shouldShowToastInModal, isTagsTooltipEnabled, onTagsTooltipDismiss }: ImplProps) {
  const navigation = useNavigation<'TagSelection'>();
  const noteID = navigation.getParam('noteID', '');
  const { backgroundColor } = useTheme().list;
  const { account, hasFailed } = useTagsOfAccount(noteID);
  const {
    noteLabel,
    picks,
    isDoneOff,
    cancel,
    finish,
    changeTagSelectionState,
    addAndSelectTagToNote,
    createAndSelect,
  } = useNoteTags(noteID);
  const { isExpanded, toggleExpanded, expanded } = useExpandedIds();
  const [tagName, setTagName] = useState('');
  // Title, cancel and Done come back as soon as the search text is empty.
  useBar(
    // A search has the whole screen.
    tagName
      ? null
      : {
          title: noteLabel && <TitleAroundName name={noteLabel} write={titleFor} />,
          leading: 'cancel',
          onLeave: cancel,
          buttons: <DoneButton disabled={isDoneOff} onPress={finish} />,
        },
  );

  // The hooks below must run on each render, also before the account is loaded, so the early
  // returns come after them.
  const { allTags, allowedTags, noteTags } = account ?? {};
  // The tags of the note are offered even if they aren't among the allowed ones; otherwise they
  // couldn't be taken off here. A tag that is in neither list is left out, though the account
  // knows it.
  const allowedTagsWithHierarchy = useMemo((): readonly DecoratedTag[] => {
    if (!allTags || !allowedTags || !noteTags) return [];
    const offered = new Set([...allowedTags, ...noteTags].map(({ id }) => id));
    return visibleTags(allTags).filter(({ id }) => offered.has(id));
  }, [allTags, allowedTags, noteTags]);
  // A search also goes through tags whose parents are collapsed, since it starts from the plain
  // lists and not from the tree.
  const rows = useMemo(() => {
    if (!allTags || !allowedTags || !noteTags) return [];
    if (!tagName) return tagListItemHierarchy(undefined, allowedTagsWithHierarchy, expanded, true);
    const found = byId([...noteTags, ...allowedTags])
      .map(flatRow)
      .filter(({ label }) => includeCompare(label, tagName));
    // Sorts in place, which touches only the array that filter has just made.
    return found.sort(byLabel);
  }, [allTags, allowedTags, noteTags, allowedTagsWithHierarchy, expanded, tagName]);

  if (hasFailed) return <FailedList />;
  // The picks are read apart from the subscriptions and may come later than the account.
  if (!account || !picks) return <View style={{ flex: 1, backgroundColor }} />;
  const { selectedTags } = picks;
  // With Home chosen, "hom" leaves Home out and keeps Homework, while "home" keeps both, because
  // Home is then exactly what was typed.
  const isWanted = ({ id, label }: TagRowItem) =>
    !selectedTags.has(id) || label.toLowerCase() === tagName.toLowerCase();
  // Tags that are already chosen are left out. But if all matches are, they are shown: an empty list would look as if there
  // were no such tag.
  const shown = tagName && rows.some(isWanted) ? rows.filter(isWanted) : rows;
  return (
    <View style={{ flex: 1, backgroundColor }}>
      {tagName === '' && (
        <PillStrip
          tags={checkTagsWithRemote(picks, account.noteTags)}
          onPressDelete={(id) => changeTagSelectionState(id)}
        />
      )}
      {/* At the bottom, the toast about a new tag covers neither its pill nor the field for the next one. */}
      <ToastPresenter enabled={shouldShowToastInModal} isAtBottom>
        <TagSelectionHeader
          allowCreateTag={account.canCreateTag}
          noteID={noteID}
          items={rows}
          search={tagName}
          onSearch={setTagName}
          onCreateTag={(name) => {
            // The search is closed before the tag exists. Its pill follows when createAndSelect
            // has the id.
            setTagName('');
            void createAndSelect(name);
          }}
          onEnterTag={({ id, label }) => {
            // Enter only adds. changeTagSelectionState would take a chosen tag off, hence the
            // check.
            setTagName('');
            if (!selectedTags.has(id)) changeTagSelectionState(id, label);
          }}
          navigation={navigation}
          addAndSelectTagToNote={addAndSelectTagToNote}
        />
        {!account.canCreateTag && shown.length === 0 && (
          <EmptyStateContent secondaryText={textsOf('Tags')('tagsOnlyFromOwner')} />
        )}
        <TagSelectionList
          data={withoutLastDivider(shown)}
          tagName={tagName}
          selectedTags={selectedTags}
          renderFilterItem={({ id, showDivider }) => (
            <TagCell
              id={id}
              disabledSwipeableRow
              searchedLabel={tagName}
              showSelectIcon={selectedTags.has(id)}
              isSelectedTags
              showDivider={showDivider}
              onPress={(_, label) => {
                // A press on a search result ends the search and switches the tag on or off.
                // Without a label from the cell the choice stays as it is.
                Keyboard.dismiss();
                setTagName('');
                if (label) changeTagSelectionState(id, label);
              }}
            />
          )}
          renderItem={({ id, refsCount, nestingLevel, hasNestedTags, showDivider }) => (
            <TagCell
              id={id}
              refsCount={refsCount}
              nestingLevel={nestingLevel}
              expandable={hasNestedTags}
              isExpanded={isExpanded(id)}
              onExpand={toggleExpanded}
              showSelectIcon
              isSelectedTags={selectedTags.has(id)}
              showDivider={showDivider}
              disabledSwipeableRow
              index={rows[0]?.id === id ? 0 : 1}
              isTagsTooltipEnabled={isTagsTooltipEnabled}
              onTagsTooltipDismiss={onTagsTooltipDismiss}
              onPress={changeTagSelectionState}
            />
          )}
        />
      </ToastPresenter>
    </View>
  );
}
