import type { CameraCaptureMode } from '../../app/shell/NewNoteNavigation';
import type { OpenRoute } from '../../base/navigation';
import { filetypeExtension, sanitizedFilePath } from '../../data';
import { isAndroid } from '../../kit';

/** What a captured page shows. */
export const PageCameraResultType = {
  Photo: 0,
  Document: 1,
  DocumentBW: 2,
  BusinessCard: 3,
  PostIt: 4,
} as const;
export type PageCameraResultType = (typeof PageCameraResultType)[keyof typeof PageCameraResultType];

export interface CapturedPage {
  type: PageCameraResultType;
  /** Of the picture that the note gets. */
  url: string;
  /** Of the picture as the camera took it. */
  originalUrl: string;
  mime: string;
  /** In pixels; absent when nobody knows them. */
  width?: number;
  height?: number;
  dateTaken: number;
}

/** What somebody brings back from the camera. */
export class PageCameraResults {
  readonly results: readonly CapturedPage[];
  constructor(results: readonly CapturedPage[]) {
    this.results = [...results];
  }

  /** The pictures as a note takes them in. Business cards become notes of their own. */
  toAttachments() {
    return this.results
      .filter(({ type }) => type !== PageCameraResultType.BusinessCard)
      .map(({ url, mime, width = 0, height = 0, dateTaken }) => ({
        path: isAndroid() ? url : sanitizedFilePath(url),
        size: 0,
        data: null,
        width,
        height,
        mime,
        exif: null,
        cropRect: null,
        filename: `Snapshot${filetypeExtension(mime)}`,
        creationDate: String(dateTaken),
        modificationDate: String(dateTaken),
      }));
  }
}

/** Called when the camera has closed: with neither when somebody leaves it without a picture. */
export type CameraCallback = (error: Error | null, results: PageCameraResults | null) => void;

/** Opens the camera; null when somebody leaves it without a picture. */
export const getAttachmentsFromPageCamera = (
  push: OpenRoute,
  cameraMode: CameraCaptureMode,
): Promise<PageCameraResults | null> =>
  new Promise((resolve, reject) => {
    const callback: CameraCallback = (error, results) => (error?.message ? reject(error) : resolve(results));
    push('Camera', { cameraMode, callback });
  });
