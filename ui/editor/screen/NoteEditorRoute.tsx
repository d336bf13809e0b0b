import { useCallback, useContext, useRef, useState } from 'react';
import { View } from 'react-native';
import { RouteKeyContext, useDidFocusEffect, useNavigationState } from '../../app/navigation/controller';
import type { Screen } from '../../app/navigation/routes';
import { type NewNoteParams, SetOnWillUpdateContext } from '../../app/shell/AppNavigation';
import type { AddOn } from '../../app/shell/addOns';
import { shownNote } from '../../app/shell/appTree';
import { OnboardingContext } from '../../app/shell/later';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { useBar } from '../../app/shell/useBar';
import { SplitViewContext } from '../../app/split/SplitView';
import { SplitViewBarContext } from '../../app/split/SplitViewBar';
import type { NavigationOf } from '../../base/navigation';
import { loadStartedMeasurementKey, type Measurement } from '../../data';
import { host, ModalPresenterContext, NavigationContext, useLatest, useTheme } from '../../kit';
import { registerNoteEditorNativeComponents } from '../bars/register';
import { NoteEditor } from './NoteEditor';
import { NewNoteSteps } from './newNote/NewNoteSteps';

/**
 * On wide windows, the shell draws this panel over the note. It is loaded together with the editor, so that it is there when
 * it is opened.
 */
export { FormattingPanelModal } from '../panels/FormattingPanelModal';

// Before any bar is shown.
registerNoteEditorNativeComponents();

const beginningOf = ({ container, tags, label, noteContent }: NewNoteParams) => ({
  ...(container?.id && { container: container.id }),
  ...(tags && { tags }),
  ...(label && { label }),
  ...(noteContent && { noteContent }),
});

/** Counts the values that need a new editor. */
function useCount(value: unknown): number {
  const [counted, setCounted] = useState({ value, count: 0 });
  if (!value || value === counted.value) return counted.count;
  setCounted({ value, count: counted.count + 1 });
  return counted.count + 1;
}

/** Only the editor in front exists. Others would continue with an old text of the same note. */
export const NoteEditorRoute: Screen = ({ navigation }: { navigation: NavigationOf<'NoteEditor'> }) => {
  useBar(null);
  const { noteEditor } = useTheme();
  const key = useContext(RouteKeyContext);
  const noteID = navigation.getParam('noteID');
  const isShownAbove = useNavigationState((tree) => {
    const shown = shownNote(tree);
    return noteID !== undefined && shown?.key !== key && shown?.params?.noteID === noteID;
  });
  return isShownAbove || !(noteID || navigation.getParam('newNoteParams')) ? (
    <View style={{ flex: 1, backgroundColor: noteEditor.backgroundColor }} />
  ) : (
    <EditorOfRoute navigation={navigation} />
  );
};

function EditorOfRoute({ navigation }: { navigation: NavigationOf<'NoteEditor'> }) {
  const noteID = navigation.getParam('noteID');
  const newNote = navigation.getParam('newNoteParams');
  /** The id of the note that this editor has created. The route contains it from then on, but the editor stays the same. */
  const made = useRef<string>(undefined);
  const given = newNote && noteID === made.current ? undefined : noteID;
  const onCreated = (id: string) => {
    // Don't use a state, which might change later than the route's parameter.
    made.current = id;
    navigation.setParams({ noteID: id });
  };
  const onEditing = useCallback(
    (isNoteInEditState: boolean) => navigation.setParams({ isNoteInEditState }),
    [navigation],
  );
  // The route's own parameters don't include what is drawn over the toolbar, since that isn't restored after a restart.
  const anyNavigation = useLatest(useContext(NavigationContext));
  const setAddOns = useCallback(
    (addonComponents: readonly AddOn[] | undefined) => anyNavigation.current.setParams({ addonComponents }),
    [anyNavigation],
  );
  const begun = useCount(newNote);
  const { isSplitMounted } = useContext(SplitViewContext);
  const { isHorizCompact, setIsDetailFullWidth } = useContext(SplitViewBarContext);
  const showList = isHorizCompact ? () => setIsDetailFullWidth(false) : undefined;
  const { presentComponentAsModal } = useContext(ModalPresenterContext);
  const setOnWillUpdate = useContext(SetOnWillUpdateContext);
  const finish = useRef<() => Promise<void>>(undefined);
  useDidFocusEffect(() => setOnWillUpdate(async () => finish.current?.()));
  const keepFinish = useCallback((callback: () => Promise<void>) => {
    finish.current = callback;
  }, []);
  const shown = given ?? `new ${begun}`;
  const { editorOpenSubject } = useContext(MainStackContext);
  // The keyboard would cover the lesson beside the list.
  const { isAnyAnimationRunningOnlySplitView: isAnythingSaid } = useContext(OnboardingContext);
  const isKeyboardKept = !given && !host().keyboard.isExternal() && isAnythingSaid();
  return (
    <NoteEditor
      key={shown}
      noteID={given}
      newNote={newNote && beginningOf(newNote)}
      isFromWidget={newNote?.createdFromWidget}
      hideKeyboardOnOpen={isKeyboardKept || navigation.getParam('hideKeyboardOnOpen', false)}
      loadStartedMeasurement={navigation.getParam(loadStartedMeasurementKey) as Measurement | undefined}
      onCreated={onCreated}
      onOpen={() => editorOpenSubject.next(shown)}
      initialLocation={newNote?.initialLocation}
      newNoteSteps={given || !newNote ? undefined : new NewNoteSteps(newNote, presentComponentAsModal)}
      onEditing={onEditing}
      onClose={isSplitMounted ? showList : () => navigation.pop()}
      setOnWillUpdate={keepFinish}
      setAddOns={setAddOns}
      searchRequest={navigation.getParam('searchRequest')}
      formattingBarOwner={navigation.getParam('formattingBarOwner')}
    />
  );
}
