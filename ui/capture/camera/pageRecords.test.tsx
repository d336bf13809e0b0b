/*
 * Checks the camera's calculations without drawing a screen: how a camera event becomes a page,
 * which mode belongs to which type, what a visit hands to a note, and how sizes and crop frames
 * are worked out. The cases are mostly tables of input and expected result, so a new rule usually
 * needs one more row.
 */
import { expect, test } from 'vitest';
import type { PageCameraEvent } from '../../../host/types';
import {
  cameraCaptureModeToPageCameraMode,
  PageCameraResults,
  PageCameraResultType,
  pageCamResultToPageCameraMode,
} from '../../app/shell/pageCamera';
import { processPageCameraEvent } from './captureEvent';
import { thumbnailWidth } from './controls/CameraPreviewBar';
import { type CropPosition, frameIn, positionOf } from './pages/cropping';
import { restrictHeights } from './pages/restrictHeights';

const { Photo, Document, DocumentBW, BusinessCard, PostIt } = PageCameraResultType;
const picture = { originalImageURI: 'whole', width: 3000, height: 4000 };
/**
 * Has a processed picture beside the whole one, so a case shows by its url which of them was
 * picked.
 */
const found = { ...picture, processedImageURI: 'page', processedWidth: 600, processedHeight: 800 };
/**
 * Corners run clockwise from the upper left. The upper edge is 100 wide and the lower one 120,
 * which matches the expected docWidth of 110 as their mean; both sides are 200 high.
 */
const DocArea = { x0: 10, y0: 20, x1: 110, y1: 30, x2: 120, y2: 230, x3: 0, y3: 220 };
const jpeg = { ResFormat: { type: 'jpeg' } } as const;

test.each<[string, PageCameraEvent, object]>([
  ['nothing', { ...found }, { type: Photo, url: 'whole', width: 3000, mime: 'image/jpeg' }],
  ['an unnamed page', { ...found, metadata: { DocType: '' } }, { type: Photo, url: 'whole' }],
  [
    'a letter',
    { ...found, metadata: { DocType: 'Letter', DocFeatures: jpeg } },
    { type: Document, url: 'page', originalUrl: 'whole', docWidth: 600, docHeight: 800, mime: 'image/jpeg' },
  ],
  [
    'a card, half of whose size is known',
    {
      ...found,
      processedHeight: undefined,
      metadata: { DocType: 'BusinessCard', Area: { DocArea }, DocFeatures: { Title: 'Ann', ...jpeg } },
    } as PageCameraEvent,
    { type: BusinessCard, docWidth: 110, docHeight: 200, title: 'Ann' },
  ],
  [
    'a note that was cut off',
    {
      ...picture,
      metadata: { DocType: '3MPostIt', Area: { DocArea: { ...DocArea, x3: undefined } } },
    } as never,
    { type: PostIt, url: 'whole', docWidth: undefined, mime: 'application/octet-stream' },
  ],
])('the camera has found %s', (_, event, page) => {
  // Compares just the fields that a row names, so other fields of the page may change freely.
  expect(processPageCameraEvent(event)).toMatchObject(page);
});

test('colour and black and white are made in different modes of the camera', () => {
  expect([Photo, Document, DocumentBW, BusinessCard, PostIt].map(pageCamResultToPageCameraMode)).toEqual([
    'photo',
    'auto',
    'document',
    'businessCard',
    'postItNote',
  ]);
  expect(cameraCaptureModeToPageCameraMode('cameraCaptureModeDocument')).toBe('document');
});

test('a visit with cards alone was no empty one, though it has no pictures for the note', () => {
  const page = { type: BusinessCard, url: 'a', originalUrl: 'a', mime: 'image/jpeg', dateTaken: 1 };
  const results = new PageCameraResults([page]);
  expect([results.isEmpty(), results.toAttachments()]).toEqual([false, []]);
  expect(new PageCameraResults([]).isEmpty()).toBe(true);
});

// At a height of 56, a 3000 by 4000 page turned by 90 degrees is 56 * 4000 / 3000 = 74.67 wide.
// The narrow one would get 1.4, so the lower limit of 20 applies. A docWidth of 0 falls back to
// the picture's own size.
test.each([
  ['turned', { width: 3000, height: 4000, rotation: 90 }, 74.67],
  ['very narrow', { width: 100, height: 4000 }, 20],
  ['found without a width', { docWidth: 0, docHeight: 10, width: 4000, height: 4000 }, 56],
  ['of unknown size', {}, 20],
])('a page that is %s has its own shape in the tray', (_, size, width) => {
  const page = { type: Photo, url: '', originalUrl: '', mime: '', dateTaken: 0, ...size };
  expect(thumbnailWidth(page, 56)).toBeCloseTo(width, 2);
});

// The width of 300 decides here: 300 * 3000 / 4000 = 225 high. The small picture is enlarged to it
// as well.
test.each([
  [3000, 4000, { height: 400, width: 300 }],
  [4000, 3000, { height: 225, width: 300 }],
  [100, 100, { height: 300, width: 300 }],
])('a picture of %i by %i fits its place', (width, height, size) => {
  expect(restrictHeights(760, 300, width, height)).toEqual(size);
});

test('a crop frame stays where it is on the picture, however that is turned', () => {
  const position: CropPosition = { position: 'absolute', top: 0.1, right: 0.2, bottom: 0.3, left: 0.4 };
  const upright = { width: 100, height: 200 };
  const sideways = { width: 200, height: 100 };
  // One decimal hides floating point errors, yet still tells these fractions apart.
  const rounded = (box: object) =>
    Object.fromEntries(
      Object.entries(box).map(([name, value]) => [name, Math.round(Number(value) * 10) / 10]),
    );
  // Turned clockwise, the upper side is the right one.
  expect(rounded(frameIn(sideways, position, 90))).toEqual({ x: 60, y: 40, width: 120, height: 40 });
  // There and back must give the same fractions at every quarter turn. The position field is
  // dropped first, since rounding its text would give NaN.
  for (const rotation of [0, 90, 180, 270]) {
    const shown = rotation % 180 ? sideways : upright;
    const { position: _, ...back } = positionOf(shown, frameIn(shown, position, rotation), rotation);
    expect(rounded(back)).toEqual({ top: 0.1, right: 0.2, bottom: 0.3, left: 0.4 });
  }
});
