import type { ComponentType } from 'react';

export interface PDFViewProps {
  /** Read to people who don't see the page. */
  title: string;
  path: string;
  onError(error: Error): void;
}
/** Shows a file's pages, and asks for the password of one that is protected. */
export type PDFViewComponent = ComponentType<PDFViewProps>;
