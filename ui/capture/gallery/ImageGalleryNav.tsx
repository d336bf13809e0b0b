/*
 * Draws the bar at the top of the gallery: a position between two arrows in the middle, and a
 * close button at the end. It holds no state; each press goes to a function of the owner, which
 * also decides what comes before the first image and after the last. With one item or none, only
 * the close button remains.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  ArrowLeftIcon,
  ArrowRightIcon,
  CloseIcon,
  HalcyonText,
  HeaderImageButton,
  space,
  useSafeAreaInsets,
} from '../../kit';
import { Pill } from './Pill';

const text = textsOf('NoteEditor');

/**
 * `currentIndex` counts from 0, and the label shows it plus one: index 2 of 5 reads as image 3.
 * The owner may pass 1 as `numItems` to hide the arrows, whatever the real number is.
 */
interface Props {
  currentIndex: number;
  numItems: number;
  goPrevious(): void;
  goNext(): void;
  close(): void;
}
/** Over the images, since a large one fills the screen. */
export function ImageGalleryNav({ currentIndex, numItems, goPrevious, goNext, close }: Props) {
  const { width, height } = useWindowDimensions();
  const { top } = useSafeAreaInsets();
  // The bar stays below the safe area, and keeps a margin even where that inset is 0.
  return (
    <View style={[styles.bar, { top: Math.max(top, width > height ? space.sm : space.md) }]}>
      <View style={styles.side} />
      {numItems > 1 ? (
        <Pill>
          <HeaderImageButton
            image={ArrowLeftIcon}
            accessibilityLabel={text('imageGalleryPrevious')}
            onPress={goPrevious}
          />
          <HalcyonText look="body" role="status">
            {text('imageGalleryNavigationLabel', { CURRENT_IMAGE: currentIndex + 1, IMAGES_COUNT: numItems })}
          </HalcyonText>
          <HeaderImageButton
            image={ArrowRightIcon}
            accessibilityLabel={text('imageGalleryNext')}
            onPress={goNext}
          />
        </Pill>
      ) : null}
      <View style={[styles.side, styles.end]}>
        <Pill>
          <HeaderImageButton
            image={CloseIcon}
            accessibilityLabel={translate(I18NTable.Actions, 'closeFormAccessibilityLabel')}
            onPress={close}
          />
        </Pill>
      </View>
    </View>
  );
}

/**
 * Both sides take equal shares of the free width, which keeps the middle pill centred although the
 * first side is empty. `box-none` lets touches beside the buttons reach the images below.
 */
const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    start: 0,
    end: 0,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'box-none',
  },
  side: { flex: 1, pointerEvents: 'box-none' },
  end: { alignItems: 'flex-end', paddingEnd: space.sm },
});
