import { createElement, type ReactElement, useEffect } from 'react';
import type { CameraViewProps, ImageChange, ImageEditor, ImagePicker, PickedImage } from '../types';

interface Taken {
  /** How many pictures the camera has taken. */
  taken: number;
  isCameraOn: boolean;
  /** Why the camera doesn't start. */
  cameraError: Error | null;
}
function Camera({ pictures, onCamera, onError }: CameraViewProps & { pictures: Taken }): ReactElement {
  // biome-ignore lint/correctness/useExhaustiveDependencies: there is one camera, told once
  useEffect(() => {
    const takePicture = async () => ({
      originalImageURI: `cache/photo-${++pictures.taken}`,
      width: 3000,
      height: 4000,
    });
    pictures.isCameraOn = !pictures.cameraError;
    if (pictures.cameraError) onError(pictures.cameraError);
    else onCamera({ takePicture, hasFlash: true });
    return () => {
      pictures.isCameraOn = false;
      onCamera(null);
    };
  }, []);
  return createElement('div', { 'aria-label': 'Camera' });
}

/** Photos that the person has chosen already, and a camera that always sees the same. */
export function fakeImages() {
  const pictures = {
    /** Null when the person thinks better of it. */
    picked: [] as PickedImage[] | null,
    changes: [] as ImageChange[],
    ...({ taken: 0, isCameraOn: false, cameraError: null } as Taken),
  };
  const imagePicker: ImagePicker = { openPicker: async () => pictures.picked };
  const imageEditor: ImageEditor = {
    async change(path, change) {
      pictures.changes.push(change);
      return { path: `${path}, changed`, width: 30, height: 40 };
    },
    writeDrawing: async (address) => `cache/${address}`,
  };
  return {
    pictures,
    imagePicker,
    imageEditor,
    CameraView: (props: CameraViewProps) => createElement(Camera, { ...props, pictures }),
  };
}
