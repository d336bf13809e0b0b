import { createStore } from '../../base/store';

/** The name of the file whose notes are being made, once that takes a while. */
export const importedFile = createStore<string | null>(null);
