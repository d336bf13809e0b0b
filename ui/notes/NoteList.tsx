/*
 * Turns a subscription to notes into a virtual list of equally high lines, each holding one row or
 * several cards. Preferences, font scale and width decide the height and the number of columns;
 * the notes are then cut into lines, and each note becomes a row or a placeholder while it isn't
 * loaded. In return, the range of visible lines goes back to the subscription as a range of notes.
 * Scroll events feed both the navigation header and a speed check, which tells the rows through
 * context whether they should subscribe.
 */
import {
  type ReactElement,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { SplitViewBarContext } from '../app/split/SplitViewBar';
import { useEffectSafeNavMethods } from '../base/navigationMethods';
import { useAppStatus } from '../data/lifecycle';
import { NoteListQueryType } from '../data/NoteListQuery';
import { usePullToRefreshControl } from '../data/observables';
import {
  NoteListPreviewEnabledElements,
  NoteListPreviewType,
  UserPreferenceKeys,
  usePreference,
  usePreviewType,
} from '../data/preferences';
import { useIsLate } from '../data/timing';
import {
  barFontScale,
  column,
  space,
  useFontScale,
  useNavigation,
  useScrollUpdatingNavigationHeaderCallback,
  useTheme,
  VirtualList,
  type VirtualListHandle,
} from '../kit';
import { noteRowCardHeight, noteRowMedHeight, noteRowSmallHeight, scaledHeight } from './heights';
import { queryInNavigation, useClearSelectedNoteOnTabChange } from './listQuery';
import { NoteListBanners } from './lists/NoteListBanners';
import { RowsToCome } from './lists/RowsToCome';
import { minCardWidth } from './NoteCard';
import { NoteListRow, PlaceholderRow } from './NoteListRow';
import { NoteListSortOptionType, noteSortings } from './options/noteSorting';
import { useNewOrder } from './options/useNewOrder';
import { isImageOrTextEnabled } from './presentation';
import { NoteListRowsCommonProvider, NoteListRowsShouldSubscribeProvider } from './RowsCommon';
import { rowDateTypeOf } from './rowOptions';
import { ActiveSwipeProvider } from './SwipeableRow';
import { UnsentChangesProvider } from './UnsentFlag';
import { useReportAppUIReadyMetric } from './uiReadyMetric';
import { isLoaded, type ListItem, type NoteSubscription } from './usePaginatedNoteListSubscription';

/**
 * In heights of the list per second.
 */
const fastest = 3;
/** False while the list scrolls too fast to be read. */
function useIsReadable(): [boolean, (event: NativeSyntheticEvent<NativeScrollEvent>) => void] {
  const [isReadable, setIsReadable] = useState(true);
  // Kept outside state, so that noting a position draws nothing anew. The object stays the same
  // for the life of the component, and so does `follow`.
  const last = useRef<{ y: number; time: number; rest?: ReturnType<typeof setTimeout> }>({
    y: 0,
    time: 0,
  }).current;
  // A timer left over from a fast scroll must not set state after the list has gone.
  useEffect(() => () => clearTimeout(last.rest), [last]);
  const follow = useCallback(
    ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
      const { contentOffset, layoutMeasurement } = nativeEvent;
      const time = performance.now();
      const screens = Math.abs(contentOffset.y - last.y) / layoutMeasurement.height;
      // At 16 ms between events the limit is 3 × 16 / 1000 = 0.048 screens, or about 38 points in
      // a list 800 high. Events that come closer together are treated as 16 ms apart, since a tiny
      // interval would make a small step look fast. After a pause the allowance grows: 2 seconds
      // allow 6 screens.
      const isFast = screens > (fastest * Math.max(16, time - last.time)) / 1000;
      // Has to follow the comparison, which needs the previous position and time.
      Object.assign(last, { y: contentOffset.y, time });
      clearTimeout(last.rest);
      setIsReadable(!isFast);
      // Scrolling may stop without a slow event, so the list counts as readable 100 ms after the
      // last fast one. The earlier timer is cleared on each event, or it would fire in the middle
      // of a long fling.
      if (isFast) last.rest = setTimeout(() => setIsReadable(true), 100);
    },
    [last],
  );
  return [isReadable, follow];
}

interface Props {
  /**
   * Its `data` is undefined while nothing is known yet, and an empty array once the list is known
   * to have no notes. The two look different on screen.
   */
  noteSubscription: NoteSubscription;
  /** Above the first row. */
  ListHeader?: ReactElement | null;
  /**
   * Drawn only when the notes are known and there are none.
   */
  EmptyState?: ReactElement | null;
  /** The screen has a title that stays, whatever is scrolled. */
  isRemindersScreen?: boolean;
  /** Draws a field that searches this list alone. */
  searchInputBar?(): ReactElement;
  /**
   * Also tells a tab that has lost its rows from one that was empty when it was opened.
   */
  tabId?: string;
  isSplitMounted?: boolean;
  searchHighlightTerms?: readonly string[];
  /** Which of the user's orders it has; the trash and all other lists have theirs without it. */
  sortOptionType?: NoteListSortOptionType;
  /**
   * The renderers below depend on it, so a caller that passes a new function each time makes them
   * new each time.
   */
  onOpen(noteID: string): void;
  style?: StyleProp<ViewStyle>;
}

/**
 * Part of the column count, the line height and the styles; these agree only while they share this
 * value.
 */
const cardGap = 8;

/**
 * After the last row has gone, waits a moment before it shows the empty list's words: the notebook itself may be about to
 * go, and they would only flash.
 */
function AfterRows({ hadRows, children }: { hadRows: boolean; children: ReactNode }) {
  const isLate = useIsLate();
  // A list that never had rows shows its words at once.
  return hadRows && !isLate ? null : children;
}

/** Draws any list of notes, as rows or as cards. */
export function NoteList({
  noteSubscription: { data, error, onVisibleRange },
  ListHeader,
  EmptyState,
  isRemindersScreen = false,
  searchInputBar,
  tabId,
  isSplitMounted = false,
  searchHighlightTerms,
  sortOptionType,
  onOpen,
  style,
}: Props) {
  const navigation = useNavigation<'NoteList'>();
  const { notelist } = useTheme();
  const fontScale = useFontScale();
  const refresh = usePullToRefreshControl();
  const window = useWindowDimensions();
  const { masterViewWidth } = useContext(SplitViewBarContext);
  const { previewType, isCardList } = usePreviewType();
  const enabledElements = usePreference(UserPreferenceKeys.NoteListPreviewEnabledElements, Number);
  const isTrash = queryInNavigation(navigation).type === NoteListQueryType.Trash;
  const { Default, Trash } = NoteListSortOptionType;
  const { optionKey, orderKey } = noteSortings[sortOptionType ?? (isTrash ? Trash : Default)];
  // Nothing is sorted here: the notes arrive in order. The two values reveal a change of order,
  // which sends the list to its top, and the sort option also selects the date on the rows.
  const sortOption = usePreference(optionKey, Number);
  const isAscending = usePreference(orderKey, Boolean);
  const rowList = useRef<VirtualListHandle>(null);
  useNewOrder({ sortOption, isAscending, data }, () => rowList.current?.scrollToOffset(0, false));
  useClearSelectedNoteOnTabChange(tabId, isSplitMounted);
  // Outside a split view no row is marked, whatever note the parameters name.
  const selected = isSplitMounted ? navigation.getParam('noteID') : undefined;
  const dateType = rowDateTypeOf(sortOption, isTrash);

  const hasImageOrText = isImageOrTextEnabled(enabledElements);
  // One height for the whole list, taken from settings and never from a note's content. Whatever a
  // row shows has to fit into it.
  const height = scaledHeight(
    isCardList
      ? noteRowCardHeight((enabledElements & NoteListPreviewEnabledElements.Images) !== 0)
      : previewType === NoteListPreviewType.Small
        ? noteRowSmallHeight(hasImageOrText)
        : noteRowMedHeight(hasImageOrText),
    fontScale,
  );
  const width = isSplitMounted ? masterViewWidth : Math.min(window.width, column.maxWidth);
  // With large type a narrow card would break words.
  const cardWidth = minCardWidth * Math.max(1, fontScale / barFontScale);
  // A number n of cards needs n × (cardWidth + gap) + gap, hence the one gap taken off first. With
  // cards 180 wide, 346 gives floor(338 / 188) = 1 and 384 gives 2. The lower limit of 1 keeps the
  // loop below moving when the width is 0 or too small.
  const columns = isCardList ? Math.max(1, Math.floor((width - cardGap) / (cardWidth + cardGap))) : 1;
  // Five notes in two columns become lines of 2, 2 and 1. A line is never empty, which `line`
  // relies on when it takes the first note.
  const rows = useMemo(() => {
    const lines: (readonly ListItem[])[] = [];
    const items = data ?? [];
    for (let i = 0; i < items.length; i += columns) lines.push(items.slice(i, i + columns));
    return lines;
  }, [data, columns]);

  // The note's own fields are spread first, so the properties after them win if a name occurs
  // twice.
  const item = useCallback(
    (note: ListItem) =>
      isLoaded(note) ? (
        <NoteListRow
          {...note}
          type={previewType}
          enabledElements={enabledElements}
          dateType={dateType}
          width={width / columns}
          height={height}
          isSelected={note.id === selected}
          onPress={onOpen}
        />
      ) : (
        <PlaceholderRow height={height} />
      ),
    [previewType, enabledElements, dateType, width, columns, height, selected, onOpen],
  );
  // A card line has a place for each column even if notes run out. Without the empty places, a
  // single card in the last line would stretch over the full width.
  const line = useCallback(
    (notes: readonly ListItem[]) =>
      isCardList ? (
        <View style={[styles.cards, { height: height + cardGap }]}>
          {Array.from({ length: columns }, (_, i) => (
            // The key is the place in the grid, whichever note is there.
            // biome-ignore lint/suspicious/noArrayIndexKey: see above
            <View key={i} style={styles.place}>
              {notes[i] && item(notes[i])}
            </View>
          ))}
        </View>
      ) : (
        item(notes[0]!)
      ),
    [isCardList, columns, height, item],
  );
  // A new list begins at its top, but the screen's parameters may still say that the previous one was scrolled or searched.
  const { setParams, getParam } = useEffectSafeNavMethods();
  useEffect(() => {
    // Writes only if one of them is set, so opening a list normally changes no parameters.
    if (getParam('showTopTitle', false) || getParam('isSearchBarFocus', false))
      setParams({ showTopTitle: false, isSearchBarFocus: false });
  }, [getParam, setParams]);
  const { reportAppUIReadyMetric, cancelAppUIReadyMetric } = useReportAppUIReadyMetric();
  const isAway = useAppStatus() === 'background';
  // Has three values: undefined while the notes are unknown, then true or false. The effects below
  // must not take unknown for either.
  const isEmpty = data?.length === 0;
  const tab = tabId ?? '';
  // The last tab seen with rows. If tab 'a' loses its notes, it matches and the empty words wait;
  // a move from 'a' to an empty 'b' doesn't match, and they come at once.
  const filledTab = useRef<string>(undefined);
  useEffect(() => {
    if (isEmpty === false) filledTab.current = tab;
  }, [isEmpty, tab]);
  useEffect(() => {
    // In the background the measurement is given up, even if the list turns out empty there. An
    // empty list has no row to wait for, so it counts as ready as soon as that is known.
    if (isAway) cancelAppUIReadyMetric();
    else if (isEmpty) reportAppUIReadyMetric();
  }, [isAway, isEmpty, cancelAppUIReadyMetric, reportAppUIReadyMetric]);
  const [isReadable, followSpeed] = useIsReadable();
  const updateHeader = useScrollUpdatingNavigationHeaderCallback(navigation);
  const onScroll = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
    // Speed is followed on the reminders screen too; only the header is left alone there.
    followSpeed(event);
    if (!isRemindersScreen) updateHeader(event);
  };
  return (
    <NoteListRowsCommonProvider isSplitMounted={isSplitMounted} searchHighlightTerms={searchHighlightTerms}>
      <NoteListRowsShouldSubscribeProvider rowsShouldSubscribe={isReadable}>
        <UnsentChangesProvider>
          <ActiveSwipeProvider>
            <VirtualList
              ref={rowList}
              testID="note-list"
              style={[{ backgroundColor: notelist.backgroundColor }, style]}
              data={rows}
              keyOf={([first], index) => first?.id ?? `${index}`}
              rowHeight={isCardList ? height + cardGap : height}
              renderItem={line}
              header={
                <>
                  {ListHeader}
                  {searchInputBar?.()}
                  <NoteListBanners />
                </>
              }
              empty={
                data ? (
                  <AfterRows hadRows={filledTab.current === tab}>{EmptyState}</AfterRows>
                ) : (
                  <RowsToCome hasFailed={!!error} height={height} />
                )
              }
              refresh={refresh}
              onScroll={onScroll}
              onVisibleRange={
                onVisibleRange && ((first, last) => onVisibleRange(first * columns, (last + 1) * columns - 1))
              }
              contentContainerStyle={styles.content}
            />
          </ActiveSwipeProvider>
        </UnsentChangesProvider>
      </NoteListRowsShouldSubscribeProvider>
    </NoteListRowsCommonProvider>
  );
}

/**
 * The top padding of a card line is the gap that its height includes, so the cards keep the full
 * row height. Equal `flex` gives each place the same width.
 */
const styles = StyleSheet.create({
  content: { paddingBottom: 2 * space.xxxl },
  cards: { flexDirection: 'row', gap: cardGap, paddingHorizontal: cardGap, paddingTop: cardGap },
  place: { flex: 1 },
});
