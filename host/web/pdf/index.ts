import type { Files, PDFs } from '../../types';
import { openPdf } from './openPdf';
import { Page } from './Page';

export const pdfs = (files: Pick<Files, 'getFile'>): PDFs => ({
  open: (source, password) => openPdf(files, source, password),
  Page,
});
