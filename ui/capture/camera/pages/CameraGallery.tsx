import { Crop, RotateCw } from 'lucide-react-native';
import { useEffect, useRef, useState } from 'react';
import {
  Animated,
  Easing,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { createLogger } from '../../../../core/logger';
import { Turns } from '../../../../core/promises';
import { type CapturedPage, PageCameraResultType } from '../../../app/shell/pageCamera';
import { textsOf } from '../../../i18n';
import {
  HeaderImageButton,
  host,
  icon,
  showAlert,
  space,
  TrashIcon,
  useKeptPress,
  useLatest,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
} from '../../../kit';
import type { CardNotes } from '../CameraScreen';
import { CameraTextButton } from '../controls/CameraBottomBar';
import { recordCameraEvent } from '../events';
import { filesOf, forget, writtenMime } from '../files';
import { turned } from '../saving';
import { CameraSavingAsComponent } from './CameraSavingAsComponent';
import { convertPage } from './convertPage';
import type { CropPosition, CropResult } from './cropping';
import { GalleryPageSlot, SLOT_MARGIN } from './GalleryPageSlot';

const logger = createLogger('camera');
const text = textsOf('Camera');
const RotateIcon = icon(RotateCw);
const CropIcon = icon(Crop);

export type GalleryPage = CapturedPage & { width: number; height: number };

const DELETE_MS = 300;

/** The frame with which the next crop of a page begins. */
interface CropRecord {
  firstTimeCrop: boolean;
  originalCopy: GalleryPage;
  cropPosition: CropPosition;
  rotation: number;
}
const cropRecordOf = (page: GalleryPage): CropRecord => ({
  firstTimeCrop: true,
  originalCopy: page,
  cropPosition: { position: 'absolute', top: 0, bottom: 0, left: 0, right: 0 },
  rotation: page.rotation ?? 0,
});

type ChangePages = <P extends CapturedPage>(pages: readonly P[]) => readonly (P | GalleryPage)[];
interface Props {
  images: readonly GalleryPage[];
  /** Takes a function, since there may be other pages by now: a change may end after the gallery was closed. */
  changeImages(change: ChangePages): void;
  /** How many changes of pages are running or waiting. The camera waits for them, too. */
  changes: number;
  setChanges(next: (count: number) => number): void;
  /** The page that is seen first. */
  selectedImageIndex: number;
  onLeaveGallery(): void;
  onSave(pages?: readonly CapturedPage[]): void;
  cardNotes: CardNotes;
}
/** The pages that were taken, one at a time, to be turned, cropped, changed and thrown away. */
export function CameraGallery({
  images,
  changeImages,
  changes,
  setChanges,
  selectedImageIndex,
  onLeaveGallery,
  onSave,
  cardNotes,
}: Props) {
  const navigation = useNavigation<'Camera'>();
  const { textColor } = useTheme().camera;
  const { top, bottom } = useSafeAreaInsets();
  const window = useWindowDimensions();
  const { isTablet } = host().device;
  const [{ width, height }, setSize] = useState({ width: window.width, height: window.height });
  const [focusedIndex, setFocusedIndex] = useState(selectedImageIndex);
  const [deletingIndex, setDeletingIndex] = useState(-2);
  const [isScrollable, setScrollable] = useState(true);
  const turns = useRef(new Turns()).current;
  /** The type that was chosen last for each page that is being changed, by the address of the camera's own picture. */
  const chosenTypes = useRef(new Map<string, PageCameraResultType>()).current;
  // Before saving, wait until all pages have the type that was chosen for them.
  const [save, isSaveDue, forgetSave] = useKeptPress(changes === 0, () => onSave());
  const [cropRecords, setCropRecords] = useState(() => images.map(cropRecordOf));
  const deleteProgress = useRef(new Animated.Value(0)).current;
  const carousel = useRef<ScrollView>(null);

  const slotWidth = 0.86 * width - SLOT_MARGIN;
  const step = slotWidth + 2 * SLOT_MARGIN;
  const scrollX = useRef(new Animated.Value(step * focusedIndex)).current;
  const focused = images[focusedIndex];
  /** For sheets and other screens that answer later, when the list may have changed. */
  const latest = useLatest({ images, cropRecords, onSave, onLeaveGallery });

  const scrollToPage = (index: number, animated: boolean) =>
    carousel.current?.scrollTo({ x: step * index + 4, animated });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it begins there, and keeps its page when the window turns
  useEffect(() => scrollToPage(focusedIndex, false), [step]);

  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    // When the window is turned, the browser scrolls before the pages have their new widths.
    if (Math.abs(nativeEvent.layoutMeasurement.width - width) > 1) return;
    const { x } = nativeEvent.contentOffset;
    scrollX.setValue(x);
    setFocusedIndex(Math.max(0, Math.min(images.length - 1, Math.round(x / step))));
  };

  const change = (make: ChangePages) => {
    // There may be another change before this one is drawn.
    latest.current = { ...latest.current, images: make(latest.current.images) };
    changeImages(make);
  };
  /** Finds a page by the camera's own picture, which never changes. */
  const indexOf = ({ originalUrl }: GalleryPage) =>
    latest.current.images.findIndex((page) => page.originalUrl === originalUrl);
  const replace = (page: GalleryPage, next: GalleryPage) => {
    const index = indexOf(page);
    change((pages) => pages.map((other) => (other.originalUrl === page.originalUrl ? next : other)));
    return index;
  };
  const changeCropRecord = (index: number, record: CropRecord) =>
    setCropRecords((before) => before.with(index, record));

  const record = (action: string, page: CapturedPage) => {
    const kind = page.type === PageCameraResultType.Photo ? 'photo' : 'document';
    recordCameraEvent(`${action}-${kind}`, 'camera>gallery');
  };
  const rotate = () => {
    if (!focused) return;
    record('rotate', focused);
    replace(focused, { ...focused, rotation: ((focused.rotation ?? 0) + 90) % 360 });
  };
  const crop = () => {
    const cropRecord = cropRecords[focusedIndex];
    if (!focused || !cropRecord) return;
    recordCameraEvent('crop-photo', 'photo');
    navigation.navigate('CameraCropImageStack', {
      pictureResponse: cropRecord.originalCopy,
      cropPosition: cropRecord.cropPosition,
      rotation: focused.rotation ?? 0,
      onSaveCrop({ uri, width: croppedWidth, height: croppedHeight, cropPosition }: CropResult) {
        const page = latest.current.images[indexOf(focused)] ?? focused;
        const files = filesOf(page);
        const size = { width: croppedWidth, height: croppedHeight };
        const index = replace(page, { ...page, ...size, url: uri, mime: writtenMime(page.mime), files });
        if (index >= 0) changeCropRecord(index, { ...cropRecord, firstTimeCrop: false, cropPosition });
      },
    });
  };

  /** Removes the page from the list. Then the next one is shown, or the one before if it was the last. */
  const remove = (page: GalleryPage) => {
    const index = indexOf(page);
    if (index < 0) return;
    void forget([page]);
    chosenTypes.delete(page.originalUrl);
    change((pages) => pages.filter(({ originalUrl }) => originalUrl !== page.originalUrl));
    const { images: left, cropRecords: records } = latest.current;
    setCropRecords(records.toSpliced(index, 1));
    const next = Math.max(0, Math.min(index, left.length - 1));
    setFocusedIndex(next);
    if (left.length) scrollToPage(next, false);
    else latest.current.onLeaveGallery();
  };
  const throwAway = (index: number) => {
    const page = images[index];
    if (!page || deletingIndex >= 0) return;
    record('trash', page);
    setDeletingIndex(index);
    deleteProgress.setValue(0);
    const isLast = index === images.length - 1;
    if (isLast && index > 0) scrollToPage(index - 1, true);
    const easing = Easing.inOut(Easing.ease);
    Animated.timing(deleteProgress, {
      toValue: 1,
      duration: DELETE_MS,
      easing,
      useNativeDriver: false,
    }).start(() => {
      setDeletingIndex(-2);
      remove(page);
    });
  };

  /** The note of a card gets a picture that is turned like the page here. The page itself can still be changed. */
  const upright = async (found: GalleryPage) => {
    const { url, mime } = await turned(found);
    const now = latest.current.images[indexOf(found)];
    // The page may have been deleted meanwhile.
    if (!now) return forget([{ ...found, url }]);
    const page = { ...now, files: [...new Set([...filesOf(now), url])] };
    replace(now, page);
    return { page, url, mime };
  };
  const openCard = ({ page, url, mime }: { page: GalleryPage; url: string; mime: string }) => {
    cardNotes.begin(page);
    navigation.navigate('BusinessCardScreenStack', {
      imageUrl: url,
      imageMime: mime,
      unturnedUrl: page.url,
      onWrite: cardNotes.write,
      orinalUrl: page.originalUrl,
      shouldDoImageScan: true,
      onDone() {
        cardNotes.end();
        const others = latest.current.images.filter((_, i) => i !== indexOf(page));
        // If it is the last page, the visit ends, and deletes all of its pictures.
        if (others.length) void forget([page]);
        latest.current.onSave(others);
      },
      onReturnToCamera(reason) {
        cardNotes.end();
        if (reason !== 'ChangedType') remove(page);
      },
      onChangeCurrentImageContentType(type, done) {
        if (type === PageCameraResultType.BusinessCard) return;
        convert(page, type)
          .catch((error) => logger.error('Change business card type failed: ', error))
          .finally(done);
      },
    });
  };
  /** Returns the changed page, or nothing if it was deleted meanwhile. */
  const convert = async (page: GalleryPage, type: PageCameraResultType) => {
    const made = await convertPage(page, type);
    const now = latest.current.images[indexOf(page)];
    if (!now) return forget([made]);
    // The page may have been turned or cropped meanwhile.
    const converted = { ...made, rotation: now.rotation, files: filesOf(now) };
    // The next crop begins with the page as it looks now.
    changeCropRecord(replace(page, converted), cropRecordOf(converted));
    return converted;
  };
  const changeContentType = async (type: PageCameraResultType) => {
    if (!focused) return;
    const { originalUrl } = focused;
    const chosen = chosenTypes.get(originalUrl);
    // If a card was chosen before the gallery was left, its screen still has to open.
    const isCardDue = chosen === undefined && type === PageCameraResultType.BusinessCard;
    if (type === (chosen ?? focused.type) && !isCardDue) return;
    chosenTypes.set(originalUrl, type);
    const isStillChosen = () => chosenTypes.get(originalUrl) === type;
    setChanges((count) => count + 1);
    await turns.take(async () => {
      if (!isStillChosen()) return;
      try {
        const converted = await convert(focused, type);
        const card = converted && type === PageCameraResultType.BusinessCard && (await upright(converted));
        // If the user has gone back to the camera, there may be more pages. This one is then saved with them.
        const isSeen = carousel.current !== null;
        if (card && isSeen && isStillChosen()) {
          forgetSave();
          openCard(card);
        }
      } catch (error) {
        logger.error('Failed to convert image: ', error);
        if (isStillChosen()) showAlert(text('cameraPageFailedTitle'), text('cameraPageFailedMessage'));
      }
      if (isStillChosen()) chosenTypes.delete(originalUrl);
    });
    setChanges((count) => count - 1);
  };

  const sidePadding = 0.07 * width;
  const buttons = { size: isTablet ? 36 : 24, tintColor: textColor, isRepeatable: true };
  return (
    <View style={[styles.fill, { paddingTop: top, paddingBottom: bottom }]}>
      <View
        style={{ flex: isTablet ? 5 : 4 }}
        onLayout={({ nativeEvent: { layout } }) => setSize({ width: layout.width, height: layout.height })}
      >
        <ScrollView
          ref={carousel}
          horizontal
          scrollEnabled={isScrollable}
          showsHorizontalScrollIndicator={false}
          scrollEventThrottle={16}
          onScroll={onScroll}
          decelerationRate="fast"
          style={styles.carousel as ViewStyle}
          contentContainerStyle={{ paddingHorizontal: sidePadding }}
        >
          {images.map((page, index) => (
            <GalleryPageSlot
              key={page.originalUrl}
              page={page}
              index={index}
              isFocused={index === focusedIndex}
              isNear={Math.abs(index - focusedIndex) <= 2}
              slotWidth={slotWidth}
              height={height}
              scrollX={scrollX}
              nextPage={images[index + 1]}
              deleteProgress={index === deletingIndex ? deleteProgress : null}
              onThrow={() => throwAway(index)}
              onHold={(isHeld) => setScrollable(!isHeld)}
            />
          ))}
        </ScrollView>
      </View>
      <View style={styles.bottom}>
        <View style={[styles.tools, { marginHorizontal: 0.2 * window.width }]}>
          <HeaderImageButton
            {...buttons}
            image={RotateIcon}
            accessibilityLabel={text('rotateButtonAccessibilityLabel')}
            onPress={rotate}
          />
          <HeaderImageButton
            {...buttons}
            image={CropIcon}
            accessibilityLabel={text('cropButtonAccessibilityLabel')}
            onPress={crop}
          />
          <HeaderImageButton
            {...buttons}
            image={TrashIcon}
            accessibilityLabel={text('deleteButtonAccessibilityLabel')}
            onPress={() => throwAway(focusedIndex)}
          />
        </View>
        <CameraSavingAsComponent
          currentContentType={focused?.type ?? PageCameraResultType.Photo}
          changeContentType={(type) => void changeContentType(type)}
        />
        <View style={styles.ends}>
          <CameraTextButton title={text('cameraBackToCamera')} onPress={onLeaveGallery} />
          <CameraTextButton title={text('cameraCaptureActionSave')} disabled={isSaveDue} onPress={save} />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  carousel: { flex: 1, scrollSnapType: 'x mandatory' } as ViewStyle,
  // With large fonts, this needs more than its usual share.
  bottom: { flex: 1, minHeight: 'auto', justifyContent: 'space-between', paddingTop: space.xs },
  tools: { flexDirection: 'row', justifyContent: 'space-between' },
  ends: {
    height: 71,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: space.md,
  },
});
