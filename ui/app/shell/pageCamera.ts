import type { PageCameraMode, PickedImage } from '../../../host/types';
import type { Contact } from '../../../pages/editor/protocol';
import type { OpenRoute } from '../../base/navigation';
import { filetypeExtension, sanitizedFilePath } from '../../data';
import { isAndroid } from '../../kit';
import type { CameraCaptureMode } from './NewNoteNavigation';

/** What a captured page shows. */
export const PageCameraResultType = {
  Photo: 0,
  Document: 1,
  DocumentBW: 2,
  BusinessCard: 3,
  PostIt: 4,
} as const;
export type PageCameraResultType = (typeof PageCameraResultType)[keyof typeof PageCameraResultType];

/** What somebody has written about a business card, and the pictures for its note. */
export interface WrittenCard {
  contact: Contact;
  image: { path: string; mime: string };
  photo?: PickedImage | undefined;
}
export interface CapturedPage {
  type: PageCameraResultType;
  /** Of the picture that the note gets. */
  url: string;
  /** Of the picture as the camera took it. */
  originalUrl: string;
  mime: string;
  /** In pixels; absent when unknown. */
  width?: number;
  height?: number;
  /** Of the page that the camera has found. */
  docWidth?: number | undefined;
  docHeight?: number | undefined;
  /** What a business card says first. */
  title?: string | undefined;
  dateTaken: number;
  /** Clockwise in degrees; the picture itself is turned when it is saved. */
  rotation?: number;
  /** Earlier pictures of the page, which go when it does. */
  files?: readonly string[];
  /** Of a card that isn't a note yet. */
  written?: WrittenCard;
}

type PageFile = Pick<CapturedPage, 'url' | 'originalUrl' | 'mime' | 'dateTaken'>;
class Page implements PageFile {
  readonly url: string;
  readonly originalUrl: string;
  readonly mime: string;
  readonly dateTaken: number;
  constructor({ url, originalUrl, mime, dateTaken }: PageFile) {
    this.url = url;
    this.originalUrl = originalUrl;
    this.mime = mime;
    this.dateTaken = dateTaken;
  }
}
export class PageCameraPhoto extends Page implements CapturedPage {
  readonly type = PageCameraResultType.Photo;
  readonly width: number;
  readonly height: number;
  constructor(
    url: string,
    originalUrl: string,
    mime: string,
    width: number,
    height: number,
    dateTaken: number,
  ) {
    super({ url, originalUrl, mime, dateTaken });
    this.width = width;
    this.height = height;
  }
}
/** It was cut out of the camera's picture. */
class FoundPage extends Page {
  readonly docWidth: number | undefined;
  readonly docHeight: number | undefined;
  constructor(
    url: string,
    originalUrl: string,
    mime: string,
    dateTaken: number,
    docWidth?: number,
    docHeight?: number,
  ) {
    super({ url, originalUrl, mime, dateTaken });
    this.docWidth = docWidth;
    this.docHeight = docHeight;
  }
}
export class PageCameraDocument extends FoundPage implements CapturedPage {
  readonly type = PageCameraResultType.Document;
}
export class PageCameraPostIt extends FoundPage implements CapturedPage {
  readonly type = PageCameraResultType.PostIt;
}
export class PageCameraBusinessCard extends FoundPage implements CapturedPage {
  readonly type = PageCameraResultType.BusinessCard;
  readonly title: string | undefined;
  constructor(...[url, originalUrl, mime, dateTaken, docWidth, docHeight, title]: CardArguments) {
    super(url, originalUrl, mime, dateTaken, docWidth, docHeight);
    this.title = title;
  }
}
type CardArguments = [...ConstructorParameters<typeof FoundPage>, title?: string];

/** What the user brings back from the camera. */
export class PageCameraResults {
  readonly results: readonly CapturedPage[];
  constructor(results: readonly CapturedPage[]) {
    this.results = [...results];
  }
  isEmpty(): boolean {
    return !this.results?.length;
  }
  /** The pictures as a note takes them in. Business cards become notes of their own. */
  toAttachments() {
    return this.results
      .filter(({ type }) => type !== PageCameraResultType.BusinessCard)
      .map(({ type, url, mime, width = 0, height = 0, dateTaken }) => ({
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
        isScan: type !== PageCameraResultType.Photo,
      }));
  }
}

const modes: Record<CameraCaptureMode, PageCameraMode> = {
  cameraCaptureModeAuto: 'auto',
  cameraCaptureModePhoto: 'photo',
  cameraCaptureModeDocument: 'document',
  cameraCaptureModeBusinessCard: 'businessCard',
  cameraCaptureModePostItNote: 'postItNote',
};
export const cameraCaptureModeToPageCameraMode = (mode: CameraCaptureMode): PageCameraMode => modes[mode];

/** Colours are kept in the mode for anything, while the one for documents makes them black and white. */
const modesByType: Record<PageCameraResultType, PageCameraMode> = {
  [PageCameraResultType.Photo]: 'photo',
  [PageCameraResultType.Document]: 'auto',
  [PageCameraResultType.DocumentBW]: 'document',
  [PageCameraResultType.BusinessCard]: 'businessCard',
  [PageCameraResultType.PostIt]: 'postItNote',
};
export const pageCamResultToPageCameraMode = (type: PageCameraResultType): PageCameraMode =>
  modesByType[type];

/** Called when the camera has closed: with neither when the user leaves it without a picture. */
export type CameraCallback = (error: Error | null, results: PageCameraResults | null) => void;

const showPageCamera = (push: OpenRoute, cameraMode: CameraCaptureMode, callback: CameraCallback): void =>
  push('Camera', { cameraMode, callback });

/** Opens the camera; null when the user leaves it without a picture. */
export const getAttachmentsFromPageCamera = (
  push: OpenRoute,
  cameraMode: CameraCaptureMode,
): Promise<PageCameraResults | null> =>
  new Promise((resolve, reject) => {
    showPageCamera(push, cameraMode, (error, results) => (error?.message ? reject(error) : resolve(results)));
  });
