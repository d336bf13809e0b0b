/*
 * Lets the user tick which calendars are shown, and stores the choice when they finish. The ticks
 * live in local state as a list of hidden ids, begun from the store's list; closing the screen in
 * another way leaves the store untouched. The same screen serves a newly connected account and a
 * later change, and `isNew` decides on the title, the explanation, the button that finishes and
 * the toast.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { useBar } from '../app/shell/useBar';
import { textsOf } from '../i18n';
import {
  CheckIcon,
  CtaButton,
  corners,
  Disc,
  GrowingIcons,
  HalcyonText,
  HeaderTextButton,
  ListSectionHeader,
  SimpleToastContent,
  showToast,
  space,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
} from '../kit';
import type { UserCalendar } from './store/events';
import { useCalendarStore } from './store/useCalendar';

const text = textsOf('CalendarWidget');

/** Which calendars are shown; first asked when one has just been connected. */
export function CalendarSetupScreen() {
  const { getParam, dismiss } = useNavigation<'CalendarSetupStack'>();
  // A missing parameter counts as a later change, not as a new account.
  const isNew = getParam('newAccount') === true;
  const store = useCalendarStore();
  const { calendars, hidden: before } = store.use();
  // The store's list is taken at the first render only. Changes made to the store while this
  // screen is open don't alter the ticks, and finishing passes on the list held here.
  const [hidden, setHidden] = useState(before);
  const { rootBackgroundColor, list } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const finish = () => {
    store.choose(hidden);
    dismiss();
    // The external id of the primary calendar serves as the account's address in the toast.
    // Without a primary calendar the choice is still stored and the screen still closes, but no
    // toast appears.
    const email = calendars.find(({ isPrimary }) => isPrimary)?.userCalendarExternalId;
    if (isNew && email)
      showToast({
        data: <SimpleToastContent text={text('accountConnected', { EMAIL: email })} />,
        position: 'bottom',
      });
  };
  // The bar has its button only when the account isn't new; otherwise the large button under the
  // list calls `finish`. So there is one way to confirm in either case.
  useBar({
    title: text(isNew ? 'connectCalendarTitle' : 'chooseCalendars'),
    leading: 'close',
    buttons: !isNew && (
      <HeaderTextButton isBold onPress={finish}>
        {text('doneButton')}
      </HeaderTextButton>
    ),
  });
  // Makes a new array, since React ignores a state that is the same object. With ['a'] hidden,
  // toggling 'b' gives ['a', 'b'], and toggling 'a' after that gives ['b'].
  const toggle = (id: string) =>
    setHidden(hidden.includes(id) ? hidden.filter((one) => one !== id) : [...hidden, id]);
  // Called once for each half of the list. A primary calendar counts as the user's own even if
  // `isOwned` is false. The comparison is strict, so the flags must be real booleans: two
  // undefined ones would match neither group. An empty group gives false, which draws nothing, so
  // no heading stands alone.
  const group = (title: string, isOwn: boolean) => {
    const own = calendars.filter(({ isOwned, isPrimary }) => (isOwned || isPrimary) === isOwn);
    return (
      own.length > 0 && (
        <View style={styles.group}>
          <ListSectionHeader title={title} />
          {own.map((calendar) => (
            <CalendarRow
              key={calendar.userCalendarExternalId}
              calendar={calendar}
              isShown={!hidden.includes(calendar.userCalendarExternalId)}
              onPress={() => toggle(calendar.userCalendarExternalId)}
            />
          ))}
        </View>
      )
    );
  };
  return (
    <View style={{ flex: 1, backgroundColor: rootBackgroundColor }}>
      <ScrollView style={{ flex: 1 }}>
        {isNew && (
          <HalcyonText look="body" style={[styles.explanation, { color: list.subtitleColor }]}>
            {text('connectCalendarText')}
          </HalcyonText>
        )}
        {group(text('connectCalendarsMyCalendarsGroup'), true)}
        {group(text('connectCalendarsOtherCalendarsGroup'), false)}
      </ScrollView>
      {isNew && (
        <CtaButton
          text={text('connectCalendarButton')}
          onPress={finish}
          style={[styles.connect, { marginBottom: space.xl + bottom }]}
        />
      )}
    </View>
  );
}

interface RowProps {
  calendar: UserCalendar;
  isShown: boolean;
  onPress(): void;
}
/**
 * Keeps no state of its own: the tick follows `isShown`, and a press only reports to the screen,
 * which changes the list and draws the row again.
 */
function CalendarRow({ calendar: { displayName, displayColor }, isShown, onPress }: RowProps) {
  const { list, iconTintColor } = useTheme();
  // `||` lets an empty colour fall back to the tint as well, not just a missing one.
  const color = displayColor || iconTintColor;
  return (
    <Pressable role="checkbox" aria-checked={isShown} onPress={onPress} style={styles.row}>
      <GrowingIcons>
        <Disc size={24} style={[styles.box, { borderColor: color }, isShown && { backgroundColor: color }]}>
          {isShown && <CheckIcon size={18} color="#FFFFFF" />}
        </Disc>
      </GrowingIcons>
      <View style={[styles.name, { borderBottomColor: list.dividerColor }]}>
        <HalcyonText look="name" style={{ color: list.titleColor }}>
          {displayName}
        </HalcyonText>
      </View>
    </Pressable>
  );
}

/**
 * The divider belongs to the name rather than to the row, so it starts beside the box and not
 * beneath it. The minimum height lets a long name or a larger font make the row grow.
 */
const styles = StyleSheet.create({
  explanation: { marginHorizontal: space.lg, marginTop: space.sm },
  group: { marginTop: space.lg },
  connect: { marginHorizontal: space.lg, marginTop: space.md },
  row: { flexDirection: 'row', alignItems: 'center', paddingStart: space.lg, gap: space.lg },
  box: {
    borderWidth: 2,
    borderRadius: corners.thumbnail,
  },
  name: {
    flex: 1,
    minHeight: 50,
    justifyContent: 'center',
    paddingVertical: space.sm,
    borderBottomWidth: 1,
  },
});
