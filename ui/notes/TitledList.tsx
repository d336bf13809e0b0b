import type { ReactElement } from 'react';
import { View } from 'react-native';
import { usePullToRefreshControl } from '../data';
import {
  HeaderLarge,
  navBarHeightDefaultAndroid,
  space,
  useAnyNavigation,
  useHasLargeTitle,
  useSafeAreaInsets,
  useScrollUpdatingNavigationHeaderCallback,
  useTheme,
  VirtualList,
  type VirtualListProps,
} from '../kit';
import { FailedList } from './lists/RowsToCome';

interface Props<T> extends Omit<VirtualListProps<T>, 'onScroll' | 'style'> {
  /** Absent where the bar names the screen. */
  title?: string;
  /** There are no rows because they can't be read. */
  hasFailed?: boolean;
}
/** The list of a screen whose bar `hasLargeTitle`, under that title. What stands in `header` doesn't scroll during a search. */
export function TitledList<T>({
  title,
  hasFailed = false,
  header,
  empty,
  refresh,
  ...list
}: Props<T>): ReactElement {
  const navigation = useAnyNavigation();
  const { backgroundColor } = useTheme().list;
  const { top } = useSafeAreaInsets();
  const hasLargeTitle = useHasLargeTitle();
  const ownRefresh = usePullToRefreshControl();
  const onScroll = useScrollUpdatingNavigationHeaderCallback(navigation);
  const isSearching = navigation.getParam('isSearchBarFocus', false);
  const isUnderBar = !isSearching && (!title || navigation.getParam('isBackButtonVisible', false));
  // Elsewhere the bar lies over the list, beside the large title.
  const barHeight = isSearching || hasLargeTitle ? 0 : navBarHeightDefaultAndroid;
  return (
    <View style={{ flex: 1, backgroundColor, paddingTop: isUnderBar ? 0 : top + barHeight }}>
      {isSearching && header}
      <VirtualList
        contentContainerStyle={{ paddingBottom: 2 * space.xxxl }}
        {...list}
        header={
          isSearching ? null : (
            <>
              {title && hasLargeTitle && (
                <HeaderLarge
                  title={title}
                  isBesideButtons={!isUnderBar}
                  style={[isUnderBar && { paddingTop: space.xs }, { paddingBottom: space.md }]}
                />
              )}
              {header}
            </>
          )
        }
        empty={hasFailed ? <FailedList /> : empty}
        refresh={refresh ?? ownRefresh}
        onScroll={onScroll}
      />
    </View>
  );
}
