/*
 * Shows a single switch for work chat. A press takes the opposite of the present state, writes it
 * to the user preferences, records an event and sends the same value to the service. The switch
 * keeps no state of its own: it shows what useWorkchatEnabled gives.
 */
import { View } from 'react-native';
import { logger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import {
  gql,
  MaybeBoolean,
  recordClientEvent,
  UserPreferenceKeys,
  useUserPreferences,
  useWorkchatEnabled,
} from '../../data';
import { SettingsRow, useTheme } from '../../kit';
import { text } from './texts';

const setWorkChatActiveMutation = gql(
  'mutation ($isActive: Boolean!) { preferencesSetWorkChatActive(isActive: $isActive) { success } }',
);

export const WorkChatSettings: Screen = () => {
  useBar({ title: text('workChatSettingsTitle') });
  const { bgPrimaryColor } = useTheme();
  const userPrefs = useUserPreferences();
  const isEnabled = useWorkchatEnabled();
  const change = (isActive: boolean) => {
    // The preference holds a MaybeBoolean, so the plain boolean is translated first.
    userPrefs.setValue(isActive ? MaybeBoolean.True : MaybeBoolean.False, UserPreferenceKeys.WorkChatEnabled);
    recordClientEvent({
      category: 'client-general',
      action: isActive ? 'workchat-enable' : 'workchat-disable',
      label: 'main-nav>settings',
    });
    // Not awaited. The catch keeps a failed request from becoming an unhandled rejection; the
    // preference written above isn't rolled back.
    setWorkChatActiveMutation
      .execute({ isActive })
      .catch((error) => logger.error('Failed to set work chat preference; error: ', error));
  };
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <SettingsRow
        text={text('workChatSwithLabel')}
        subText={text('workChatSwithDetail')}
        isSwitch
        isSwitchSelected={isEnabled}
        showDividerBelow={false}
        onPress={() => change(!isEnabled)}
      />
    </View>
  );
};
