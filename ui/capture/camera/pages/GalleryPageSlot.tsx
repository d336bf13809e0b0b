/*
 * Draws one page of the horizontal carousel and lets a finger drag it upwards to delete it. The
 * caller's `scrollX` shifts the picture inside its slot, while the drag drives two values kept
 * here: `raised` moves the page, and `share` decides how strongly the bin shows. The drag only
 * reports through `onHold` and `onThrow`; removing the page is up to the caller. Once the caller
 * passes `deleteProgress`, an empty, shrinking spacer takes the place of the picture.
 */
import { useMemo, useRef, useState } from 'react';
import { Animated, Easing, PanResponder, StyleSheet, View, type ViewStyle } from 'react-native';
import {
  CachedImage,
  corners,
  host,
  space,
  TrashIcon,
  towardsEnd,
  useLatest,
  useNativeDriver,
  useTheme,
} from '../../../kit';
import { Fade } from '../Fade';
import type { GalleryPage } from './CameraGallery';
import { restrictHeights } from './restrictHeights';

export const SLOT_MARGIN = 6;
/** Shorter movements scroll the carousel. */
const TAKEN_FROM = 25;
/**
 * The page runs ahead of the finger: a movement of 100 raises it by 125. The threshold for
 * deleting is measured on the finger's movement, so changing this doesn't change how far one must
 * drag.
 */
const SPEED = 1.25;
/** If the finger lets go beyond this, in percent of the carousel's height, the page is deleted. */
const ARMED_FROM = 35;
const FADE_HEIGHT = 40;
const BACK_MS = 150;

const isTurned = ({ rotation = 0 }: GalleryPage) => rotation % 180 !== 0;
/** How large a page is drawn, as it is turned. */
function boxOf(page: GalleryPage, slotWidth: number, height: number) {
  const [w, h] = isTurned(page) ? [page.height, page.width] : [page.width, page.height];
  // The shape is kept and the tighter limit wins. In a slot 350 wide and 600 high, a page of 300 ×
  // 400 would be 570 high and 427.5 wide, so it is scaled down to 350 × 466.7.
  return restrictHeights(0.95 * height, slotWidth, w, h);
}

interface Props {
  page: GalleryPage;
  index: number;
  isFocused: boolean;
  /** Only pages that may soon be visible are drawn, since large pictures need much memory. */
  isNear: boolean;
  slotWidth: number;
  height: number;
  scrollX: Animated.Value;
  nextPage: GalleryPage | undefined;
  /** Moves from 0 to 1 while the page is deleted. */
  deleteProgress: Animated.Value | null;
  /** It was dragged up and out. */
  onThrow(): void;
  /** Called when a finger begins to drag the page out of the row, and when it lets go. */
  onHold(isHeld: boolean): void;
}
/** One page of the carousel. The one in focus lies in the middle, its neighbours lean towards it. */
export function GalleryPageSlot({
  page,
  index,
  isFocused,
  isNear,
  slotWidth,
  height,
  scrollX,
  nextPage,
  deleteProgress,
  onThrow,
  onHold,
}: Props) {
  const { backgroundColor, deleteColor, overlayColor } = useTheme().camera;
  const box = boxOf(page, slotWidth, height);
  const raised = useRef(new Animated.Value(0)).current;
  const [share, setShare] = useState(0);
  // The responder below is made once and would otherwise keep the height and callbacks of the
  // first render. Making it anew on each render could break off a running drag, since every
  // movement renders.
  const latest = useLatest({ height, onThrow, onHold });

  const { panHandlers } = useMemo(() => {
    // Percent of the height, 0 for downward movements. With a height of 600, `dy` of -180 gives 30
    // and the page stays; -240 gives 40 and it is deleted.
    const shareOf = (dy: number) => Math.min(100, Math.max(0, (-dy / latest.current.height) * 100));
    // Both ways in which a drag can end come through here, so each `onHold(true)` is followed by
    // `onHold(false)`. Only a page that isn't thrown slides back; a thrown one stays where the
    // finger left it.
    const end = (isThrown: boolean) => {
      latest.current.onHold(false);
      setShare(0);
      if (isThrown) latest.current.onThrow();
      else Animated.timing(raised, { toValue: 0, duration: BACK_MS, useNativeDriver }).start();
    };
    return PanResponder.create({
      // The movement must also be steeper than it is wide: 10 across and 30 up takes the page, 40
      // across and 30 up doesn't.
      onMoveShouldSetPanResponder: (_, { dx, dy }) => dy < -TAKEN_FROM && -dy > Math.abs(dx),
      onPanResponderGrant: () => latest.current.onHold(true),
      onPanResponderMove: (_, { dy }) => {
        raised.setValue(Math.min(0, dy * SPEED));
        setShare(shareOf(dy));
      },
      onPanResponderRelease: (_, { dy }) => end(shareOf(dy) > ARMED_FROM),
      onPanResponderTerminationRequest: () => true,
      // A drag that is taken over by something else never deletes, however far it had come.
      onPanResponderTerminate: () => end(false),
    });
  }, [latest, raised]);

  // This return must stay below all hooks, since a slot changes to this branch during its life.
  if (deleteProgress) {
    // The next page still lies at the start of its slot, as its `translateX` is 0 while this one
    // is in focus. A spacer as wide as half its free room puts it exactly where it will be centred
    // once this slot is gone, so nothing jumps. Example: a slot of 350 and a next page 300 wide
    // give 25. Without a next page the spacer shrinks to nothing.
    const rest = nextPage ? (slotWidth - boxOf(nextPage, slotWidth, height).width) / 2 : 0;
    const shrink = (from: number, to: number) =>
      deleteProgress.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
    return (
      <Animated.View style={{ width: shrink(slotWidth, rest), marginHorizontal: shrink(SLOT_MARGIN, 0) }} />
    );
  }
  const step = slotWidth + 2 * SLOT_MARGIN;
  const free = slotWidth - box.width;
  // With 50 to spare, the page lies at 0 while the page before it is in focus, at 25 when it is in
  // focus itself, and at 50 when the page after it is.
  const translateX = scrollX.interpolate({
    inputRange: [step * (index - 1), step * index, step * (index + 1)],
    outputRange: [0, free / 2, free].map((distance) => distance * towardsEnd()),
    extrapolate: 'clamp',
  });
  const gap = (height - box.height) / 2;
  // The rotation only changes how the picture is painted, not its layout. A page turned by a
  // quarter is therefore laid out with its sides swapped back, and fills `box` after the turn.
  const size = isTurned(page) ? { width: box.height, height: box.width } : box;
  const binOpacity = Easing.inOut(Easing.ease)(Math.min(1, share / ARMED_FROM));
  const binSize = host().device.isTablet ? 60 : 40;
  return (
    <View
      {...panHandlers}
      aria-current={isFocused}
      style={[styles.slot as ViewStyle, { width: slotWidth, height, marginHorizontal: SLOT_MARGIN }]}
    >
      <Animated.View
        style={[
          styles.page,
          { top: gap, width: box.width, height: box.height },
          { transform: [{ translateX }, { translateY: raised }] },
        ]}
      >
        {isNear ? (
          <CachedImage
            source={page.url}
            style={[size, styles.picture, { transform: [{ rotate: `${page.rotation ?? 0}deg` }] }]}
          />
        ) : null}
      </Animated.View>
      <Fade
        color={backgroundColor}
        clearAt="bottom"
        style={[styles.fade, { height: Math.min(FADE_HEIGHT, gap) }]}
      />
      {share > 0 ? (
        <View style={[styles.bin, { opacity: binOpacity, backgroundColor: overlayColor }]}>
          <TrashIcon size={binSize} color={deleteColor} />
        </View>
      ) : null}
    </View>
  );
}

/**
 * `pan-x` leaves only sideways panning to the browser, so that upward drags reach the responder.
 */
const styles = StyleSheet.create({
  slot: { overflow: 'hidden', scrollSnapAlign: 'center', touchAction: 'pan-x' } as ViewStyle,
  page: { position: 'absolute', start: 0, alignItems: 'center', justifyContent: 'center' },
  picture: { flexShrink: 0 },
  fade: { position: 'absolute', top: 0, start: 0, end: 0 },
  bin: { position: 'absolute', top: 40, alignSelf: 'center', padding: space.lg, borderRadius: corners.round },
});
