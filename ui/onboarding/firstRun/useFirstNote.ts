import { useEffect, useRef } from 'react';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { getNavigationData } from '../../app/shell/appTree';
import { forceCloseFlow } from '../../base/onboardingFlow';
import { indexOf } from '../../base/tree';
import { useAnyNavigation, useLatest } from '../../kit';
import { createFirstNote } from './firstNote';

/** Makes the note and hands it on. If there is none in time, the first run ends where it is, and the notes are shown. */
export function useFirstNote(onMade: (noteID: string) => void): (title: string) => Promise<void> {
  const navigator = useNavigator();
  const { pop } = useAnyNavigation();
  const showNoteEditor = useLatest(useShowNoteEditor());
  const latest = useLatest(onMade);
  const isLeft = useRef(false);
  useEffect(() => {
    isLeft.current = false;
    return () => {
      isLeft.current = true;
    };
  }, []);
  // Opened, since it would otherwise appear in the list without an explanation.
  const openLate = (noteID: string) => {
    const { currentRoute } = getNavigationData(navigator.state);
    if (indexOf(navigator.state) === 0 && currentRoute?.name === 'NoteList')
      void showNoteEditor.current(noteID);
  };
  return async (title) => {
    const noteID = await createFirstNote({ label: title, onLate: openLate });
    if (isLeft.current) return;
    if (noteID) return latest.current(noteID);
    forceCloseFlow();
    pop();
  };
}
