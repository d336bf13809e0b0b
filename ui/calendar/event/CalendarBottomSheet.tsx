/*
 * Shows one event with its date, place, people, description and notes, and offers to open, create
 * or link a note. The event and its calendar come with the route, the ids of its notes from the
 * calendar store. Whatever leads to a note goes through `close`, which hands the next step to the
 * sheet, and only then do useEventNotes or the note editor take over. The list of attendees and
 * the web page are opened without closing the sheet first.
 */
import { useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { useBar } from '../../app/shell/useBar';
import { formatLongDateForLocale, useSubscription } from '../../data';
import { listedNameQuery } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import {
  ActionSheetRowTitle,
  AddNoteIcon,
  ArrowRightIcon,
  BottomSheet,
  type BottomSheetHandle,
  barFontScale,
  CtaButton,
  corners,
  ExternalLinkIcon,
  fonts,
  HalcyonText,
  host,
  LinkIcon,
  looks,
  NoteIcon,
  ProfileImage,
  space,
  useFontScale,
  useNavigation,
  useTheme,
} from '../../kit';
import { tellOf } from '../../notes/options/tellOf';
import { useCalendarStore } from '../store/useCalendar';
import { timesOf } from './times';
import { useEventNotes } from './useEventNotes';

const text = textsOf('CalendarWidget');
/**
 * Limits portraits and names alike; the others are only counted. Of five attendees three are named
 * and the count says 2, while with exactly three there is no count.
 */
const SHOWN_ATTENDEES = 3;
const SHOWN_LINES = 3;

/** What an event is about, who comes, and its notes. */
export function CalendarBottomSheet() {
  useBar(null);
  const navigation = useNavigation<'CalendarBottomSheet'>();
  const event = navigation.getParam('event');
  // The calendar may be undefined. The strip beside the title then takes the divider colour, as it
  // does for an empty colour.
  const color = navigation.getParam('calendar')?.displayColor;
  const store = useCalendarStore();
  store.use();
  const notes = store.noteIdsOf(event);
  // Undefined if the event has no notes. The number of notes decides what the main button does:
  // none creates one, one opens it, and more fold the list of notes out or in. The separate row
  // for creating a note appears only if there is one already, because otherwise the main button
  // does the same.
  const [note] = notes;
  // Only a single note is named on the main button, so the query is skipped for none or several.
  // Hooks must run on every render, hence the skip option instead of a condition around the call.
  // The empty id merely satisfies the type while skipped.
  const { data: label } = useSubscription(listedNameQuery, { id: note ?? '' }, { skip: notes.length !== 1 });
  const { actionMenu, list } = useTheme();
  // Large names need the room of the portraits.
  const isLarge = useFontScale() > barFontScale;
  const showNoteEditor = useShowNoteEditor();
  const { createNoteAndAttachToEvent, linkNoteToEvent } = useEventNotes();
  // By the time the next screen opens, this sheet is gone, so don't use its own navigation.
  const navigator = useNavigator();
  const sheet = useRef<BottomSheetHandle>(null);
  // `then` is handed to the sheet instead of being called here. If the sheet isn't mounted, the
  // ref is null and `then` doesn't run at all.
  const close = (then: () => void) => sheet.current?.close(then);
  const [areNotesShown, setAreNotesShown] = useState(false);

  const open = (id: string) => close(() => void showNoteEditor(id));
  // The sheet closes before useEventNotes asks about a series or creates anything. So if someone
  // cancels that question or the creation fails, no editor opens and the sheet doesn't come back.
  const create = () => close(() => createNoteAndAttachToEvent(event, (id) => void showNoteEditor(id)));
  // Nothing is linked until a note is chosen: onPressDone is the only place that attaches one.
  const link = () =>
    close(() =>
      navigator.root.navigate('SelectNoteStack', {
        screenTitle: text('linkNoteTitle'),
        onPressDone(id) {
          // Leave the list of notes first, because linkNoteToEvent may ask which events of a
          // series are meant. Its callback runs after the note is attached, so cancelling that
          // question also means no message of success.
          navigator.back();
          linkNoteToEvent(event, id, () =>
            tellOf(event.summary, (EVENT_TITLE) => text('addNoteSuccess', { EVENT_TITLE })),
          );
        },
      }),
    );
  // The row that calls this is drawn only if the event has a web address, so there is no check for
  // an empty one here.
  const showInCalendar = () => {
    const url = event.webAddress;
    // If the host maps the address to another one, only the app can open it, and no browser.
    if (host().resolveAddress(url) === url) void host().openURL(url);
    else navigation.navigate('WebBrowserScreen', { url, title: text('title'), headerAction: 'done' });
  };
  const day = formatLongDateForLocale(event.startTimestamp);
  const lastDay = formatLongDateForLocale(event.endTimestamp);
  // Compares the formatted days, not the timestamps, so 0:00 and 23:59 of one day count as the
  // same. A whole-day event from the 3rd at 0:00 to the 5th at 23:59 shows both days. This relies
  // on the end lying within the last day: midnight after it would be shown as one day more. A
  // timed event shows only the day it starts.
  const date = event.isAllDay && lastDay !== day ? `${day} – ${lastDay}` : day;
  // The portraits are hidden from screen readers because the names beside them say the same. Each
  // one but the first is pulled back over its neighbour by a negative margin.
  return (
    <BottomSheet ref={sheet} onClosed={() => navigation.pop()}>
      <ScrollView style={styles.sheet} bounces={false}>
        <HalcyonText style={[fonts.main.semiBold, styles.head, { color: actionMenu.subtitleTextColor }]}>
          {text('bottomSheetTitle')}
        </HalcyonText>
        <View style={styles.title}>
          <View style={[styles.strip, { backgroundColor: color || actionMenu.dividerColor }]} />
          <View style={styles.texts}>
            <HalcyonText role="heading" look="heading" style={{ color: actionMenu.textColor }}>
              {event.summary}
            </HalcyonText>
            <HalcyonText look="body" style={{ color: list.subtitleColor }}>
              {text('bottomSheetDateFormat', { DATE: date, TIME: timesOf(event) })}
            </HalcyonText>
            {event.location ? (
              <HalcyonText look="body" style={{ color: list.subtitleColor }}>
                {event.location}
              </HalcyonText>
            ) : null}
          </View>
        </View>
        {event.attendees.length > 0 && (
          <Pressable
            role="button"
            onPress={() => navigation.navigate('CalendarAttendeesBottomSheet', { event })}
            style={styles.people}
          >
            {!isLarge && (
              <View aria-hidden style={styles.portraits}>
                {event.attendees.slice(0, SHOWN_ATTENDEES).map(({ contact }, at) => (
                  <ProfileImage
                    key={contact.email}
                    circleSize={32}
                    style={{ marginStart: at ? -space.sm : 0 }}
                  />
                ))}
              </View>
            )}
            <HalcyonText
              look="body"
              numberOfLines={2}
              style={[styles.names, { color: actionMenu.textColor }]}
            >
              {event.attendees
                .slice(0, SHOWN_ATTENDEES)
                .map(({ contact }) => contact.displayName || contact.email)
                .join(', ')}
            </HalcyonText>
            {event.attendees.length > SHOWN_ATTENDEES && (
              <HalcyonText look="body" style={{ color: list.subtitleColor }}>
                {text('bottomSheetMoreAttendees', {
                  ATTENDEES_COUNT: event.attendees.length - SHOWN_ATTENDEES,
                })}
              </HalcyonText>
            )}
            <View style={styles.arrow}>
              <ArrowRightIcon color={list.subtitleColor} />
            </View>
          </Pressable>
        )}
        {event.description ? <Description description={event.description} /> : null}
        <CtaButton
          text={
            notes.length > 1
              ? text('bottomSheetOpenLinkedNotes', { NOTES_COUNT: notes.length })
              : note
                ? text('bottomSheetOpenLinkedNote', { NOTE_TITLE: label ?? '' })
                : text('bottomSheetCreateNote')
          }
          onPress={() => (notes.length > 1 ? setAreNotesShown(!areNotesShown) : note ? open(note) : create())}
          style={styles.main}
        />
        {areNotesShown && notes.map((id) => <LinkedNote key={id} id={id} onPress={() => open(id)} />)}
        {note && (
          <ActionSheetRowTitle image={AddNoteIcon} title={text('bottomSheetCreateNote')} onPress={create} />
        )}
        <ActionSheetRowTitle image={LinkIcon} title={text('bottomSheetLinkNote')} onPress={link} />
        {event.webAddress ? (
          <ActionSheetRowTitle
            image={ExternalLinkIcon}
            title={text('bottomSheetGoToGoogleCalendar')}
            onPress={showInCalendar}
          />
        ) : null}
      </ScrollView>
    </BottomSheet>
  );
}

/**
 * A component of its own, because each note needs its own subscription, and hooks can't be called
 * in a loop whose length changes.
 */
function LinkedNote({ id, onPress }: { id: string; onPress(): void }) {
  // The default replaces only undefined. A null label gets past it and is caught by the ?? below.
  const { data: label = '' } = useSubscription(listedNameQuery, { id });
  return <ActionSheetRowTitle image={NoteIcon} title={label ?? ''} numberOfLines={1} onPress={onPress} />;
}

/**
 * The whole text is always laid out, and the view around it clips it. That way onLayout reports
 * the full height, which tells whether anything is hidden; cutting the text itself by a number of
 * lines would lose that measure.
 */
function Description({ description }: { description: string }) {
  const { actionMenu, calendar } = useTheme();
  const [isOpen, setIsOpen] = useState(false);
  // Stays 0 until the first layout, so the button for more can't appear in the first drawing.
  const [height, setHeight] = useState(0);
  // Text grows with the font scale, so the limit must too. With a line height of 20 and scale 1 it
  // is 60: four lines measure 80 and get the button, while three lines measured as 61 stay within
  // the tolerance of 2. At scale 1.5 an unscaled 60 would hold only two lines.
  const shownHeight = SHOWN_LINES * looks.body.lineHeight * useFontScale();
  // Heights are rounded.
  const isCut = height > shownHeight + 2 && !isOpen;
  // The button lies in the outer view, not in the clipped one, where overflow would cut off the
  // part that reaches below the text. Its background covers the words beneath it. Once opened, the
  // text stays open while it is mounted.
  return (
    <View style={styles.description}>
      <View style={!isOpen && { maxHeight: shownHeight, overflow: 'hidden' }}>
        <HalcyonText
          look="body"
          onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
          style={{ color: actionMenu.textColor }}
        >
          {description}
        </HalcyonText>
      </View>
      {isCut && (
        <Pressable role="button" onPress={() => setIsOpen(true)} style={styles.more}>
          <HalcyonText
            look="body"
            style={{ color: actionMenu.textColor, backgroundColor: actionMenu.backgroundColor }}
          >
            {text('bottomSheetSeeMoreEllipsis')}
            <HalcyonText look="body" style={[fonts.main.semiBold, { color: calendar.linkColor }]}>
              {text('bottomSheetSeeMoreButton')}
            </HalcyonText>
          </HalcyonText>
        </Pressable>
      )}
    </View>
  );
}

/**
 * `strip` has no height, since a row stretches it to that of the texts. `names` may shrink, so
 * long names don't push the count and the arrow out of the row.
 */
const styles = StyleSheet.create({
  sheet: { flexShrink: 1 },
  head: { ...looks.detail, marginHorizontal: space.lg },
  title: { flexDirection: 'row', gap: space.md, marginHorizontal: space.lg, marginTop: space.md },
  strip: { width: 5, borderRadius: corners.thumbnail },
  texts: { flex: 1 },
  people: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    minHeight: 44,
    marginTop: space.md,
    paddingHorizontal: space.lg,
  },
  portraits: { flexDirection: 'row' },
  names: { flexShrink: 1 },
  arrow: { marginStart: 'auto' },
  description: { marginHorizontal: space.lg, marginTop: space.sm },
  /** Over the end of the last line; a finger may come near it. */
  more: { position: 'absolute', end: 0, bottom: -space.md, paddingVertical: space.md },
  main: { marginHorizontal: space.lg, marginVertical: space.md },
});
