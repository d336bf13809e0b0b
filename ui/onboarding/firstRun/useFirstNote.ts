import { useEffect, useRef } from 'react';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { getNavigationData } from '../../app/shell/appTree';
import { forceCloseFlow } from '../../base/onboardingFlow';
import { indexOf } from '../../base/tree';
import { useAnyNavigation, useLatest } from '../../kit';
import { createFirstNote } from './firstNote';

/** Makes the note and passes it on. If that takes too long, the first run ends here, and the list of notes is shown. */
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
  // Opens the note, since it would otherwise appear in the list without an explanation.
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
