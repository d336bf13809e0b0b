import type { ComponentType } from 'react';

/** What the page camera looks for, and how it treats what it finds. */
export type PageCameraMode = 'auto' | 'photo' | 'document' | 'businessCard' | 'postItNote';

export type PageCameraState =
  /** The camera isn't looking for a page. */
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
  /** "BusinessCard", "3MPostIt", or any other name for a document. A picture without it is a photo. */
  DocType?: string;
  /** The position of the page in the camera's picture, in pixels. */
  Area?: { DocArea?: Partial<PageCorners> };
  DocFeatures?: {
    ResFormat?: { type: 'invalid' | 'jpeg' | 'png' | 'pdf' | 'raw' | 'default' };
    /** The first line of a business card, if the device can read it. */
    Title?: string;
  };
}
/** A picture that the camera has taken, with the page that it has found. Sizes are in pixels. */
export interface PageCameraEvent {
  originalImageURI: string;
  width: number;
  height: number;
  /** The page alone, straightened. */
  processedImageURI?: string;
  processedWidth?: number;
  processedHeight?: number;
  metadata?: PageMetadata;
}

export interface CameraHandle {
  takePicture(): Promise<PageCameraEvent>;
  /** Whether the device has a light for the camera. */
  readonly hasFlash: boolean;
}
/** What a camera remembers while other screens hide it. Pass a new object for each visit. */
export interface CameraVisit {
  /** Whether the page of the last picture is still in front of the camera. */
  isTakenThere?: boolean;
}
export interface CameraViewProps {
  visit: CameraVisit;
  facing: 'back' | 'front';
  mode: PageCameraMode;
  isFlashOn?: boolean;
  /** Called when the camera shows something, and with null when that ends. */
  onCamera(camera: CameraHandle | null): void;
  onState(state: PageCameraState): void;
  /** The corners of the page that the camera sees, in points of the view. Null if it sees none. */
  onOutline(outline: PageCorners | null): void;
  /**
   * Called when a page has been held still long enough to take a picture. It is called again only after the page has gone or
   * was moved away.
   */
  onStill(): void;
  onError(error: Error): void;
}
/**
 * Shows the camera's picture, and asks the person for permission if necessary. The camera is switched off when the view is
 * removed.
 */
export type CameraViewComponent = ComponentType<CameraViewProps>;

export interface PageCamera {
  /** Converts a picture for another mode, into a new file. */
  convertImage(
    originalUrl: string,
    mode: PageCameraMode,
  ): Promise<{ uriProcessed: string; processedWidth: number; processedHeight: number; mime: string }>;
}

/** How the device is held, relative to the app: upright where the app turns by itself. */
export type HeldOrientation = 'PORTRAIT' | 'LANDSCAPE-LEFT' | 'LANDSCAPE-RIGHT';
