/*
 * Subscribes to a saved search by its id and shows its label as a heading, or a line with the
 * error when the subscription fails.
 */
import { StyleSheet, View } from 'react-native';
import { savedSearchQuery, useSubscription } from '../../../data';
import { barFontScale, GrowingIcons, HalcyonText, SearchIcon, space, useTheme } from '../../../kit';
import { FailedLine } from '../FailedLine';

/** The name under which the shown search was kept. */
export function SavedSearchLabel({ id }: { id: string }) {
  const { navbar, shortcutList } = useTheme();
  const { data, error } = useSubscription(savedSearchQuery, { id });
  if (error) return <FailedLine error={error} />;
  // The row is drawn before the label is there. Its minimum height of 44 holds the place, so a
  // label of one line needn't push the list down when it arrives.
  return (
    <View style={styles.row}>
      {data && (
        <GrowingIcons most={barFontScale}>
          <SearchIcon color={shortcutList.iconTintColor} />
          <HalcyonText
            role="heading"
            look="title"
            numberOfLines={2}
            maxFontSizeMultiplier={barFontScale}
            style={[styles.label, { color: navbar.titleColor }]}
          >
            {data.label}
          </HalcyonText>
        </GrowingIcons>
      )}
    </View>
  );
}

/**
 * Shrinking lets a long label wrap onto its second line instead of running past the row's end.
 */
const styles = StyleSheet.create({
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', paddingStart: space.lg - 2 },
  label: { flexShrink: 1, marginStart: space.xs, marginEnd: space.xxl },
});
