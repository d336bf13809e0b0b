import { type ReactElement, type Ref, useCallback, useImperativeHandle, useMemo, useRef } from 'react';
import {
  FlatList,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  type StyleProp,
  View,
  type ViewStyle,
} from 'react-native';
import { type PullToRefresh, usePullGesture } from './refresh';

export interface VirtualListHandle {
  scrollToOffset(offset: number, animated?: boolean): void;
  scrollToIndex(index: number, animated?: boolean): void;
}
export interface VirtualListProps<T> {
  data: readonly T[];
  keyOf: (item: T, index: number) => string;
  renderItem: (item: T, index: number) => ReactElement | null;
  /** One height for all rows, or each row's own. It must be the height that the row really has. */
  rowHeight: number | ((item: T, index: number) => number);
  header?: ReactElement;
  /** Needed with a header: rows are placed by arithmetic, not by measuring. */
  headerHeight?: number;
  footer?: ReactElement;
  /** Drawn in place of the rows when there are none. */
  empty?: ReactElement;
  /** Rows that stay at the top until the next of them arrives. */
  stickyIndices?: readonly number[];
  refresh?: PullToRefresh;
  onScroll?: (event: NativeSyntheticEvent<NativeScrollEvent>) => void;
  onEndReached?: () => void;
  onVisibleRange?: (first: number, last: number) => void;
  /** Rows also draw again when this changes. */
  extraData?: unknown;
  style?: StyleProp<ViewStyle>;
  contentContainerStyle?: StyleProp<ViewStyle>;
  testID?: string;
  ref?: Ref<VirtualListHandle>;
}

/**
 * The one control for long lists. At most five screens of rows exist at a time, and none is ever measured, so ten
 * thousand rows scroll like ten.
 */
export function VirtualList<T>({
  data,
  keyOf,
  renderItem,
  rowHeight,
  header,
  headerHeight = 0,
  footer,
  empty,
  stickyIndices,
  refresh,
  onScroll,
  onEndReached,
  onVisibleRange,
  extraData,
  style,
  contentContainerStyle,
  testID,
  ref,
}: VirtualListProps<T>) {
  const list = useRef<FlatList<T>>(null);
  const { scrollProps, spinner, scrolledTo } = usePullGesture(refresh);

  const offsets = useMemo(() => {
    if (typeof rowHeight === 'number') return undefined;
    const tops = new Float64Array(data.length + 1);
    data.forEach((item, index) => {
      tops[index + 1] = tops[index]! + rowHeight(item, index);
    });
    return tops;
  }, [data, rowHeight]);
  const layoutOf = useCallback(
    (_: unknown, index: number) => {
      const top = offsets ? offsets[index]! : index * (rowHeight as number);
      const length = offsets ? (offsets[index + 1] ?? top) - top : (rowHeight as number);
      return { index, length, offset: headerHeight + top };
    },
    [offsets, rowHeight, headerHeight],
  );
  useImperativeHandle(
    ref,
    () => ({
      scrollToOffset: (offset, animated = true) => list.current?.scrollToOffset({ offset, animated }),
      scrollToIndex: (index, animated = true) =>
        list.current?.scrollToOffset({ offset: layoutOf(null, index).offset, animated }),
    }),
    [layoutOf],
  );
  const range = useRef(onVisibleRange);
  range.current = onVisibleRange;
  const reportRange = useRef(({ viewableItems }: { viewableItems: { index: number | null }[] }) => {
    const first = viewableItems[0]?.index;
    const last = viewableItems.at(-1)?.index;
    if (first != null && last != null) range.current?.(first, last);
  }).current;

  return (
    <View style={[{ flex: 1, overflow: 'hidden' }, style]}>
      <FlatList
        {...scrollProps}
        ref={list}
        data={data}
        keyExtractor={keyOf}
        renderItem={({ item, index }) => renderItem(item, index)}
        getItemLayout={layoutOf}
        extraData={extraData}
        ListHeaderComponent={
          header && (headerHeight ? <View style={{ height: headerHeight }}>{header}</View> : header)
        }
        ListFooterComponent={footer}
        ListEmptyComponent={empty}
        stickyHeaderIndices={stickyIndices?.map((index) => index + (header ? 1 : 0))}
        windowSize={5}
        initialNumToRender={14}
        maxToRenderPerBatch={12}
        updateCellsBatchingPeriod={16}
        scrollEventThrottle={16}
        keyboardShouldPersistTaps="handled"
        onScroll={(event) => {
          scrolledTo(event.nativeEvent.contentOffset.y);
          onScroll?.(event);
        }}
        onEndReached={onEndReached}
        onEndReachedThreshold={1}
        onViewableItemsChanged={reportRange}
        contentContainerStyle={contentContainerStyle}
        style={{ flex: 1, overscrollBehavior: 'contain' } as ViewStyle}
        testID={testID}
      />
      {spinner}
    </View>
  );
}
