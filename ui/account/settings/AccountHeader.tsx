import { StyleSheet, View } from 'react-native';
import { daysUntil, prettyLiarBytes, useSubscription } from '../../data';
import { userUploadedAmountQuery, userUploadLimitQuery } from '../../data/documents/user';
import { HalcyonText, ProfileBanner, ProgressBar, space, uploadPercentage, useTheme } from '../../kit';
import { text } from './texts';

/** From this share of the allowance on, the bar warns. */
const WARNING_PERCENT = 80;

/** How many days remain until the upload allowance starts again; never negative. */
function useDaysUntilLimit(): number {
  const end = useSubscription(userUploadLimitQuery).data?.Accounting?.uploadLimitEnd;
  return end ? Math.max(0, daysUntil(end)) : 0;
}

/** Who is signed in, and how much of the upload allowance is used. */
export function AccountHeader() {
  const { accountSettings } = useTheme();
  const { data: account } = useSubscription(userUploadLimitQuery);
  const uploaded = useSubscription(userUploadedAmountQuery).data ?? 0;
  const limit = account?.accountLimits?.Limits?.uploadLimit ?? 0;
  const days = useDaysUntilLimit();
  const percent = uploadPercentage(uploaded, limit);
  // Reserve the line before the limit is known, so that nothing moves later.
  const usage = limit
    ? text('quotaUsage', { SPACE_USED: prettyLiarBytes(uploaded), TOTAL_SPACE: prettyLiarBytes(limit) })
    : ' ';
  const detail = { color: accountSettings.detailColor };
  return (
    <View style={styles.header}>
      <View style={styles.person}>
        <ProfileBanner circleSize={48} disabled profileStyles={styles.names} />
      </View>
      <View style={styles.usage}>
        <ProgressBar
          width="100%"
          accessibilityLabel={usage}
          progress={Math.min(100, percent)}
          progressColor={percent < WARNING_PERCENT ? undefined : accountSettings.dangerColor}
        />
        <HalcyonText style={detail}>{usage}</HalcyonText>
        {account?.Accounting?.uploadLimitEnd ? (
          <HalcyonText look="detail" style={detail}>
            {text('monthlyLimitResets', { N: days })}
          </HalcyonText>
        ) : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  header: { paddingTop: space.sm, paddingBottom: space.xl },
  person: { flexDirection: 'row', minHeight: 64 },
  // In the middle beside the picture.
  names: { marginTop: space.sm, marginEnd: space.lg },
  usage: { paddingHorizontal: space.lg, paddingTop: space.lg, gap: space.sm },
});
