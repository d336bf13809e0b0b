/*
 * Shows captured pages at full size, with a strip of thumbnails and a bar to go back, delete or
 * save. It holds no state of its own: swiping and tapping a thumbnail both report through
 * onSelect, and the picture changes once the caller passes a new selected.
 */
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import { HeaderImageButton, TrashIcon, useTheme } from '../../kit';
import { ImageGallery } from '../gallery/ImageGallery';
import { CameraBottomBar, CameraTextButton } from './CameraBottomBar';
import { CameraPreviewBar } from './CameraPreviewBar';
import type { CapturedPage } from './pageCamera';

const text = textsOf('Camera');

interface Props {
  pictures: readonly CapturedPage[];
  /**
   * An index into pictures. The caller has to move it when a deletion shortens the list.
   */
  selected: number;
  onSelect(index: number): void;
  onDelete(index: number): void;
  onLeaveGallery(): void;
  onSave(): void;
}
/** The pictures that were taken, one at a time. */
export function CameraGallery({ pictures, selected, onSelect, onDelete, onLeaveGallery, onSave }: Props) {
  const { textColor } = useTheme().camera;
  // A page without a width or height is passed on as 0, since these defaults replace undefined
  // alone.
  const images = pictures.map(({ url, width = 0, height = 0 }) => ({
    resource: { url, filename: text('cameraCaptureModePhoto') },
    naturalWidth: width,
    naturalHeight: height,
  }));
  // The images take the room that the strip and the bar leave. Delete acts on the index of this
  // render.
  return (
    <>
      <View style={styles.images}>
        <ImageGallery images={images} currentIndex={selected} onPageSelected={onSelect} />
      </View>
      <CameraPreviewBar pictures={pictures} selected={selected} onPress={onSelect} />
      <CameraBottomBar>
        <CameraTextButton title={text('cameraBackToCamera')} onPress={onLeaveGallery} />
        <HeaderImageButton
          image={TrashIcon}
          tintColor={textColor}
          accessibilityLabel={text('deleteButtonAccessibilityLabel')}
          onPress={() => onDelete(selected)}
        />
        <CameraTextButton title={text('cameraCaptureActionSave')} onPress={onSave} />
      </CameraBottomBar>
    </>
  );
}

const styles = StyleSheet.create({ images: { flex: 1 } });
