/*
 * Draws one row of the notebook list, as a notebook or a stack according to the item's type. The
 * item gives the id, the nesting and the open state; each kind of row subscribes to its remaining
 * details by id and shows an empty row until they arrive. Presses go back up with the item, so the
 * list decides where they lead.
 */
import { useNotebookDownloadProgress } from '../../../account/offline/downloadProgress';
import { stackLabelQuery, useSubscription } from '../../../data';
import { PlaceRow, StackIcon } from '../../../kit';
import { notebookListRowQuery } from './documents';
import { NotebookListEmptyRow, NotebookListShortRow } from './NotebookListShortRow';
import type { NotebookListItem } from './notebookRows';

interface StackedRowProps {
  stackName: string;
  isExpanded?: boolean;
  isLast?: boolean;
  onPress(): void;
  onExpand(): void;
}
/** The name leads to the stack's notes, the arrow opens it here. */
const NotebookListStackedRow = ({ stackName, isExpanded, isLast, onPress, onExpand }: StackedRowProps) => (
  <PlaceRow
    Icon={StackIcon}
    label={stackName}
    divider={isLast ? 'none' : 'label'}
    onPress={onPress}
    isExpanded={isExpanded}
    onToggleExpand={onExpand}
  />
);

/**
 * The flag is set for notebooks only; a stack is passed on as it is.
 */
export type PressedNotebookItem = NotebookListItem & { isPartialNotebook?: boolean };
interface Props {
  item: NotebookListItem;
  /** No line follows. */
  isLast?: boolean;
  onPress(item: PressedNotebookItem): void;
  onExpand(item: NotebookListItem): void;
}
function NotebookRow({ item, isLast, onPress }: Omit<Props, 'onExpand'>) {
  const { id, nestingLevel } = item;
  // One subscription per row, so a change to one notebook needn't wait for the whole list to be
  // loaded again.
  const { data: notebook } = useSubscription(notebookListRowQuery, { id }, { isOneOfMany: true });
  // Must stay above the early return, since hooks have to run in the same order on each render;
  // until the notebook is known, it gets undefined.
  const progress = useNotebookDownloadProgress(id, notebook?.markedForOffline);
  // The empty row holds the space, so the rows below don't jump up.
  if (!notebook) return <NotebookListEmptyRow />;
  const { label, childrenCount, shareCount, workspace, isPartialNotebook } = notebook;
  return (
    <NotebookListShortRow
      label={label}
      nestingLevel={nestingLevel}
      notesCount={childrenCount}
      shareCount={shareCount}
      workspace={workspace?.label}
      downloadProgress={progress}
      isPartialNotebook={isPartialNotebook}
      isLast={isLast}
      onPress={() => onPress({ ...item, isPartialNotebook })}
    />
  );
}
function StackRow({ item, isLast, onPress, onExpand }: Props) {
  const { data } = useSubscription(stackLabelQuery, { id: item.id }, { isOneOfMany: true });
  // Tests for missing values and not for falsy ones, so a stack with an empty label still gets its
  // row.
  if (data === undefined || data === null) return <NotebookListEmptyRow />;
  // The label from the list wins over the queried one, but the row still waits for the query.
  return (
    <NotebookListStackedRow
      stackName={item.label ?? data}
      isExpanded={item.isExpanded}
      isLast={isLast}
      onPress={() => onPress(item)}
      onExpand={() => onExpand(item)}
    />
  );
}
/**
 * Two components instead of a branch in one, because each kind calls different hooks.
 */
export const NotebookListRow = (row: Props) =>
  row.item.type === 'Notebook' ? <NotebookRow {...row} /> : <StackRow {...row} />;
