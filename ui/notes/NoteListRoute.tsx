import { useCallback, useContext } from 'react';
import type { Screen } from '../app/navigation/routes';
import { useShowNoteEditor } from '../app/shell/accessors';
import { SplitViewContext } from '../app/split/SplitView';
import type { NavigationOf } from '../base/navigation';
import { NoteListScreen } from './NoteListScreen';
import { TagNoteList } from './TagNoteList';

export const NoteListRoute: Screen = ({ navigation }: { navigation: NavigationOf<'NoteList'> }) => {
  const showNoteEditor = useShowNoteEditor();
  const open = useCallback((noteID: string) => void showNoteEditor(noteID), [showNoteEditor]);
  const show = (noteID: string) => void showNoteEditor(noteID, { hideKeyboardOnOpen: true });
  const { isSplitMounted } = useContext(SplitViewContext);
  const container = navigation.getParam('query')?.container;
  if (container?.type === 'Tag')
    return <TagNoteList tagID={container.id} onOpen={open} isSplitMounted={isSplitMounted} />;
  return <NoteListScreen onOpen={open} onShow={show} isSplitMounted={isSplitMounted} />;
};
NoteListRoute.navigationOptions = { header: null };
