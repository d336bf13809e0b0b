/*
 * Shows the taken pages as a row of thumbnails with an edit button lying over its end. The width
 * of each thumbnail is worked out from the page's proportions and turn, and their sum tells how
 * far to scroll when a page is added. Without pages the tray keeps its height and gives advice
 * instead, except in photo mode. A press on a thumbnail passes its index to the caller, and the
 * edit button passes none.
 */
import { useRef } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { CameraCaptureMode } from '../../../app/shell/NewNoteNavigation';
import type { CapturedPage } from '../../../app/shell/pageCamera';
import { textsOf } from '../../../i18n';
import {
  barFontScale,
  CachedImage,
  HalcyonText,
  HeaderImageButton,
  NewNoteIcon,
  useFontScale,
  useIsDeviceLandscape,
  useTheme,
} from '../../../kit';
import { Fade } from '../Fade';

const text = textsOf('Camera');
export const TRAY_HEIGHT = 56;
/**
 * Keeps a very narrow page wide enough to be seen and pressed, and serves for pages whose size
 * isn't known.
 */
const SHORTEST = 20;
const GAP = 1;
const EDIT_WIDTH = 56;

/**
 * A quarter turn in either direction counts, since -90 % 180 is -90 and so not 0 either.
 */
const isTurned = ({ rotation = 0 }: Pick<CapturedPage, 'rotation'>) => rotation % 180 !== 0;
/** In a tray of the given height, a page keeps its own proportions. */
export function thumbnailWidth(page: CapturedPage, trayHeight: number): number {
  const { docWidth, docHeight, width, height } = page;
  // The document's size is used only when both of its sides are known and not 0. Mixing one of
  // them with a side of the whole photo would give false proportions.
  const [across, down] = docWidth && docHeight ? [docWidth, docHeight] : [width, height];
  if (!across || !down) return SHORTEST;
  // A page of 60 by 80 in a tray of 56 is 42 wide, and turned by 90 degrees about 75. One of 100
  // by 1000 would be 5.6 wide and is widened to 20.
  return Math.max(SHORTEST, (isTurned(page) ? down / across : across / down) * trayHeight);
}

interface Props {
  images: readonly CapturedPage[];
  captureMode: CameraCaptureMode;
  /** Of the newest page when there is no index. */
  onPress(index?: number): void;
  trayHeight: number;
}
/** The pages that were taken, scrolled to the newest. The room is reserved before there are any, so that nothing jumps. */
export function CameraPreviewBar({ images, captureMode, onPress, trayHeight }: Props) {
  const { quietColor, textColor, trayColor } = useTheme().camera;
  const isLandscape = useIsDeviceLandscape();
  const window = useWindowDimensions();
  /** Larger letters need longer lines: the tray doesn't grow. */
  const isLarge = useFontScale() > 1;
  const tray = useRef<ScrollView>(null);
  const widths = images.map((page) => thumbnailWidth(page, trayHeight));
  // Each cell has GAP on both sides, so the margins count twice per page.
  const length = widths.reduce((sum, width) => sum + width + 2 * GAP, 0);
  if (!images.length)
    return (
      <View style={[styles.empty, { height: trayHeight, backgroundColor: trayColor }]}>
        {captureMode === CameraCaptureMode.Photo ? null : (
          <HalcyonText
            look="detail"
            numberOfLines={isLarge ? 2 : 3}
            maxFontSizeMultiplier={barFontScale}
            style={[styles.advice, isLarge && styles.wide, { color: quietColor }]}
          >
            {text('cameraEmptyTray')}
          </HalcyonText>
        )}
      </View>
    );
  // Scrolling waits for the change of the content's size, as the new end can't be reached before.
  // The padding lets the newest page be scrolled clear of the edit button. Pages are keyed by url,
  // so no two may share one. Upright, the button is placed by the window's width, which counts on
  // a tray as wide as the window.
  return (
    <View style={{ height: trayHeight, backgroundColor: trayColor }}>
      <ScrollView
        ref={tray}
        horizontal
        showsHorizontalScrollIndicator={false}
        onContentSizeChange={() => tray.current?.scrollTo({ x: length, animated: true })}
        contentContainerStyle={{ paddingEnd: EDIT_WIDTH }}
      >
        {images.map((page, index) => {
          const width = widths[index]!;
          // A rotation doesn't change the layout, so a turned picture is laid out with its sides
          // swapped. In a cell of 75 by 56 it is 56 by 75, and the rotation then makes it fit.
          const size = isTurned(page) ? { width: trayHeight, height: width } : { width, height: trayHeight };
          return (
            <Pressable
              key={page.url}
              role="button"
              accessibilityLabel={text('previewBarImageAccessibilityLabel')}
              onPress={() => onPress(index)}
              style={[styles.cell, { width, height: trayHeight }]}
            >
              <CachedImage
                source={page.url}
                style={[size, styles.picture, { transform: [{ rotate: `${page.rotation ?? 0}deg` }] }]}
              />
            </Pressable>
          );
        })}
      </ScrollView>
      <View
        style={[
          styles.edit,
          isLandscape ? { end: 0 } : { start: window.width - 1.07 * EDIT_WIDTH },
          { width: 1.07 * EDIT_WIDTH },
        ]}
      >
        <Fade color={trayColor} clearAt="start" wholeAt={0.2} style={StyleSheet.absoluteFill} />
        <HeaderImageButton
          image={NewNoteIcon}
          tintColor={textColor}
          accessibilityLabel={text('editPagesAccessibilityLabel')}
          onPress={() => onPress()}
        />
      </View>
    </View>
  );
}

/**
 * Without flexShrink: 0 a turned picture, which is higher than its cell before the rotation, could
 * be squeezed.
 */
const styles = StyleSheet.create({
  empty: { alignItems: 'center', justifyContent: 'center' },
  advice: { width: '50%', textAlign: 'center' },
  wide: { width: '96%' },
  cell: { marginHorizontal: GAP, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  picture: { flexShrink: 0 },
  edit: { position: 'absolute', top: 0, bottom: 0, alignItems: 'center', justifyContent: 'center' },
});
