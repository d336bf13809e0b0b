import { useContext } from 'react';
import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { I18NTable, translate } from '../../i18n';
import { useNavigation } from '../../kit';
import { settingsHeader } from '../settings/settingsHeader';
import { ChangePasscodeType, PasscodeAction, PasscodeContext } from './PasscodeContext';
import { PasscodeScreen } from './PasscodeScreen';

const { TurnOn, Change } = ChangePasscodeType;

/** Turns the lock on, changes its passcode, or turns it off for whoever knows it. */
export const PasscodeEntryScreen: Screen = () => {
  const { getParam, pop } = useNavigation<'PasscodeEntry'>();
  const purpose = getParam('purpose');
  const { togglePasscode } = useContext(PasscodeContext);
  const finish = () => {
    if (purpose !== Change) void togglePasscode(purpose === TurnOn);
    pop();
  };
  return (
    <PasscodeScreen
      isEmbedded
      initialAction={
        purpose === TurnOn
          ? PasscodeAction.Enter
          : purpose === Change
            ? PasscodeAction.EnterOld
            : PasscodeAction.LogIn
      }
      onDone={finish}
    />
  );
};
PasscodeEntryScreen.navigationOptions = (of: ScreenPropsAndNavigation) => {
  const purpose = of.navigation.getParam<ChangePasscodeType>('purpose');
  const title =
    purpose === TurnOn
      ? translate(I18NTable.Pinlock, 'pinlockSetPasscode')
      : purpose === Change
        ? translate(I18NTable.Pinlock, 'pinlockChangePasscode')
        : translate(I18NTable.Settings, 'passcodeDeactivate');
  return settingsHeader(title)(of);
};
