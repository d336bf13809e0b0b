/*
 * Lays out calendar events as a column of tiles, one for each event in the order of the array, and
 * hands each tile the calendar that calendarOf finds for its event. The height hook is exported
 * for use elsewhere; the list itself sets no height.
 */
import { StyleSheet, View } from 'react-native';
import { looks, space, useBarScale, useFontScale } from '../../kit';
import { CalendarTile } from '../day/CalendarTile';
import { type CalendarEvent, calendarOf, type UserCalendar } from '../store/events';

/**
 * Before scaling. useRowHeight takes the height of two text lines instead once that is larger.
 */
export const LIST_VIEW_EVENT_HEIGHT = 44;
export const DEFAULT_LIST_VIEW_EVENTS_COUNT = 8;

const LINE = 1;
/** Larger texts need more room. */
export const useRowHeight = (): number =>
  Math.max(
    LIST_VIEW_EVENT_HEIGHT * useBarScale(),
    (looks.body.lineHeight + looks.detail.lineHeight) * useFontScale(),
  );

interface Props {
  /** In the order in which they are shown. */
  events: readonly CalendarEvent[];
  calendars: readonly UserCalendar[];
}
export const CalendarListView = ({ events, calendars }: Props) => (
  <View style={styles.list}>
    {events.map((event) => (
      <CalendarTile key={event.id} event={event} calendar={calendarOf(event, calendars)} />
    ))}
  </View>
);

const styles = StyleSheet.create({ list: { gap: LINE, paddingHorizontal: space.lg } });
