/*
 * Shows the filters in force, and optionally one suggestion ahead of them, in a band of limited
 * height that scrolls. FilterArea turns its record of filters into a list for FilterCollection,
 * which draws the pills and hands a removed filter back whole. The record belongs to the caller: a
 * pill goes only when new filters come in.
 */
import { useEffect, useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { I18NTable, translate } from '../../i18n';
import { barFontScale } from '../environment';
import type { PictureLike } from '../icons';
import { HalcyonText } from '../text';
import { fonts, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { type Filter, FilterCollection, FilterPill } from './FilterPill';

interface SuggestedFilter {
  label: string;
  icon?: PictureLike;
}

/** Where to look, offered behind a short caption. */
export function SuggestedContextPill({
  id,
  label,
  icon,
  onPress,
}: SuggestedFilter & { id: string; onPress?: (id: string) => void }) {
  const { suggestedLabelColor } = useTheme().pill;
  return (
    <View style={styles.suggested}>
      <HalcyonText
        look="detail"
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, styles.caption, { color: suggestedLabelColor }]}
      >
        {translate(I18NTable.Search, 'searchSuggestedContext')}
      </HalcyonText>
      <FilterPill suggested id={id} label={label} icon={icon} onPress={onPress} />
    </View>
  );
}

interface Props<F extends Filter> {
  /** Shown in the order of the keys. */
  filters: Readonly<Record<string, F>>;
  onPressDeleteFilter(filter: F): void;
  suggestedFilter?: SuggestedFilter | null;
  /**
   * Called with the id sugestedContext that the band sets, as a suggestion has only a label and an
   * icon.
   */
  onPressSuggestedFilter?: (id: string) => void;
}
/** The band of pills over a search or a filtered list. It scrolls to the newest pill. */
export function FilterArea<F extends Filter>({
  filters,
  onPressDeleteFilter,
  suggestedFilter,
  onPressSuggestedFilter,
}: Props<F>) {
  const { list, bgPrimaryColor } = useTheme();
  const scroller = useRef<ScrollView>(null);
  // Needed twice: the effect runs when filters is a new object, perhaps before the new pills are
  // measured, and onContentSizeChange catches up once they are.
  const toEnd = () => scroller.current?.scrollToEnd({ animated: false });
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls whenever the filters change
  useEffect(toEnd, [filters]);
  // Whole-number keys come first in rising order, then the rest as inserted: b, 2, 1 gives 1, 2,
  // b. The early return stands after the hooks because their order must not change between
  // renders.
  const shown = Object.values(filters);
  if (!suggestedFilter && !shown.length) return null;
  return (
    <View style={[styles.band, { backgroundColor: bgPrimaryColor, borderBottomColor: list.dividerColor }]}>
      <ScrollView
        ref={scroller}
        keyboardShouldPersistTaps="always"
        onContentSizeChange={toEnd}
        contentContainerStyle={styles.content}
      >
        {suggestedFilter && (
          <SuggestedContextPill id="sugestedContext" {...suggestedFilter} onPress={onPressSuggestedFilter} />
        )}
        {shown.length > 0 && <FilterCollection filters={shown} onPressDelete={onPressDeleteFilter} />}
      </ScrollView>
    </View>
  );
}

/**
 * The band grows with its pills up to 100, then its content scrolls.
 */
const styles = StyleSheet.create({
  band: { minHeight: 20, maxHeight: 100, borderBottomWidth: 2 },
  content: { paddingTop: space.sm },
  suggested: { flexDirection: 'row', alignItems: 'center', gap: space.sm, marginHorizontal: space.lg },
  /** As far from the next line as the pill beside it is. */
  caption: { marginBottom: space.sm },
});
