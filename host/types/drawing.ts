import type { ComponentType } from 'react';

/** A place in points of the sheet, and the pressure of a pen, from 0 to 1. Fingers and mice have no pressure. */
export type DrawnPoint = readonly [x: number, y: number, pressure?: number];
/** Quarters of a circle, clockwise. */
export type Quarters = 0 | 1 | 2 | 3;
export interface DrawnBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface DrawnLine {
  points: readonly DrawnPoint[];
  color: string;
  width: number;
  /** Whether the line has corners, as if drawn along a ruler. Otherwise it is smoothed. */
  isStraight?: boolean;
  /** Whether what is below the line stays readable. */
  isTranslucent?: boolean;
  /** Whether the line ends in an arrow. */
  hasHead?: boolean;
  /** The shape that the points make, which screen readers name. */
  shape?: 'roundedRectangle' | 'ellipse';
}
/** The distance between two lines of text, as a multiple of the size of the letters. */
export const LINE_HEIGHT = 1.2;
export interface DrawnText {
  /** With a line break after each line but the last. */
  text: string;
  /** The left end of the first line, at half its height. */
  at: DrawnPoint;
  color: string;
  size: number;
  /** The width of the widest line. Older drawings don't have it. */
  width?: number;
  turn?: Quarters;
}
export const stamps = ['reject', 'exclaim', 'question', 'accept', 'perfect'] as const;
export type Stamp = (typeof stamps)[number];
export interface DrawnStamp {
  stamp: Stamp;
  /** Its middle. */
  at: DrawnPoint;
  size: number;
  turn?: Quarters;
}
/** Covers a part of the picture with squares. Their colours are random, so that nobody can guess what was there. */
export interface HiddenPart {
  hidden: DrawnBox;
}
export type Mark = DrawnLine | DrawnText | DrawnStamp | HiddenPart;

/** A picture to draw on. It takes a lot of memory until it is closed. */
export interface OpenPicture {
  readonly width: number;
  readonly height: number;
  close(): void;
}
/** How a picture is shown: first cropped, then turned, then mirrored. */
export interface PictureView {
  /** In pixels of the picture. */
  crop: DrawnBox;
  turn: Quarters;
  isMirrored: boolean;
}
export interface Sheet {
  width: number;
  height: number;
  /** Fills the sheet. White paper when absent. */
  picture?: OpenPicture | undefined;
  /** The picture is a printed page: a highlighter leaves its letters as black as they are. */
  isPaper?: boolean | undefined;
  /** All of the picture, upright, when absent. */
  view?: PictureView | undefined;
  /** In the order in which they were made. */
  marks: readonly Mark[];
}

export type StrokePhase = 'begin' | 'move' | 'end' | 'cancel';
export interface DrawingViewProps extends Sheet {
  /** The position of the sheet in the view, and how many points of the screen one of its own points takes. */
  zoom: { x: number; y: number; scale: number };
  /** Whether to draw only the marks, over whatever is below. */
  isClear?: boolean;
  /** Whether the sheet is being moved. Until that ends, its last picture may be shown. */
  isMoving: boolean;
  /** What is being drawn or dragged, on top of all marks. */
  drafts?: readonly Mark[] | undefined;
  accessibilityLabel: string;
  /** Called for one finger, pen or mouse at a time. A hand that rests on the screen beside a pen is ignored. */
  onStroke(phase: StrokePhase, points: readonly DrawnPoint[]): void;
}
/** A drawing as a file; its size is in pixels. */
export interface WrittenPicture {
  bytes: Uint8Array;
  mime: string;
  width: number;
  height: number;
}
export interface Drawing {
  /** Fills its parent. */
  readonly View: ComponentType<DrawingViewProps>;
  /** Whether pictures of this type can be drawn on. */
  canOpen(mime: string): boolean;
  /** Of one line. */
  textWidth(text: string, size: number): number;
  /** Rejects if the file isn't a picture, or is damaged. */
  openPicture(file: Blob): Promise<OpenPicture>;
  /** The sheet as a picture of the given type, or as PNG where that can't be written. */
  write(sheet: Sheet, options: { scale: number; mime: string }): Promise<WrittenPicture>;
}
