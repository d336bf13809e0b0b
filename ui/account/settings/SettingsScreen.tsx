/*
 * Builds the main list of settings from areaRows, leaving out areas that don't apply here, and
 * ends it with signing out and the version. A press on an area opens the route of the same name,
 * except for the one area that has its own function. Signing out goes through useAskToSignOut, and
 * while it runs an overlay covers the wait.
 */
import { useContext } from 'react';
import { StyleSheet } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import type { OpenRoute } from '../../base/navigation';
import { featuresEnabled, getClientVersion, getIsProduction, useSubscription } from '../../data';
import { userDisplayNamesQuery } from '../../data/documents/user';
import {
  ActivityIndicatorOverlayBox,
  Band,
  HalcyonText,
  OrbletAnchor,
  OrbletLocation,
  SettingsRow,
  SignOutIcon,
  space,
  ThemeContext,
  useNavigation,
  useTheme,
} from '../../kit';
import { useSignOut } from '../useSignOut';
import { areaRows, SettingsArea } from './areas';
import { SettingsList } from './SettingsList';
import { text } from './texts';
import { themeTitles } from './themes';
import { useAskToSignOut } from './useAskToSignOut';
import { useMoreSettings } from './useMoreSettings';

/**
 * Two areas depend on conditions: the debug settings are hidden in production, and the create
 * button settings need their feature to be enabled. Any other area passes both tests.
 */
const isShown = (area: SettingsArea): boolean =>
  (area !== SettingsArea.DebugSettings || !getIsProduction()) &&
  (area !== SettingsArea.CreateButtonSettings || featuresEnabled.creationButtonCustomization);

/** Leads to each area of the settings, and out of the account. */
export const SettingsScreen: Screen = () => {
  useBar({ title: text('settingsTitle'), leading: 'close' });
  const { navigate } = useNavigation<'Settings'>();
  const { list } = useTheme();
  const { selectedThemeName } = useContext(ThemeContext);
  const { data: me } = useSubscription(userDisplayNamesQuery);
  const { isSigningOut, signOut } = useSignOut();
  // The row gets this wrapper instead of signOut itself, while isSigningOut from the same hook
  // controls the overlay.
  const askToSignOut = useAskToSignOut(signOut);
  const openMore = useMoreSettings();
  // What a row shows as its present value. Areas without an entry show none. An empty name falls
  // back to the email address, because || skips empty strings where ?? wouldn't.
  const values: Partial<Record<SettingsArea, string | null | undefined>> = {
    [SettingsArea.AccountSettings]: me?.name || me?.email,
    [SettingsArea.ThemeSettings]: themeTitles[selectedThemeName](),
  };
  // Filtered before the rows are drawn, so that the index and the length below count visible rows
  // only. With 6 rows shown, those at 0 to 4 have a divider and the one at 5 has none, even if an
  // area after it was hidden.
  const rows = areaRows.filter(({ area }) => isShown(area));
  return (
    <SettingsList>
      {rows.map(({ area, title, icon: Icon }, i) => {
        // MoreSettings is opened by a function and not as a route. For the others the area's value
        // serves as the route name, which the cast lets navigate accept.
        const row = (
          <SettingsRow
            key={area}
            icon={<Icon />}
            text={title ? text(title) : 'Debug'}
            selectedOption={values[area] ?? undefined}
            showRightArrow
            showDividerBelow={i < rows.length - 1}
            onPress={() => (area === SettingsArea.MoreSettings ? openMore() : (navigate as OpenRoute)(area))}
          />
        );
        // Here the anchor is the element that the map returns, so it needs the key itself. The key
        // on the row inside doesn't count for the list.
        return area === SettingsArea.CreateButtonSettings ? (
          <OrbletAnchor key={area} orbletLocation={OrbletLocation.CreateButtonSettings}>
            {row}
          </OrbletAnchor>
        ) : (
          row
        );
      })}
      <Band style={{ marginVertical: space.sm }} />
      <SettingsRow
        icon={<SignOutIcon />}
        text={text('signOut')}
        showDividerBelow={false}
        onPress={askToSignOut}
      />
      <HalcyonText look="small" style={[styles.version, { color: list.subtitleColor }]}>
        {text('quilldexVersion', { VERSION: getClientVersion() })}
      </HalcyonText>
      <ActivityIndicatorOverlayBox visible={isSigningOut} text={text('signingOut')} />
    </SettingsList>
  );
};

/**
 * The automatic margin takes up the free height, which puts the version at the bottom when the
 * rows are few. When they fill the screen it simply follows them.
 */
const styles = StyleSheet.create({
  version: { marginTop: 'auto', paddingTop: space.xl, textAlign: 'center' },
});
