/*
 * Cuts the presets into pages of six and shows them as the slides of a carousel. The selection
 * belongs to the parent, which gets each pressed preset through `onPress`. The mark for the chosen
 * picture is shared with `OwnImage`.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import { CheckIcon, Colors, corners, SlideCarousel, space, useTheme } from '../../kit';
import { Picture } from '../../kit/profile/Picture';
import { skyline } from './HomePicture';
import type { Preset } from './presets';

const PER_PAGE = 6;

/** Marks what is chosen. */
export const Chosen = () => (
  <View style={styles.mark}>
    <CheckIcon size={16} color="#FFFFFF" />
  </View>
);

interface Props {
  presets: readonly Preset[];
  selected: Preset | null;
  onPress(preset: Preset): void;
}
/** Pages of six pictures. */
export function PresetCarousel({ presets, selected, onPress }: Props) {
  const { selectionColor, rootBackgroundColor } = useTheme();
  // Rounded up, so 12 presets give two pages and 13 would give three, the last with a single tile.
  // No page is ever empty, which is why `page[0]` exists below.
  const pageCount = Math.ceil(presets.length / PER_PAGE);
  const pages = Array.from({ length: pageCount }, (_, page) =>
    presets.slice(page * PER_PAGE, (page + 1) * PER_PAGE),
  );
  const tile = (preset: Preset) => {
    // Compared by identity, so `selected` must be the very object from the list. A copy with the
    // same key wouldn't be marked.
    const isSelected = preset === selected;
    // The first shadow lies on top and leaves a gap of 2 px in the background's colour; the second
    // shows as a ring of 2 px around it. Shadows take no room in the layout.
    const ring = `0 0 0 2px ${rootBackgroundColor}, 0 0 0 4px ${selectionColor}`;
    return (
      <Pressable
        key={preset.key}
        role="button"
        aria-pressed={isSelected}
        accessibilityLabel={textsOf('Home')('presetAccessibilityLabel', {
          NUMBER: presets.indexOf(preset) + 1,
        })}
        onPress={() => onPress(preset)}
        style={[styles.tile, isSelected && { boxShadow: ring }]}
      >
        <Picture
          uri={preset.drawing}
          style={[StyleSheet.absoluteFill, skyline, { borderRadius: corners.button }]}
        />
        {isSelected && <Chosen />}
      </Pressable>
    );
  };
  // With a new number of pages, the key mounts a new carousel instead of keeping the old one's
  // state.
  return (
    <SlideCarousel
      key={pageCount}
      slides={pages.map((page) => (
        <View key={page[0]!.key} style={[styles.page, { width: `${100 / pageCount}%` }]}>
          <View style={styles.tiles}>{page.map(tile)}</View>
        </View>
      ))}
    />
  );
}

/**
 * Two tiles take 90.666% of a row and a third doesn't fit, so six tiles wrap into three rows.
 */
const styles = StyleSheet.create({
  page: { alignItems: 'center' },
  tiles: {
    width: '100%',
    maxWidth: 500,
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: space.sm,
    paddingVertical: space.xs,
  },
  tile: { width: '45.333%', height: 62, borderRadius: corners.button },
  mark: {
    position: 'absolute',
    end: 6,
    top: 6,
    width: 24,
    height: 24,
    borderRadius: corners.panel,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.OceanBoatBlueDark,
  },
});
