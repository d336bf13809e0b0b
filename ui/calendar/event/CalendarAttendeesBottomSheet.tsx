/*
 * Draws the sheet that lists an event's attendees, each with a mark for the answer. The event
 * arrives as a route parameter and inOrderOfAnswers sorts a copy of its attendees. Closing takes
 * two steps: the cancel button asks the sheet to close through its ref, and the sheet's onClosed
 * then pops the route. The first scroll lets the list grow, and it stays that way while the sheet
 * is mounted.
 */
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import {
  BottomSheet,
  type BottomSheetHandle,
  BreakableAddress,
  barMargin,
  CancelButton,
  DoneIcon,
  FailedIcon,
  HalcyonText,
  HelpIcon,
  ProfileImage,
  space,
  useNavigation,
  useTheme,
} from '../../kit';
import { inOrderOfAnswers } from './attendees';

const text = textsOf('CalendarWidget');

/** Who was invited to an event, and what they say. */
export function CalendarAttendeesBottomSheet() {
  useBar(null);
  const navigation = useNavigation<'CalendarAttendeesBottomSheet'>();
  const event = navigation.getParam('event');
  const { actionMenu, list, primaryColor, errorColor } = useTheme();
  const sheet = useRef<BottomSheetHandle>(null);
  // This is only ever set to true. Later scroll events set the same value again, which changes
  // nothing.
  const [isScrolled, setIsScrolled] = useState(false);
  const { height } = useWindowDimensions();
  // Keyed by responseStatus. Someone who hasn't answered gets null, so React draws nothing at the
  // end of that row.
  const marks = {
    Yes: <DoneIcon color={primaryColor} accessibilityLabel={text('attendeeAccepted')} />,
    No: <FailedIcon color={errorColor} accessibilityLabel={text('attendeeDeclined')} />,
    Maybe: <HelpIcon color={list.subtitleColor} accessibilityLabel={text('attendeeMaybe')} />,
    Needsaction: null,
  };
  // The head is outside the ScrollView, so the title and the cancel button stay put while the rows
  // move. Rows are keyed by email, so an address may occur only once per event. Without a display
  // name the address takes the place of the name, and the second line is left out so that it
  // doesn't appear twice.
  return (
    <BottomSheet ref={sheet} onClosed={() => navigation.pop()}>
      <View style={styles.head}>
        <HalcyonText
          role="heading"
          look="head"
          style={[styles.title, { color: actionMenu.subtitleTextColor }]}
        >
          {text('attendeesBottomSheetTitle')}
        </HalcyonText>
        <CancelButton onPress={() => sheet.current?.close()} />
      </View>
      <ScrollView
        style={[styles.rows, isScrolled && { maxHeight: height }]}
        bounces={false}
        scrollEventThrottle={16}
        onScroll={() => setIsScrolled(true)}
      >
        {inOrderOfAnswers(event).map(({ contact: { email, displayName }, responseStatus }) => (
          <View key={email} style={styles.row}>
            <ProfileImage circleSize={32} style={{ margin: 0 }} />
            <View style={[styles.texts, { borderBottomColor: list.dividerColor }]}>
              <View style={styles.names}>
                <HalcyonText look="name" numberOfLines={2} style={{ color: list.titleColor }}>
                  {email === event.organizer?.email
                    ? text('attendeesBottomSheetOrganizer', { ATTENDEE_NAME: displayName || email })
                    : displayName || email}
                </HalcyonText>
                {displayName ? (
                  <HalcyonText look="detail" numberOfLines={3} style={{ color: list.subtitleColor }}>
                    <BreakableAddress>{email}</BreakableAddress>
                  </HalcyonText>
                ) : null}
              </View>
              {marks[responseStatus]}
            </View>
          </View>
        ))}
      </ScrollView>
    </BottomSheet>
  );
}

/**
 * The 525 of the list is 7.5 times the 70 that a row has at least, so change both together. Rows
 * with long texts are higher, and fewer of them show at first. CSS can't animate max-height to
 * none, so the scrolled state needs a number as well, here the height of the window.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', paddingStart: space.lg, paddingEnd: barMargin },
  title: { flex: 1 },
  /** At first seven rows and a half, so that one sees there are more. Whoever scrolls gets as many as fit. */
  rows: {
    flexShrink: 1,
    maxHeight: 525,
    ...({ transitionProperty: 'max-height', transitionDuration: '750ms' } as ViewStyle),
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.md, paddingStart: space.lg },
  texts: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 70,
    gap: space.md,
    paddingVertical: space.sm,
    paddingEnd: space.lg,
    borderBottomWidth: 1,
  },
  names: { flex: 1 },
});
