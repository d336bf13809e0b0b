import { useEffect, useMemo, useRef, useState } from 'react';
import { Animated, Easing, StatusBar, StyleSheet, View } from 'react-native';
import type { CameraVisit, HeldOrientation } from '../../../host/types';
import { BiometricApi } from '../../account/lock/biometrics';
import type { Screen } from '../../app/navigation/routes';
import { type CapturedPage, PageCameraResults, type WrittenCard } from '../../app/shell/pageCamera';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import {
  hideSpinner,
  host,
  isAndroid,
  showAlert,
  showSpinner,
  useBackHandler,
  useLatest,
  useLockToPortrait,
  useNativeDriver,
  useNavigation,
  useScreenTitleID,
  useTheme,
} from '../../kit';
import { CameraScanScreen } from './CameraScanScreen';
import { recordCameraEvent } from './events';
import { Fade } from './Fade';
import { deleteFiles, forget } from './files';
import { CameraGallery, type GalleryPage } from './pages/CameraGallery';
import { finish } from './saving';
import { asPicture, useTakenPictures, withCard } from './useTakenPictures';

const text = textsOf('Camera');

/** The page for the gallery. Changes there affect the picture, so the size that the camera has found is dropped. */
const asGalleryPage = ({ docWidth, docHeight, title, ...page }: CapturedPage): GalleryPage => ({
  ...page,
  width: page.width || 3000,
  height: page.height || 4000,
});

/** Tracks the card that is being made into a note of its own. */
export interface CardNotes {
  /** Returns false if the camera has closed meanwhile. */
  begin(card: CapturedPage): boolean;
  /** Something was written about it. */
  write(written: WrittenCard): void;
  end(): void;
}

const TRANSITION_MS = 500;
/** The gallery appears when the screen is half dark. */
const DARKEST = 0.5;
const between = (value: number, from: number, to: number) =>
  Math.min(1, Math.max(0, (value - from) / (to - from)));
const cameraGalleryTransitionGetOuterGradient = (value: number): number =>
  value < DARKEST ? between(value, 0, DARKEST / 2) : 1 - between(value, DARKEST, 1);
const cameraGalleryTransitionGetInnerGradient = (value: number): number =>
  value < DARKEST ? between(value, DARKEST / 2, DARKEST) : 1 - between(value, DARKEST, 1);
const cameraGalleryTransitionGetGalleryOpacity = (value: number): number => between(value, DARKEST, 1);

const turns: Record<HeldOrientation, number> = { PORTRAIT: 0, 'LANDSCAPE-LEFT': 270, 'LANDSCAPE-RIGHT': 90 };
/** How far the phone is turned: 0, 90 or 270 degrees. The screen itself stays upright. */
function useOrientationValue(): number {
  const [value, setValue] = useState(0);
  useEffect(() => {
    if (!isAndroid() && host().device.isTablet) return;
    return host().onHeldOrientation((orientation) => setValue(turns[orientation] ?? 0));
  }, []);
  return value;
}

/** Takes pictures, one after the other, and hands them over when they are saved. */
export const CameraScreen: Screen = () => {
  const navigation = useNavigation<'Camera'>();
  useBar(null);
  const { bgPrimaryColor, camera: colors } = useTheme();
  const titleID = useScreenTitleID();
  const orientationValue = useOrientationValue();
  const { isReady, pictures, setPictures, card, setCard, secure, handOver } = useTakenPictures();
  const [captureMode, setCaptureMode] = useState(navigation.getParam('cameraMode'));
  const [selectedIndex, setSelectedIndex] = useState(0);
  const [changes, setChanges] = useState(0);
  const visit = useRef<CameraVisit>({}).current;
  useLockToPortrait(true);
  useEffect(() => {
    BiometricApi.allowBackButton(false);
    return () => BiometricApi.allowBackButton(true);
  }, []);

  const transition = useRef(new Animated.Value(0)).current;
  const [opacities, setOpacities] = useState({ inner: 0, outer: 0, gallery: 0 });
  useEffect(() => {
    const id = transition.addListener(({ value }) =>
      setOpacities({
        inner: cameraGalleryTransitionGetInnerGradient(value),
        outer: cameraGalleryTransitionGetOuterGradient(value),
        gallery: cameraGalleryTransitionGetGalleryOpacity(value),
      }),
    );
    return () => transition.removeListener(id);
  }, [transition]);
  const galleryPages = useMemo(() => pictures.map(asGalleryPage), [pictures]);
  const isGalleryShown = opacities.gallery > 0;
  const openGallery = (index: number) => {
    recordCameraEvent('open-gallery', 'camera');
    setSelectedIndex(index);
    const easing = Easing.inOut(Easing.ease);
    Animated.timing(transition, { toValue: 1, duration: TRANSITION_MS, easing, useNativeDriver }).start();
  };
  const leaveGallery = () => {
    transition.stopAnimation();
    transition.setValue(0);
  };

  const callback = navigation.getParam('callback');
  const isAnswered = useRef(false);
  const isGone = useRef(false);
  /** If something was written about the card, its own screen creates the note, even if both screens are closed. */
  const isCardWritten = useRef(false);
  const close = () => {
    if (!isGone.current) navigation.pop();
  };
  const deliver = async (pages: readonly CapturedPage[]) => {
    // A card that is still in the list didn't become a contact note.
    const { pages: results, leftovers } = await finish(pages.map(asPicture));
    // Keep the old pictures until the new ones are recorded on the disk: if the app ended now, only the old ones would be
    // found.
    await handOver(results);
    await deleteFiles(leftovers);
    close();
    callback?.(null, new PageCameraResults(results));
  };
  const save = (pages: readonly CapturedPage[] = pictures) => {
    if (isAnswered.current) return;
    if (!pages.length) return giveUp();
    isAnswered.current = true;
    recordCameraEvent('save', 'camera>save');
    // If no screen takes the pictures, they stay here for the next visit.
    if (!callback) return close();
    showSpinner();
    void deliver(pages).finally(hideSpinner);
  };
  const giveUp = () => {
    if (isAnswered.current) return;
    isAnswered.current = true;
    void forget(pictures);
    void handOver([]);
    close();
    callback?.(null, null);
  };
  const cancel = () => {
    if (!pictures.length) return giveUp();
    showAlert(
      text('cameraDiscardTitle'),
      text('cameraDiscardMessage'),
      [
        { text: text('cameraDiscardCancel'), style: 'cancel' },
        { text: text('cameraDiscardOk'), style: 'destructive', onPress: giveUp },
      ],
      { cancelable: true },
    );
  };
  useBackHandler(true, isGalleryShown ? leaveGallery : cancel);

  // A link or a sign-out may also close the camera. The user hasn't discarded the pictures then.
  const end = useLatest(() => {
    if (isAnswered.current) return;
    isAnswered.current = true;
    const isOwnNote = ({ originalUrl }: CapturedPage) =>
      isCardWritten.current && originalUrl === card?.originalUrl;
    const left = withCard(pictures, card).filter((page) => !isOwnNote(page));
    if (left.length) void deliver(left);
    else callback?.(null, null);
  });
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
      end.current();
    };
  }, [end]);

  const cardNotes: CardNotes = {
    begin(page) {
      if (isAnswered.current) return false;
      isCardWritten.current = false;
      setCard(page);
      return true;
    },
    write(written) {
      isCardWritten.current = true;
      setCard((page) => page && { ...page, written });
    },
    end: () => setCard(null),
  };
  const keepPage = async (page: CapturedPage) => {
    if (!isAnswered.current) await secure(page);
    if (isAnswered.current) await forget([page]);
    else setPictures((before) => [...before, page]);
  };
  return (
    <View
      id={titleID}
      aria-label={text('cameraBackToCamera')}
      style={[styles.fill, { backgroundColor: bgPrimaryColor }]}
    >
      <StatusBar hidden />
      {isGalleryShown ? (
        <View style={[styles.fill, { backgroundColor: colors.backgroundColor }]}>
          <View style={[styles.fill, { opacity: opacities.gallery }]}>
            <CameraGallery
              images={galleryPages}
              changeImages={setPictures}
              changes={changes}
              setChanges={setChanges}
              selectedImageIndex={selectedIndex}
              onLeaveGallery={leaveGallery}
              onSave={save}
              cardNotes={cardNotes}
            />
          </View>
        </View>
      ) : (
        <View style={[styles.fill, { backgroundColor: colors.backgroundColor }]}>
          <CameraScanScreen
            isReady={isReady}
            isChanging={changes > 0}
            pictures={pictures}
            keepPage={keepPage}
            cardNotes={cardNotes}
            visit={visit}
            captureMode={captureMode}
            setCaptureMode={setCaptureMode}
            orientationValueFromProps={orientationValue}
            onPressCameraPreviewBar={openGallery}
            onCancel={cancel}
            onSave={save}
          />
        </View>
      )}
      <CameraGalleryTransitionGradient inner={opacities.inner} outer={opacities.outer} />
    </View>
  );
};

/** Darkness that comes from below, and then fills the screen. */
function CameraGalleryTransitionGradient({ inner, outer }: { inner: number; outer: number }) {
  const { backgroundColor } = useTheme().camera;
  if (!inner && !outer) return null;
  return (
    <View style={[StyleSheet.absoluteFill, { pointerEvents: 'none' }]}>
      <Fade color={backgroundColor} clearAt="top" style={[StyleSheet.absoluteFill, { opacity: outer }]} />
      <View style={[StyleSheet.absoluteFill, { backgroundColor, opacity: inner }]} />
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, overflow: 'hidden' } });
