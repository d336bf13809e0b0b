/*
 * Draws the hours of a day with their events as tiles, and the row of all-day events above them.
 * The functions of `places` compute positions without knowing the screen: across in percent, down
 * in pixels at normal font size. The font scale is applied only while drawing, to tiles, lines and
 * heights alike, so they stay aligned. The shown day comes from `CalendarContext`, while events
 * and hours come from the parent.
 */
import { useContext, useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { MILLIS_IN_ONE_HOUR } from '../../../core/time';
import { dateIsToday, formatShortTimeForLocale } from '../../data';
import { textsOf } from '../../i18n';
import {
  barFontScale,
  corners,
  HalcyonText,
  space,
  textAlignEnd,
  useBarScale,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { CalendarContext } from '../../services/calendar/CalendarProvider';
import { type CalendarEvent, calendarOf, type UserCalendar } from '../store/events';
import { CalendarTile } from './CalendarTile';
import {
  ALL_DAY_EVENT_HEIGHT,
  EVENT_HEIGHT_PX_PER_HOUR,
  getAllDayEventsPositioningMap,
  getEventsPositioningMap,
  getRelativeCalendarEventHeight,
  type Place,
} from './places';

const text = textsOf('CalendarWidget');
/** Beside the events stand the hours. */
const HOURS_WIDTH = 66;
/**
 * Room between the hours and the events; it is part of the column's width.
 */
const HOURS_GAP = 6;
/** The width of "Sepanjang", the longest word in this column in any language. */
const LONGEST_WORD = 54;
const LABEL_HEIGHT = 18;
/** Tiles are placed in percent, so that they fit into any width. */
const WHOLE = 100;

/** Days grow with the font size only as much as bars do, so that everything that fits still fits. */
function useDayScale() {
  // At scale 1 the word needs 54 + 6 = 60, so the column keeps its 66 and labels get 60. At 1.5 it
  // needs 81 + 6 = 87, and labels get 81. The canvas starts where the column ends.
  const scale = useBarScale();
  const hoursWidth = Math.max(HOURS_WIDTH, scale * LONGEST_WORD + HOURS_GAP);
  return {
    scale,
    besideEvents: [styles.besideEvents, { width: hoursWidth - HOURS_GAP }],
    canvas: [styles.canvas, { marginStart: hoursWidth }],
  };
}

/**
 * Turns a place into a view. From x 50 to 100 it starts at 50% and is 50% wide; being less than
 * the whole, it counts as narrow on compact screens. Only y is multiplied by the scale.
 */
const Tile = ({ place, calendars }: { place: Place; calendars: readonly UserCalendar[] }) => {
  const { start, end, overlapPosition, event } = place;
  const scale = useBarScale();
  const { isHorizontalSizeCompact } = useTraitCollection();
  return (
    <View
      style={{
        position: 'absolute',
        start: `${start.x}%`,
        width: `${end.x - start.x}%`,
        top: scale * start.y,
        zIndex: overlapPosition,
      }}
    >
      <CalendarTile
        event={event}
        calendar={calendarOf(event, calendars)}
        height={scale * (end.y - start.y)}
        isNarrow={isHorizontalSizeCompact && end.x - start.x < WHOLE}
      />
    </View>
  );
};

interface EventsProps {
  events: readonly CalendarEvent[];
  calendars: readonly UserCalendar[];
}
/** The events that take the whole day. */
export function CalendarAllDayEventsRow({ events, calendars }: EventsProps) {
  const { date } = useContext(CalendarContext);
  const { calendar } = useTheme();
  // Neither width nor font scale is needed here, so a change of either doesn't place the events
  // again.
  const places = useMemo(() => getAllDayEventsPositioningMap(events, WHOLE, date.getTime()), [events, date]);
  const { scale, besideEvents, canvas } = useDayScale();
  const height = scale * ALL_DAY_EVENT_HEIGHT;
  return (
    <View style={styles.allDay}>
      <View style={[besideEvents, styles.allDayLabel, { height }]}>
        <HalcyonText
          look="small"
          maxFontSizeMultiplier={barFontScale}
          style={[styles.label, { color: calendar.eventTileInfoTextColor }]}
        >
          {text('allDay')}
        </HalcyonText>
      </View>
      <View style={[canvas, { height }]}>
        {places.map((place) => (
          <Tile key={place.event.id} place={place} calendars={calendars} />
        ))}
      </View>
      <View style={[canvas, styles.separator, { backgroundColor: calendar.horizontalLineColor }]} />
    </View>
  );
}

interface GridProps extends EventsProps {
  /** An instant, at a full or half hour. */
  from: number;
  /**
   * Hours that pass, not hours on the clock: a day on which clocks go back needs 25.
   */
  visibleHoursCount: number;
  showCurrentTimeIndicator?: boolean;
}
/** Some hours of the day, with what happens in them. */
export function CalendarEventsGrid({
  events,
  calendars,
  from,
  visibleHoursCount,
  showCurrentTimeIndicator = false,
}: GridProps) {
  const { date } = useContext(CalendarContext);
  const { calendar } = useTheme();
  // Added in milliseconds, so the end is right even if the clocks change in between.
  const to = from + visibleHoursCount * MILLIS_IN_ONE_HOUR;
  // All-day events have their own row and are left out. Filtering inside the memo avoids a new
  // array, and so new places, at each drawing.
  const places = useMemo(
    () =>
      getEventsPositioningMap(
        events.filter(({ isAllDay }) => !isAllDay),
        from,
        to,
        WHOLE,
      ),
    [events, from, to],
  );
  const { scale, besideEvents, canvas } = useDayScale();
  const labelHeight = scale * LABEL_HEIGHT;
  // Labels stand at full hours only. From 9:30 with 4 hours, the first is 10:00 and there are
  // floor(3.5) + 1 = 4, up to 13:00. From 9:00 there are 5, the last on the lower edge.
  const firstHour = new Date(from).getMinutes() ? from + MILLIS_IN_ONE_HOUR / 2 : from;
  const hours = Array.from(
    { length: Math.floor((to - firstHour) / MILLIS_IN_ONE_HOUR) + 1 },
    (_, i) => firstHour + i * MILLIS_IN_ONE_HOUR,
  );
  // The extra label height leaves half a label above the first line and half below the last. Lines
  // and events are therefore both moved down by half a label, and have to move together.
  return (
    <View
      style={[styles.grid, { height: scale * visibleHoursCount * EVENT_HEIGHT_PX_PER_HOUR + labelHeight }]}
    >
      {hours.map((hour) => {
        const top = scale * getRelativeCalendarEventHeight(from, hour);
        // The key is the instant, so an hour that the clock shows twice still gives two different
        // keys.
        return (
          <View key={hour} style={[styles.hour, { top, height: labelHeight }]}>
            <HalcyonText
              look="detail"
              numberOfLines={1}
              maxFontSizeMultiplier={barFontScale}
              style={[besideEvents, styles.label, { color: calendar.eventTileInfoTextColor }]}
            >
              {formatShortTimeForLocale(hour, false)}
            </HalcyonText>
            <View
              style={[
                canvas,
                styles.line,
                { top: labelHeight / 2, backgroundColor: calendar.horizontalLineColor },
              ]}
            />
          </View>
        );
      })}
      <View style={[canvas, { top: labelHeight / 2 }]}>
        {places.map((place) => (
          <Tile key={place.event.id} place={place} calendars={calendars} />
        ))}
        {showCurrentTimeIndicator && dateIsToday(date.getTime()) && (
          <View
            pointerEvents="none"
            style={[styles.now, { top: scale * getRelativeCalendarEventHeight(from, date.getTime()) - 3 }]}
          >
            <View style={[styles.dot, { backgroundColor: calendar.currentTimeIndicatorColor }]} />
            <View style={[styles.nowLine, { backgroundColor: calendar.currentTimeIndicatorColor }]} />
          </View>
        )}
      </View>
    </View>
  );
}

/**
 * The marker of the current time is 8 high, like its dot, with its line of 2 centred in it, 3
 * below the top. That is why the grid lifts it by 3. A start of -4 puts the dot's centre on the
 * edge of the canvas.
 */
const styles = StyleSheet.create({
  allDay: { paddingBottom: space.xs },
  canvas: { marginEnd: space.lg },
  besideEvents: { position: 'absolute', start: 0 },
  label: { textAlign: textAlignEnd },
  /** Two lines in many languages. */
  allDayLabel: { justifyContent: 'center' },
  separator: { height: 2, marginTop: space.sm },
  grid: { marginTop: space.sm },
  hour: { position: 'absolute', start: 0, end: 0 },
  line: { height: 1 },
  now: { position: 'absolute', start: -4, end: 0, zIndex: 100, flexDirection: 'row', alignItems: 'center' },
  dot: { width: 8, height: 8, borderRadius: corners.round },
  nowLine: { flex: 1, height: 2 },
});
