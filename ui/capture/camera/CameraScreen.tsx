import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { textsOf } from '../../i18n';
import { host, showAlert, useBackHandler, useLatest, useNavigation, useTheme } from '../../kit';
import { CameraGallery } from './CameraGallery';
import { CameraScanScreen } from './CameraScanScreen';
import { type CapturedPage, PageCameraResults } from './pageCamera';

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
  const { camera } = useTheme();
  const [pictures, setPictures] = useState<readonly CapturedPage[]>([]);
  /** The picture that is being looked at; the camera is off meanwhile. */
  const [selected, setSelected] = useState<number>();

  const callback = navigation.getParam('callback');
  const isAnswered = useRef(false);
  const answer = useLatest((results: PageCameraResults | null) => {
    if (isAnswered.current) return;
    isAnswered.current = true;
    callback?.(null, results);
  });
  // Whoever waits for pictures hears of the end, also when something else has closed the camera.
  useEffect(() => () => answer.current(null), [answer]);

  const leave = (results: PageCameraResults | null) => {
    if (isAnswered.current) return;
    navigation.pop();
    answer.current(results);
  };
  const save = () => leave(new PageCameraResults(pictures));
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

  const remove = (index: number) => {
    forget(pictures.slice(index, index + 1));
    const left = pictures.toSpliced(index, 1);
    setPictures(left);
    setSelected(left.length ? Math.min(index, left.length - 1) : undefined);
  };
  return (
    <View style={[styles.screen, { backgroundColor: camera.backgroundColor }]}>
      {selected === undefined ? (
        <CameraScanScreen
          pictures={pictures}
          onCapture={(page) => setPictures((before) => [...before, page])}
          onPressPicture={setSelected}
          onCancel={cancel}
          onSave={save}
        />
      ) : (
        <CameraGallery
          pictures={pictures}
          selected={selected}
          onSelect={setSelected}
          onDelete={remove}
          onLeaveGallery={goBackToCamera}
          onSave={save}
        />
      )}
    </View>
  );
};
CameraScreen.navigationOptions = { header: null };

const styles = StyleSheet.create({ screen: { flex: 1 } });
