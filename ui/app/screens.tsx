/** The screens of other folders as the navigators take them. */
import { useCallback, useContext, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { loadStartedMeasurementKey, type Measurement } from '../data';
import { loadEditorPage, NoteEditor } from '../editor/NoteEditor';
import { type Navigation, useTheme } from '../kit';
import { NoteListScreen } from '../notes/NoteListScreen';
import type { NewNoteParams } from './AppNavigation';
import { useShowNoteEditor } from './accessors';
import type { Screen } from './navigation/routes';
import { SplitViewContext } from './split/SplitView';

/** The first note opens faster when the editor's page is here already. */
const PRELOAD_DELAY = 1500;

export const NoteListRoute: Screen = () => {
  const showNoteEditor = useShowNoteEditor();
  useEffect(() => {
    const timer = setTimeout(() => void loadEditorPage().catch(() => {}), PRELOAD_DELAY);
    return () => clearTimeout(timer);
  }, []);
  const open = useCallback((noteID: string) => void showNoteEditor(noteID), [showNoteEditor]);
  const { isSplitMounted } = useContext(SplitViewContext);
  return <NoteListScreen onOpen={open} isSplitMounted={isSplitMounted} />;
};
NoteListRoute.navigationOptions = { header: null };

const beginningOf = ({ container, tags, label, noteContent }: NewNoteParams) => ({
  ...(container?.id && { container: container.id }),
  ...(tags && { tags }),
  ...(label && { label }),
  ...(noteContent && { noteContent }),
});

export const NoteEditorRoute: Screen = ({ navigation }: { navigation: Navigation }) => {
  const { noteEditor } = useTheme();
  const noteID = navigation.getParam<string>('noteID');
  const newNote = navigation.getParam<NewNoteParams>('newNoteParams');
  /** The note that this editor has made: the route names it from then on, but the editor stays the same. */
  const made = useRef<string>(undefined);
  const given = newNote && noteID === made.current ? undefined : noteID;
  const onCreated = (id: string) => {
    // Not a state: the route may be drawn with its new parameter before a state has changed.
    made.current = id;
    navigation.setParams({ noteID: id });
  };
  /** Each new note has an editor of its own, also where one follows the other in the same place. */
  const [begun, setBegun] = useState({ newNote, count: 0 });
  if (newNote && newNote !== begun.newNote) setBegun({ newNote, count: begun.count + 1 });
  const onWillUpdate = useCallback(
    (save: () => Promise<void>) =>
      navigation.getParam<(callback: typeof save) => void>('setOnWillUpdateNoteEditor')?.(save),
    [navigation],
  );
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
  if (!noteID && !newNote) return <View style={{ flex: 1, backgroundColor: noteEditor.backgroundColor }} />;
  return (
    <NoteEditor
      key={given ?? `new ${begun.count}`}
      noteID={given}
      newNote={newNote && beginningOf(newNote)}
      loadStartedMeasurement={navigation.getParam<Measurement>(loadStartedMeasurementKey)}
      onCreated={onCreated}
      onEditing={onEditing}
      onWillUpdate={onWillUpdate}
      onClose={close}
    />
  );
};
NoteEditorRoute.navigationOptions = { header: null };
