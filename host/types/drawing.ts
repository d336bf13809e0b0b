import type { ComponentType } from 'react';

/** Where, in points of the sheet, and how hard a pen is pressed, from 0 to 1. Fingers and mice don't tell. */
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
  /** With corners, as along a ruler; else rounded, as a hand draws it. */
  isStraight?: boolean;
  /** What lies below stays readable. */
  isTranslucent?: boolean;
  /** An arrow's, at its end. */
  hasHead?: boolean;
  /** What its many points make, to be named by it. */
  shape?: 'roundedRectangle' | 'ellipse';
}
/** From one line of a text to the next, for each point of its letters' size. */
export const LINE_HEIGHT = 1.2;
export interface DrawnText {
  /** With a line break after each line but the last. */
  text: string;
  /** The middle of its first line's beginning. */
  at: DrawnPoint;
  color: string;
  size: number;
  /** Of its widest line; older drawings don't tell. */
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
/** Squares over a part of the picture. Their colors are made up, so that what was there can't be guessed. */
export interface HiddenPart {
  hidden: DrawnBox;
}
export type Mark = DrawnLine | DrawnText | DrawnStamp | HiddenPart;

/** A picture to draw on. It fills a lot of memory until it is closed. */
export interface OpenPicture {
  readonly width: number;
  readonly height: number;
  close(): void;
}
/** How a picture is shown: a part of it, turned, and then seen in a mirror. */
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
  /** Where the sheet lies in the view, and how many points of the screen each of its own takes. */
  zoom: { x: number; y: number; scale: number };
  /** Only the marks, over whatever lies below. */
  isClear?: boolean;
  /** It is being moved: the last picture of it will do until it rests. */
  isMoving: boolean;
  /** What is being drawn or dragged, over all marks. */
  drafts?: readonly Mark[] | undefined;
  accessibilityLabel: string;
  /** Tells of one finger, pen or mouse at a time; a hand that rests beside a pen draws nothing. */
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
  /** Rejects for a file that isn't the picture it should be. */
  openPicture(file: Blob): Promise<OpenPicture>;
  /** The sheet as a picture of the given type, or as PNG where that can't be written. */
  write(sheet: Sheet, options: { scale: number; mime: string }): Promise<WrittenPicture>;
}
