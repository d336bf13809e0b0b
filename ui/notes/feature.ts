import type { NoteEditorParams } from '../app/shell/AppNavigation';
import { useShowNoteList } from '../app/shell/accessors';
import { defineFeature } from '../app/shell/defineFeature';
import type { RouteParams } from '../base/navigation';
import { NoteListQuery, NoteListQueryType } from '../data';
import { I18NTable, translate } from '../i18n';
import { NoteIcon, TrashIcon } from '../kit';

interface NoteListParams {
  /** All notes, when there is none. */
  query?: NoteListQuery;
}
declare module '../base/navigation' {
  interface Routes {
    NoteList: NoteListParams & NoteEditorParams;
    ReminderList: { horizontalPadding?: number };
    /** The list and, on wide windows beside it, a note. */
    NoteEditorDetail: NoteListParams & NoteEditorParams;
  }
}

function useOpenAllNotes() {
  const showNoteList = useShowNoteList();
  return () => showNoteList(NoteListQuery.allNotesQuery());
}
function useOpenTrash() {
  const showNoteList = useShowNoteList();
  return () => showNoteList(NoteListQuery.notesInTrashQuery());
}

const listOf = ({ query }: RouteParams) =>
  (query as NoteListQuery | undefined) ?? NoteListQuery.allNotesQuery();

export default defineFeature({
  routes: {
    NoteList: {
      level: 'main',
      path: 'notes',
      isWarm: true,
      pair: {
        NoteEditorDetail: {
          path: 'note/:id',
          master: () => import('./NoteListRoute').then((file) => file.NoteListRoute),
          detail: () => import('../editor/screen/NoteEditorRoute').then((file) => file.NoteEditorRoute),
        },
      },
    },
    ReminderList: {
      level: 'main',
      getScreen: () => import('./lists/reminders/RemindersTab').then((file) => file.RemindersTab),
    },
  },
  drawer: [
    {
      order: 10,
      route: 'NoteList',
      icon: NoteIcon,
      title: () => translate(I18NTable.Collections, 'allNotes'),
      useOpen: useOpenAllNotes,
      isAt: (params) => listOf(params).type === NoteListQueryType.AllNotes,
    },
    {
      order: 90,
      route: 'NoteList',
      icon: TrashIcon,
      title: () => translate(I18NTable.Collections, 'trash'),
      useOpen: useOpenTrash,
      isAt: (params) => listOf(params).type === NoteListQueryType.Trash,
    },
  ],
});
