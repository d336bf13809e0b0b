/*
 * Holds the state of the menu for new notes, a flag for closing its button and a subject for
 * opened notes, and shares them through one context. Opening and closing the menu also records
 * events, so these go through the two functions and not through a bare setter.
 */
import { createContext, type ReactNode, useContext, useMemo, useRef, useState } from 'react';
import { Subject } from 'rxjs';
import { recordClientEvent } from '../../data';
import { useLatest } from '../../kit';
import { NoteCreationLessonsContext } from './later';

/** What the button for new notes, its menu and the editor agree on. */
interface MainStack {
  isNewNoteButtonMenuOpen: boolean;
  /** The label names the button that opened it. */
  openCreationButtonMenu(label: string): void;
  closeCreationButtonMenu(): void;
  isPancakeButtonClosureRequested: boolean;
  setIsPancakeButtonClosureRequested(isRequested: boolean): void;
  /** The editor announces each note whose text is there. */
  editorOpenSubject: Subject<unknown>;
}
export const MainStackContext = createContext<MainStack>({
  isNewNoteButtonMenuOpen: false,
  openCreationButtonMenu() {},
  closeCreationButtonMenu() {},
  isPancakeButtonClosureRequested: false,
  setIsPancakeButtonClosureRequested() {},
  editorOpenSubject: new Subject(),
});

export function MainStackProvider({ children }: { children: ReactNode }) {
  const [isNewNoteButtonMenuOpen, setIsOpen] = useState(false);
  const [isPancakeButtonClosureRequested, setIsPancakeButtonClosureRequested] = useState(false);
  // Kept in a ref because closing needs the label but nothing is drawn from it.
  const openedBy = useRef<string>(undefined);
  const lessons = useLatest(useContext(NoteCreationLessonsContext));
  // Made once, so subscribers keep the same subject for the provider's whole life. The functions
  // would therefore hold on to the first lessons, which is why those are read through
  // `lessons.current`.
  const [constant] = useState(() => ({
    editorOpenSubject: new Subject<unknown>(),
    openCreationButtonMenu(label: string) {
      recordClientEvent({ category: 'note', action: 'expand', label });
      openedBy.current = label;
      lessons.current.tellMenuOpened?.();
      setIsOpen(true);
    },
    closeCreationButtonMenu() {
      const label = openedBy.current;
      // Only a menu that was opened has a label, so closing it twice records a single dismissal.
      if (label !== undefined) recordClientEvent({ category: 'note', action: 'dismiss', label });
      openedBy.current = undefined;
      setIsOpen(false);
    },
  }));
  const value = useMemo(
    () => ({
      ...constant,
      isNewNoteButtonMenuOpen,
      isPancakeButtonClosureRequested,
      setIsPancakeButtonClosureRequested,
    }),
    [constant, isNewNoteButtonMenuOpen, isPancakeButtonClosureRequested],
  );
  return <MainStackContext.Provider value={value}>{children}</MainStackContext.Provider>;
}
