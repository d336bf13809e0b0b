/*
 * Lets people choose the devices and the time for one of two kinds of reminder, which the `type`
 * parameter picks. Settings are read through reminderChoiceOf and written back through
 * withReminderChoice, so the screen deals with one time and two switches instead of four fields.
 * The chosen time is also held in local state, because the settings can't hold it while both
 * switches are off.
 */
import { useContext, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useBar } from '../../app/shell/useBar';
import type { NotificationOptions } from '../../data';
import { textsOf } from '../../i18n';
import {
  HalcyonText,
  ListSectionHeader,
  ModalPresenterContext,
  SettingsRow,
  space,
  useNavigation,
  useTheme,
} from '../../kit';
import { checkNotificationsPermission } from '../../services/permissions/notificationsPermission';
import {
  CalendarNotificationScreenType,
  type ReminderChoice,
  reminderChoiceOf,
  reminderTexts,
  useCalendarConfig,
  withReminderChoice,
} from './calendarConfig';

const text = textsOf('CalendarWidget');
/**
 * Title and description of the screen for each type. `as const` keeps the keys as literals, which
 * text() needs to check them.
 */
const words = {
  [CalendarNotificationScreenType.TakeNote]: [
    'calendarNotificationSettingsScreenTakeNoteTitle',
    'calendarSettingsRemindToTakeNotesDescription',
  ],
  [CalendarNotificationScreenType.OpenNote]: [
    'calendarNotificationSettingsScreenOpenNoteTitle',
    'calendarNotificationSettingsScreenOpenNoteDescription',
  ],
} as const;

/** When people are reminded of an event's notes, and on which devices. Every change counts at once. */
export function CalendarNotificationSettingsScreen() {
  const type = useNavigation<'CalendarNotificationSettings'>().getParam('type');
  const [title, description] = words[type];
  useBar({ title: text(title) });
  const { rootBackgroundColor, list } = useTheme();
  const [settings, setSettings] = useCalendarConfig();
  const stored = reminderChoiceOf(settings, type);
  // While no device is on, the time is stored nowhere.
  const [time, setTime] = useState(stored.time);
  // The local time wins over the stored one. With both devices off, a press on AT_END leaves the
  // settings without a time and `stored.time` falls back to FIVE_BEFORE; the list still marks
  // AT_END, and the next device to be switched on gets it.
  const choice = { ...stored, time };
  const { presentComponentAsModal } = useContext(ModalPresenterContext);
  // Takes the changed fields alone; the rest comes from `choice`. The switches need no local
  // state, as they follow the settings.
  const change = (part: Partial<ReminderChoice>) => {
    if (part.time) setTime(part.time);
    // Writes the time to each device that is on, also when just a switch was pressed, so two times
    // that differed become one here.
    setSettings(withReminderChoice(settings, type, { ...choice, ...part }));
    // Browsers ask at no other time than after a press.
    if (part.isOnDesktop || part.isOnMobile) void checkNotificationsPermission(presentComponentAsModal);
  };
  // Takes the same keys as text(), so a wrong one fails to compile.
  const head = (key: Parameters<typeof text>[0]) => (
    <ListSectionHeader title={text(key)} style={styles.head} />
  );
  // The times are listed in the order of the keys in reminderTexts, so moving a key there moves
  // its row here.
  return (
    <ScrollView style={{ flex: 1, backgroundColor: rootBackgroundColor }}>
      <HalcyonText look="body" style={[styles.description, { color: list.subtitleColor }]}>
        {text(description)}
      </HalcyonText>
      {head('calendarNotificationSettingsScreenShowRemindersGroupTitle')}
      <SettingsRow
        text={text('calendarNotificationSettingsScreenDesktopDevice')}
        isSwitch
        isSwitchSelected={choice.isOnDesktop}
        onPress={() => change({ isOnDesktop: !choice.isOnDesktop })}
      />
      <SettingsRow
        text={text('calendarNotificationSettingsScreenMobileDevice')}
        isSwitch
        isSwitchSelected={choice.isOnMobile}
        showDividerBelow={false}
        onPress={() => change({ isOnMobile: !choice.isOnMobile })}
      />
      {head('calendarNotificationSettingsScreenShowReminMeGroupTitle')}
      <View role="radiogroup">
        {(Object.keys(reminderTexts) as NotificationOptions[]).map((option) => (
          <SettingsRow
            key={option}
            text={text(reminderTexts[option])}
            isSelected={option === time}
            onPress={() => change({ time: option })}
          />
        ))}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  description: { marginHorizontal: space.lg, marginTop: space.sm },
  head: { marginTop: space.xl },
});
