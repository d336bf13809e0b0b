import { useEffect, useRef, useState } from 'react';
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import type { GalleryItem } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import { CachedImage, fonts, HalcyonText, type Size, space, useTheme, ZoomableView } from '../../kit';

const text = textsOf('NoteEditor');

/** This long after the last movement, the images have stopped. */
const SETTLED_MS = 120;

/** If the size of an image isn't known, use that of the window. */
const sizeOf = ({ naturalWidth, naturalHeight }: GalleryItem, window: Size): Size =>
  naturalWidth && naturalHeight ? { width: naturalWidth, height: naturalHeight } : window;

interface Props {
  images: readonly GalleryItem[];
  currentIndex: number;
  /** Called again and again while the images move. `onPageSelected` follows when they have stopped. */
  onMove(): void;
  onPageSelected(index: number): void;
  /** Called when a finger touches the images. */
  onTouch(): void;
  /** Called when the image was tapped, enlarged or made small again. */
  onTap?: (() => void) | undefined;
  onEnlarged?: (isEnlarged: boolean) => void;
}
/**
 * The images are arranged in a ring. Before the first and behind the last one, there is an empty page that leads to the
 * other end.
 */
export function ImageGallery({
  images,
  currentIndex,
  onMove,
  onPageSelected,
  onTouch,
  onTap,
  onEnlarged,
}: Props) {
  const window = useWindowDimensions();
  const [{ width, height }, setRoom] = useState<Size>(window);
  const scroll = useRef<ScrollView>(null);
  const settling = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isAlone = images.length < 2;
  const gap = width / 2;
  const step = width + gap;
  const firstPage = isAlone ? 0 : 1;

  const shownPage = useRef<number>(undefined);
  const shownStep = useRef(step);
  useEffect(() => {
    const page = currentIndex + firstPage;
    const hasTurned = shownStep.current !== step;
    const isBeside = shownPage.current !== undefined && Math.abs(shownPage.current - page) === 1;
    if (hasTurned || shownPage.current !== page)
      scroll.current?.scrollTo({ x: page * step, animated: isBeside && !hasTurned });
    shownPage.current = page;
    shownStep.current = step;
  }, [currentIndex, firstPage, step]);
  useEffect(() => () => clearTimeout(settling.current), []);

  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { x } = nativeEvent.contentOffset;
    onMove();
    clearTimeout(settling.current);
    settling.current = setTimeout(() => {
      const reached = Math.round(x / shownStep.current);
      // A finger holds them between two images.
      if (Math.abs(x - reached * shownStep.current) > 2) return;
      const index = (reached - firstPage + images.length) % images.length;
      const page = index + firstPage;
      // After a quick series of swipes, this may be the image that the owner has shown all the time.
      if (page !== reached) scroll.current?.scrollTo({ x: page * shownStep.current, animated: false });
      shownPage.current = page;
      onPageSelected(index);
    }, SETTLED_MS);
  };

  const blank = isAlone ? null : <View style={[styles.blank, { width }]} />;
  return (
    <ScrollView
      ref={scroll}
      horizontal
      pagingEnabled
      scrollEnabled={!isAlone}
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={16}
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)}
      onTouchStart={onTouch}
      onScroll={isAlone ? undefined : onScroll}
      style={styles.fill}
      // Not part of the pages: browsers let a swipe end anywhere in a page that is wider than the screen.
      contentContainerStyle={{ columnGap: gap }}
    >
      {blank}
      {images.map((item, i) => {
        const { resource } = item;
        const distance = Math.abs(i - currentIndex);
        // Only load images that can be reached by one swipe, since they are large.
        const isNear = Math.min(distance, images.length - distance) <= 1;
        return (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: the same image may stand twice in a note
            key={i}
            aria-hidden={i !== currentIndex}
            style={[styles.page, { width }]}
          >
            {isNear && resource.url ? (
              <GalleryImage
                // When the user comes back to an image, show all of it again.
                key={String(i === currentIndex)}
                url={resource.url}
                name={resource.filename}
                size={sizeOf(item, { width, height })}
                room={{ width, height }}
                onTap={onTap}
                onEnlarged={i === currentIndex ? onEnlarged : undefined}
              />
            ) : null}
          </View>
        );
      })}
      {blank}
    </ScrollView>
  );
}

interface GalleryImageProps {
  url: string;
  name?: string | undefined;
  size: Size;
  room: Size;
  onTap?: (() => void) | undefined;
  onEnlarged?: ((isEnlarged: boolean) => void) | undefined;
}
function GalleryImage({ url, name = '', size, room, onTap, onEnlarged }: GalleryImageProps) {
  const [isMissing, setMissing] = useState(false);
  const { highlightColor } = useTheme();
  return (
    <ZoomableView
      isInScroller
      content={size}
      start="natural"
      largest={3 * Math.max(size.width / room.width, size.height / room.height, 1)}
      accessibilityLabel={name}
      {...(onTap && { onTap })}
      onZoom={(_, __, isEnlarged) => onEnlarged?.(isEnlarged)}
      style={styles.image}
      overlay={
        isMissing ? (
          <View style={styles.missing}>
            <HalcyonText look="body" style={fonts.main.semiBold}>
              {text('imageGalleryMissingTitle')}
            </HalcyonText>
            <HalcyonText look="body">{text('imageGalleryMissingMessage')}</HalcyonText>
          </View>
        ) : null
      }
    >
      {isMissing ? (
        <View style={[size, { backgroundColor: highlightColor }]} />
      ) : (
        <CachedImage
          source={url}
          accessibilityLabel={name}
          defaultSource={<View style={[styles.fill, { backgroundColor: highlightColor }]} />}
          style={size}
          onError={() => setMissing(true)}
        />
      )}
    </ZoomableView>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  /** Browsers take a swipe from here for their own "back", which would close the gallery. */
  blank: { flex: 1, touchAction: 'none' } as ViewStyle,
  page: { alignItems: 'center', justifyContent: 'center' },
  image: { width: '100%', height: '100%' },
  /** In the middle, where the image would be. */
  missing: {
    position: 'absolute',
    start: space.xl,
    end: space.xl,
    top: 0,
    bottom: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
});
