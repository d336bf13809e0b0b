/*
 * Shows tags on Home as a wrapping row of pills. TagsWidget builds the event recorder and the
 * overflow entry, then hands the recorder to TagPills. That subscribes to the tags and draws one
 * of three things: placeholders while there is no answer, an empty state for no tags, or the
 * pills. Taps inside the content are recorded before they navigate.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { useShowTag } from '../../app/shell/accessors';
import { gql, MetricName, useSubscription } from '../../data';
import { textsOf } from '../../i18n';
import {
  corners,
  HalcyonText,
  type Navigation,
  space,
  TagIcon,
  useAnyNavigation,
  useFontScale,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { inBrackets } from '../cards/LastCard';
import { useWayToAll, Widget, WidgetOptionKeys } from '../frame/Widget';
import { WidgetEmptyState } from '../frame/WidgetEmptyState';
import { useReportWidgetLoaded } from '../HomeContext';
import { type RecordStep, useWidgetEvents } from '../widgetEvents';
import type { WidgetProps } from '../widgets';

const text = textsOf('Home');

const mostUsedTagsQuery = gql(`query ($pageSize: Float!) {
  Tags(orderBy: refsCount, pageInfo: { pageSize: $pageSize }) { list { id label refsCount } }
}`);
const MOST_ON_PHONE = 15;
const MOST_ON_TABLET = 30;
/** With at least this many tags, there is no button for a new one. */
const ENOUGH = 6;
/**
 * One or two tags start at the beginning of the row; from three on, the pills are centred.
 */
const FEWEST_IN_THE_MIDDLE = 3;
/**
 * One placeholder pill is drawn for each width, so the length of this list is also their number.
 */
const widthsToCome = [88, 104, 96, 96, 92, 92, 112, 100, 98];
/**
 * Takes the navigation as an argument because the overflow entry and the button of the empty state
 * both use it.
 */
const goToAll = ({ push }: Navigation) => push('TagList', { isBackButtonVisible: true });

export function TagsWidget(props: WidgetProps) {
  const record = useWidgetEvents(props, 'Tags', 'tags');
  const wayToAll = useWayToAll(WidgetOptionKeys.GoToTags, 'goToTags', goToAll, () =>
    record('overflow>go-to-all-tags'),
  );
  // TagPills is rendered as an element, not called, so its hooks belong to a component of its own.
  return <Widget {...props} {...wayToAll} renderContent={() => <TagPills record={record} />} />;
}

function TagPills({ record }: { record: RecordStep }) {
  // 50 is above both display limits. The list is cut only while rendering, so the comparisons with
  // ENOUGH and FEWEST_IN_THE_MIDDLE use the number fetched, not the number shown.
  const { data: tags } = useSubscription(mostUsedTagsQuery, { pageSize: 50 });
  // An empty list counts as loaded too; only undefined means that there is no answer yet. Hooks
  // have to stay above the early returns below, or their order would change between renders.
  useReportWidgetLoaded(tags !== undefined, MetricName.HomeTagsAggregatedLoad);
  const isTablet = !useTraitCollection().isHorizontalSizeCompact;
  const { emptyStateAssets, list, highlightColor, home } = useTheme();
  const navigation = useAnyNavigation();
  // Grows with large fonts but never drops below 180: a scale of 1.5 gives 270, one of 0.8 still
  // 180. A longer label is cut to one line.
  const maxWidth = 180 * Math.max(1, useFontScale());
  const showTag = useShowTag();
  if (!tags)
    return (
      <View aria-hidden style={[styles.pills, styles.middle]}>
        {widthsToCome.map((width, i) => (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: they never change
            key={i}
            style={[styles.pill, { width, backgroundColor: home.shimmerColorPrimary }]}
          />
        ))}
      </View>
    );
  // Since no tags at all end here, the button for a new tag further down appears for one to five
  // tags.
  if (tags.length === 0)
    return (
      <WidgetEmptyState
        imageSrc={emptyStateAssets.emptyTagsWidgetSrc}
        descText={text('tagsEmptyButtonDescText')}
        ctaText={text('tagsEmptyButtonCtaText')}
        onPress={() => {
          record('empty-state>call-to-action');
          goToAll(navigation);
        }}
      />
    );
  return (
    <View style={[styles.pills, tags.length >= FEWEST_IN_THE_MIDDLE && styles.middle]}>
      {tags.slice(0, isTablet ? MOST_ON_TABLET : MOST_ON_PHONE).map(({ id, label, refsCount }, index) => (
        <Pressable
          key={id}
          role="button"
          hitSlop={4}
          style={({ pressed }) => [
            styles.pill,
            { maxWidth, backgroundColor: highlightColor, opacity: pressed ? 0.6 : 1 },
          ]}
          onPress={() => {
            // Counts from 1, as widgetIndex does: the first pill reports 1.
            record('open-tag', { withinWidgetIndex: index + 1, tagId: id });
            showTag(id, label);
          }}
        >
          <HalcyonText look="body" numberOfLines={1} style={{ flexShrink: 1 }}>
            {label}
          </HalcyonText>
          <HalcyonText look="body" style={{ color: list.subtitleColor }}>
            {inBrackets(refsCount)}
          </HalcyonText>
        </Pressable>
      ))}
      {tags.length < ENOUGH && (
        <Pressable
          role="button"
          hitSlop={4}
          style={({ pressed }) => [styles.pill, styles.create, { opacity: pressed ? 0.6 : 1 }]}
          onPress={() => {
            record('create-new-tag');
            navigation.navigate('TagEditingStack', {});
          }}
        >
          <TagIcon size={18} color="#FFFFFF" />
          <HalcyonText look="body" numberOfLines={1} style={{ color: '#FFFFFF' }}>
            {text('newTag')}
          </HalcyonText>
        </Pressable>
      )}
    </View>
  );
}

/**
 * Placeholders, tags and the button share `pill`. Its height is a minimum, so larger fonts can
 * stretch it. `create` has to follow it in the style array to add its own background.
 */
const styles = StyleSheet.create({
  pills: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.sm,
    paddingHorizontal: space.lg,
    paddingBottom: space.lg,
  },
  middle: { justifyContent: 'center' },
  pill: {
    minHeight: 33,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.md,
    borderRadius: corners.round,
  },
  create: { backgroundColor: '#0E7C4A' },
});
