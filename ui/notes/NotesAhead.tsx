import { useEffect, useState } from 'react';
import { notesQuery } from '../data/documents';
import { useHasReminders, useNoteListQueryFilters, useNoteListQuerySorts } from './listQuery';
import { usePaginatedNoteListSubscription } from './usePaginatedNoteListSubscription';

const ASK_AHEAD_FOR_MS = 5000;
/** Asks for the first notes while the screens are still being made, so that the list is drawn with them. */
export function NotesAhead() {
  const [isOver, setIsOver] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsOver(true), ASK_AHEAD_FOR_MS);
    return () => clearTimeout(timer);
  }, []);
  usePaginatedNoteListSubscription(
    notesQuery,
    useNoteListQuerySorts(),
    useNoteListQueryFilters(false),
    undefined,
    isOver,
  );
  useHasReminders();
  return null;
}
