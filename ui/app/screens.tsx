/** The screens of other folders as the navigators take them. */
import { useCallback, useContext, useState } from 'react';
import { View } from 'react-native';
import { NoteEditor } from '../editor/NoteEditor';
import { type Navigation, useTheme } from '../kit';
import { NoteListScreen } from '../notes/NoteListScreen';
import type { NewNoteParams } from './AppNavigation';
import { useShowNoteEditor } from './accessors';
import type { Screen } from './navigation/routes';
import { SplitViewContext } from './split/SplitView';

export const NoteListRoute: Screen = () => {
  const showNoteEditor = useShowNoteEditor();
  const open = useCallback((noteID: string) => void showNoteEditor(noteID), [showNoteEditor]);
  const { isSplitMounted } = useContext(SplitViewContext);
  return <NoteListScreen onOpen={open} isSplitMounted={isSplitMounted} />;
};
NoteListRoute.navigationOptions = { header: null };

/**
 * Keeps the fields that have a value and reduces the container to its ID: { container: { id:
 * 'usual' }, label: '' } becomes { container: 'usual' }. An empty tags array still passes.
 */
const beginningOf = ({ container, tags, label, noteContent }: NewNoteParams) => ({
  ...(container?.id && { container: container.id }),
  ...(tags && { tags }),
  ...(label && { label }),
  ...(noteContent && { noteContent }),
});

/**
 * Shows the route's note, a new one, or an empty coloured area when the route names neither. What
 * the editor reports goes back into the route's parameters.
 */
export const NoteEditorRoute: Screen = ({ navigation }: { navigation: Navigation }) => {
  const { noteEditor } = useTheme();
  const noteID = navigation.getParam<string>('noteID');
  const newNote = navigation.getParam<NewNoteParams>('newNoteParams');
  /** The note that this editor has made: the route names it from then on, but the editor stays the same. */
  const [made, setMade] = useState<string>();
  // Begun as new, the route has no ID and the key is 'new'. After onCreated('n1') both noteID and
  // made are 'n1', so given is still undefined and the editor isn't mounted again. Opening 'old'
  // next changes the key and mounts another.
  const given = noteID === made ? undefined : noteID;
  const onCreated = (id: string) => {
    setMade(id);
    navigation.setParams({ noteID: id });
  };
  const onEditing = useCallback(
    (isNoteInEditState: boolean) => navigation.setParams({ isNoteInEditState }),
    [navigation],
  );
  const { isSplitMounted } = useContext(SplitViewContext);
  // Beside a list there is no screen to leave: the place is empty again.
  const close = () =>
    isSplitMounted
      ? navigation.setParams({ noteID: undefined, newNoteParams: undefined, isNoteInEditState: false })
      : navigation.pop();
  // Stands after the hooks, since React needs them to run in the same order on each render.
  if (!noteID && !newNote) return <View style={{ flex: 1, backgroundColor: noteEditor.backgroundColor }} />;
  return (
    <NoteEditor
      key={given ?? 'new'}
      noteID={given}
      newNote={newNote && beginningOf(newNote)}
      onCreated={onCreated}
      onEditing={onEditing}
      onClose={close}
    />
  );
};
NoteEditorRoute.navigationOptions = { header: null };
