import type { ComponentType } from 'react';
import type { OpenPicture, Sheet } from './drawing';

/** In points, from the upper left corner of the page as it is shown. */
export interface PDFBox {
  x: number;
  y: number;
  width: number;
  height: number;
}
export interface PDFPageSize {
  width: number;
  height: number;
}

/** A file that can't be read without its password. */
export class PDFPasswordError extends Error {
  constructor() {
    super('Password required or incorrect password.');
    this.name = 'PDFPasswordError';
  }
}

export interface PDFDrawOptions {
  /** All of the page when absent. */
  part?: PDFBox | undefined;
  /** Pixels for each point. */
  scale: number;
  /** Abort it when the picture isn't needed any more, to make room for the next. */
  signal?: AbortSignal;
}
/** A list of everything that was drawn, for the end of the file. */
export interface PDFSummary {
  title: string;
  subtitle: string;
  pages: readonly {
    page: number;
    title: string;
    /** For each mark its middle, its name, and the words that it covers. */
    marks: readonly { at: readonly [x: number, y: number]; name: string; quote: string }[];
  }[];
}
export interface PDFChange {
  /** What is drawn on each page. The text below stays, but a page with a hidden part is replaced by a picture. */
  sheets: ReadonlyMap<number, Sheet>;
  summary?: PDFSummary | undefined;
}

/** An open file. It takes a lot of memory until it is closed. */
export interface OpenPDF {
  readonly pages: readonly PDFPageSize[];
  draw(page: number, options: PDFDrawOptions): Promise<OpenPicture>;
  /** The words on the page, or those in a part of it. */
  textOf(page: number, part?: PDFBox): Promise<string>;
  /** Whether the file ends with such a list from an earlier time. */
  hasSummary(): Promise<boolean>;
  /** Returns a new file with the changes. It has the same password. */
  write(change: PDFChange): Promise<Uint8Array>;
  close(): void;
}

export interface PDFPageProps {
  pdf: OpenPDF;
  page: number;
  /** The width that it is laid out with. */
  width: number;
  /** Points of the screen for each of that width, as long as it isn't enlarged. */
  zoom: number;
  /** An enlarged part, which needs a sharper picture. */
  detail?: { part: PDFBox; zoom: number } | undefined;
}
export interface PDFs {
  /**
   * Rejects with a `PDFPasswordError`, with a `NetworkFailure` if the PDF library can't be downloaded, or with another error
   * if the file isn't a PDF.
   */
  open(file: string | Uint8Array, password?: string): Promise<OpenPDF>;
  /** Shows one page, which is white until it has been drawn. */
  readonly Page: ComponentType<PDFPageProps>;
}
