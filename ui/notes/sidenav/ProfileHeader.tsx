/*
 * Draws what stands above the drawer's list: the profile with the settings button, and a separate
 * line for the progress of a sync. Neither part navigates by itself; presses go to handlers from
 * the caller. Colours come from the theme and the percentage from SyncProgressContext.
 */
import { useContext } from 'react';
import { StyleSheet, TouchableOpacity, View } from 'react-native';
import { I18NTable, translate } from '../../i18n';
import {
  barMargin,
  GrowingIcons,
  HalcyonText,
  HeaderImageButton,
  HelpIcon,
  heldOpacity,
  ProfileBanner,
  SettingsIcon,
  SyncProgressContext,
  space,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useTheme,
} from '../../kit';
import { useProfileBannerTooltip } from './useProfileBannerTooltip';

interface Props {
  /** Absent, the profile is only shown. */
  onPressProfile: () => void;
  onPressSettings(): void;
}
/** Who is signed in, and the way to the settings. */
export function ProfileHeader({ onPressProfile, onPressSettings }: Props) {
  const { backgroundColor, dividerColor } = useTheme().collectionList;
  // Called only for its effect; nothing it returns is used here. The anchor around the banner
  // gives the tooltip its place.
  useProfileBannerTooltip();
  // The profile's anchor takes all the free width, which keeps the settings button at the far end.
  return (
    <View style={[styles.head, { backgroundColor, borderBottomColor: dividerColor }]}>
      <TooltipAnchor
        tooltipLocation={TooltipLocation.ProfileBanner}
        position={TooltipPosition.BottomLeft}
        style={{ flex: 1 }}
      >
        <GrowingIcons>
          <ProfileBanner circleSize={30} onPressProfile={onPressProfile} />
        </GrowingIcons>
      </TooltipAnchor>
      <TooltipAnchor tooltipLocation={TooltipLocation.SettingsIcon} position={TooltipPosition.BottomRight}>
        <HeaderImageButton
          role="link"
          image={SettingsIcon}
          accessibilityLabel={translate(I18NTable.Sidebar, 'settingsAccessibilityLabel')}
          onPress={onPressSettings}
        />
      </TooltipAnchor>
    </View>
  );
}

/** How much of the account is on the device; pressing it explains what that means meanwhile. */
export function SyncProgressIndicator({ onPress }: { onPress(): void }) {
  const { primaryColor } = useTheme();
  const { backgroundSyncPercent } = useContext(SyncProgressContext);
  // Rounded down, so 99.6 shows as 99 and 100 appears only once it is reached. Before any
  // percentage is known it shows 0.
  return (
    <TouchableOpacity role="button" activeOpacity={heldOpacity} onPress={onPress} style={styles.progress}>
      <HalcyonText look="detail" style={{ color: primaryColor }}>
        {translate(I18NTable.LoadingScreen, 'accountSyncProgress', {
          PROGRESS: Math.floor(backgroundSyncPercent ?? 0),
        })}
      </HalcyonText>
      <HelpIcon size={16} color={primaryColor} />
    </TouchableOpacity>
  );
}

/**
 * Least heights, not fixed ones, so both parts can grow with larger type.
 */
const styles = StyleSheet.create({
  head: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    paddingVertical: space.sm,
    paddingEnd: barMargin,
    borderBottomWidth: 1,
  },
  progress: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.lg,
  },
});
