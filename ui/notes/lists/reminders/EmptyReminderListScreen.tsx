/*
 * Fills a reminders tab that has no rows. `Upcoming` gets one line of text, since there may still
 * be reminders in the other tab; `All` gets the picture with a title and a text.
 */
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../../../i18n';
import { EmptyStateContent, HalcyonText, space, useTheme } from '../../../kit';

const text = textsOf('ReminderList');

export type ReminderTabName = 'All' | 'Upcoming';

export function EmptyReminderListScreen({ routeName }: { routeName: ReminderTabName }) {
  const { emptyStateAssets, list } = useTheme();
  return (
    <View style={styles.middle}>
      {routeName === 'Upcoming' ? (
        <HalcyonText look="body" style={[styles.text, { color: list.subtitleColor }]}>
          {text('upcomingRemindersEmptyScreenText')}
        </HalcyonText>
      ) : (
        <EmptyStateContent
          mainText={text('allRemindersEmptyScreenTitle')}
          secondaryText={text('allRemindersEmptyScreenText')}
          image={emptyStateAssets.emptyRemindersSrc()}
          imageAccessibilityLabel={text('emptyRemindersAccessibilityLabels')}
        />
      )}
    </View>
  );
}

/**
 * `flexGrow` lets the box take the free height of its container, without which there would be no
 * room to centre the content in.
 */
const styles = StyleSheet.create({
  middle: { flexGrow: 1, justifyContent: 'center' },
  text: { textAlign: 'center', paddingHorizontal: space.xxl },
});
