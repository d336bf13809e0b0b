import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { CameraHandle } from '../../../host/types';
import type { Screen } from '../../app/navigation/routes';
import { textsOf } from '../../i18n';
import {
  HeaderImageButton,
  host,
  showAlert,
  TrashIcon,
  useBackHandler,
  useIsDeviceLandscape,
  useLatest,
  useNavigation,
  useScreenTitleID,
  useTheme,
} from '../../kit';
import { ImageGallery } from '../gallery/ImageGallery';
import { CameraBottomBar, CameraCaptureButton, CameraTextButton } from './CameraBottomBar';
import { CameraPreviewBar } from './CameraPreviewBar';
import { CameraScanScreen } from './CameraScanScreen';
import { type CapturedPage, PageCameraResults, PageCameraResultType } from './pageCamera';
import { useTakenPictures } from './useTakenPictures';

const logger = createLogger('camera');
const text = textsOf('Camera');

/** Nobody else has these files. */
function forget(pages: readonly CapturedPage[]): void {
  for (const { url } of pages)
    host()
      .files.unlink(url)
      .catch((error) => logger.warn('A picture that nobody wants is still there', error));
}

/** Takes pictures, one after the other, and hands them over when they are saved. */
export const CameraScreen: Screen = () => {
  const navigation = useNavigation<'Camera'>();
  const colors = useTheme().camera;
  const titleID = useScreenTitleID();
  const isLandscape = useIsDeviceLandscape();
  const { isReady, pictures, setPictures, secure, handOver } = useTakenPictures();
  /** The picture that is being looked at; the camera is off meanwhile. */
  const [selected, setSelected] = useState<number>();
  const [camera, setCamera] = useState<CameraHandle | null>(null);
  const [isTaking, setTaking] = useState(false);

  const callback = navigation.getParam('callback');
  const isAnswered = useRef(false);
  const answer = useLatest((results: PageCameraResults | null) => {
    if (isAnswered.current) return;
    isAnswered.current = true;
    handOver(results?.results ?? []);
    callback?.(null, results);
  });
  // A link or a sign-out may close the camera too: nobody has given up the pictures then.
  const end = useLatest(() => answer.current(pictures.length ? new PageCameraResults(pictures) : null));
  useEffect(() => () => end.current(), [end]);

  const leave = (results: PageCameraResults | null) => {
    if (isAnswered.current) return;
    navigation.pop();
    answer.current(results);
  };
  const discard = () => {
    forget(pictures);
    leave(null);
  };
  const cancel = () => {
    if (!pictures.length) return leave(null);
    showAlert(
      text('cameraDiscardTitle'),
      text('cameraDiscardMessage'),
      [
        { text: text('cameraDiscardCancel'), style: 'cancel' },
        { text: text('cameraDiscardOk'), style: 'destructive', onPress: discard },
      ],
      { cancelable: true },
    );
  };
  const goBackToCamera = () => setSelected(undefined);
  useBackHandler(true, selected === undefined ? cancel : goBackToCamera);

  const take = async () => {
    if (!camera || isTaking) return;
    setTaking(true);
    try {
      const { originalImageURI: url, width, height } = await camera.takePicture();
      const { Photo: type } = PageCameraResultType;
      const page = { type, url, originalUrl: url, mime: 'image/jpeg', width, height, dateTaken: Date.now() };
      if (!isAnswered.current) await secure(page);
      if (isAnswered.current) forget([page]);
      else setPictures((before) => [...before, page]);
    } catch (error) {
      logger.error('A picture wasn’t kept:', toError(error));
      showAlert(text('cameraPictureFailedTitle'), text('cameraPictureFailedMessage'));
    }
    setTaking(false);
  };
  const remove = (index: number) => {
    forget(pictures.slice(index, index + 1));
    const left = pictures.toSpliced(index, 1);
    setPictures(left);
    setSelected(left.length ? Math.min(index, left.length - 1) : undefined);
  };

  const save = (
    <CameraTextButton
      title={text('cameraCaptureActionSave')}
      disabled={!pictures.length || isTaking}
      onPress={() => leave(new PageCameraResults(pictures))}
    />
  );
  return (
    <View
      id={titleID}
      aria-label={text('cameraBackToCamera')}
      style={[
        styles.fill,
        { backgroundColor: colors.backgroundColor, flexDirection: isLandscape ? 'row' : 'column' },
      ]}
    >
      <View style={styles.fill}>
        {selected === undefined ? (
          <CameraScanScreen camera={camera} onCamera={setCamera} isTaking={isTaking} />
        ) : (
          <ImageGallery
            images={pictures.map(({ url, width = 0, height = 0 }) => ({
              resource: { url, filename: text('cameraCaptureModePhoto') },
              naturalWidth: width,
              naturalHeight: height,
            }))}
            currentIndex={selected}
            onPageSelected={setSelected}
          />
        )}
      </View>
      <CameraPreviewBar pictures={pictures} selected={selected} onPress={setSelected} />
      {selected === undefined ? (
        <CameraBottomBar>
          <CameraTextButton title={text('cameraDiscardCancel')} onPress={cancel} />
          <CameraCaptureButton disabled={!camera || !isReady || isTaking} onPress={() => void take()} />
          {save}
        </CameraBottomBar>
      ) : (
        <CameraBottomBar>
          <CameraTextButton title={text('cameraBackToCamera')} onPress={goBackToCamera} />
          <HeaderImageButton
            image={TrashIcon}
            tintColor={colors.textColor}
            accessibilityLabel={text('deleteButtonAccessibilityLabel')}
            onPress={() => remove(selected)}
          />
          {save}
        </CameraBottomBar>
      )}
    </View>
  );
};
CameraScreen.navigationOptions = { header: null };

const styles = StyleSheet.create({ fill: { flex: 1, overflow: 'hidden' } });
