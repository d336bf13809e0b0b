import { createStore } from '../../base/store';

/** Keeps a copy of an exported file until all of its notes are made. */
export const IMPORT_MAKER = 'import';
/** The name of the file whose notes are being made, once that takes a while. */
export const importedFile = createStore<string | null>(null);
