import { StyleSheet, View } from 'react-native';
import { useIsLate } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { CtaButtonSecondary, corners, Fade, HalcyonText, space, useTheme } from '../../kit';
import { LIST_VIEW_EVENT_HEIGHT } from '../list/CalendarListView';

const text = textsOf('CalendarWidget');

function Bar({ style }: { style: object }) {
  const { home } = useTheme();
  // Most days are read sooner: shapes that come and go at once would only flicker.
  const isLate = useIsLate();
  return (
    <Fade>
      <View aria-hidden style={[isLate && { backgroundColor: home.shimmerColorPrimary }, style]} />
    </Fade>
  );
}
/** Grey shapes where a day's events will be. */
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
  line: { width: 121, height: 8, borderRadius: corners.round },
  events: { gap: space.sm, paddingHorizontal: space.lg },
  foot: { height: 48, alignItems: 'flex-end', justifyContent: 'center', paddingHorizontal: space.lg },
  failed: { alignItems: 'center', gap: space.md, paddingVertical: space.xxl },
  again: { minHeight: 44, paddingHorizontal: space.xl },
});
