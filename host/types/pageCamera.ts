import type { ComponentType } from 'react';

/** What the page camera looks for, and how it treats what it finds. */
export type PageCameraMode = 'auto' | 'photo' | 'document' | 'businessCard' | 'postItNote';

export type PageCameraState =
  /** It looks for no page. */
  | 'idle'
  | 'targetSearch'
  | 'takingPicture'
  /** The picture is taken, and the page is being cut out of it. */
  | 'processing';

/** Corners clockwise from the top left. */
export interface PageCorners {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  x3: number;
  y3: number;
}

interface PageMetadata {
  /** "BusinessCard", "3MPostIt", or any other name for a document. Without one, the picture is a photo. */
  DocType?: string;
  /** Where the page lies in the camera's picture, in its pixels. */
  Area?: { DocArea?: Partial<PageCorners> };
  DocFeatures?: {
    ResFormat?: { type: 'invalid' | 'jpeg' | 'png' | 'pdf' | 'raw' | 'default' };
    /** What a business card says first, where the device can read it. */
    Title?: string;
  };
}
/** A picture that the camera has taken, with the page that it has found. Sizes are in pixels. */
export interface PageCameraEvent {
  originalImageURI: string;
  width: number;
  height: number;
  /** The page alone, as if seen from above. */
  processedImageURI?: string;
  processedWidth?: number;
  processedHeight?: number;
  metadata?: PageMetadata;
}

export interface CameraHandle {
  takePicture(): Promise<PageCameraEvent>;
  /** The device can light what it sees. */
  readonly hasFlash: boolean;
}
/** What a camera remembers while other screens hide it. Begin each visit with an empty one. */
export interface CameraVisit {
  /** The page that was taken last still lies there. */
  isTakenThere?: boolean;
}
export interface CameraViewProps {
  visit: CameraVisit;
  facing: 'back' | 'front';
  mode: PageCameraMode;
  isFlashOn?: boolean;
  /** Called when there is something to see, and with null when that ends. */
  onCamera(camera: CameraHandle | null): void;
  onState(state: PageCameraState): void;
  /** Where the page that is being looked at lies, in points of the view; null when there is none. */
  onOutline(outline: PageCorners | null): void;
  /** A page has been held still long enough to be taken. It isn't told again before the page has gone or moved away. */
  onStill(): void;
  onError(error: Error): void;
}
/** Shows what the camera sees, and asks the person for it if need be. Drawn no more, it lets go of the camera. */
export type CameraViewComponent = ComponentType<CameraViewProps>;

export interface PageCamera {
  /** Makes a picture of the camera into what the mode is for, in a new file. */
  convertImage(
    originalUrl: string,
    mode: PageCameraMode,
  ): Promise<{ uriProcessed: string; processedWidth: number; processedHeight: number; mime: string }>;
}

/** How the device is held, relative to the app: upright where the app turns by itself. */
export type HeldOrientation = 'PORTRAIT' | 'LANDSCAPE-LEFT' | 'LANDSCAPE-RIGHT';
