/*
 * Shows one space as a single flat list: pinned notes, the notes that lie in it, its notebooks and
 * a row for a new notebook. Subscriptions feed useContent, which sorts; rowsOf turns the result
 * into rows of several kinds; the screen then picks a height and a drawing by kind. The list's
 * header holds the large title, the cards of recent notes and the message for an empty space. In a
 * split view the action for a new notebook moves into the notebooks' heading, and the open note is
 * marked. A space that is gone gets a message instead of the list.
 */
import { useCallback, useContext, useMemo, useRef } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { useNotebookDownloadProgress } from '../../../account/offline/downloadProgress';
import type { Screen } from '../../../app/navigation/routes';
import { useShowNotebook, useShowNoteEditor } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import { SplitViewContext } from '../../../app/split/SplitView';
import { SplitViewBarContext } from '../../../app/split/SplitViewBar';
import {
  type Answered,
  byLabel,
  IndexOrderType,
  isGone,
  NoteListPreviewEnabledElements,
  NoteListPreviewType,
  type NoteListResult,
  pinnedNotesInSpaceQuery,
  spaceLabelQuery,
  spacePermissionsQuery,
  spaceSortType,
  UserPreferenceKeys,
  useOrderPreference,
  usePreference,
  useSubscription,
  useTransitionSafePush,
} from '../../../data';
import { translate } from '../../../i18n';
import {
  BackButton,
  EmptyStateContent,
  HeaderLarge,
  PlaceRow,
  PlusIcon,
  SpaceIcon,
  space,
  useFontScale,
  useHasLargeTitle,
  useNavigation,
  useTheme,
} from '../../../kit';
import { noteRowSmallHeight, scaledHeight } from '../../../notes/heights';
import { useIsSpaceInShortcuts } from '../../../notes/listQuery';
import { recordNotebookViewEvent } from '../../../notes/lists/viewEvent';
import { NoteListRow } from '../../../notes/NoteListRow';
import { NotebookListShortRow } from '../../../notes/organize/notebooks/NotebookListShortRow';
import { NoteListRowsCommonProvider } from '../../../notes/RowsCommon';
import { rowDateTypeOf } from '../../../notes/rowOptions';
import { ActiveSwipeProvider } from '../../../notes/SwipeableRow';
import { TitledList } from '../../../notes/TitledList';
import { UnsentChangesProvider } from '../../../notes/UnsentFlag';
import { notebooksOfSpaceQuery, notesDirectlyInSpaceQuery } from './documents';
import { SectionTitle, text, useSectionTitleHeight } from './SectionTitle';
import { SpaceNavigationButtons } from './SpaceNavigationButtons';
import { WhatsNew } from './WhatsNew';

type Notebook = Answered<typeof notebooksOfSpaceQuery>[number];
/**
 * The kind decides both height and drawing. A further kind needs an entry in heights and a case in
 * draw, where it would otherwise fall to the default and look like the row for a new notebook.
 * Keys must differ across the whole list, not just within a section.
 */
type Row =
  | { kind: 'title'; key: string; title: string; isOfNotebooks?: boolean }
  | { kind: 'note'; key: string; note: NoteListResult }
  | { kind: 'notebook'; key: string; notebook: Notebook }
  | { kind: 'newNotebook'; key: string };

/**
 * Returns a sorted copy, as toSorted leaves the subscription's own array untouched. Descending
 * order swaps the arguments rather than reversing the result, so elements that compare as equal
 * keep their incoming order both ways. Created times 3, 1, 2 become 1, 2, 3, or 3, 2, 1 for Desc.
 */
function inOrder<T extends { label: string; created: number; updated: number }>(
  items: readonly T[],
  option: number,
  order: IndexOrderType,
): T[] {
  const [field] = spaceSortType(option);
  // Labels need a comparison of text; the other fields are numbers and can be subtracted: 5 and 8
  // give -3, which puts the 5 first.
  const compare = (a: T, b: T) => (field === 'label' ? byLabel(a, b) : a[field] - b[field]);
  return items.toSorted((a, b) => (order === IndexOrderType.Desc ? compare(b, a) : compare(a, b)));
}
/** The space's own order counts for its notes and for its notebooks. */
function useContent(id: string) {
  const option = usePreference(UserPreferenceKeys.SpaceSortOption, Number);
  const order = useOrderPreference(UserPreferenceKeys.SpaceIsAscendingSortOrder);
  const { data: pinned } = useSubscription(pinnedNotesInSpaceQuery, { spaceId: id });
  const notes = useSubscription(notesDirectlyInSpaceQuery, { id });
  const notebooks = useSubscription(notebooksOfSpaceQuery, { id });
  const content = useMemo(() => {
    // Notes and notebooks must both have answered, while pinned notes are not waited for and can
    // join later. Returning undefined rather than empty lists keeps "not known yet" apart from
    // "nothing there", which the empty message relies on.
    if (!notes.data || !notebooks.data) return undefined;
    return {
      pinned: (pinned ?? []).flatMap(({ entity }) => (entity?.id ? [entity] : [])),
      notes: inOrder(notes.data, option, order),
      notebooks: inOrder(notebooks.data, option, order),
    };
  }, [pinned, notes.data, notebooks.data, option, order]);
  // An error counts only while there is nothing to show. Once both lists have data, a later error
  // leaves them on the screen.
  return { content, hasFailed: !content && !!(notes.error ?? notebooks.error) };
}
type Content = NonNullable<ReturnType<typeof useContent>['content']>;

/**
 * Pinned notes and notes get a heading only when there are some. The notebooks' heading also comes
 * with notes alone, so one note and no notebook give "1 note" and "0 notebooks" as titles. Pinned
 * notes by themselves do not bring it.
 */
function rowsOf({ pinned, notes, notebooks }: Content, canAddBelow: boolean): Row[] {
  // A pinned note can also lie directly in the space and then has two rows. The section in front
  // keeps their keys apart: "pinned Tides" and "notes Tides".
  const noteRows = (section: string, list: readonly NoteListResult[]) =>
    list.map((note): Row => ({ kind: 'note', key: `${section} ${note.id}`, note }));
  const rows: Row[] = [];
  if (pinned.length)
    rows.push(
      { kind: 'title', key: 'pinned', title: text('pinnedNotesSpaceSectionHeader') },
      ...noteRows('pinned', pinned),
    );
  if (notes.length)
    rows.push(
      { kind: 'title', key: 'notes', title: text('noteSectionHeader', { N: notes.length }) },
      ...noteRows('notes', notes),
    );
  if (notes.length || notebooks.length)
    rows.push(
      {
        kind: 'title',
        key: 'notebooks',
        title: text('notebookSectionHeader', { N: notebooks.length }),
        isOfNotebooks: true,
      },
      ...notebooks.map((notebook): Row => ({ kind: 'notebook', key: notebook.id, notebook })),
    );
  if (canAddBelow) rows.push({ kind: 'newNotebook', key: 'new' });
  return rows;
}

/**
 * A component of its own because the download progress comes from a hook. Draw runs once per row,
 * for a number of rows that changes, and so may not call hooks itself.
 */
function NotebookRow({ notebook, onPress }: { notebook: Notebook; onPress(id: string): void }) {
  const { id, label, childrenCount, shareCount, markedForOffline } = notebook;
  const downloadProgress = useNotebookDownloadProgress(id, markedForOffline);
  return (
    <NotebookListShortRow
      label={label ?? ''}
      notesCount={childrenCount}
      shareCount={shareCount}
      downloadProgress={downloadProgress}
      onPress={() => onPress(id)}
    />
  );
}

export const SpaceScreen: Screen = () => {
  const navigation = useNavigation<'Space'>();
  const id = navigation.getParam('id');
  // Takes the id of the first render and is not updated here; the effect in the header does that.
  // It must live in the screen, above the list that is mounted anew for each id, or the former
  // space would be forgotten just when a change has to be noticed.
  const lastSpace = useRef(id);
  const followed = useSubscription(spaceLabelQuery, { id });
  const label = followed.data;
  const isClosed = isGone(followed);
  // For a space that is gone the bar keeps the way back but drops sharing and the menu, which
  // would have nothing to act on.
  useBar({
    title: label ?? '',
    hasLargeTitle: true,
    leading: <BackButton onPress={() => navigation.pop()} />,
    buttons: !isClosed && <SpaceNavigationButtons id={id} onLeave={() => navigation.pop()} />,
  });
  const { data: rights } = useSubscription(spacePermissionsQuery, { id });
  const isShortcut = useIsSpaceInShortcuts(id);
  const { content, hasFailed } = useContent(id);
  const { isSplitMounted } = useContext(SplitViewContext);
  const canCreate = rights?.canCreateFolder === true;
  const rows = useMemo(
    () => (content ? rowsOf(content, canCreate && !isSplitMounted) : []),
    [content, canCreate, isSplitMounted],
  );

  const showNoteEditor = useShowNoteEditor();
  const showNotebook = useShowNotebook();
  const push = useTransitionSafePush();
  // Keeps its identity from render to render as long as showNoteEditor does; void drops the
  // result.
  const open = useCallback((noteID: string) => void showNoteEditor(noteID), [showNoteEditor]);
  const openNotebook = (notebookID: string) => {
    showNotebook(notebookID);
    recordNotebookViewEvent('space>notebook', notebookID);
  };
  const createNotebook = () => push('NotebookEditingStack', { containerID: id });

  const { list, emptyStateAssets } = useTheme();
  const fontScale = useFontScale();
  const window = useWindowDimensions();
  const { masterViewWidth } = useContext(SplitViewBarContext);
  const titleHeight = useSectionTitleHeight();
  // Decides only which date the note rows show. Their order follows the space's own option, read
  // in useContent.
  const sortOption = usePreference(UserPreferenceKeys.NoteListSortOption, Number);
  const noteHeight = scaledHeight(noteRowSmallHeight(false), fontScale);
  const placeHeight = scaledHeight(50, fontScale);
  // The list takes row heights from here instead of measuring, so what is drawn has to fit them.
  // SectionTitle calls the same hook for its height, and NoteListRow is handed noteHeight as a
  // prop.
  const heights = {
    title: titleHeight,
    note: noteHeight,
    notebook: placeHeight,
    newNotebook: placeHeight,
  };
  // Without a split view no note stands beside the list, so none is marked.
  const selected = isSplitMounted ? navigation.getParam('noteID') : undefined;
  const draw = (row: Row) => {
    switch (row.kind) {
      case 'title':
        return (
          <SectionTitle
            title={row.title}
            onNewNotebook={row.isOfNotebooks && isSplitMounted && canCreate ? createNotebook : undefined}
          />
        );
      case 'note':
        return (
          <NoteListRow
            {...row.note}
            type={NoteListPreviewType.Small}
            enabledElements={NoteListPreviewEnabledElements.Tags}
            dateType={rowDateTypeOf(sortOption, false)}
            width={isSplitMounted ? masterViewWidth : window.width}
            height={noteHeight}
            isSelected={row.note.id === selected}
            unselectedBackgroundColor={list.backgroundColor}
            onPress={open}
          />
        );
      case 'notebook':
        return <NotebookRow notebook={row.notebook} onPress={openNotebook} />;
      default:
        return (
          <PlaceRow
            Icon={PlusIcon}
            label={translate('Actions', 'newNotebookActionTitle')}
            tint={list.creationTitleColor}
            divider="none"
            onPress={createNotebook}
          />
        );
    }
  };
  const hasLargeTitle = useHasLargeTitle();
  // Stands below the hooks on purpose: a space can go while its screen is open, and React needs
  // the same hooks in the same order at each render.
  if (isClosed)
    return (
      <View style={{ flex: 1, backgroundColor: list.backgroundColor, justifyContent: 'center' }}>
        <EmptyStateContent
          image={emptyStateAssets.emptySpacesSrc()}
          mainText={text('goneSpaceMainText')}
          secondaryText={text('goneSpaceSecondaryText')}
        />
      </View>
    );
  // Undefined while content is missing, so the message does not appear during loading. The row for
  // a new notebook is not counted, and can stand below the message.
  const isEmpty = content && !content.notes.length && !content.notebooks.length && !content.pinned.length;
  // The id as the list's key mounts the list and its header afresh when the same screen turns to
  // another space, so no state inside them carries over.
  return (
    <NoteListRowsCommonProvider isSplitMounted={isSplitMounted}>
      <UnsentChangesProvider>
        <ActiveSwipeProvider>
          <TitledList
            key={id}
            data={rows}
            keyOf={({ key }) => key}
            rowHeight={({ kind }) => heights[kind]}
            renderItem={draw}
            hasFailed={hasFailed}
            header={
              <>
                {hasLargeTitle && (
                  <HeaderLarge
                    title={label ?? ''}
                    icon={SpaceIcon}
                    isShortcut={isShortcut}
                    style={{ paddingTop: space.xs }}
                  />
                )}
                <WhatsNew
                  spaceId={id}
                  lastSpace={lastSpace}
                  onOpen={open}
                  onShow={(noteID) => void showNoteEditor(noteID, { hideKeyboardOnOpen: true })}
                />
                {isEmpty && (
                  <View style={{ paddingVertical: space.xxxl }}>
                    <EmptyStateContent
                      image={emptyStateAssets.emptySpacesSrc()}
                      imageAccessibilityLabel={text('emptySpaceImageAccessibilityLabel')}
                      mainText={text('emptySpaceMainText')}
                      secondaryText={text('emptySpaceSecondaryText')}
                    />
                  </View>
                )}
              </>
            }
          />
        </ActiveSwipeProvider>
      </UnsentChangesProvider>
    </NoteListRowsCommonProvider>
  );
};
