import { useEffect, useRef, useState } from 'react';
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import type { GalleryItem } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import { CachedImage, HalcyonText } from '../../kit';

const text = textsOf('NoteEditor');

/** After the last movement the images rest. */
const SETTLED_MS = 120;

/** A large image fills the window as far as its shape lets it, a small one keeps its size. */
function sizeOf({ naturalWidth, naturalHeight }: GalleryItem, width: number, height: number) {
  if (!naturalWidth || !naturalHeight) return { width, height };
  const scale = Math.min(width / naturalWidth, height / naturalHeight, 1);
  return { width: naturalWidth * scale, height: naturalHeight * scale };
}

interface Props {
  images: readonly GalleryItem[];
  currentIndex: number;
  onPageSelected(index: number): void;
}
/** The images lie in a ring: before the first and after the last there is an empty page, which leads to the other end. */
export function ImageGallery({ images, currentIndex, onPageSelected }: Props) {
  const window = useWindowDimensions();
  const [{ width, height }, setRoom] = useState<{ width: number; height: number }>(window);
  const scroll = useRef<ScrollView>(null);
  const settling = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isAlone = images.length < 2;
  const step = width * 1.5;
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
    clearTimeout(settling.current);
    settling.current = setTimeout(() => {
      const page = Math.round(x / step);
      shownPage.current = page;
      onPageSelected((page - firstPage + images.length) % images.length);
    }, SETTLED_MS);
  };

  const blank = isAlone ? null : <View style={{ width, marginEnd: step - width }} />;
  return (
    <ScrollView
      ref={scroll}
      horizontal
      pagingEnabled
      scrollEnabled={!isAlone}
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={16}
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)}
      onScroll={isAlone ? undefined : onScroll}
      style={styles.fill}
    >
      {blank}
      {images.map((item, i) => {
        const { resource } = item;
        const distance = Math.abs(i - currentIndex);
        // Pictures are large: only those that a finger can reach are there.
        const isNear = Math.min(distance, images.length - distance) <= 1;
        return (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: the same image may stand twice in a note
            key={i}
            aria-hidden={i !== currentIndex}
            style={[styles.page, { width, marginEnd: step - width }]}
          >
            {isNear && resource.url ? (
              <GalleryImage url={resource.url} name={resource.filename} size={sizeOf(item, width, height)} />
            ) : null}
          </View>
        );
      })}
      {blank}
    </ScrollView>
  );
}

function GalleryImage({
  url,
  name = '',
  size,
}: {
  url: string;
  name?: string;
  size: ReturnType<typeof sizeOf>;
}) {
  const [isMissing, setMissing] = useState(false);
  if (isMissing) return <HalcyonText look="body">{text('pageAttachmentNotAvailable')}</HalcyonText>;
  return <CachedImage source={url} accessibilityLabel={name} style={size} onError={() => setMissing(true)} />;
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  page: { alignItems: 'center', justifyContent: 'center' },
});
