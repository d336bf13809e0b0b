/*
 * Draws the list of shortcuts and removes them, one by a swipe or several in an edit mode. The
 * rows come from the subscription, flattened by which ones are expanded; if it answers with none,
 * the latest notes stand in for them. The edit mode collects row ids in a set that the cells read
 * and toggle, and the done button in the bar turns that set into calls of removeShortcut.
 * Cancelling drops the set and removes nothing.
 */
import { useMemo, useState } from 'react';
import { View } from 'react-native';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { IndexOrderType, NoteFilterField, NoteSortField, notesQuery, useSubscription } from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  DoneButton,
  EditIcon,
  EmptyStateContent,
  ListSectionHeader,
  OverflowButton,
  space,
  useCloseHandler,
  useExpandedIds,
  useNavigation,
  usePlaceRowHeight,
  useTheme,
} from '../../../kit';
import { ActiveSwipeProvider } from '../../SwipeableRow';
import { TitledList } from '../../TitledList';
import { idFromCollectionListKey } from '../keys';
import type { CollectionListEntry } from '../rows';
import { useShortcutsSubscription } from '../sources';
import { useOpenEntry } from '../useOpenEntry';
import { removeShortcut } from './removal';
import { ShortcutCell } from './ShortcutCell';

const text = textsOf('Shortcuts');

/**
 * Built once at module level, so useSubscription is handed the same variables object at every
 * render.
 */
const fiveLatestNotes = {
  sorts: [{ field: NoteSortField.Updated, order: IndexOrderType.Desc }],
  filters: [{ field: NoteFilterField.InTrash, match: { boolean: false } }],
  pageInfo: { pageSize: 5 },
};
/** The five latest notes, shown while there are no shortcuts. */
function useRecentNotes(isWanted: boolean): readonly CollectionListEntry[] {
  // A hook can't be called conditionally, so it runs at every render and skip holds the query back
  // until the shortcuts are known to be empty.
  const { data } = useSubscription(notesQuery, fiveLatestNotes, { skip: !isWanted });
  // Gives notes the shape of shortcut rows, so the list draws both in the same way.
  return useMemo(() => (data?.list ?? []).map(({ id }) => ({ id, type: 'Note', nestingLevel: 0 })), [data]);
}

function EmptyShortcuts() {
  const { emptyStateAssets } = useTheme();
  return (
    <EmptyStateContent
      image={emptyStateAssets.emptyShortcutsSrc()}
      imageAccessibilityLabel={text('emptyShortcutsAccessibilityLabel')}
      mainText={text('emptyShortcutsDescriptionMain')}
      secondaryText={text('emptyShortcutsDescriptionSub')}
    />
  );
}

/**
 * One shared set stands for no marks, so a reset while nothing is marked leaves the state
 * identical. It must not be changed in place.
 */
const nothing: ReadonlySet<string> = new Set();
/** Shortcuts are marked while they are edited, and go when that is done. */
function useEditing(shortcuts: readonly CollectionListEntry[]) {
  const { push } = useNavigation<'Shortcuts'>();
  const [isEditing, setIsEditing] = useState(false);
  // Without shortcuts there are recent notes in their place.
  const isEditMode = isEditing && shortcuts.length > 0;
  const [marked, setMarked] = useState(nothing);
  const stop = () => {
    setMarked(nothing);
    setIsEditing(false);
  };
  useCloseHandler(isEditMode, stop);
  // Goes through the rows instead of the marks, because removal needs the type and a mark is only
  // an id. With rows A, B, C and marks A, C it starts two removals. A mark whose row has gone
  // meanwhile is passed over. The removals aren't awaited, so the edit mode ends at once.
  const finish = () => {
    for (const { id, type } of shortcuts)
      if (marked.has(id)) void removeShortcut(idFromCollectionListKey(id), type);
    stop();
  };
  const showOptions = () => {
    const edit = {
      key: 'editShortcuts',
      title: translate(I18NTable.Actions, 'editShortcutsActionTitle'),
      image: EditIcon,
      isDisabled: shortcuts.length === 0,
      onDismissAfterPress: () => setIsEditing(true),
    };
    push('ActionSheet', { sections: [{ key: 'shortcuts', title: null, data: [edit] }] });
  };
  // Runs at every render, so the done button gets a finish that closes over the current marks and
  // rows.
  useBar(
    isEditMode
      ? {
          title: text('editShortcutsHeader'),
          leading: 'cancel',
          onLeave: stop,
          buttons: <DoneButton onPress={finish} />,
        }
      : {
          title: translate(I18NTable.Collections, 'shortcuts'),
          hasLargeTitle: true,
          buttons: (
            <OverflowButton
              accessibilityLabel={translate(I18NTable.MainNavigation, 'shortcutOptionsAccessibilityLabel')}
              onPress={showOptions}
            />
          ),
        },
  );
  return {
    isEditMode,
    marked,
    // Works on a copy, since React compares state by identity. The delete returns false for an
    // absent id, which is then added: {a} toggled with a gives {}, toggled with b gives {a, b}.
    toggleMark(id: string) {
      const next = new Set(marked);
      if (!next.delete(id)) next.add(id);
      setMarked(next);
    },
  };
}

export const ShortcutList: Screen = () => {
  const height = usePlaceRowHeight();
  const openEntry = useOpenEntry({ stack: 'shortcuts-kingdom>stack' });
  const { expanded, toggleExpanded } = useExpandedIds();
  // The ids {a, b} become { a: 1, b: 1 }. The memo matters because the rows are flattened again
  // whenever this object changes identity.
  const expansion = useMemo(() => Object.fromEntries([...expanded].map((id) => [id, 1])), [expanded]);
  const { rows: shortcuts, isKnown, hasFailed } = useShortcutsSubscription(expansion);
  // An empty list alone isn't enough: it is also empty while loading or after a failure, and then
  // recent notes would be wrong.
  const isEmpty = isKnown && shortcuts.length === 0;
  const recents = useRecentNotes(isEmpty);
  const rows = isEmpty ? recents : shortcuts;
  const { isEditMode, marked, toggleMark } = useEditing(shortcuts);

  // Marks and expansion use the row's own id, while opening and removing need the id taken out of
  // it by idFromCollectionListKey.
  return (
    <ActiveSwipeProvider>
      <TitledList
        title={isEditMode ? undefined : translate(I18NTable.Collections, 'shortcuts')}
        header={
          isEmpty && recents.length > 0 ? (
            <ListSectionHeader title={text('firstSectionTitleSectionList')} />
          ) : null
        }
        data={rows}
        keyOf={({ type, id }) => type + id}
        rowHeight={height}
        renderItem={(entry, index) => (
          <ShortcutCell
            entry={entry}
            isShortcut={!isEmpty}
            isEditMode={isEditMode}
            isPendingDeletion={marked.has(entry.id)}
            isExpanded={expanded.has(entry.id)}
            height={height}
            isLast={index === rows.length - 1}
            onPress={(options) =>
              isEditMode
                ? toggleMark(entry.id)
                : openEntry(entry.type, idFromCollectionListKey(entry.id), options)
            }
            onPressDelete={() => toggleMark(entry.id)}
            onPressExpand={() => toggleExpanded(entry.id)}
            onSwipeAction={() => void removeShortcut(idFromCollectionListKey(entry.id), entry.type)}
          />
        )}
        footer={
          isEmpty && rows.length > 0 ? (
            <View style={{ marginTop: space.xl }}>
              <EmptyShortcuts />
            </View>
          ) : null
        }
        empty={isEmpty ? <EmptyShortcuts /> : null}
        hasFailed={hasFailed}
      />
    </ActiveSwipeProvider>
  );
};
