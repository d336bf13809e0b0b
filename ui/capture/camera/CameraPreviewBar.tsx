/*
 * Draws a scrolling strip of thumbnails, a row in portrait and a column in landscape. It reports
 * the index of a pressed picture and leaves it to the caller to mark one as selected.
 */
import { useRef } from 'react';
import { Pressable, ScrollView, StyleSheet } from 'react-native';
import { textsOf } from '../../i18n';
import { CachedImage, corners, space, useIsDeviceLandscape, useTheme } from '../../kit';
import type { CapturedPage } from './pageCamera';

const text = textsOf('Camera');
const THUMBNAIL = 56;
/**
 * The thumbnail plus the padding of styles.pictures on both sides. If one of them changes, the
 * other must follow, or the frames are cut off or stand off centre.
 */
const TRAY = THUMBNAIL + 2 * space.sm;

interface Props {
  pictures: readonly CapturedPage[];
  /** The one that is being looked at. */
  selected: number | undefined;
  onPress(index: number): void;
}
/** The pictures that were taken, the newest in view. It keeps its room before there is one, so that nothing jumps. */
export function CameraPreviewBar({ pictures, selected, onPress }: Props) {
  const { textColor, fieldColor } = useTheme().camera;
  const isLandscape = useIsDeviceLandscape();
  const tray = useRef<ScrollView>(null);
  // The strip scrolls to its end when the size of its content changes, which a deletion causes as
  // well as a new picture. The url is the React key, so two pages in the list must not share one.
  return (
    <ScrollView
      ref={tray}
      horizontal={!isLandscape}
      showsHorizontalScrollIndicator={false}
      showsVerticalScrollIndicator={false}
      onContentSizeChange={() => tray.current?.scrollToEnd()}
      style={[styles.tray, isLandscape ? { width: TRAY } : { height: TRAY }]}
      contentContainerStyle={styles.pictures}
    >
      {pictures.map(({ url }, index) => (
        <Pressable
          key={url}
          role="button"
          accessibilityLabel={text('previewBarImageAccessibilityLabel')}
          aria-current={index === selected}
          onPress={() => onPress(index)}
          style={[
            styles.frame,
            { backgroundColor: fieldColor },
            index === selected && { borderColor: textColor },
          ]}
        >
          <CachedImage source={url} style={styles.picture} />
        </Pressable>
      ))}
    </ScrollView>
  );
}

/**
 * The frame has a transparent border from the start, so selecting a picture changes a colour and
 * not the size. A ScrollView grows and shrinks by default, and the two zeros hold the tray to its
 * fixed measure.
 */
const styles = StyleSheet.create({
  tray: { flexGrow: 0, flexShrink: 0 },
  pictures: { gap: space.sm, padding: space.sm },
  frame: {
    width: THUMBNAIL,
    height: THUMBNAIL,
    borderWidth: 2,
    borderColor: 'transparent',
    borderRadius: corners.button,
  },
  picture: { flex: 1, borderRadius: corners.thumbnail, overflow: 'hidden' },
});
