import { useId } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import Svg, { Defs, Path, Pattern, Rect } from 'react-native-svg';
import { textsOf } from '../../i18n';
import { HalcyonText, ListSectionHeader, looks, PlaceIcon, space, useTheme } from '../../kit';

const text = textsOf('NoteEditor');
const HEIGHT = 350;

interface Props {
  latitude: number | null | undefined;
  longitude: number | null | undefined;
  isReadOnly: boolean;
  /** Only a note that has no place yet takes one. */
  onPress(): void;
}
/** Where the note belongs. There is no source of maps, so the place is told in degrees. */
export function NoteInfoMap({ latitude, longitude, isReadOnly, onPress }: Props) {
  const { list, selectionColor, iconTintColor } = useTheme();
  const pattern = useId();
  const hasPlace = Boolean(latitude && longitude);
  const canAdd = !hasPlace && !isReadOnly;
  return (
    <View>
      <ListSectionHeader title={text('noteInfoLocationSection')} />
      <Pressable
        role={canAdd ? 'button' : 'none'}
        disabled={!canAdd}
        onPress={onPress}
        style={[styles.map, { backgroundColor: list.highlightColor }]}
      >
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
        <PlaceIcon size={48} color={hasPlace ? selectionColor : iconTintColor} />
        <HalcyonText style={[looks.body, { color: list.titleColor }]}>
          {hasPlace
            ? `${inDegrees(latitude!, 'N', 'S')} ${inDegrees(longitude!, 'E', 'W')}`
            : text(canAdd ? 'noteInfoTapHereToAddLocation' : 'noteInfoNoLocationSet')}
        </HalcyonText>
      </Pressable>
    </View>
  );
}
const inDegrees = (value: number, positive: string, negative: string): string =>
  `${Math.abs(value).toFixed(4)}° ${value < 0 ? negative : positive}`;

const styles = StyleSheet.create({
  map: {
    minHeight: HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    overflow: 'hidden',
  },
});
