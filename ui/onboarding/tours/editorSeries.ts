import type { Series } from '../flows/flow';
import type { Tour } from '../flows/tour';

/** Shows people around in a note: the one that the step before has made, or a new one. */
export const editorSeries = (tour: Tour): Series => [
  (input) => {
    const { noteID } = (input ?? {}) as { noteID?: string };
    tour.navigator.root.popToTop();
    if (noteID) tour.openNote(noteID, { hideKeyboardOnOpen: true });
    else void tour.newNote({ hideKeyboardOnOpen: true });
    return 'continue';
  },
];
