import type { ComponentType } from 'react';

/** A picture or film as a note takes it in. */
export interface PickedImage {
  /** Of a film that nobody has copied yet, its address. */
  path: string;
  mime: string;
  filename: string;
  /** In pixels, as it is seen; 0 when the device can't tell. */
  width: number;
  height: number;
}
export interface ImagePickerOptions {
  /** One when absent. */
  maxFiles?: number;
  mediaType: 'photo' | 'any';
}
/** The device's own choice of photos. Call it while a press is handled. */
export interface ImagePicker {
  /** Pictures stand upright. Null when the person thinks better of it. */
  openPicker(options: ImagePickerOptions): Promise<PickedImage[] | null>;
}

export interface ImageChange {
  /** In pixels of the picture as it is; what lies outside goes. */
  crop?: { x: number; y: number; width: number; height: number };
  /** Clockwise, after the crop. */
  rotation?: 0 | 90 | 180 | 270;
  /** The result keeps its proportions and is no larger than this. */
  maxWidth?: number;
  maxHeight?: number;
  isBlackAndWhite?: boolean;
  mime?: 'image/jpeg' | 'image/png';
  /** Of a JPEG, from 0 to 1. */
  quality?: number;
}
export interface ImageEditor {
  /** Writes the changed picture into a new file. */
  change(path: string, change: ImageChange): Promise<{ path: string; width: number; height: number }>;
  /** Writes a drawing that comes with the app into a new file, as a JPEG of this size, and answers its path. */
  writeDrawing(address: string, size: { width: number; height: number }): Promise<string>;
}

/** As the page camera gives it; it finds no pages here, so that each one is a photo. */
export interface CameraPicture {
  originalImageURI: string;
  width: number;
  height: number;
}
export interface CameraHandle {
  takePicture(): Promise<CameraPicture>;
  /** The device can light what it sees. */
  readonly hasFlash: boolean;
}
export interface CameraViewProps {
  facing: 'back' | 'front';
  isFlashOn?: boolean;
  /** Called when there is something to see, and with null when that ends. */
  onCamera(camera: CameraHandle | null): void;
  onError(error: Error): void;
}
/** Shows what the camera sees, and asks the person for it if need be. Drawn no more, it lets go of the camera. */
export type CameraViewComponent = ComponentType<CameraViewProps>;
