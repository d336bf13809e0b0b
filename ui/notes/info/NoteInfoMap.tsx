/*
 * Shows a note's place as a piece of map with a pin, or an empty grid with a hint where there is
 * none. The drawing needs a width, so the first layout measures the frame and the map follows in
 * the next render. A press is handed to the caller, except when the note is read-only.
 */
import { useId, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import Svg, { Defs, Path, Pattern, Rect } from 'react-native-svg';
import { textsOf } from '../../i18n';
import { HalcyonText, ListSectionHeader, looks, PlaceIcon, space, useTheme } from '../../kit';
import { MapDrawing, Pin, pinAt, pointText } from './map/MapDrawing';
import { zoomTo } from './map/projection';
import { SPAN } from './map/WorldMap';

const text = textsOf('NoteEditor');
const HEIGHT = 350;

interface Props {
  latitude: number | null | undefined;
  longitude: number | null | undefined;
  isReadOnly: boolean;
  onPress(): void;
}
/** Where the note belongs. */
export function NoteInfoMap({ latitude, longitude, isReadOnly, onPress }: Props) {
  const { list } = useTheme();
  const [width, setWidth] = useState(0);
  // A coordinate of 0 counts as missing, like null; LocationScreen saves 0.000001 in its stead.
  const place = latitude && longitude ? { latitude, longitude } : null;
  // The pin goes to the middle of this room, 180 and 175 at a width of 360, and relies on zoomTo
  // bringing the place there.
  const room = { width, height: HEIGHT };
  return (
    <View>
      <ListSectionHeader title={text('noteInfoLocationSection')} />
      <Pressable
        role={isReadOnly ? (place ? 'img' : 'none') : 'button'}
        accessibilityLabel={place ? `${text('noteInfoLocationNote')}: ${pointText(place)}` : undefined}
        disabled={isReadOnly}
        onPress={onPress}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={[styles.map, { backgroundColor: list.highlightColor }]}
      >
        {!place ? (
          <NoPlace isReadOnly={isReadOnly} />
        ) : width ? (
          <>
            <MapDrawing room={room} zoom={zoomTo(place, SPAN, room)} />
            <View style={[styles.pin, pinAt({ x: width / 2, y: HEIGHT / 2 })]}>
              <Pin />
            </View>
          </>
        ) : null}
      </Pressable>
    </View>
  );
}

function NoPlace({ isReadOnly }: { isReadOnly: boolean }) {
  const { list, iconTintColor } = useTheme();
  // Unique on the page, so that two such sections don't take each other's pattern.
  const pattern = useId();
  // The path draws only the top and left edges of a tile 48 wide; the neighbouring tiles complete
  // the grid.
  return (
    <>
      <View aria-hidden style={StyleSheet.absoluteFill}>
        <Svg width="100%" height="100%">
          <Defs>
            <Pattern id={pattern} width={48} height={48} patternUnits="userSpaceOnUse">
              <Path d="M48 0H0V48" fill="none" stroke={list.dividerColor} strokeWidth={2} />
            </Pattern>
          </Defs>
          <Rect width="100%" height="100%" fill={`url(#${pattern})`} />
        </Svg>
      </View>
      <PlaceIcon size={48} color={iconTintColor} />
      <HalcyonText style={[looks.body, { color: list.titleColor }]}>
        {text(isReadOnly ? 'noteInfoNoLocationSet' : 'noteInfoTapHereToAddLocation')}
      </HalcyonText>
    </>
  );
}

/**
 * The minimum height holds the space while the width is still 0, so the section doesn't jump when
 * the map appears.
 */
const styles = StyleSheet.create({
  map: {
    minHeight: HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    overflow: 'hidden',
  },
  pin: { position: 'absolute', pointerEvents: 'none' },
});
