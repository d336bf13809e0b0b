import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { Band, SettingsRow, space, useNavigation } from '../../kit';
import { AccountHeader } from './AccountHeader';
import { AccountSwitcher } from './AccountSwitcher';
import { SettingsList } from './SettingsList';
import { text } from './texts';

/** Who is signed in here, and the way to other accounts. */
export const AccountScreen: Screen = () => {
  const navigation = useNavigation<'AccountSettings'>();
  // Opened by itself it is closed, within the settings it leads back to them.
  const isAlone = navigation.getParent()?.state.routeName === 'AccountSettingsStack';
  useBar({ title: text('account'), leading: isAlone ? 'close' : 'back' });
  return (
    <SettingsList>
      <AccountHeader />
      <AccountSwitcher eventLabel={navigation.getParam('eventLabel')} />
      <Band style={{ marginVertical: space.sm }} />
      <SettingsRow
        text={text('quilldexEmail')}
        showRightArrow
        showDividerBelow={false}
        onPress={() => navigation.navigate('QuilldexEmail')}
      />
    </SettingsList>
  );
};
