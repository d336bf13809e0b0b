/*
 * Lists tags to choose from and leaves the look of each row to the caller, with one renderer for a
 * search and another for the plain list. Below the list it keeps room for the keyboard.
 */
import type { ReactElement } from 'react';
import { isAndroid, usePlaceRowHeight, useTheme, useTraitCollection, VirtualList } from '../../../kit';
import { useKeyboardHeight } from '../../../kit/keyboard';
import type { TagRowItem } from './hierarchy';

/** The tags that are chosen, with their names. */
type SelectedTags = ReadonlyMap<string, string>;

interface Props {
  data: readonly TagRowItem[];
  /** What is searched for. */
  tagName: string;
  selectedTags: SelectedTags;
  /**
   * Used while tagName isn't empty. It isn't given the selection, so a caller that needs it has to
   * bring it along.
   */
  renderFilterItem(row: TagRowItem): ReactElement;
  renderItem(row: TagRowItem, selectedTags: SelectedTags): ReactElement;
}
/** The rows from which tags are chosen. */
export function TagSelectionList({ data, tagName, selectedTags, renderFilterItem, renderItem }: Props) {
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  const keyboardHeight = useKeyboardHeight();
  // Android gets no margin for the keyboard, nor does a window that is regular in both directions.
  const isUnderKeyboard = !isAndroid() && (isHorizontalSizeCompact || isVerticalSizeCompact);
  return (
    <VirtualList
      data={data}
      keyOf={({ id }) => id}
      rowHeight={usePlaceRowHeight()}
      renderItem={(row) => (tagName ? renderFilterItem(row) : renderItem(row, selectedTags))}
      style={{
        backgroundColor: useTheme().list.backgroundColor,
        marginBottom: isUnderKeyboard ? keyboardHeight : 0,
      }}
    />
  );
}
