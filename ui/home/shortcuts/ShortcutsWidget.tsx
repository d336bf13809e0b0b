/*
 * Shows shortcuts on Home as a grid of buttons, ending with one that leads to the full list.
 * `ShortcutsWidget` sets up the frame and the recording of events, and hands the latter to
 * `ShortcutButtons`, which subscribes to the data and chooses the layout from the width, the font
 * scale and the count. Placeholders fill the grid until data arrives, and a count of zero brings
 * up an empty state instead. The ways to the full list share `goToAll`.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { gql, MetricName, useSubscription } from '../../data';
import { useListedName } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import {
  corners,
  GrowingIcons,
  HalcyonText,
  type IconComponent,
  type Navigation,
  NotebookIcon,
  NoteIcon,
  PlaceholderLine,
  SearchIcon,
  SpaceIcon,
  StackIcon,
  space,
  TagIcon,
  useAnyNavigation,
  useFontScale,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { useOpenEntry } from '../../notes/sidenav/useOpenEntry';
import { useWayToAll, Widget, WidgetOptionKeys } from '../frame/Widget';
import { WidgetEmptyState } from '../frame/WidgetEmptyState';
import { useReportWidgetLoaded } from '../HomeContext';
import { type RecordStep, useWidgetEvents } from '../widgetEvents';
import type { WidgetProps } from '../widgets';

const text = textsOf('Home');

const MOST_ON_TABLET = 14;
const MOST_ON_PHONE = 9;
const homeShortcutsQuery = gql(`query ($pageSize: Float!) {
  Shortcuts(pageInfo: { pageSize: $pageSize }) { count list { id source { id type label } } }
}`);
/**
 * The value is optional for every key, so the type checker makes callers handle a type without an
 * icon. The grid falls back to the note icon.
 */
const icons: { readonly [Kind in string]?: IconComponent } = {
  Note: NoteIcon,
  Notebook: NotebookIcon,
  SavedSearch: SearchIcon,
  Stack: StackIcon,
  Tag: TagIcon,
  Workspace: SpaceIcon,
};
const goToAll = ({ push }: Navigation) => push('Shortcuts', { isBackButtonVisible: true });

export function ShortcutsWidget(props: WidgetProps) {
  const record = useWidgetEvents(props, 'Shortcut', 'shortcut');
  const wayToAll = useWayToAll(WidgetOptionKeys.GoToShortcuts, 'goToShortcuts', goToAll, () =>
    record('overflow>go-to-all-shortcuts'),
  );
  // `wayToAll` is spread after `props`, so its values win where both have the same name.
  return <Widget {...props} {...wayToAll} renderContent={() => <ShortcutButtons record={record} />} />;
}

/**
 * A component of its own, because the name comes from a hook. Hooks can't be called inside the
 * `map` below, where the number of items changes between renders.
 */
const SourceName = ({ id, type, label }: { id: string; type: string; label: string }) =>
  useListedName({ id, label }, type === 'Note');

function ShortcutButtons({ record }: { record: RecordStep }) {
  // The larger number is requested on phones too and cut down later, so a change of layout needs
  // no new query.
  const { data } = useSubscription(homeShortcutsQuery, { pageSize: MOST_ON_TABLET });
  // The metric is named just when there are shortcuts. An empty list still counts as loaded, but
  // without a metric.
  useReportWidgetLoaded(data !== undefined, data?.count ? MetricName.HomeShortcutsAggregatedLoad : undefined);
  const isTablet = !useTraitCollection().isHorizontalSizeCompact;
  const { emptyStateAssets, primaryColor, list, home } = useTheme();
  const navigation = useAnyNavigation();
  const open = useOpenEntry({ notebook: 'home>notebook', stack: 'home>stack' });
  const most = isTablet ? MOST_ON_TABLET : MOST_ON_PHONE;
  // With larger fonts, names would be cut too short in two columns.
  const isOneColumn = useFontScale() > 1.4 && !isTablet;
  // While loading, the count is undefined rather than 0, so the placeholders are shown and not the
  // empty state. This return has to stay below all the hooks, which must run in the same order on
  // each render.
  if (data?.count === 0)
    return (
      <WidgetEmptyState
        imageSrc={emptyStateAssets.emptyShortcutsWidgetSrc}
        descText={text('shortcutsEmptyDescText')}
        ctaText={text('shortcutsEmptyButtonCtaText')}
        onPress={() => {
          record('empty-state>call-to-action');
          goToAll(navigation);
        }}
      />
    );
  // Until the count is known, the wide layout assumes 14 and so starts with three columns. If
  // there turn out to be 9 or fewer, it changes to two.
  const hasThreeColumns = isTablet && (data?.count ?? MOST_ON_TABLET) > MOST_ON_PHONE;
  const columns = isOneColumn ? 1 : hasThreeColumns ? 3 : 2;
  // `columns` is 1, 2 or 3, and picks the style by position. The basis of each style limits how
  // many fit in a row: two of 46% fit but not three, and three of 30% fit but not four.
  const width = [styles.whole, styles.half, styles.third][columns - 1];
  const look = [styles.button, width, { borderColor: list.dividerColor }];
  // Leave out shortcuts whose targets are gone.
  const shown = data?.list.slice(0, most).flatMap(({ id, source }) => (source ? { id, source } : []));
  // The button to the full list is one more cell. Nine shortcuts in two columns make 10 cells and
  // 14 in three make 15, so both rows end full. Four in two columns make 5, and (2 - 1) % 2 adds
  // one filler.
  const cells = (shown?.length ?? most) + 1;
  return (
    <View style={styles.grid}>
      {shown
        ? shown.map(({ id, source }) => {
            const Icon = icons[source.type] ?? NoteIcon;
            return (
              <Pressable
                key={id}
                role="button"
                style={({ pressed }) => [look, pressed && { backgroundColor: list.highlightColor }]}
                onPress={() => {
                  // Two different ids: the event names the shortcut, while `open` needs the target
                  // that it points to.
                  record('open-shortcut', { shortcutId: id, shortcutType: source.type });
                  open(source.type, source.id);
                }}
              >
                <GrowingIcons>
                  <Icon size={20} color={list.iconTintColor} />
                </GrowingIcons>
                <HalcyonText look="body" numberOfLines={1} style={styles.label}>
                  <SourceName {...source} />
                </HalcyonText>
              </Pressable>
            );
          })
        : Array.from({ length: most }, (_, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
            <View key={i} aria-hidden style={look}>
              <PlaceholderLine width={70} color={home.shimmerColorPrimary} />
            </View>
          ))}
      <Pressable
        role="button"
        style={({ pressed }) => [look, pressed && { backgroundColor: list.highlightColor }]}
        onPress={() => goToAll(navigation)}
      >
        <HalcyonText look="body" numberOfLines={2} style={[styles.label, { color: primaryColor }]}>
          {text('goToShortcuts')}
        </HalcyonText>
      </Pressable>
      {/* Fill the last row, so that all buttons have the same width. */}
      {Array.from({ length: (columns - (cells % columns)) % columns }, (_, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
        <View key={i} style={width} />
      ))}
    </View>
  );
}

/**
 * `button` sets no width, so it has to be combined with `whole`, `half` or `third`. The fillers
 * use the width style alone and stay invisible.
 */
const styles = StyleSheet.create({
  grid: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.sm,
    paddingHorizontal: space.lg,
    paddingBottom: space.lg,
  },
  button: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.md,
    paddingVertical: space.xs,
    borderWidth: 1,
    borderRadius: corners.button,
  },
  /** They grow until the row is full. */
  whole: { flexGrow: 1, flexBasis: '100%' },
  half: { flexGrow: 1, flexBasis: '46%' },
  third: { flexGrow: 1, flexBasis: '30%' },
  label: { flex: 1 },
});
