import { type ComponentProps, useContext } from 'react';
import {
  type Doc,
  gql,
  notebookChildrenCountQuery,
  noteLabelQuery,
  Priority,
  savedSearchLabelQuery,
  spaceLabelQuery,
  stackLabelQuery,
  tagLabelQuery,
  tagRefsCountQuery,
  useLogErrorOnce,
  useSubscription,
} from '../../data';
import {
  type IconComponent,
  NotebookIcon,
  NoteIcon,
  PlaceRow,
  SavedSearchIcon,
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

/** Rows begin 46 from the edge, and what lies in a stack a step further in. Every row has 16 of its own. */
const indent = { top: 30, nested: 54 };
const deepestTag = 5;
const tagIndent = (level: number) => indent.top + 25 * Math.min(level, deepestTag);

interface RowProps extends Pick<ComponentProps<typeof PlaceRow>, 'isCurrent' | 'divider'> {
  entry: CollectionListEntry;
  /** Counts are asked for while somebody can see them. */
  subscribeToChildrenCount: boolean;
  isExpanded: boolean;
  onPress(options?: { isPartialNotebook: boolean }): void;
  onPressExpand(): void;
}

function useCount(doc: Doc<number, { id: string }>, id: string, isWanted: boolean): number | undefined {
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const isAsked = isWanted && !shouldShowLimitedSyncUI;
  const { data } = useSubscription(doc, { id }, Priority.LOW, !isAsked, true);
  return isAsked ? (data ?? undefined) : undefined;
}
/** A row draws nothing until its name is known, nor when what it leads to is gone. */
function useLabel<T>(doc: Doc<T, { id: string }>, id: string, tag: string): T | undefined {
  const { data, errors } = useSubscription(doc, { id }, Priority.HIGH, false, true);
  useLogErrorOnce(errors, `${tag}_${id}`);
  return errors?.length ? undefined : (data ?? undefined);
}

function RowContent({ isCurrent, ...row }: ComponentProps<typeof PlaceRow>) {
  const { selectionColor } = useTheme();
  return <PlaceRow isSmall isCurrent={isCurrent} tint={isCurrent ? selectionColor : undefined} {...row} />;
}

export function CollectionListNotebookRow(props: RowProps) {
  const { entry, subscribeToChildrenCount, onPress, isCurrent, divider } = props;
  const id = idFromCollectionListKey(entry.id);
  const notebook = useLabel(collectionListNotebookRowQuery, id, 'CollectionListNotebookRow');
  const isPartialNotebook = notebook?.isPartialNotebook ?? false;
  const isCounted = subscribeToChildrenCount && notebook !== undefined && !isPartialNotebook;
  const count = useCount(notebookChildrenCountQuery, id, isCounted);
  if (!notebook) return null;
  return (
    <RowContent
      Icon={NotebookIcon}
      label={notebook.label}
      count={count}
      indent={entry.nestingLevel > 0 ? indent.nested : indent.top}
      isCurrent={isCurrent}
      divider={divider}
      onPress={() => onPress({ isPartialNotebook })}
    />
  );
}

export function CollectionListStackCell(props: RowProps) {
  const { entry, isExpanded, onPress, onPressExpand, isCurrent, divider } = props;
  const label = useLabel(stackLabelQuery, idFromCollectionListKey(entry.id), 'CollectionListStackCell');
  if (!label) return null;
  return (
    <RowContent
      Icon={StackIcon}
      label={label}
      indent={indent.top}
      isCurrent={isCurrent}
      divider={divider}
      onPress={() => onPress()}
      isExpanded={isExpanded}
      onToggleExpand={entry.children?.length ? onPressExpand : undefined}
    />
  );
}

export function CollectionListTagCell(props: RowProps) {
  const { entry, subscribeToChildrenCount, isExpanded, onPress, onPressExpand, isCurrent, divider } = props;
  const { id, refsCount, nestingLevel, children } = entry;
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const label = useLabel(tagLabelQuery, id, 'CollectionListTagCell');
  const counted = useCount(tagRefsCountQuery, id, subscribeToChildrenCount && refsCount === undefined);
  if (!label) return null;
  return (
    <RowContent
      Icon={TagIcon}
      label={label}
      count={shouldShowLimitedSyncUI ? undefined : (refsCount ?? counted)}
      indent={tagIndent(nestingLevel)}
      isCurrent={isCurrent}
      divider={divider}
      onPress={() => onPress()}
      isExpanded={isExpanded}
      onToggleExpand={children && onPressExpand}
    />
  );
}

const plain: Readonly<Record<string, { query: Doc<string, { id: string }>; Icon: IconComponent }>> = {
  Note: { query: noteLabelQuery, Icon: NoteIcon },
  Workspace: { query: spaceLabelQuery, Icon: SpaceIcon },
  SavedSearch: { query: savedSearchLabelQuery, Icon: SavedSearchIcon },
};
function PlainRow({ entry, onPress, isCurrent, divider }: RowProps) {
  const { query, Icon } = plain[entry.type]!;
  const label = useLabel(query, entry.id, 'CollectionListRow');
  if (!label) return null;
  return (
    <RowContent
      Icon={Icon}
      label={label}
      indent={indent.top}
      isCurrent={isCurrent}
      divider={divider}
      onPress={() => onPress()}
    />
  );
}

/** A row by the kind of what it leads to. */
export function CollectionListRow(props: RowProps) {
  switch (props.entry.type) {
    case 'Notebook':
      return <CollectionListNotebookRow {...props} />;
    case 'Stack':
      return <CollectionListStackCell {...props} />;
    case 'Tag':
      return <CollectionListTagCell {...props} />;
    default:
      return plain[props.entry.type] ? <PlainRow {...props} /> : null;
  }
}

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
      indent={indent.top}
      divider="none"
      onPress={onPress}
    />
  );
}
