/*
 * Turns what the camera reports about one picture into a page object for the rest of the app. The
 * document type in the metadata decides between photo, business card, sticky note and document,
 * and the last three share one list of constructor arguments. Their size comes from the event or,
 * failing that, from the corners that were found.
 */
import type { PageCameraEvent, PageCorners } from '../../../host/types';
import {
  type CapturedPage,
  PageCameraBusinessCard,
  PageCameraDocument,
  PageCameraPhoto,
  PageCameraPostIt,
} from '../../app/shell/pageCamera';

const UNKNOWN = 'application/octet-stream';
const mimes = new Map([
  ['jpeg', 'image/jpeg'],
  ['png', 'image/png'],
  ['pdf', 'application/pdf'],
  ['default', 'image/jpeg'],
]);
/**
 * A missing type isn't in the map, so it ends as UNKNOWN just like a format that isn't listed.
 */
const mimeFromPageCameraFormatType = (type: string | undefined): string => mimes.get(type ?? '') ?? UNKNOWN;

const coordinates = ['x0', 'y0', 'x1', 'y1', 'x2', 'y2', 'x3', 'y3'] as const;
/**
 * Checks the type and not the truth of each value, because 0 is a valid coordinate at the edge of
 * the picture.
 */
const isComplete = (corners: Partial<PageCorners> | undefined): corners is PageCorners =>
  coordinates.every((name) => typeof corners?.[name] === 'number');

/** By its own size, else by the mean length of its sides in the camera's picture. */
function sizeOf({
  processedWidth,
  processedHeight,
  metadata,
}: PageCameraEvent): [width?: number, height?: number] {
  if (processedWidth !== undefined && processedHeight !== undefined) return [processedWidth, processedHeight];
  const corners = metadata?.Area?.DocArea;
  // One missing corner makes the mean meaningless, so both sizes stay undefined.
  if (!isComplete(corners)) return [];
  const { x0, y0, x1, y1, x2, y2, x3, y3 } = corners;
  // With x0 = 10, x3 = 14, x1 = 110 and x2 = 114 the width is (224 - 24) / 2 = 100. The height is
  // found likewise from the two lower and the two upper corners.
  return [(x1 + x2 - (x0 + x3)) / 2, (y2 + y3 - (y0 + y1)) / 2];
}

/** The page that the camera has taken. Without a page in it, it is a photo of all that the camera saw. */
export function processPageCameraEvent(event: PageCameraEvent): CapturedPage {
  // Without a processed image the original serves as both.
  const { originalImageURI, processedImageURI = originalImageURI, width, height, metadata } = event;
  const now = Date.now();
  if (!metadata?.DocType)
    return new PageCameraPhoto(originalImageURI, originalImageURI, 'image/jpeg', width, height, now);

  const mime = mimeFromPageCameraFormatType(metadata.DocFeatures?.ResFormat?.type);
  const [docWidth, docHeight] = sizeOf(event);
  const page = [processedImageURI, originalImageURI, mime, now, docWidth, docHeight] as const;
  if (metadata.DocType === 'BusinessCard')
    return new PageCameraBusinessCard(...page, metadata.DocFeatures?.Title);
  return metadata.DocType === '3MPostIt' ? new PageCameraPostIt(...page) : new PageCameraDocument(...page);
}
