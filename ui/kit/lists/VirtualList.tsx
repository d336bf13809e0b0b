import {
  memo,
  type ReactElement,
  type Ref,
  useCallback,
  useContext,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  type GestureResponderEvent,
  Keyboard,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { Boundary } from '../../base/Boundary';
import { FarBelowContext } from '../../base/back';
import { isFirstScreenShown, tellFirstScreen } from '../../base/firstScreen';
import type { PullToRefresh } from '../../base/pullToRefresh';
import { I18NTable, translate } from '../../i18n';
import { GrowingIcons } from '../environment';
import { HalcyonText } from '../text';
import { useTheme } from '../theme/ThemeProvider';
import { usePullGesture } from './refresh';
import { enterRows, focusRow, placeOfRow, rowKeys } from './rowKeys';

export interface VirtualListHandle {
  scrollToOffset(offset: number, animated?: boolean): void;
  scrollToIndex(index: number, animated?: boolean): void;
}
type RenderItem<T> = (item: T, index: number) => ReactElement | null;

export interface VirtualListProps<T> {
  data: readonly T[];
  keyOf: (item: T, index: number) => string;
  /** Rows draw again when this changes, so keep it the same function while nothing they show has changed. */
  renderItem: RenderItem<T>;
  /** One height for all rows, or each row's own. It must be the height that the row really has. */
  rowHeight: number | ((item: T, index: number) => number);
  header?: ReactElement | null;
  footer?: ReactElement | null;
  /** Drawn in the middle of the list when there are no rows. */
  empty?: ReactElement | null;
  /** Rows that stay at the top until the next of them arrives, in rising order. */
  stickyIndices?: readonly number[];
  refresh?: PullToRefresh;
  onScroll?: (event: NativeSyntheticEvent<NativeScrollEvent>) => void;
  onVisibleRange?: (first: number, last: number) => void;
  style?: StyleProp<ViewStyle>;
  contentContainerStyle?: StyleProp<ViewStyle>;
  testID?: string;
  ref?: Ref<VirtualListHandle>;
}

/** Rows reach this many screens beyond the visible one, on either side. */
const overscan = 1.25;
/** The window of rows moves on in steps of this share of a screen: a few rows at a time, never a pile of them. */
const step = 1 / 6;

/** Tells a screen reader the row's number and how many there are. It can't count them, since most aren't mounted. */
const placeOf = (index: number, count: number) =>
  ({ 'aria-posinset': index + 1, 'aria-setsize': count }) as object;

/** Only a finger does: the list also scrolls by itself. In the field that has the focus, it moves the caret. */
const hideKeyboard = ({ target }: GestureResponderEvent) => {
  if ((target as unknown) !== document.activeElement) Keyboard.dismiss();
};

interface CellProps<T> {
  item: T;
  index: number;
  count: number;
  top: number;
  height: number;
  renderItem: RenderItem<T>;
}
const Cell = memo(function Cell<T>({ item, index, count, top, height, renderItem }: CellProps<T>) {
  return (
    <View role="listitem" {...placeOf(index, count)} style={[styles.cell, { top, height }]}>
      <Boundary name="A row" subject={item} fallback={(retry) => <FailedRow onRetry={retry} />}>
        <Content item={item} index={index} renderItem={renderItem} />
      </Boundary>
    </View>
  );
}) as <T>(props: CellProps<T>) => ReactElement;
const Content = <T,>({ item, index, renderItem }: Pick<CellProps<T>, 'item' | 'index' | 'renderItem'>) =>
  renderItem(item, index);

function FailedRow({ onRetry }: { onRetry(): void }) {
  const { list, primaryColor } = useTheme();
  return (
    <Pressable role="button" onPress={onRetry} style={styles.failed}>
      <HalcyonText style={{ color: list.subtitleColor }}>
        {translate(I18NTable.Errors, 'cannotBeShown')}
      </HalcyonText>
      <HalcyonText style={{ color: primaryColor }}>
        {translate(I18NTable.LoadingScreen, 'tryAgain')}
      </HalcyonText>
    </Pressable>
  );
}

/**
 * The one control for long lists. Rows are placed by arithmetic, never measured, and only those near the visible ones
 * exist (less than five screens of them), so ten thousand rows scroll like ten. Rows that come or go above the visible
 * ones don't move them.
 */
export function VirtualList<T>({
  data,
  keyOf,
  renderItem,
  rowHeight,
  header,
  footer,
  empty,
  stickyIndices,
  refresh,
  onScroll,
  onVisibleRange,
  style,
  contentContainerStyle,
  testID,
  ref,
}: VirtualListProps<T>) {
  const scroller = useRef<ScrollView>(null);
  const { scrollProps, spinner, scrolledTo } = usePullGesture(refresh);
  const window = useWindowDimensions();
  const [height, setHeight] = useState(window.height);
  const headerHeight = useRef(0);
  /** Where the window of rows stands: how far the list is scrolled, in steps. It outlives a change of height. */
  const [position, setPosition] = useState(0);
  const reported = useRef({ first: -1, last: -1 }).current;

  /** Top of each row, and behind them the end of the last. */
  const tops = useMemo(() => {
    const tops = new Float64Array(data.length + 1);
    data.forEach((item, index) => {
      tops[index + 1] = tops[index]! + (typeof rowHeight === 'number' ? rowHeight : rowHeight(item, index));
    });
    return tops;
  }, [data, rowHeight]);
  const total = tops[data.length]!;

  /** The row at this height of the list. */
  const rowAt = useCallback(
    (y: number) => {
      let low = 0;
      let high = Math.max(0, tops.length - 2);
      while (low < high) {
        const middle = (low + high + 1) >> 1;
        if (tops[middle]! <= y) low = middle;
        else high = middle - 1;
      }
      return low;
    },
    [tops],
  );

  useImperativeHandle(ref, () => {
    const scrollToOffset = (y: number, animated = true) => scroller.current?.scrollTo({ y, animated });
    return {
      scrollToOffset,
      scrollToIndex: (index, animated) =>
        scrollToOffset(headerHeight.current + tops[Math.min(Math.max(0, index), data.length)]!, animated),
    };
  }, [tops, data.length]);

  /** What was drawn last, and how far it was scrolled. A covered list can't be, and goes there when it is seen again. */
  const drawn = useRef({ data, tops, y: 0, isCovered: false }).current;
  useLayoutEffect(() => {
    const { data: old, tops: oldTops } = drawn;
    Object.assign(drawn, { data, tops });
    const top = drawn.y - headerHeight.current;
    if (old === data || top <= 0) return;
    const visible = new Map<string, number>();
    for (let index = 0; index < old.length && oldTops[index]! < top + height; index++)
      if (oldTops[index + 1]! > top) visible.set(keyOf(old[index]!, index), oldTops[index]!);
    // Single rows may have moved within the list. The row that moved least tells how much came or went above.
    let moved = Number.POSITIVE_INFINITY;
    for (let index = 0; index < data.length && moved !== 0; index++) {
      const before = visible.get(keyOf(data[index]!, index));
      if (before === undefined) continue;
      const by = tops[index]! - before;
      if (Math.abs(by) < Math.abs(moved)) moved = by;
    }
    if (moved === 0 || !Number.isFinite(moved)) return;
    drawn.y += moved;
    const node = scroller.current?.getScrollableNode() as HTMLElement | undefined;
    if (!node?.clientHeight || drawn.isCovered) return;
    node.scrollTop = drawn.y;
    // At its end, it may be too short for that. Then nothing moves, and the browser tells nothing.
    drawn.y = node.scrollTop;
  }, [data, tops, keyOf, height, drawn]);

  const isFarBelow = useContext(FarBelowContext);
  useLayoutEffect(() => {
    if (isFarBelow) {
      // It will be drawn anew.
      drawn.isCovered = true;
      return;
    }
    const node = scroller.current!.getScrollableNode() as HTMLElement;
    const sizes = new ResizeObserver(() => {
      const wasCovered = drawn.isCovered;
      // Only then, it has no size.
      drawn.isCovered = !node.clientHeight;
      if (!wasCovered || drawn.isCovered) return;
      node.scrollTop = drawn.y;
      // If it has become too short for that, nothing moves, and the browser tells nothing.
      node.dispatchEvent(new Event('scroll'));
    });
    sizes.observe(node);
    return () => sizes.disconnect();
  }, [isFarBelow, drawn]);

  const list = useRef<View>(null);
  const focused = useRef<{ key: string; place: number } | null>(null);
  useLayoutEffect(() => {
    if (!focused.current || !list.current) return;
    const { key, place } = focused.current;
    const isAt = (index: number) => data[index] !== undefined && keyOf(data[index], index) === key;
    // As a rule it is where it was; a list of thousands is only searched when it isn't.
    if (isAt(place - 1) || data.some((_, index) => isAt(index))) return;
    focused.current = null;
    if (document.activeElement === document.body) focusRow(list.current as unknown as HTMLElement, place);
  }, [data, keyOf]);

  const follow = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, layoutMeasurement } = event.nativeEvent;
    const { y } = contentOffset;
    // A list that isn't drawn at the moment reports 0, and Firefox where it was before it returns to its rows.
    if (!layoutMeasurement.height || drawn.isCovered) return;
    drawn.y = y;
    scrolledTo(y);
    const top = Math.max(0, y - headerHeight.current);
    setPosition(top - (top % (height * step)));
    if (onVisibleRange && data.length) {
      const first = rowAt(top);
      const last = rowAt(top + height);
      if (first !== reported.first || last !== reported.last) onVisibleRange(first, last);
      Object.assign(reported, { first, last });
    }
    onScroll?.(event);
  };

  const top = Math.min(position, Math.max(0, total - height));
  // At the start of the app only the visible rows are drawn at first, and those that the next step will show.
  const isWhole = isFirstScreenShown.use() || position > 0;
  useEffect(() => {
    if (data.length) tellFirstScreen();
  }, [data.length]);
  const beyond = isWhole ? step + overscan : step;
  const first = rowAt(top - overscan * height);
  const last = data.length ? rowAt(top + (1 + beyond) * height) : -1;
  const isSticky = useMemo(() => new Set(stickyIndices), [stickyIndices]);
  if (isFarBelow) return <View style={[styles.frame, style]} />;

  const cell = (index: number, at: number) => (
    <Cell
      key={keyOf(data[index]!, index)}
      item={data[index]!}
      index={index}
      count={data.length}
      top={at}
      height={tops[index + 1]! - tops[index]!}
      renderItem={renderItem}
    />
  );
  const rows: ReactElement[] = [];
  for (let index = first; index <= last; index++)
    if (!isSticky.has(index)) rows.push(cell(index, tops[index]!));

  // A sticky row lives in a box that reaches down to the next one, which pushes it out.
  const sections = (stickyIndices ?? []).flatMap((index, place) => {
    const start = tops[index]!;
    const end = tops[stickyIndices?.[place + 1] ?? data.length]!;
    if (index >= data.length || end < tops[first]! || start > tops[last + 1]!) return [];
    const item = data[index]!;
    return (
      <View key={keyOf(item, index)} style={[styles.section, { top: start, height: end - start }]}>
        <View style={[styles.sticky, { height: tops[index + 1]! - start }]}>{renderItem(item, index)}</View>
      </View>
    );
  });

  return (
    <View
      style={[styles.frame, style]}
      onTouchMove={hideKeyboard}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height || window.height)}
    >
      <ScrollView
        {...scrollProps}
        ref={scroller}
        scrollEventThrottle={1}
        keyboardShouldPersistTaps="handled"
        onScroll={follow}
        contentContainerStyle={[styles.content, contentContainerStyle]}
        style={styles.scroller}
        testID={testID}
      >
        {header && (
          <View
            onLayout={({ nativeEvent }) => {
              // While something covers the list, nothing in it has a size.
              if (nativeEvent.layout.width) headerHeight.current = nativeEvent.layout.height;
            }}
          >
            <GrowingIcons>{header}</GrowingIcons>
          </View>
        )}
        {data.length ? (
          <>
            <View tabIndex={-1} />
            <View
              role="list"
              {...rowKeys}
              ref={list}
              onFocus={(event) => {
                enterRows(event as never, drawn.y);
                const place = placeOfRow(event as never);
                const item = data[place - 1];
                focused.current = item === undefined ? null : { key: keyOf(item, place - 1), place };
              }}
              style={{ height: total }}
            >
              <GrowingIcons>
                {rows}
                {sections}
              </GrowingIcons>
            </View>
            <View tabIndex={-1} />
          </>
        ) : (
          empty && <View style={styles.empty}>{empty}</View>
        )}
        {footer && <GrowingIcons>{footer}</GrowingIcons>}
      </ScrollView>
      {spinner}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { flex: 1, overflow: 'hidden' },
  scroller: { flex: 1, overscrollBehavior: 'contain' as never },
  content: { flexGrow: 1 },
  empty: { flexGrow: 1, justifyContent: 'center' },
  failed: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  cell: { position: 'absolute', start: 0, end: 0 },
  section: { position: 'absolute', start: 0, end: 0, zIndex: 1, pointerEvents: 'none' },
  sticky: { position: 'sticky' as never, top: 0, pointerEvents: 'auto' },
});
