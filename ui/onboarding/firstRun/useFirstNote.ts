import { useEffect, useRef } from 'react';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { getNavigationData } from '../../app/shell/appTree';
import { forceCloseFlow } from '../../base/onboardingFlow';
import { indexOf } from '../../base/tree';
import { useAnyNavigation, useLatest } from '../../kit';
import { createFirstNote } from './firstNote';

/** Makes the note as soon as the caller is shown. Calls back with nothing if there is none in time. */
export function useFirstNote(title: string, onAnswer: (noteID: string | null) => void): void {
  const navigator = useNavigator();
  const showNoteEditor = useShowNoteEditor();
  const latest = useLatest({ title, onAnswer, showNoteEditor });
  const isLeft = useRef(false);
  useEffect(() => {
    isLeft.current = false;
    // Whoever still looks at the list would only see a note appear that nobody has announced.
    const openLate = (noteID: string) => {
      const { currentRoute } = getNavigationData(navigator.state);
      if (indexOf(navigator.state) === 0 && currentRoute?.name === 'NoteList')
        void latest.current.showNoteEditor(noteID);
    };
    void createFirstNote({ label: latest.current.title, onLate: openLate }).then((noteID) => {
      if (!isLeft.current) latest.current.onAnswer(noteID);
    });
    return () => {
      isLeft.current = true;
    };
  }, [navigator, latest]);
}

/** Ends the first run where it is, and shows the notes. */
export function useLeaveFirstRun(): () => void {
  const { pop } = useAnyNavigation();
  return () => {
    forceCloseFlow();
    pop();
  };
}
