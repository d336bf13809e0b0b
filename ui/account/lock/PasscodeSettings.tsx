/*
 * Lists the passcode settings: one row to turn it on while it is off, and rows to change it, end
 * it, set its interval and use biometrics while it is on. The current values come from
 * `PasscodeContext`, and the interval and the biometrics switch are written back through it.
 * Whatever needs a passcode typed goes to the `PasscodeEntry` route instead, with the purpose as
 * its parameter.
 */
import { useContext, useEffect, useState } from 'react';
import { View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { type TextKey, textsOf } from '../../i18n';
import { arrowKeys, HalcyonText, SettingsRow, space, useNavigation, useTheme } from '../../kit';
import { SettingsList } from '../settings/SettingsList';
import { BioApi, BiometricOption } from './biometrics';
import { PasscodeIntervals, passcodeIntervalLabel } from './intervals';
import { ChangePasscodeType, PasscodeContext } from './PasscodeContext';

const text = textsOf('Settings');

/**
 * Any other option gets the general label. `isSupported` resolves with `ALL`, which has no entry
 * here, so that is the label it leads to.
 */
const biometricsLabels: Partial<Record<BiometricOption, TextKey<'Settings'>>> = {
  [BiometricOption.FACE_ID]: 'passcodeFaceIDUnlock',
  [BiometricOption.TOUCH_ID]: 'passcodeTouchIDUnlock',
};
/** What the device knows its owner by; nothing where it can't. */
function useBiometricOption(): BiometricOption | undefined {
  const [option, setOption] = useState<BiometricOption>();
  useEffect(() => {
    // A rejection is how `isSupported` says that something is missing. The option then stays
    // undefined, and the row for biometrics is left out.
    BioApi.isSupported().then(setOption, () => {});
  }, []);
  return option;
}

/**
 * The keys are names, not numbers, so the values come in the order they are written, from shortest
 * to longest.
 */
const intervals = Object.values(PasscodeIntervals);

export const PasscodeSettings: Screen = () => {
  useBar({ title: text('passcodeSettingsTitle') });
  const { navigate } = useNavigation<'PasscodeSettings'>();
  const { list } = useTheme();
  // The biometrics switch calls `togglePasscode` with true first, as it is drawn only while the
  // passcode is on, and with the flipped biometrics value second.
  const { isPassCodeOn, unlockWithBiometrics, interval, togglePasscode, setInterval } =
    useContext(PasscodeContext);
  const biometrics = useBiometricOption();
  const [isChoosing, setIsChoosing] = useState(false);
  // Returns the handler, so that navigation waits for the press and doesn't happen while
  // rendering.
  const enter = (purpose: ChangePasscodeType) => () => navigate('PasscodeEntry', { purpose });
  return (
    <SettingsList>
      {isPassCodeOn ? (
        <>
          <SettingsRow
            text={text('passcodeChange')}
            showRightArrow
            onPress={enter(ChangePasscodeType.Change)}
          />
          <SettingsRow
            text={text('passcodeDeactivate')}
            showRightArrow
            onPress={enter(ChangePasscodeType.Enter)}
          />
          <SettingsRow
            text={text('passcodeFrequency')}
            selectedOption={passcodeIntervalLabel(String(interval))}
            showDividerBelow={!isChoosing && biometrics !== undefined}
            onPress={() => setIsChoosing(!isChoosing)}
          />
          {isChoosing && (
            <View
              {...arrowKeys}
              role="radiogroup"
              accessibilityLabel={text('passcodeFrequency')}
              style={{ backgroundColor: list.highlightColor }}
            >
              {intervals.map((value, i) => (
                <SettingsRow
                  key={value}
                  text={passcodeIntervalLabel(value)}
                  isSelected={Number(value) === interval}
                  showDividerBelow={i < intervals.length - 1}
                  onPress={() => {
                    // The context holds a number and the rows hold text, so "15" is stored as 15
                    // and compared as 15. Saving isn't waited for; the list closes right away.
                    void setInterval(Number(value));
                    setIsChoosing(false);
                  }}
                />
              ))}
            </View>
          )}
          {biometrics !== undefined && (
            <SettingsRow
              text={text(biometricsLabels[biometrics] ?? 'passcodeBiometricsUnlock')}
              subText={unlockWithBiometrics ? text('passcodeBiometricEnabled') : undefined}
              isSwitch
              isSwitchSelected={unlockWithBiometrics}
              showDividerBelow={false}
              onPress={() => void togglePasscode(true, !unlockWithBiometrics)}
            />
          )}
        </>
      ) : (
        <SettingsRow
          text={text('passcodeActivate')}
          showRightArrow
          showDividerBelow={false}
          onPress={enter(ChangePasscodeType.TurnOn)}
        />
      )}
      <HalcyonText look="detail" style={{ margin: space.lg, color: list.subtitleColor }}>
        {text('passcodeHint')}
      </HalcyonText>
    </SettingsList>
  );
};
