/*
 * Shows the connected account and a button that disconnects it after a question. The account and
 * the callback both come as navigation parameters, so this screen knows neither the store nor the
 * connection. Confirming calls the callback with the address and closes the screen.
 */
import { StyleSheet, View } from 'react-native';
import { useBar } from '../../app/shell/useBar';
import { I18NTable, textsOf, translate } from '../../i18n';
import { corners, fonts, showAlert, space, TextButtonWithBorder, useNavigation, useTheme } from '../../kit';
import { CalendarConnectedAccountSettingsRow } from './ConnectedAccountRow';

const text = textsOf('CalendarWidget');

/** Whose calendar is shown, and the way to let go of it. */
export function CalendarAccountSettingsScreen() {
  useBar({ title: text('calendarAccountSettingsScreenTitle') });
  const { getParam, dismiss } = useNavigation<'CalendarAccountSettings'>();
  const { email, provider } = getParam('account');
  const { rootBackgroundColor, iconTintColor, list } = useTheme();
  // Nothing happens before the destructive button is pressed. The alert can't be dismissed in
  // passing, so people have to choose one of the two.
  const ask = () =>
    showAlert(
      text('calendarAccountSettingsScreenDisconnectAlertTitle'),
      text('calendarAccountSettingsScreenDisconnectAlertDescription', { EMAIL: email }),
      [
        { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
        {
          text: text('calendarAccountSettingsScreenDisconnectButtonTitle'),
          style: 'destructive',
          // The callback isn't awaited: the screen closes at once, and whoever passed the callback
          // has to report success or failure.
          onPress: () => {
            getParam('onDisconnect')(email);
            dismiss();
          },
        },
      ],
      { cancelable: false },
    );
  // The row gets no onPress here, so it is plain information without an arrow.
  return (
    <View style={{ flex: 1, backgroundColor: rootBackgroundColor }}>
      <CalendarConnectedAccountSettingsRow email={email} provider={provider} />
      <TextButtonWithBorder
        text={text('calendarAccountSettingsScreenDisconnectButtonTitle')}
        onPress={ask}
        buttonStyles={{
          container: [styles.box, { borderColor: list.dividerColor }],
          button: { minHeight: 48 },
          text: [fonts.main.semiBold, { color: iconTintColor }],
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { margin: space.lg, borderRadius: corners.button } });
