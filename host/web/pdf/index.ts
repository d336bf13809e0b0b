/*
 * Offers PDFs to the app; the code that opens them loads on demand.
 */
import type { Files, PDFs } from '../../types';
import { Page } from './Page';

export const pdfs = (files: Pick<Files, 'getFile'>): PDFs => ({
  open: async (source, password) => (await import('./openPdf')).openPdf(files, source, password),
  Page,
});
