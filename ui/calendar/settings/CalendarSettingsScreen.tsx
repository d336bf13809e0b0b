/*
 * Brings together the template switch, the two kinds of reminders and the connected account.
 * Settings come from useCalendarConfig and are written back whole, while the account is derived
 * from the calendars in the store. The reminder rows lead to one shared screen with a different
 * `type`. The account row hands its screen a callback, so disconnecting and telling the outcome
 * stay here.
 */
import { useContext } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { AddAccountRow } from '../../account/settings/AddAccountRow';
import { useToastsHere } from '../../account/settings/useToastsHere';
import { CalendarConnectionContext } from '../../app/shell/later';
import { useBar } from '../../app/shell/useBar';
import type { CalendarSettings } from '../../data';
import { textsOf } from '../../i18n';
import {
  GrowingIcons,
  ListSectionHeader,
  SettingsRow,
  SimpleToastContent,
  showAlert,
  showToast,
  space,
  ToastPresenter,
  useNavigation,
  useTheme,
} from '../../kit';
import { failureReason } from '../failureReason';
import { useCalendarStore } from '../store/useCalendar';
import { CalendarConnectedAccountSettingsRow } from './ConnectedAccountRow';
import { CalendarNotificationScreenType, reminderChoiceOf, useCalendarConfig } from './calendarConfig';

const text = textsOf('CalendarWidget');
const { TakeNote, OpenNote } = CalendarNotificationScreenType;

/**
 * Sums up a reminder for its row: both devices give the text for all, one gives its own, and
 * neither gives the text for none.
 */
function devicesText(settings: CalendarSettings, type: CalendarNotificationScreenType): string {
  const { isOnDesktop, isOnMobile } = reminderChoiceOf(settings, type);
  if (isOnDesktop && isOnMobile) return text('calendarSettingsAll');
  if (isOnDesktop) return text('calendarSettingsDesktop');
  return text(isOnMobile ? 'calendarSettingsMobile' : 'calendarSettingsNone');
}

/** How notes and the calendar go together, and whose calendar it is. */
export function CalendarSettingsScreen() {
  useBar({ title: text('configureCalendarsScreenTitle'), isList: true });
  const { navigate } = useNavigation<'CalendarSettings'>();
  const { rootBackgroundColor } = useTheme();
  const [settings, setSettings] = useCalendarConfig();
  const { useTemplateForNewNote } = settings;
  // Both values come from the store, so the rows change by themselves when an account is connected
  // or let go of.
  const { calendars, isConnected } = useCalendarStore().use();
  // Google names the first calendar of an account by its address.
  const email = calendars.find(({ isPrimary }) => isPrimary)?.userCalendarExternalId;
  // An account without calendars has no known address.
  const account = email ? { email, provider: 'GOOGLE' } : { email: 'Google', provider: '' };
  // May be unset. Then nothing can be added, and the account row is shown without a way to its
  // screen.
  const connection = useContext(CalendarConnectionContext);
  // There is room for one account.
  const canAdd = connection && isConnected === false;

  // The type decides which pair of settings the next screen reads and writes.
  const openReminders = (type: CalendarNotificationScreenType) =>
    navigate('CalendarNotificationSettings', { type });
  // Tells the outcome either way: a toast on success, an alert with the reason on failure. It
  // catches errors itself, which is why its caller may drop the promise.
  const disconnect = async (email: string) => {
    try {
      // The assertion holds because the one way here is openAccount, which the row gets just when
      // there is a connection.
      await connection!.disconnect(email);
      const told = text('accountDisconnected', { EMAIL: email });
      showToast({ data: <SimpleToastContent text={told} />, position: 'bottom' });
    } catch (error) {
      // The account row isn't touched here; it goes when the store says that the calendar is no
      // longer connected.
      showAlert(text('disconnectFailedTitle'), failureReason(error));
    }
  };
  // Passes a function as a parameter. It runs after the question on the other screen, which closes
  // without waiting for it.
  const openAccount = () =>
    navigate('CalendarAccountSettings', { account, onDisconnect: (address) => void disconnect(address) });
  // The template switch spreads the old settings first, since setSettings replaces them all and
  // the reminder times would be lost. The heading for accounts appears just when a row follows it:
  // the account while connected, or the offer to add one when isConnected is exactly false. While
  // that is undefined, neither is shown.
  return (
    <ToastPresenter enabled={useToastsHere()}>
      <ScrollView style={{ flex: 1, backgroundColor: rootBackgroundColor }}>
        <SettingsRow
          text={text('useEventTemplateTitle')}
          subText={text('useEventTemplateDescription')}
          isSwitch
          isSwitchSelected={useTemplateForNewNote}
          showDividerBelow={false}
          onPress={() => setSettings({ ...settings, useTemplateForNewNote: !useTemplateForNewNote })}
        />
        <ListSectionHeader title={text('calendarSettingsNotificationsTitle')} style={styles.head} />
        <SettingsRow
          text={text('calendarSettingsRemindToTakeNotesTitle')}
          subText={text('calendarSettingsRemindToTakeNotesDescription')}
          selectedOption={devicesText(settings, TakeNote)}
          showRightArrow
          onPress={() => openReminders(TakeNote)}
        />
        <SettingsRow
          text={text('calendarSettingsRemindToOpenNotesTitle')}
          subText={text('calendarSettingsRemindToOpenNotesDescription')}
          selectedOption={devicesText(settings, OpenNote)}
          showRightArrow
          showDividerBelow={false}
          onPress={() => openReminders(OpenNote)}
        />
        {(canAdd || isConnected) && (
          <ListSectionHeader title={text('calendarSettingsConnectedCalendarsTitle')} style={styles.head} />
        )}
        {isConnected && (
          <CalendarConnectedAccountSettingsRow {...account} onPress={connection ? openAccount : undefined} />
        )}
        {canAdd && (
          <GrowingIcons>
            <AddAccountRow
              title={text('calendarSettingsAddAccount')}
              onPress={() => void connection.connect()}
            />
          </GrowingIcons>
        )}
      </ScrollView>
    </ToastPresenter>
  );
}

const styles = StyleSheet.create({
  head: { marginTop: space.lg },
});
