/*
 * Makes a page of the passcode screen, with the route's purpose choosing the title, the first step
 * and the ending. The passcode screen does the asking and calls finish when it is done, and only
 * then is the lock switched and the page closed. A purpose other than TurnOn or Change is treated
 * as turning the lock off.
 */
import { useContext } from 'react';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { I18NTable, translate } from '../../i18n';
import { useNavigation } from '../../kit';
import { ChangePasscodeType, PasscodeAction, PasscodeContext } from './PasscodeContext';
import { PasscodeScreen } from './PasscodeScreen';

const { TurnOn, Change } = ChangePasscodeType;

const titleOf = (purpose: ChangePasscodeType): string =>
  purpose === TurnOn
    ? translate(I18NTable.Pinlock, 'pinlockSetPasscode')
    : purpose === Change
      ? translate(I18NTable.Pinlock, 'pinlockChangePasscode')
      : translate(I18NTable.Settings, 'passcodeDeactivate');

/** Turns the lock on, changes its passcode, or turns it off once it has been entered. */
export const PasscodeEntryScreen: Screen = () => {
  const { getParam, pop } = useNavigation<'PasscodeEntry'>();
  const purpose = getParam('purpose');
  const { togglePasscode } = useContext(PasscodeContext);
  useBar({ title: titleOf(purpose) });
  const finish = () => {
    // Change makes no call, because togglePasscode without its second argument would also turn off
    // unlocking with biometrics. The page closes without waiting for the change to be stored.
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
