/*
 * Draws an event as a coloured tile, either at a given height in the grid or as a row of a list. A
 * tap on the tile opens the event's sheet, and a button on it makes or opens the note. Where the
 * tile is too small or there are several notes, the button is only a picture that lets taps
 * through to the tile. Sizes follow the bar's font scale, as the grid's do.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View, type ViewStyle } from 'react-native';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { onFirstTap } from '../../base/taps';
import { getDayStartDate } from '../../data';
import { textsOf } from '../../i18n';
import {
  AddNoteIcon,
  barFontScale,
  corners,
  GrowingIcons,
  HalcyonText,
  looks,
  NoteIcon,
  OverflowIcon,
  SeveralNotesIcon,
  space,
  useAnyNavigation,
  useBarScale,
  useTheme,
} from '../../kit';
import { timesOf } from '../event/times';
import { useEventNotes } from '../event/useEventNotes';
import type { CalendarEvent, UserCalendar } from '../store/events';
import { MIN_EVENT_HEIGHT, shouldShowEllipsisCTA } from './places';

const text = textsOf('CalendarWidget');
const STRIP = 5;
/** The button and the room around it. */
const CTA_ROOM = 44;

interface Props {
  event: CalendarEvent;
  /**
   * Undefined if the event's calendar isn't known; the tile then has no colour of its own.
   */
  calendar: UserCalendar | undefined;
  /** Rows of a list are as high as their two lines. */
  height?: number;
  /** Others stand beside it. */
  isNarrow?: boolean;
}
/**
 * Timed events are over once their end is reached. All-day events are compared with the start of
 * today: one that ends at 00:00 today has passed, one that ends at 00:00 tomorrow has not.
 */
const isPassed = ({ isAllDay, endTimestamp }: CalendarEvent): boolean =>
  endTimestamp <= (isAllDay ? getDayStartDate(new Date()).getTime() : Date.now());

/** An event in the colour of its calendar, with the way to its note. */
export function CalendarTile({ event, calendar, height, isNarrow = false }: Props) {
  const { calendar: look, rootBackgroundColor } = useTheme();
  const navigation = useAnyNavigation();
  const [isHeld, setIsHeld] = useState(false);
  const color = calendar?.displayColor || 'transparent';
  // Without a height the tile is a row, with one line for the title and one for the times. It is
  // never treated as small.
  const isRow = height === undefined;
  const isDeclined = event.participationStatus === 'Cancelled';
  // A tentative event gets stripes at this opacity with a plain layer at half of it, so that the
  // stripes stay visible.
  const fill = isHeld ? look.eventTilePressedOpacity : look.eventTileOpacity;
  const times = timesOf(event);
  const scale = useBarScale();
  const ctaRoom = scale * CTA_ROOM;
  // Large letters need the whole width of a narrow event for their words.
  const isCtaBelow = isNarrow && scale > 1 && !isRow && height >= 2 * ctaRoom;
  // What is left for the title. At scale 1.5 the button needs 66, so it goes below from a height
  // of 132 on and leaves 66 for words. The number of lines is kept at 1 or more, since 0 would
  // mean no limit.
  const titleHeight = isRow ? 0 : height - (isCtaBelow ? ctaRoom : 0);
  const isSmall = !isRow && (shouldShowEllipsisCTA(event) || height <= scale * MIN_EVENT_HEIGHT);
  // The opaque ground keeps hour lines and overlapped tiles from shining through the translucent
  // colour. The button is a sibling of the large Pressable, not its child, so tapping it doesn't
  // open the sheet too.
  return (
    <View style={[styles.tile, { backgroundColor: rootBackgroundColor }, isRow ? styles.row : { height }]}>
      <Pressable
        role="button"
        accessibilityLabel={`${event.summary}, ${times}`}
        onPressIn={() => setIsHeld(true)}
        onPressOut={() => setIsHeld(false)}
        onPress={() => navigation.navigate('CalendarBottomSheet', { event, calendar })}
        style={[styles.body, isPassed(event) && { opacity: look.eventTilePassedOpacity }]}
      >
        <View style={[styles.strip, { backgroundColor: color }]} />
        <View style={[styles.area, { paddingEnd: isCtaBelow ? space.xs : ctaRoom }]}>
          {event.participationStatus === 'Tentative' && (
            <View style={[StyleSheet.absoluteFill, { opacity: fill }, stripes(color)]} />
          )}
          <View
            style={[
              StyleSheet.absoluteFill,
              {
                backgroundColor: color,
                opacity: event.participationStatus === 'Tentative' ? fill / 2 : fill,
              },
            ]}
          />
          <View style={[StyleSheet.absoluteFill, { borderWidth: 1, borderColor: color, opacity: fill }]} />
          <HalcyonText
            look="body"
            numberOfLines={isRow ? 1 : Math.max(1, Math.floor(titleHeight / (scale * looks.body.lineHeight)))}
            {...(!isRow && { maxFontSizeMultiplier: barFontScale })}
            style={[
              styles.title,
              { color: isDeclined ? look.eventTileDeclinedTextColor : look.eventTileTextColor },
              isDeclined && { textDecorationLine: 'line-through' },
            ]}
          >
            {event.summary}
          </HalcyonText>
          {isRow && (
            <HalcyonText
              look="detail"
              numberOfLines={1}
              style={[
                styles.title,
                { color: isDeclined ? look.eventTileDeclinedTextColor : look.eventTileInfoTextColor },
              ]}
            >
              {times}
            </HalcyonText>
          )}
        </View>
      </Pressable>
      {isSmall ? (
        <View pointerEvents="none" style={styles.ellipsis}>
          <OverflowIcon size={20} color={look.eventTileCtaColor} />
        </View>
      ) : (
        <CalendarTileCta event={event} color={color} isBelow={isCtaBelow} />
      )}
    </View>
  );
}
/**
 * The pattern repeats every 16 pixels: 8 in colour, 8 clear. The cast lets a CSS background pass
 * as a native style.
 */
const stripes = (color: string) =>
  ({
    backgroundImage: `repeating-linear-gradient(135deg, ${color} 0 8px, transparent 8px 16px)`,
  }) as ViewStyle;

interface CtaProps {
  event: CalendarEvent;
  color: string;
  isBelow: boolean;
}
/** Makes the event's note or opens it. Of several, the sheet of the event lets people choose. */
function CalendarTileCta({ event, color, isBelow }: CtaProps) {
  const { calendar: look, rootBackgroundColor } = useTheme();
  const showNoteEditor = useShowNoteEditor();
  const { createNoteAndAttachToEvent } = useEventNotes();
  // Without notes `note` is undefined and `others` is empty.
  const [note, ...others] = event.linkedNotes;
  const scale = useBarScale();
  // The visible box is smaller than the area that takes the tap: 30 within 44 at normal size.
  const side = scale * 30;
  const room = [
    styles.cta,
    isBelow ? { bottom: 0 } : { top: 0 },
    { width: scale * CTA_ROOM, height: scale * CTA_ROOM },
  ];
  // Several notes are checked first, as `note` is set in that case too.
  const Icon = others.length ? SeveralNotesIcon : note ? NoteIcon : AddNoteIcon;
  // Ground and border are separate layers because each has its own opacity, which must not fade
  // the icon. While held, the ground vanishes and the tile's colour shows.
  const box = (isHeld: boolean) => (
    <View style={[styles.box, { width: side, height: side }]}>
      <View
        style={[
          StyleSheet.absoluteFill,
          styles.ground,
          { backgroundColor: rootBackgroundColor, opacity: isHeld ? 0 : look.eventTileCTAOpacity },
        ]}
      />
      <View
        style={[
          StyleSheet.absoluteFill,
          styles.ground,
          {
            borderWidth: 1,
            borderColor: color,
            opacity: isHeld ? look.eventTilePressedBorderOpacity : look.eventTileBorderOpacity,
          },
        ]}
      />
      <GrowingIcons most={barFontScale}>
        <Icon size={20} color={look.eventTileCtaColor} />
      </GrowingIcons>
    </View>
  );
  // Stands after all hooks, since their number must not change when an event gains or loses notes.
  if (others.length)
    return (
      <View pointerEvents="none" style={room}>
        {box(false)}
      </View>
    );
  // Serves both ways: called at once for an existing note, or handed over to the creation of a new
  // one.
  const open = (id: string) => void showNoteEditor(id);
  // `onFirstTap` is there because making a note takes time, and a double tap must not make two.
  return (
    <Pressable
      role="button"
      accessibilityLabel={`${text(note ? 'openNote' : 'bottomSheetCreateNote')}: ${event.summary}`}
      onPress={onFirstTap(() => (note ? open(note.noteGuid) : createNoteAndAttachToEvent(event, open)))}
      style={room}
    >
      {({ pressed }) => box(pressed)}
    </Pressable>
  );
}

/**
 * Hidden overflow cuts the strip and the colour layers to the rounded corners. A row is at least
 * 44 high, as much as the button needs at normal size.
 */
const styles = StyleSheet.create({
  tile: { width: '100%', borderRadius: corners.thumbnail, overflow: 'hidden' },
  row: { minHeight: 44, flexDirection: 'row' },
  body: { flex: 1, flexDirection: 'row' },
  strip: { width: STRIP },
  area: { flex: 1, paddingStart: space.sm },
  title: { top: 1 },
  ellipsis: { position: 'absolute', end: 12, top: 2 },
  cta: { position: 'absolute', end: 0, alignItems: 'center', justifyContent: 'center' },
  box: { alignItems: 'center', justifyContent: 'center' },
  ground: { borderRadius: corners.thumbnail },
});
