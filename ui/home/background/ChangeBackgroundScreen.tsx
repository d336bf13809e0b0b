/*
 * Offers the app's pictures in a carousel and below it one picture of the user's own, with at most
 * one of them selected at a time. A new picture goes from the permission check to the picker, then
 * to the cropper, and `take` checks its size and uploads it. Selecting only fills `choice`, which
 * the shared Home state shows as a preview. The Done button passes it on to the customize screen,
 * so the board's background isn't changed here.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import type { PickedImage } from '../../../host/types';
import { QDRS_NOTE_CONTENT_LEN_MAX } from '../../../protocol/service/limits';
import { useToastsHere } from '../../account/settings/useToastsHere';
import { useBar } from '../../app/shell/useBar';
import { leaveForDeviceScreen } from '../../base/deviceScreen';
import {
  boardDeletePreviousHeaderBGMutation,
  getHeaderBGPreviousUploadQuery,
  useSubscription,
} from '../../data';
import { textsOf } from '../../i18n';
import {
  CtaButtonSecondary,
  column,
  DoneButton,
  HalcyonText,
  host,
  ImageCropper,
  SimpleToastContent,
  showToast,
  space,
  ToastPresenter,
  useBackHandler,
  useNavigation,
  useTheme,
} from '../../kit';
import { checkAndRequestPermission } from '../../services/permissions/devicePermissions';
import { CustomizeDivider } from '../frame/dividers';
import { useHomeBoard, useHomeDispatch } from '../HomeContext';
import { homeLogger } from '../widgets';
import { addressOf, BACKGROUND_SIZE, type BackgroundChoice, uploadToBoard } from './choice';
import { MultiTapDetector } from './MultiTapDetector';
import { OwnImage } from './OwnImage';
import { PresetCarousel } from './PresetCarousel';
import { AdditionalBackgrounds, type Preset, PresetBackgrounds } from './presets';

const text = textsOf('Home');

/** In bytes. The picture is sent as Base64 text, which needs four letters for three bytes. */
const IMAGE_SIZE_LIMIT = (QDRS_NOTE_CONTENT_LEN_MAX / 4) * 3;

const tell = (key: Parameters<typeof text>[0]) =>
  showToast({ data: <SimpleToastContent text={text(key)} />, position: 'bottom' });

/**
 * The variant with a `path`, which is a file on the device. The picture from an earlier visit has
 * a `url` instead.
 */
type Picked = Extract<BackgroundChoice, { path: string }>;

/** Lets the user choose a picture for Home: one of the app's, or one of their own, which is kept for later. */
export function ChangeBackgroundScreen() {
  const navigation = useNavigation<'ChangeBackgroundScreen'>();
  const { rootBackgroundColor, list, errorColor, spinnerColor } = useTheme();
  const dispatch = useHomeDispatch();
  const { boardID } = useHomeBoard();
  const { data: board } = useSubscription(
    getHeaderBGPreviousUploadQuery,
    { id: boardID ?? '' },
    { skip: !boardID },
  );
  // This and `isOwnSelected` exclude each other: each handler that selects one clears the other.
  const [preset, setPreset] = useState<Preset | null>(null);
  const [isOwnSelected, setIsOwnSelected] = useState(false);
  // The picture cropped during this visit. It hides the uploaded one while it is set, even if it
  // is too large to be used.
  const [picked, setPicked] = useState<Picked | null>(null);
  const [problem, setProblem] = useState<'backgroundImageSizeError' | 'backgroundFileTypeError' | null>(null);
  const [isPicking, setIsPicking] = useState(false);
  // While this is set, the cropper replaces the whole screen. The state here survives that, as the
  // component stays mounted.
  const [toCrop, setToCrop] = useState<PickedImage | null>(null);
  const [hasMore, setHasMore] = useState(false);

  const url = board?.headerBGPreviousUpload?.url;
  const filename = board?.headerBGPreviousUploadFileName ?? '';
  // Without a URL there is no former picture, even if a file name is still stored.
  const former = url ? { url, filename, mime: board.headerBGPreviousUploadMime ?? '' } : null;
  const own = picked ?? former;
  const isTooLarge = problem === 'backgroundImageSizeError';
  const choice = preset ?? (isOwnSelected ? own : null);

  // On wide windows, Home is visible beside this screen, so let it show the picture already.
  const address = choice && JSON.stringify(addressOf(choice));
  // `addressOf` makes a new object for an own picture in each render. Comparing the address as
  // text lets the effect run only when the address really changes. The cleanup takes the preview
  // back when the screen is left.
  useEffect(() => {
    dispatch({ type: 'SetTempBgImage', value: address ? JSON.parse(address) : null });
    return () => dispatch({ type: 'SetTempBgImage', value: null });
  }, [dispatch, address]);

  useBackHandler(toCrop !== null, () => setToCrop(null));
  useBar(
    toCrop
      ? null
      : {
          title: text('changeBackgroundTitle'),
          leading: 'cancel',
          buttons: (
            <DoneButton
              disabled={!choice}
              onPress={() => choice && navigation.navigate('HomeCustomizeScreen', { background: choice })}
            />
          ),
        },
  );

  /** The previous picture can still be chosen, unless it was refused itself. */
  const refuseType = () => {
    // Suppose picture A was too large and the next one, B, can't be drawn. The type message then
    // replaces the size message, which is what kept A from being selected, so A has to go as well.
    // A picture that did fit stays.
    if (isTooLarge) setPicked(null);
    setProblem('backgroundFileTypeError');
  };
  const pick = async () => {
    setIsPicking(true);
    leaveForDeviceScreen();
    try {
      const [image] = (await host().imagePicker.openPicker({ mediaType: 'photo' })) ?? [];
      // Closing the picker without a choice leaves the selection and any message as they were.
      if (!image) return;
      // If the device can't draw the picture, it can't crop it either.
      if (image.width > 0) setToCrop(image);
      else refuseType();
    } catch (error) {
      homeLogger.warn('Picking a background failed:', error);
    } finally {
      setIsPicking(false);
    }
  };
  const take = async (image: Picked) => {
    setToCrop(null);
    // The cropped file is measured, not the original, so a huge photo can still fit. A file of
    // exactly the limit is accepted.
    const fits = (await host().files.size(image.path)) <= IMAGE_SIZE_LIMIT;
    // Set even if the picture is too large, so that its name and image appear together with the
    // message.
    setPicked(image);
    setPreset(null);
    setIsOwnSelected(fits);
    setProblem(fits ? null : 'backgroundImageSizeError');
    // Without a board ID the picture can still be chosen, but it isn't kept for later. The same
    // holds when the upload fails, since `choice` refers to the file on the device.
    if (!fits || !boardID) return;
    try {
      await uploadToBoard(boardID, 'headerBGPreviousUpload', image);
      tell('uploadImageSuccess');
    } catch (error) {
      homeLogger.error('Failed to upload custom image: ', error);
      tell('uploadImageFailure');
    }
  };
  // Clears the local state first. If the picked picture was too large, that is all, and the former
  // one appears again. Otherwise the former picture stays visible until the subscription no longer
  // delivers it.
  const remove = async () => {
    setIsOwnSelected(false);
    setProblem(null);
    setPicked(null);
    // A picture that was too large was never uploaded.
    if (!former || !boardID || isTooLarge) return;
    try {
      // The mutation can also answer with a falsy value. Throwing here gives a refusal the same
      // log entry and toast as a failure.
      if (!(await boardDeletePreviousHeaderBGMutation.execute({ board: boardID })))
        throw new Error('The data layer refused');
      tell('deleteImageSuccess');
    } catch (error) {
      homeLogger.error('Deleting the custom image failed:', error);
      tell('deleteImageFail');
    }
  };

  // Has to stay above the return for the cropper, because React needs the same hooks in the same
  // order in each render.
  const hasToasts = useToastsHere();
  if (toCrop)
    return (
      <ImageCropper
        picture={toCrop}
        aspectRatio={BACKGROUND_SIZE.width / BACKGROUND_SIZE.height}
        change={{
          maxWidth: BACKGROUND_SIZE.width,
          maxHeight: BACKGROUND_SIZE.height,
          mime: 'image/jpeg',
          quality: 0.8,
        }}
        accessibilityLabel={text('changeBackgroundTitle')}
        doneText={text('selectButtonLabel')}
        cancelText={text('cropperCancelText')}
        onDone={({ path }) => void take({ path, mime: 'image/jpeg', filename: jpegName(toCrop.filename) })}
        onCancel={() => setToCrop(null)}
        onError={(error) => {
          // A picture that can't be cropped is treated like one of an unsupported type: the
          // cropper closes and the message appears on the screen below.
          homeLogger.error('Cropping a background failed:', error);
          setToCrop(null);
          refuseType();
        }}
      />
    );
  const startPicking = () => void checkAndRequestPermission('photos', () => void pick());
  return (
    <ToastPresenter enabled={hasToasts}>
      <ScrollView style={{ flex: 1, backgroundColor: rootBackgroundColor }}>
        <PresetCarousel
          presets={hasMore ? [...PresetBackgrounds, ...AdditionalBackgrounds] : PresetBackgrounds}
          selected={preset}
          onPress={(pressed) => {
            // Pressing the selected picture again deselects it. Nothing is chosen then, so the
            // Done button is disabled.
            setIsOwnSelected(false);
            setPreset(pressed === preset ? null : pressed);
          }}
        />
        <MultiTapDetector
          timeout={300}
          numTaps={7}
          totalTime={1500}
          onResponderRelease={() => {
            // `numTaps` counts the taps before the last one, so the eighth quick tap shows the
            // additional pictures. Another complete series hides them again.
            setHasMore(!hasMore);
            // Only pictures that are on offer can be saved.
            if (preset && AdditionalBackgrounds.includes(preset)) setPreset(null);
          }}
        >
          <HalcyonText
            role="heading"
            look="head"
            selectable={false}
            style={[styles.head, { color: list.subtitleColor }]}
          >
            {text('useYourOwnImage')}
          </HalcyonText>
        </MultiTapDetector>
        <CustomizeDivider />
        <View style={styles.own}>
          <HalcyonText look="body" numberOfLines={own ? 1 : undefined} style={{ color: list.subtitleColor }}>
            {own?.filename || text('backgroundImageSizeText')}
          </HalcyonText>
          {own ? (
            <OwnImage
              file={'path' in own ? own.path : own.url}
              isSelected={isOwnSelected}
              isBusy={isPicking}
              onPress={() => {
                // A picture above the limit is shown, but can't be selected. It can only be
                // replaced or deleted.
                if (isTooLarge) return;
                setPreset(null);
                setIsOwnSelected(!isOwnSelected);
              }}
              onReplace={startPicking}
              onDelete={() => void remove()}
            />
          ) : isPicking ? (
            <ActivityIndicator color={spinnerColor} style={{ height: 48 }} />
          ) : (
            <CtaButtonSecondary text={text('selectAFile')} onPress={startPicking} style={{ minHeight: 48 }} />
          )}
          {problem && (
            <HalcyonText role="alert" look="body" style={{ color: errorColor }}>
              {text(problem)}
            </HalcyonText>
          )}
        </View>
      </ScrollView>
    </ToastPresenter>
  );
}

/** The cropped picture is always a JPEG. */
const jpegName = (filename: string) => `${filename.replace(/\.\w+$/, '') || 'Home'}.jpg`;

const styles = StyleSheet.create({
  head: { marginHorizontal: space.lg, marginTop: space.lg, marginBottom: space.xs },
  own: {
    ...column,
    padding: space.lg,
    paddingTop: space.md,
    gap: space.md,
  },
});
