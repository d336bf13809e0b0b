import { ScrollView, View } from 'react-native';
import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { isHere } from '../../app/shell/NotHereYet';
import {
  defaultDismissalButton,
  SettingsRow,
  space,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { AccountHeader } from './AccountHeader';
import { AccountSwitcher } from './AccountSwitcher';
import { settingsHeader } from './settingsHeader';
import { text } from './texts';

/** Who is signed in here, and the way to other accounts. */
export const AccountScreen: Screen = () => {
  const navigation = useNavigation<'AccountSettings'>();
  const { bottom } = useSafeAreaInsets();
  const { bgPrimaryColor, list } = useTheme();
  return (
    <ScrollView
      keyboardDismissMode="on-drag"
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={{ paddingBottom: bottom + 24 }}
    >
      <AccountHeader />
      <AccountSwitcher eventLabel={navigation.getParam('eventLabel')} />
      {isHere('QuilldexEmail') && (
        <>
          <View style={{ height: 8, marginVertical: space.sm, backgroundColor: list.highlightColor }} />
          <SettingsRow
            text={text('quilldexEmail')}
            showRightArrow
            showDividerBelow={false}
            onPress={() => navigation.navigate('QuilldexEmail')}
          />
        </>
      )}
    </ScrollView>
  );
};
AccountScreen.navigationOptions = ({ navigation, screenProps }: ScreenPropsAndNavigation) => ({
  ...settingsHeader(text('account'))({ navigation, screenProps }),
  // Opened by itself it is closed, within the settings it leads back to them.
  ...(navigation.getParent()?.state.routeName === 'AccountSettingsStack' &&
    defaultDismissalButton(() => navigation.dismiss())),
});
