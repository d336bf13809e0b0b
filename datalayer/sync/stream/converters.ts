/** How the stream brings what the note store has too. */
import type { DocumentConverters } from './types';

export const CoreEntityVantleConverters: Readonly<Record<string, DocumentConverters>> = {};
