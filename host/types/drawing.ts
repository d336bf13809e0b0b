import type { ComponentType } from 'react';

/** Where, in points of the sheet, and how hard a pen is pressed, from 0 to 1. Fingers and mice don't tell. */
export type DrawnPoint = readonly [x: number, y: number, pressure?: number];

export interface DrawnLine {
  points: readonly DrawnPoint[];
  color: string;
  width: number;
  /** With corners, as along a ruler; else rounded, as a hand draws it. */
  isStraight?: boolean;
  /** What lies below stays readable. */
  isTranslucent?: boolean;
}
/** From one line of a text to the next, for each point of its letters' size. */
export const LINE_HEIGHT = 1.2;
export interface DrawnText {
  /** With a line break after each line but the last. */
  text: string;
  /** The middle of its first line's left edge. */
  at: DrawnPoint;
  color: string;
  size: number;
}
export type Mark = DrawnLine | DrawnText;

/** A picture to draw on. It fills a lot of memory until it is closed. */
export interface OpenPicture {
  readonly width: number;
  readonly height: number;
  close(): void;
}
export interface Sheet {
  width: number;
  height: number;
  /** Fills the sheet. White paper when absent. */
  picture?: OpenPicture | undefined;
  /** In the order in which they were made. */
  marks: readonly Mark[];
}

export type StrokePhase = 'begin' | 'move' | 'end' | 'cancel';
export interface DrawingViewProps extends Sheet {
  /** Points of the screen for each of the sheet. */
  zoom: number;
  /** What is being drawn, over all marks. */
  draft?: Mark | undefined;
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
  readonly View: ComponentType<DrawingViewProps>;
  /** Whether files of this type can be drawn on. */
  canOpen(mime: string): boolean;
  /** Of one line. */
  textWidth(text: string, size: number): number;
  /** Rejects for a file that isn't the picture it should be. */
  openPicture(file: Uint8Array): Promise<OpenPicture>;
  /** The sheet as a picture of the given type, or as PNG where that can't be written. */
  write(sheet: Sheet, options: { scale: number; mime: string }): Promise<WrittenPicture>;
}
