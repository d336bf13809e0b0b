/*
 * Runs the live camera and turns what it takes, and photos chosen from the device, into pages that
 * go to the caller through keepPage. A press or the camera's onStill leads to take, which passes
 * the page either to add or, for a business card, to openCard. The list of pages belongs to the
 * caller, while this screen holds the state of the camera and of unfinished work. That state holds
 * back saving and the gallery, so that a page on its way isn't left out.
 */
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type {
  CameraHandle,
  CameraVisit,
  PageCameraState,
  PageCorners,
  PickedImage,
} from '../../../host/types';
import { CameraCaptureMode } from '../../app/shell/NewNoteNavigation';
import {
  type CapturedPage,
  cameraCaptureModeToPageCameraMode,
  PageCameraPhoto,
  PageCameraResultType,
} from '../../app/shell/pageCamera';
import { pickPhotos } from '../../app/shell/pickPhotos';
import { BuildType, getBuildType, useDelay } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  host,
  showAlert,
  space,
  useIsDeviceLandscape,
  useKeptPress,
  useLatest,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
  useWork,
} from '../../kit';
import { checkAndRequestPermission } from '../../services/permissions/devicePermissions';
import type { CardNotes } from './CameraScreen';
import { CameraTrouble } from './CameraTrouble';
import { processPageCameraEvent } from './captureEvent';
import { CameraBottomBar } from './controls/CameraBottomBar';
import { CameraFocusArea } from './controls/CameraFocusArea';
import { CameraPreviewBar, TRAY_HEIGHT } from './controls/CameraPreviewBar';
import {
  CameraScanAnimationView,
  CameraScanStatusView,
  CameraTakingPictureAnimationView,
} from './controls/CameraStatus';
import {
  CameraFlashButton,
  CameraRollButton,
  CameraSwitchButton,
  useSpinAnimation,
} from './controls/turningButtons';
import { recordCameraEvent } from './events';
import { forget } from './files';
import { convertPage } from './pages/convertPage';

const logger = createLogger('camera');
const text = textsOf('Camera');

/**
 * How long a camera may take to start before a spinner appears.
 */
const PATIENCE_MS = 2000;
/** The pause after a page was taken automatically, before the next one. */
const PAUSE_MS = 1000;
/**
 * The limit for one round of choosing, not for the whole visit.
 */
const MOST_PHOTOS = 100;

/** False while the app is in the background, where the camera must be off. */
function useIsInSight(): boolean {
  // Any state other than background counts as in sight. The effect returns what onChange returns,
  // and React calls that to end the subscription.
  const { appState } = host();
  const [isInSight, setInSight] = useState(appState.current() !== 'background');
  useEffect(() => appState.onChange((state) => setInSight(state !== 'background')), [appState]);
  return isInSight;
}

interface Props {
  /** Whether the pictures of an earlier visit are loaded. */
  isReady: boolean;
  /** Whether some of the pictures are still being converted. */
  isChanging: boolean;
  /**
   * Grows after keepPage has stored a page, so a page just taken isn't in here at once.
   */
  pictures: readonly CapturedPage[];
  /** Resolves once the page is stored, so that it isn't lost if the app ends. */
  keepPage(page: CapturedPage): Promise<void>;
  cardNotes: CardNotes;
  /**
   * The caller keeps one object for as long as it is mounted, so it outlasts each CameraView that
   * is mounted with it.
   */
  visit: CameraVisit;
  captureMode: CameraCaptureMode;
  setCaptureMode(mode: CameraCaptureMode): void;
  orientationValueFromProps: number;
  onPressCameraPreviewBar(index: number): void;
  onCancel(): void;
  /**
   * Without pages, the caller saves its whole list, and an empty list ends the visit with no
   * result.
   */
  onSave(pages?: readonly CapturedPage[]): void;
}
/** What the camera sees, or why there is nothing to see, and the buttons around it. */
export function CameraScanScreen({
  isReady,
  isChanging,
  pictures,
  keepPage,
  cardNotes,
  visit,
  captureMode,
  setCaptureMode,
  orientationValueFromProps,
  onPressCameraPreviewBar,
  onCancel,
  onSave,
}: Props) {
  const navigation = useNavigation<'Camera'>();
  const { CameraView } = host();
  const { top } = useSafeAreaInsets();
  const isLandscape = useIsDeviceLandscape();
  const isInSight = useIsInSight();
  const spinAnimation = useSpinAnimation(orientationValueFromProps);
  const [camera, setCamera] = useState<CameraHandle | null>(null);
  // Starts as true where the host offers no camera view, so the first render already explains why.
  const [hasFailed, setFailed] = useState(!CameraView);
  const [facing, setFacing] = useState<'back' | 'front'>('back');
  const [isFlashOn, setFlashOn] = useState(false);
  const [pageCameraState, setPageCameraState] = useState<PageCameraState>('idle');
  const [outline, setOutline] = useState<PageCorners | null>(null);
  /** Whether chosen photos are still being read. If the visit ended now, they would be lost. */
  const [isReading, setReading] = useState(false);
  // True while the screen for a card is open. The camera is unmounted then, and neither saving nor
  // opening the gallery does anything.
  const [isInCardFlow, setInCardFlow] = useState(false);
  // When the last page was added, on the clock of performance.now. With -Infinity the first
  // automatic picture needs no pause.
  const lastAdded = useRef(-Infinity);

  // Called with null when there is no camera any more. The flash, the state and the outline are
  // reset, so the next camera doesn't start with the values of the last one.
  const follow = (next: CameraHandle | null) => {
    // Its light goes out with a camera.
    if (!next) {
      setFlashOn(false);
      setPageCameraState('idle');
      setOutline(null);
    }
    setCamera(next);
  };
  // Replaces the camera with CameraTrouble until the user tries again.
  const fail = (error: Error) => {
    logger.warn('There is nothing to see:', error);
    setFailed(true);
  };

  // The time is noted after the page is stored, so a slow disk doesn't use up the pause before the
  // next automatic picture.
  const add = async (page: CapturedPage) => {
    recordCameraEvent('scan-document', 'camera>scan');
    await keepPage(page);
    lastAdded.current = performance.now();
  };
  // The card screen calls back long after the render that opened it. Through this ref it reaches
  // the current onSave, which knows pages added meanwhile, and not the one from that render.
  const latestSave = useLatest(onSave);
  // A card stays out of the list of pictures while its own screen is open; cardNotes tracks it
  // instead. It joins the list only if the user changes it to another type. If the camera has
  // closed in the meantime, begin refuses the card and its files are dropped.
  const openCard = (card: CapturedPage) => {
    recordCameraEvent('scan-bizcard', 'camera>scan');
    if (!cardNotes.begin(card)) return void forget([card]);
    setInCardFlow(true);
    const leaveCard = () => {
      setInCardFlow(false);
      cardNotes.end();
    };
    // In business card mode a page of another type gets here too. The card screen opens for it,
    // but shouldDoImageScan is false.
    navigation.navigate('BusinessCardScreenStack', {
      imageUrl: card.url,
      imageMime: card.mime,
      onWrite: cardNotes.write,
      shouldDoImageScan: card.type === PageCameraResultType.BusinessCard,
      // The card is released before saving, so that it isn't among the pages that are handed over.
      onDone() {
        leaveCard();
        void forget([card]);
        // Hand the other pages to the screen that has opened the camera. Without one, the visit is over, too.
        latestSave.current();
      },
      // After a change of type the files must stay: the page that replaces the card can still
      // point to them, as it does when the conversion fails.
      onReturnToCamera(reason) {
        leaveCard();
        if (reason !== 'ChangedType') void forget([card]);
      },
      // Converts the card and adds the result to the list. If that fails, the uncropped change is
      // made by type alone, so the picture isn't lost. The card screen hears of it through done
      // once keepPage has settled.
      onChangeCurrentImageContentType(type, done) {
        if (type === PageCameraResultType.BusinessCard) return;
        void convertPage(card, type)
          .catch((error) => {
            logger.error('Change business card type failed: ', error);
            return { ...card, type };
          })
          .then(keepPage)
          .finally(done);
      },
    });
  };
  const [take, isTaking] = useWork(async () => {
    if (!camera) return;
    try {
      // The mode or the detected type is enough to make this a card. A page detected as a card
      // while the user scans documents therefore opens the card screen as well.
      const page = withSize(processPageCameraEvent(await camera.takePicture()));
      if (captureMode === CameraCaptureMode.BusinessCard || page.type === PageCameraResultType.BusinessCard)
        openCard(page);
      else await add(page);
    } catch (error) {
      tellFailedPicture(error);
    }
  });
  const [capture, isCaptureDue] = useKeptPress(isReady, take);
  // Called when the camera reports a still view. With a page added at 5000 ms, a call at 6000 is
  // ignored, because the difference must exceed PAUSE_MS, and one at 6001 takes a picture.
  const takeByItself = () => {
    if (isReady && performance.now() - lastAdded.current > PAUSE_MS) take();
  };
  const choosePhotos = async () => {
    try {
      const onChosen = () => setReading(true);
      const photos = await pickPhotos({ maxFiles: MOST_PHOTOS, mediaType: 'photo', onChosen });
      // Other programs can show these pictures, but they can't be turned or cropped here.
      const isUsable = ({ path }: PickedImage) => !path.startsWith('content://');
      // One at a time, so that the pages keep the order in which they were returned. If storing
      // one fails, those before it stay and the rest are not added.
      for (const { path, mime, width, height } of photos.filter(isUsable))
        await keepPage(new PageCameraPhoto(path, path, mime, width, height, Date.now()));
      if (!photos.every(isUsable))
        showAlert(text('cameraPhotoRefusedTitle'), text('cameraPhotoRefusedMessage'));
    } catch (error) {
      tellFailedPicture(error);
    }
    // Reached after success and failure alike. If isReading stayed true, hasAll would stay false
    // and the photo button would ignore presses.
    setReading(false);
  };

  // Pictures that were just taken or chosen are complete by then.
  const hasAll = !isTaking && !isReading;
  // Saving also requires that no conversion is running, which opening the gallery doesn't. The
  // save button is enabled while a first picture is still being taken, and that picture can fail,
  // so the list is checked again here.
  const [save, isSaveDue] = useKeptPress(hasAll && !isChanging, () => {
    if (pictures.length && !isInCardFlow) onSave();
  });
  // Without an index it opens the newest picture: with three pictures, index 2.
  const [openGallery] = useKeptPress(hasAll, (index?: number) => {
    if (!isInCardFlow) onPressCameraPreviewBar(index ?? pictures.length - 1);
  });

  // Both parts are needed. Trying again clears hasFailed, but without a CameraView there is still
  // nothing to show.
  const isLooking = CameraView && !hasFailed;
  const isFacingBack = facing === 'back';
  // CameraView is mounted while the app is in sight and no card is open. Its key is the facing, so
  // switching sides mounts a new view and doesn't update the old one. The flash button needs the
  // back camera and a flash, and the gap keeps it at the end where the switch button is left out.
  return (
    <View style={[styles.fill, { flexDirection: isLandscape ? 'row' : 'column' }]}>
      <View style={styles.fill}>
        <View style={styles.fill}>
          {isLooking ? (
            <>
              {isInSight && !isInCardFlow ? (
                <CameraView
                  key={facing}
                  visit={visit}
                  facing={facing}
                  mode={cameraCaptureModeToPageCameraMode(captureMode)}
                  isFlashOn={isFlashOn}
                  onCamera={follow}
                  onState={setPageCameraState}
                  onOutline={setOutline}
                  onStill={takeByItself}
                  onError={fail}
                />
              ) : null}
              {camera ? <ScanWindow pageCameraState={pageCameraState} outline={outline} /> : <Waiting />}
              <CameraTakingPictureAnimationView pageCameraState={pageCameraState} />
              <CameraFocusArea orientationValueStatic={orientationValueFromProps} captureMode={captureMode} />
              <View style={[styles.top, { top: top + space.md }]}>
                {getBuildType() === BuildType.AppStore ? null : (
                  <CameraSwitchButton
                    spinAnimation={spinAnimation}
                    onPress={() => setFacing(isFacingBack ? 'front' : 'back')}
                  />
                )}
                <View style={styles.gap} />
                {isFacingBack && camera?.hasFlash ? (
                  <CameraFlashButton
                    isFlashOn={isFlashOn}
                    spinAnimation={spinAnimation}
                    onPress={() => setFlashOn(!isFlashOn)}
                  />
                ) : null}
              </View>
            </>
          ) : (
            <CameraTrouble onRetry={() => setFailed(false)} />
          )}
          <View style={styles.roll}>
            <CameraRollButton
              spinAnimation={spinAnimation}
              onPress={() => {
                // Two rounds of reading must not overlap: the first to finish would clear
                // isReading while the other still had photos to store.
                if (!isReading) void checkAndRequestPermission('photos', () => void choosePhotos());
              }}
            />
          </View>
        </View>
        <CameraPreviewBar
          images={pictures}
          captureMode={captureMode}
          onPress={openGallery}
          trayHeight={TRAY_HEIGHT}
        />
      </View>
      <CameraBottomBar
        captureMode={captureMode}
        setCaptureMode={setCaptureMode}
        onCapture={capture}
        isCaptureDisabled={!camera || isTaking || isCaptureDue}
        onPressCancel={onCancel}
        onPressSave={save}
        isSaveDisabled={isSaveDue || !(pictures.length || isTaking || isReading)}
      />
    </View>
  );
}

/** A page that was cut out is as large as it was found. */
const withSize = (page: CapturedPage): CapturedPage =>
  page.width ? page : { ...page, width: page.docWidth, height: page.docHeight };

/**
 * Shared by taking and choosing. The details go to the log, and the user sees one general message.
 */
function tellFailedPicture(error: unknown): void {
  logger.error('A picture wasn’t kept:', toError(error));
  showAlert(text('cameraPictureFailedTitle'), text('cameraPictureFailedMessage'));
}

/**
 * What lies over the camera image in each state: the outline during the search, a dimmed image
 * during processing, and nothing while a picture is taken, so that the animation for that isn't
 * covered.
 */
function ScanWindow({
  pageCameraState,
  outline,
}: {
  pageCameraState: PageCameraState;
  outline: PageCorners | null;
}) {
  const { dimColor } = useTheme().camera;
  if (pageCameraState === 'takingPicture') return null;
  return (
    <>
      {pageCameraState === 'targetSearch' ? <CameraScanAnimationView outline={outline} /> : null}
      {pageCameraState === 'processing' ? (
        <View style={[StyleSheet.absoluteFill, { backgroundColor: dimColor }]} />
      ) : null}
      <CameraScanStatusView pageCameraState={pageCameraState} />
    </>
  );
}

/** Most cameras start sooner. */
function Waiting() {
  const { textColor } = useTheme().camera;
  // The delay starts when this is mounted. A camera that is there after 800 ms replaces it before
  // anything was drawn.
  if (!useDelay(PATIENCE_MS)) return null;
  const label = translate(I18NTable.Alert, 'Loading');
  return (
    <View style={[StyleSheet.absoluteFill, styles.waiting]}>
      <ActivityIndicator size="large" color={textColor} accessibilityLabel={label} />
    </View>
  );
}

/**
 * The top row covers the width of the image. With box-none it takes no touches itself, so those
 * between its buttons reach what lies below.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  waiting: { justifyContent: 'center' },
  top: {
    position: 'absolute',
    start: space.md,
    end: space.md,
    flexDirection: 'row',
    pointerEvents: 'box-none',
  },
  gap: { flex: 1, pointerEvents: 'none' },
  roll: { position: 'absolute', bottom: space.lg, start: space.lg },
});
