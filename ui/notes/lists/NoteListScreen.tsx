import { NoteListQueryType } from '../../data';
import { useNavigation } from '../../kit';
import { queryInNavigation } from '../listQuery';
import { AllNotesNoteList } from './AllNotesNoteList';
import { NotebookNoteList } from './NotebookNoteList';
import type { ContainerListProps } from './NoteListFrame';
import { StackNoteList } from './StackNoteList';
import { TagNoteList } from './TagNoteList';
import { TrashNoteList } from './TrashNoteList';

const containerLists = {
  [NoteListQueryType.Notebook]: NotebookNoteList,
  [NoteListQueryType.Tag]: TagNoteList,
  [NoteListQueryType.Stack]: StackNoteList,
};

/** The notes of the place that the screen's parameter `query` names; without one, all of them. */
export function NoteListScreen(list: Omit<ContainerListProps, 'containerId'>) {
  const { type, containerId } = queryInNavigation(useNavigation<'NoteList'>());
  if (type === NoteListQueryType.AllNotes) return <AllNotesNoteList {...list} />;
  if (type === NoteListQueryType.Trash) return <TrashNoteList {...list} />;
  const ContainerList = containerLists[type];
  // Another place begins anew: at its top, and with its own tabs.
  return <ContainerList key={containerId} containerId={containerId ?? ''} {...list} />;
}
