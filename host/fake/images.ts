import { createElement, type ReactElement, useEffect } from 'react';
import type {
  CameraViewProps,
  ImageChange,
  ImageEditor,
  ImagePicker,
  PageCamera,
  PageCameraEvent,
  PageCameraMode,
  PickedImage,
} from '../types';

interface Taken {
  /** How many pictures the camera has taken. */
  taken: number;
  isCameraOn: boolean;
  /** Why the camera doesn't start. */
  cameraError: Error | null;
  /** The page that the camera finds in the next picture. */
  page: Partial<PageCameraEvent>;
  /** The properties with which the camera was last drawn. Tests use them to tell the screen about pages. */
  view: CameraViewProps | null;
}
function Camera({ pictures, ...props }: CameraViewProps & { pictures: Taken }): ReactElement {
  pictures.view = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: there is one camera, told once
  useEffect(() => {
    const takePicture = async () => ({
      originalImageURI: `cache/photo-${++pictures.taken}`,
      width: 3000,
      height: 4000,
      ...pictures.page,
    });
    pictures.isCameraOn = !pictures.cameraError;
    if (pictures.cameraError) props.onError(pictures.cameraError);
    else props.onCamera({ takePicture, hasFlash: true });
    return () => {
      pictures.isCameraOn = false;
      props.onCamera(null);
    };
  }, []);
  return createElement('div', { 'aria-label': 'Camera' });
}

/** Photos that the person has chosen already, and a camera that always sees the same. */
export function fakeImages() {
  const pictures = {
    /** Null if the person cancels. */
    picked: [] as PickedImage[] | null,
    newest: null as string | null,
    changes: [] as ImageChange[],
    conversions: [] as [originalUrl: string, mode: PageCameraMode][],
    conversionError: null as Error | null,
    ...({ taken: 0, isCameraOn: false, cameraError: null, page: {}, view: null } as Taken),
  };
  const imagePicker: ImagePicker = {
    openPicker: async () => pictures.picked,
    newestPhoto: async () => pictures.newest,
  };
  const imageEditor: ImageEditor = {
    async change(path, change) {
      pictures.changes.push(change);
      return { path: `${path}, changed`, width: 30, height: 40 };
    },
    writeDrawing: async (address) => `cache/${address}`,
  };
  const pageCamera: PageCamera = {
    async convertImage(originalUrl, mode) {
      pictures.conversions.push([originalUrl, mode]);
      if (pictures.conversionError) throw pictures.conversionError;
      return {
        uriProcessed: `${originalUrl}, ${mode}`,
        processedWidth: 600,
        processedHeight: 800,
        mime: 'image/jpeg',
      };
    },
  };
  return {
    pictures,
    pageCamera,
    imagePicker,
    imageEditor,
    CameraView: (props: CameraViewProps) => createElement(Camera, { ...props, pictures }),
  };
}
