import { StyleSheet, View } from 'react-native';
import { I18NTable, textsOf, translate } from '../../i18n';
import { CtaButtonSecondary, corners, Fade, HalcyonText, space, useTheme } from '../../kit';
import { LIST_VIEW_EVENT_HEIGHT } from '../list/CalendarListView';

const text = textsOf('CalendarWidget');

function Bar({ style }: { style: object }) {
  const { home } = useTheme();
  return (
    <Fade>
      <View aria-hidden style={[{ backgroundColor: home.shimmerColorPrimary }, style]} />
    </Fade>
  );
}
/** Grey shapes where the day's name and its events will be. */
export const CalendarNavigationLoading = () => (
  <View style={styles.head}>
    <Bar style={styles.line} />
  </View>
);
export const CalendarEventsLoading = () => (
  <View style={styles.events}>
    {[1, 2, 3, 4].map((key) => (
      <Bar key={key} style={{ height: LIST_VIEW_EVENT_HEIGHT }} />
    ))}
  </View>
);
export const CalendarWidgetFooterLoading = () => (
  <View style={styles.foot}>
    <Bar style={styles.line} />
  </View>
);

/** A day whose events couldn't be read must not look like a free one. */
export function EventsFailed({ onTryAgain }: { onTryAgain(): void }) {
  const { list } = useTheme();
  return (
    <View role="alert" style={styles.failed}>
      <HalcyonText look="body" style={{ color: list.subtitleColor }}>
        {text('eventsFailed')}
      </HalcyonText>
      <CtaButtonSecondary
        text={translate(I18NTable.Alert, 'alertTryAgainButton')}
        onPress={onTryAgain}
        style={styles.again}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  head: { height: 44, alignItems: 'center', justifyContent: 'center' },
  line: { width: 121, height: 8, borderRadius: corners.round },
  events: { gap: space.sm, paddingHorizontal: space.lg },
  foot: { height: 48, alignItems: 'flex-end', justifyContent: 'center', paddingHorizontal: space.lg },
  failed: { alignItems: 'center', gap: space.md, paddingVertical: space.xxl },
  again: { minHeight: 44, paddingHorizontal: space.xl },
});
