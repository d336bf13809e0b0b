/** A picture or video that the user has chosen for a note. */
export interface PickedImage {
  /** For a video that wasn't copied yet, this is its address. */
  path: string;
  mime: string;
  filename: string;
  /** In pixels, as the picture is shown. 0 if that isn't known. */
  width: number;
  height: number;
}
export interface ImagePickerOptions {
  /** 1 by default. */
  maxFiles?: number;
  mediaType: 'photo' | 'any';
  /** Called when the user has chosen. Preparing many photos takes a while longer. */
  onChosen?(): void;
}
/** The device's own window for choosing photos. Open it while a press is handled. */
export interface ImagePicker {
  /** Pictures are upright. Null if the person cancels. */
  openPicker(options: ImagePickerOptions): Promise<PickedImage[] | null>;
  /** The path of the device's latest photo. Null if there is none, or if apps aren't allowed to know. */
  newestPhoto(): Promise<string | null>;
}

export interface ImageChange {
  /** The part to keep, in pixels of the original picture. */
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
  /** Writes a picture that comes with the app into a new JPEG file of this size, and returns its path. */
  writeDrawing(address: string, size: { width: number; height: number }): Promise<string>;
}
