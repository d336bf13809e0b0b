/*
 * Offers the debug tools in two forms: a bare list with just the row that mails the activity log,
 * and a full screen that adds rows leading to the other debug screens. Both share the log row,
 * which prepares a copy of the log before it opens the mail dialog.
 */
import { ScrollView } from 'react-native';
import { createLogger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import type { OpenRoute, RouteName } from '../../base/navigation';
import { BuildType, getBuildType } from '../../data';
import { host, SettingsRow, useNavigation, useTheme } from '../../kit';
import {
  useEditedLogFilePath,
  useLogFilePath,
  usePresentEmailActivityLogDialog,
} from '../diagnostics/logFiles';

const logger = createLogger('debug');

/** Sends the log as it is. */
function EmailLogRow() {
  // The dialog is handed no path. The untouched log is therefore copied to the place where the
  // edited one would lie.
  const path = useLogFilePath();
  const copy = useEditedLogFilePath();
  const present = usePresentEmailActivityLogDialog();
  const send = async () => {
    const { files } = host();
    try {
      // A copy from an earlier time is removed first, so the new one finds its place free.
      if (await files.exists(copy)) await files.unlink(copy);
      await files.copy(path, copy);
    } catch (error) {
      // Without a fresh copy the dialog doesn't open; the failure is only logged.
      return logger.error('Error loading activity log:', error);
    }
    await present();
  };
  return <SettingsRow text="Email activity log" onPress={() => void send()} />;
}

/**
 * The shake handler shows this one in a modal. It has no rows that navigate.
 */
export function DebugSettings() {
  const { bgPrimaryColor } = useTheme();
  return (
    <ScrollView style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <EmailLogRow />
    </ScrollView>
  );
}

/**
 * The rows appear in this order.
 */
const screens: readonly (readonly [RouteName, string])[] = [
  ['CadenzoOverrides', 'Cadenzo overrides'],
  ['CadenzoDebug', 'Cadenzo status'],
  ['PromotionsOverride', 'Promotions'],
  ['TestOptions', 'Test options'],
  ['ComponentCatalogue', 'Components'],
];
export const DebugSettingsScreen: Screen = () => {
  useBar({ title: 'Debug' });
  const { navigate } = useNavigation<'DebugSettings'>();
  const { bgPrimaryColor } = useTheme();
  // Hides the row for the component catalogue in other builds; the remaining rows show in each.
  const isInternal = getBuildType() === BuildType.Internal;
  return (
    <ScrollView style={{ backgroundColor: bgPrimaryColor }}>
      <EmailLogRow />
      {screens
        .filter(([route]) => route !== 'ComponentCatalogue' || isInternal)
        .map(([route, text]) => (
          <SettingsRow
            key={route}
            text={text}
            showRightArrow
            onPress={() => (navigate as OpenRoute)(route)}
          />
        ))}
    </ScrollView>
  );
};
