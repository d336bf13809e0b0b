/*
 * Draws one row of a collection list, choosing the component by the entry's type. That component
 * follows the name, and for notebooks and tags the count, through subscriptions of its own, then
 * hands both to `RowContent`, which works out indent, tint and handlers for `PlaceRow`. The
 * entry's key is turned back into a node id before names are asked for, since rows under shortcuts
 * have keys of their own. The label that the list already knows fills in until the query answers,
 * and a row whose node is gone draws nothing.
 */
import { type ComponentProps, useContext } from 'react';
import {
  type Doc,
  gql,
  notebookChildrenCountQuery,
  noteNameQuery,
  Priority,
  savedSearchLabelQuery,
  spaceLabelQuery,
  stackLabelQuery,
  tagLabelQuery,
  tagRefsCountQuery,
  useLogErrorOnce,
  useSubscription,
} from '../../data';
import { useNoteName } from '../../data/noteNames';
import {
  type IconComponent,
  NotebookIcon,
  NoteIcon,
  PlaceRow,
  SearchIcon,
  SpaceIcon,
  StackIcon,
  SyncStateContext,
  TagIcon,
  useTheme,
} from '../../kit';
import { idFromCollectionListKey } from './keys';
import type { CollectionListEntry } from './rows';

const collectionListNotebookRowQuery = gql(
  'query SideNavigationNotebook($id: String!) { Notebook(id: $id) { label isPartialNotebook } }',
);

/** In the drawer rows begin 46 from the edge, and what lies in a stack a step further in. Every row has 16 of its own. */
const indents = { drawer: { top: 30, nested: 54 }, list: { top: 0, nested: 16 } };
/**
 * Deeper tags keep the indent of level 5, so that their names still have room. In the drawer a tag
 * at level 2 gets 30 + 25 × 2 = 80, and one at level 7 gets 30 + 25 × 5 = 155.
 */
const deepestTag = 5;
const tagIndent = 25;

type Look = Pick<
  ComponentProps<typeof PlaceRow>,
  'isSmall' | 'isCurrent' | 'isSelected' | 'isOneOfSeveral' | 'divider' | 'tint' | 'leading'
>;
/**
 * What is in `Look` goes on to `PlaceRow` as it is; the rest is used up here or in `RowContent`.
 */
interface RowProps extends Look {
  entry: CollectionListEntry;
  /** Counts are only followed while the drawer is visible. */
  subscribeToChildrenCount: boolean;
  isExpanded: boolean;
  /**
   * Only notebook rows pass the options; the others call it with nothing.
   */
  onPress(options?: { isPartialNotebook: boolean }): void;
  /** Without it the row stays closed. */
  onPressExpand?: () => void;
}

/**
 * Gives undefined, not 0, while no count is known, so an empty container can be told from one that
 * isn't counted. During limited sync nothing is asked.
 */
function useCount(doc: Doc<number, { id: string }>, id: string, isWanted: boolean): number | undefined {
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const isAsked = isWanted && !shouldShowLimitedSyncUI;
  const { data } = useSubscription(
    doc,
    { id },
    { priority: Priority.LOW, skip: !isAsked, isOneOfMany: true },
  );
  // Checked again here, so that a number that is still held isn't shown once counting has been
  // switched off.
  return isAsked ? (data ?? undefined) : undefined;
}
/** Something that was deleted has no name, and gets no row. */
function useRowData<T>(doc: Doc<T, { id: string }>, id: string, tag: string) {
  const { data, errors, loading } = useSubscription(doc, { id }, { isOneOfMany: true });
  useLogErrorOnce(errors, `${tag}_${id}`);
  // While loading, missing data only means that the answer is still due. An error, or an end to
  // loading without data, means that the node is gone.
  const isGone = !!errors?.length || (!loading && !data);
  return { data: isGone ? undefined : (data ?? undefined), isGone };
}
/** Until the row's own query has answered, the name is the one that the list knows. */
function useLabel(doc: Doc<string, { id: string }>, { id, label }: CollectionListEntry, tag: string) {
  const { data, isGone } = useRowData(doc, idFromCollectionListKey(id), tag);
  return isGone ? undefined : (data ?? label);
}

type ContentProps = Pick<ComponentProps<typeof PlaceRow>, 'Icon' | 'label' | 'count'> & {
  row: RowProps;
  onPress?: () => void;
};
function RowContent({ row, onPress = row.onPress, ...content }: ContentProps) {
  // Taken out by name so that they don't end up among the props of `PlaceRow`.
  const { entry, subscribeToChildrenCount: _, onPress: __, onPressExpand, ...look } = row;
  const { selectionColor } = useTheme();
  const { top, nested } = indents[look.isSmall ? 'drawer' : 'list'];
  const isStackOrTag = entry.type === 'Stack' || entry.type === 'Tag';
  const level = entry.type === 'Tag' ? Math.min(entry.nestingLevel, deepestTag) : 0;
  // `look` is spread after the tint, so a caller that passes `tint` overrides the colour of the
  // current row, even with undefined. `onPress` is wrapped to keep the press event from arriving
  // as the options. An empty `children` array still counts as something to open, which is how tags
  // get their arrow.
  return (
    <PlaceRow
      tint={look.isCurrent ? selectionColor : undefined}
      {...look}
      {...content}
      indent={(entry.nestingLevel > 0 && !isStackOrTag ? nested : top) + tagIndent * level}
      onPress={() => onPress()}
      onToggleExpand={entry.children && onPressExpand}
    />
  );
}

function CollectionListNotebookRow(row: RowProps) {
  const id = idFromCollectionListKey(row.entry.id);
  const { data: notebook, isGone } = useRowData(
    collectionListNotebookRowQuery,
    id,
    'CollectionListNotebookRow',
  );
  const label = notebook?.label ?? row.entry.label;
  const isPartialNotebook = notebook?.isPartialNotebook ?? false;
  // Waits for the notebook itself, since until then it isn't known whether it is partial, and a
  // partial one gets no count.
  const isCounted = row.subscribeToChildrenCount && notebook !== undefined && !isPartialNotebook;
  const count = useCount(notebookChildrenCountQuery, id, isCounted);
  if (isGone || !label) return null;
  return (
    <RowContent
      row={row}
      Icon={NotebookIcon}
      label={label}
      count={count}
      onPress={() => row.onPress({ isPartialNotebook })}
    />
  );
}

function CollectionListStackCell(row: RowProps) {
  const label = useLabel(stackLabelQuery, row.entry, 'CollectionListStackCell');
  return label ? <RowContent row={row} Icon={StackIcon} label={label} /> : null;
}

function CollectionListTagCell(row: RowProps) {
  const { id, refsCount } = row.entry;
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const label = useLabel(tagLabelQuery, row.entry, 'CollectionListTagCell');
  // The list may already have brought the count with the tag; only without one is there a
  // subscription for it.
  const counted = useCount(tagRefsCountQuery, id, row.subscribeToChildrenCount && refsCount === undefined);
  if (!label) return null;
  const count = shouldShowLimitedSyncUI ? undefined : (refsCount ?? counted);
  return <RowContent row={row} Icon={TagIcon} label={label} count={count} />;
}

function NoteRow(row: RowProps) {
  const id = idFromCollectionListKey(row.entry.id);
  const { data: note, isGone } = useRowData(noteNameQuery, id, 'CollectionListRow');
  const name = useNoteName(id, note, row.entry.label);
  // A note without a title has its row even before it is known what to call it.
  return isGone ? null : <RowContent row={row} Icon={NoteIcon} label={name} />;
}

const plain: Readonly<Record<string, { query: Doc<string, { id: string }>; Icon: IconComponent }>> = {
  Workspace: { query: spaceLabelQuery, Icon: SpaceIcon },
  SavedSearch: { query: savedSearchLabelQuery, Icon: SearchIcon },
};
function PlainRow(row: RowProps) {
  // The assertion holds because `CollectionListRow` looks the type up in `plain` before it draws
  // this row.
  const { query, Icon } = plain[row.entry.type]!;
  const label = useLabel(query, row.entry, 'CollectionListRow');
  return label ? <RowContent row={row} Icon={Icon} label={label} /> : null;
}

/** A row by the kind of what it leads to. */
export function CollectionListRow(row: RowProps) {
  switch (row.entry.type) {
    case 'Notebook':
      return <CollectionListNotebookRow {...row} />;
    case 'Stack':
      return <CollectionListStackCell {...row} />;
    case 'Tag':
      return <CollectionListTagCell {...row} />;
    case 'Note':
      return <NoteRow {...row} />;
    // A type that isn't known here draws nothing instead of failing.
    default:
      return plain[row.entry.type] ? <PlainRow {...row} /> : null;
  }
}

/**
 * Uses the drawer's top indent, so that it lines up with the rows at the top level above it.
 */
export function CollectionListFooter({
  title,
  Icon,
  onPress,
}: {
  title: string;
  Icon: IconComponent;
  onPress(): void;
}) {
  const { creationTitleColor } = useTheme().list;
  return (
    <PlaceRow
      isSmall
      Icon={Icon}
      label={title}
      tint={creationTitleColor}
      indent={indents.drawer.top}
      divider="none"
      onPress={onPress}
    />
  );
}
