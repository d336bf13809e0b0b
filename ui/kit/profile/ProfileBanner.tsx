/*
 * Subscribes to the account and lays it out as a row: picture, name, and a line of detail below.
 * The sync contexts add a progress ring, sized from the same circleSize as the picture. Nothing is
 * drawn until the account is there, and the row can only be pressed when a handler is given.
 */
import { useContext } from 'react';
import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from 'react-native';
import { gql, useSubscription } from '../../data/client';
import { formatYear } from '../../data/dateTexts';
import { I18NTable, translate } from '../../i18n';
import { CircularProgressBar } from '../buttons';
import { SyncProgressContext, SyncStateContext } from '../environment';
import { HalcyonText } from '../text';
import { fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { ProfileImage } from './ProfileImage';

const meQuery = gql('query { me { email name photoUrl created businessName } }');

interface ProfileBannerProps {
  /**
   * The ring is 8 wider: 44 for the default 36.
   */
  circleSize?: number;
  disabled?: boolean;
  onPressProfile?: () => void;
  /**
   * Goes to the column of texts, not to the picture, and can override its flex.
   */
  profileStyles?: StyleProp<ViewStyle>;
}

/** Shows who is signed in, with a ring around the picture while the account is still being downloaded. */
export function ProfileBanner({
  circleSize = 36,
  disabled,
  onPressProfile,
  profileStyles,
}: ProfileBannerProps) {
  const { headerTitleColor, bizNameColor } = useTheme().collectionList;
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  // Runs from 0 to 100 and is divided for the ring, so 45 becomes 0.45; a missing value counts as
  // 0.
  const { backgroundSyncPercent } = useContext(SyncProgressContext);
  // The data is the account itself, not an object with a me field.
  const { data: me } = useSubscription(meQuery);
  // Has to stay below the hooks, which React needs to run in the same order at every drawing.
  if (!me) return null;

  const since = new Date(me.created);
  // An empty name also falls through to the email; with neither, the line stays blank.
  const name = me.name || me.email || '';
  // The business name comes first. Otherwise the text is chosen by the month of joining, counted
  // from 0 in local time: an account made in March passes CHOICE 2.
  const detail =
    me.businessName ||
    translate(I18NTable.Settings, 'withQuilldex', { CHOICE: since.getMonth(), YEAR: formatYear(since) });
  return (
    <TouchableOpacity
      role={onPressProfile && 'button'}
      disabled={disabled || !onPressProfile}
      onPress={onPressProfile}
      style={styles.banner}
    >
      <View style={{ marginTop: 5 }}>
        <ProfileImage source={me.photoUrl} circleSize={circleSize} />
      </View>
      {shouldShowLimitedSyncUI && (
        <CircularProgressBar
          progress={(backgroundSyncPercent ?? 0) / 100}
          size={circleSize + 8}
          strokeWidth={2.5}
          showBackCircle
          backCircleDashArray="0 4.2"
          backCircleStrokeWidth={2.2}
          backCircleRotationSpeed={14_000}
          style={{ marginTop: space.xs, marginStart: -9 }}
        />
      )}
      <View style={[{ flex: 1 }, profileStyles]}>
        <HalcyonText
          numberOfLines={1}
          accessibilityLabel={name}
          style={[fonts.main.semiBold, styles.name, { color: headerTitleColor }]}
        >
          {name}
        </HalcyonText>
        <HalcyonText
          numberOfLines={2}
          accessibilityLabel={detail}
          look="small"
          style={{ color: bizNameColor }}
        >
          {detail}
        </HalcyonText>
      </View>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  banner: { flex: 3, flexDirection: 'row', marginStart: 15 },
  name: { ...looks.body, marginTop: 10 },
});
