import {
  type ComponentProps,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useMemo,
  useRef,
} from 'react';
import { StyleSheet, View } from 'react-native';
import { type Navigation, useSafeAreaInsets, useTheme, useTraitCollection } from '../../kit';
import { useIsFocused } from '../navigation/controller';
import { SplitViewBarContext } from './SplitViewBar';
import { maxSplitViewMasterWidth, splitViewMasterPercentage } from './width';

/** Tells the screens of a split screen whether they stand side by side. */
export const SplitViewContext = createContext({
  isSplitMounted: false,
  isFocusedFunc: (): boolean => false,
});

interface PanesProps {
  master: ReactNode;
  detail: ReactNode;
}

/** A list and, in a wide window, the chosen item beside it. Both keep their state when the device is turned. */
export function SplitViewNavigationScreen({
  master,
  detail,
  navigation,
  onSplitVisibilityChanged,
}: PanesProps & { navigation: Navigation; onSplitVisibilityChanged?: (isSplit: boolean) => void }) {
  const isSplitMounted = useHasDetail();
  const isFocused = useIsFocused();
  const latest = useRef(isFocused);
  latest.current = isFocused;
  const report = useRef(onSplitVisibilityChanged);
  report.current = onSplitVisibilityChanged;
  // If the tree doesn't contain the screen yet, the report has no effect.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once more when the tree has it
  useEffect(() => report.current?.(isSplitMounted), [isSplitMounted, isFocused]);
  const value = useMemo(() => ({ isSplitMounted, isFocusedFunc: () => latest.current }), [isSplitMounted]);
  return (
    <SplitViewContext.Provider value={value}>
      <SplitView
        master={master}
        detail={navigation.getParam<ReactNode>('detail') ?? detail}
        expandedMaster={navigation.getParam('expandedMaster', false)}
      />
    </SplitViewContext.Provider>
  );
}

/** Whether the chosen item is shown. In a narrow window, that is only the case if it covers the list. */
function useHasDetail(): boolean {
  const { isHorizontalSizeCompact } = useTraitCollection();
  const { isDetailFullWidth } = useContext(SplitViewBarContext);
  return !isHorizontalSizeCompact || isDetailFullWidth;
}

/** Marks a split screen: a new screen in one half doesn't take the focus from the other one. See `kit/focus.ts`. */
const mark = { dataSet: { split: '' } } as ComponentProps<typeof View>;

export function SplitView({ master, detail, expandedMaster }: PanesProps & { expandedMaster?: boolean }) {
  const { splitView } = useTheme();
  const { isDetailFullWidth, masterViewWidth, setDetailViewWidth } = useContext(SplitViewBarContext);
  const { left, right } = useSafeAreaInsets();
  const isSplit = useHasDetail() && !expandedMaster;
  const width = masterViewWidth || maxSplitViewMasterWidth;
  return (
    <View {...mark} style={[styles.row, { backgroundColor: splitView.backgroundColor }]}>
      <View
        style={
          !isSplit
            ? styles.alone
            : isDetailFullWidth
              ? [styles.away, { start: -width, minWidth: width }]
              : styles.master
        }
      >
        {master}
      </View>
      {isSplit && (
        <>
          {!isDetailFullWidth && <View style={{ width: 1, backgroundColor: splitView.dividerColor }} />}
          <View
            style={isDetailFullWidth ? [styles.alone, { paddingLeft: left }] : styles.detail}
            onLayout={({ nativeEvent: { layout } }) => {
              // While another screen covers this one, it has no width.
              if (layout.width) setDetailViewWidth(layout.width - left - right);
            }}
          >
            {detail}
          </View>
        </>
      )}
    </View>
  );
}

/** Shows the first item beside a list until the user has chosen one. */
export function useShowFirstItemInSplitViewDetailEffect<T>(
  items: readonly T[] = [],
  showItem: (item: T) => void,
  selectedItem?: unknown,
): void {
  const { isSplitMounted } = useContext(SplitViewContext);
  // Otherwise the new item would close whatever lies over the list.
  const isFocused = useIsFocused();
  const isWaiting = isSplitMounted && isFocused;
  const count = items.length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a choice that ends, or another first item, is no reason
  useEffect(() => {
    if (isWaiting && selectedItem == null && count) showItem(items[0]!);
  }, [isWaiting, count]);
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', overflow: 'hidden' },
  alone: { flex: 1 },
  master: { flexGrow: 1, flexShrink: 2, flexBasis: 346, maxWidth: maxSplitViewMasterWidth, minWidth: 180 },
  away: { position: 'absolute', top: 0, bottom: 0 },
  detail: {
    flexGrow: 1,
    flexShrink: 2,
    // Even wide content, such as the formatting bar, doesn't make the list narrower.
    flexBasis: 0,
    minWidth: `${100 * (1 - splitViewMasterPercentage)}%`,
  },
});
