import { createElement, type ReactElement, useEffect } from 'react';
import type {
  CameraHandle,
  CameraViewProps,
  ImageChange,
  ImageEditor,
  ImagePicker,
  PickedImage,
} from '../types';

const camera: CameraHandle = {
  takePicture: async () => ({ originalImageURI: 'cache/photo', width: 3000, height: 4000 }),
  hasFlash: true,
};
function CameraView({ onCamera }: CameraViewProps): ReactElement {
  // biome-ignore lint/correctness/useExhaustiveDependencies: there is one camera, told once
  useEffect(() => onCamera(camera), []);
  return createElement('div', { 'aria-label': 'Camera' });
}

/** Photos that the person has chosen already, and a camera that always sees the same. */
export function fakeImages() {
  const pictures = {
    /** Null when the person thinks better of it. */
    picked: [] as PickedImage[] | null,
    changes: [] as ImageChange[],
  };
  const imagePicker: ImagePicker = { openPicker: async () => pictures.picked };
  const imageEditor: ImageEditor = {
    async change(path, change) {
      pictures.changes.push(change);
      return { path: `${path}, changed`, width: 30, height: 40 };
    },
  };
  return { pictures, imagePicker, imageEditor, CameraView };
}
