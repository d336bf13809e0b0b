/** Screens of other folders, fetched when they are first shown. */
import { notHereYet } from './NotHereYet';
import type { GetScreen } from './navigation/routes';

export const NoteListScreen: GetScreen = notHereYet.getScreen!;
export const NoteEditor: GetScreen = notHereYet.getScreen!;
