/*
 * Connects the note list to the navigation: a pressed note opens in the editor, and one that the
 * list shows unasked opens with hideKeyboardOnOpen set.
 */
import { useCallback, useContext } from 'react';
import type { Screen } from '../app/navigation/routes';
import { useShowNoteEditor } from '../app/shell/accessors';
import { useBar } from '../app/shell/useBar';
import { SplitViewContext } from '../app/split/SplitView';
import { NoteListScreen } from './lists/NoteListScreen';

export const NoteListRoute: Screen = () => {
  useBar(null);
  const showNoteEditor = useShowNoteEditor();
  // Keeps its identity while showNoteEditor does, so memoized rows that are handed it needn't
  // redraw.
  const open = useCallback((noteID: string) => void showNoteEditor(noteID), [showNoteEditor]);
  const show = (noteID: string) => void showNoteEditor(noteID, { hideKeyboardOnOpen: true });
  const { isSplitMounted } = useContext(SplitViewContext);
  return <NoteListScreen onOpen={open} onShow={show} isSplitMounted={isSplitMounted} />;
};
