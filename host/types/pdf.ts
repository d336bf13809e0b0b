import type { ComponentType } from 'react';
import type { OpenPicture, Sheet } from './drawing';

/** In points of the page as it is seen: from its upper left corner, turned as it is shown. */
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
  /** A picture that isn't wanted any more makes room for the next. */
  signal?: AbortSignal;
}
/** What was drawn, as a list at the end of the file. */
export interface PDFSummary {
  title: string;
  subtitle: string;
  pages: readonly {
    page: number;
    title: string;
    /** The middle of each mark on its sheet, what it is, and what it lies on. */
    marks: readonly { at: readonly [x: number, y: number]; name: string; quote: string }[];
  }[];
}
export interface PDFChange {
  /** What is drawn on each page. The text below stays, but of a page on which something is hidden only a picture is left. */
  sheets: ReadonlyMap<number, Sheet>;
  summary?: PDFSummary | undefined;
}

/** A file of which much is kept in memory until it is closed. */
export interface OpenPDF {
  readonly pages: readonly PDFPageSize[];
  draw(page: number, options: PDFDrawOptions): Promise<OpenPicture>;
  /** The words on the page, or those in a part of it. */
  textOf(page: number, part?: PDFBox): Promise<string>;
  /** Whether it ends with a list of what was drawn earlier. */
  hasSummary(): Promise<boolean>;
  /** A new file with the changes; it asks for the same password. */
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
  /** What is enlarged further, and needs a sharper picture. */
  detail?: { part: PDFBox; zoom: number } | undefined;
}
export interface PDFs {
  /**
   * Rejects with a `PDFPasswordError`, with a `NetworkFailure` as long as what opens PDFs can't be had, or with another error
   * for what isn't a PDF.
   */
  open(file: string | Uint8Array, password?: string): Promise<OpenPDF>;
  /** One page, white until it has been drawn. */
  readonly Page: ComponentType<PDFPageProps>;
}
