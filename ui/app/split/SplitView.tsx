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

/** A list and, where the window is wide enough, what is chosen in it. Turning the device keeps both as they are. */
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
  // A screen may be drawn a moment before the tree has it, which then knows nothing of the report.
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

/** In a narrow window a list stands alone, unless what was chosen covers it. */
function useHasDetail(): boolean {
  const { isHorizontalSizeCompact } = useTraitCollection();
  const { isDetailFullWidth } = useContext(SplitViewBarContext);
  return !isHorizontalSizeCompact || isDetailFullWidth;
}

/** By it a screen knows what stands beside it. */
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
              // Under another screen it has no width, and that one has told its own.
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

/** Beside a list there is always something to see: its first item, until one is chosen. */
export function useShowFirstItemInSplitViewDetailEffect<T>(
  items: readonly T[] = [],
  showItem: (item: T) => void,
  selectedItem?: unknown,
): void {
  const { isSplitMounted } = useContext(SplitViewContext);
  // Opening something would take away what lies over the list.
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
    // Whatever is in it, such as the long bar for writing, takes nothing from the list.
    flexBasis: 0,
    minWidth: `${100 * (1 - splitViewMasterPercentage)}%`,
  },
});
