import { useCallback, useContext } from 'react';
import type { Screen } from '../app/navigation/routes';
import { useShowNoteEditor } from '../app/shell/accessors';
import { SplitViewContext } from '../app/split/SplitView';
import { NoteListScreen } from './lists/NoteListScreen';

export const NoteListRoute: Screen = () => {
  const showNoteEditor = useShowNoteEditor();
  const open = useCallback((noteID: string) => void showNoteEditor(noteID), [showNoteEditor]);
  const show = (noteID: string) => void showNoteEditor(noteID, { hideKeyboardOnOpen: true });
  const { isSplitMounted } = useContext(SplitViewContext);
  return <NoteListScreen onOpen={open} onShow={show} isSplitMounted={isSplitMounted} />;
};
NoteListRoute.navigationOptions = { header: null };
