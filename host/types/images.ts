/** A picture or film as a note takes it in. */
export interface PickedImage {
  /** Of a film that wasn't copied yet, its address. */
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
  /** The app is in sight again, but getting many photos ready takes a while. */
  onChosen?(): void;
}
/** The device's own choice of photos. Call it while a press is handled. */
export interface ImagePicker {
  /** Pictures stand upright. Null when the person thinks better of it. */
  openPicker(options: ImagePickerOptions): Promise<PickedImage[] | null>;
  /** Where the latest photo of the device is; null without one, or where apps aren't told. */
  newestPhoto(): Promise<string | null>;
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
