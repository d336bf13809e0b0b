import { useEffect, useMemo, useState } from 'react';
import { retry } from 'rxjs';
import { createLogger } from '../../../core/logger';
import {
  type NoteListChildrenCollection,
  notesInStackQuery,
  stackLabelQuery,
  toVelloraObservable,
  useSubscription,
} from '../../data';
import { StackIcon } from '../../kit';
import { sortNotes, useIsStackInShortcuts, useNoteListQuerySorts } from '../listQuery';
import { AllNotesEmptyState } from './EmptyNotes';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';
import { useScreenParam } from './reminderTabs';

const logger = createLogger('ui');
const RETRIES = 3;

/** Keeps what it last had when the data layer fails. */
function useNotebooksInStack(id: string): readonly NoteListChildrenCollection[] | undefined {
  const [notebooks, setNotebooks] = useState<readonly NoteListChildrenCollection[]>();
  useEffect(() => {
    const subscription = toVelloraObservable(notesInStackQuery, { id })
      .pipe(retry(RETRIES))
      .subscribe({
        next: setNotebooks,
        error(error) {
          logger.error('Error subscribing to stacks list', error);
          setNotebooks((last) => last ?? []);
        },
      });
    return () => subscription.unsubscribe();
  }, [id]);
  return notebooks;
}

/** The notes of a stack's notebooks, in the order that the user has chosen for all notes. */
export function StackNoteList({ containerId: id, ...list }: ContainerListProps) {
  const notebooks = useNotebooksInStack(id);
  const sorts = useNoteListQuerySorts();
  const notes = useMemo(
    () =>
      notebooks &&
      sortNotes(
        notebooks.flatMap(({ children }) => children.filter((note) => note != null)),
        sorts,
      ),
    [notebooks, sorts],
  );
  const stack = useSubscription(stackLabelQuery, { id });
  const label = stack.data;
  const isShortcut = useIsStackInShortcuts(id);
  useScreenParam('stackLabel', label);
  return (
    <NoteListFrame
      {...list}
      container={stack}
      noteSubscription={{ loading: false, data: notes }}
      EmptyState={<AllNotesEmptyState />}
      ListHeader={
        <NoteListTitle title={label} count={notes?.length} icon={StackIcon} isShortcut={isShortcut} />
      }
    />
  );
}
