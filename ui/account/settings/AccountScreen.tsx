import { View } from 'react-native';
import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { defaultDismissalButton, SettingsRow, space, useNavigation, useTheme } from '../../kit';
import { AccountHeader } from './AccountHeader';
import { AccountSwitcher } from './AccountSwitcher';
import { SettingsList } from './SettingsList';
import { settingsHeader } from './settingsHeader';
import { text } from './texts';

/** Who is signed in here, and the way to other accounts. */
export const AccountScreen: Screen = () => {
  const navigation = useNavigation<'AccountSettings'>();
  const { list } = useTheme();
  return (
    <SettingsList>
      <AccountHeader />
      <AccountSwitcher eventLabel={navigation.getParam('eventLabel')} />
      <View style={{ height: 8, marginVertical: space.sm, backgroundColor: list.highlightColor }} />
      <SettingsRow
        text={text('quilldexEmail')}
        showRightArrow
        showDividerBelow={false}
        onPress={() => navigation.navigate('QuilldexEmail')}
      />
    </SettingsList>
  );
};
AccountScreen.navigationOptions = ({ navigation, screenProps }: ScreenPropsAndNavigation) => ({
  ...settingsHeader(text('account'))({ navigation, screenProps }),
  // Opened by itself it is closed, within the settings it leads back to them.
  ...(navigation.getParent()?.state.routeName === 'AccountSettingsStack' &&
    defaultDismissalButton(() => navigation.dismiss())),
});
