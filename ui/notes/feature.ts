import type { NoteEditorParams } from '../app/shell/AppNavigation';
import { defineFeature } from '../app/shell/defineFeature';
import type { NoteListQuery } from '../data';

interface NoteListParams {
  /** All notes, when there is none. */
  query?: NoteListQuery;
  /** The opener has recorded an event of its own. */
  viewEvent?: object;
  /** For the bar, set by the screen itself. */
  notebookLabel?: string;
  stackLabel?: string;
  tagLabel?: string;
  hasReminders?: boolean;
}
declare module '../base/navigation' {
  interface Routes {
    NoteList: NoteListParams & NoteEditorParams;
    /** Its tabs begin below the first letter of the title. */
    ReminderList: { horizontalPadding?: number };
    SharedWithMeList: { isBackButtonVisible?: boolean };
    /** The list and, on wide windows beside it, a note. */
    NoteEditorDetail: NoteListParams & NoteEditorParams;
  }
}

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
    SharedWithMeList: {
      level: 'main',
      path: 'sharedWithMe',
      getScreen: () => import('./lists/shared/SharedWithMeList').then((file) => file.SharedWithMeList),
    },
    ReminderList: {
      level: 'main',
      params: { horizontalPadding: 16 },
      getScreen: () => import('./lists/reminders/RemindersTab').then((file) => file.RemindersTab),
    },
  },
});
