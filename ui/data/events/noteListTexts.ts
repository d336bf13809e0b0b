// The texts that events about lists of notes carry.

/** From where a notebook's notes were opened. */
export const NoteListViewNotebookEventEntryPoint = {
  MainNav: 'main-nav>notebook-list>notebook',
  NotebooksKingdom: 'notebook-list>notebook',
  Space: 'space>content-list>notebook',
  NotebookBreadCrumb: 'note>breadcrumb',
  SharedWithMe: 'shared-list>notebook',
} as const;
/**
 * A union of the texts, not of the keys: 'note>breadcrumb' fits, 'NotebookBreadCrumb' doesn't.
 */
export type NoteListViewNotebookEventEntryPoint =
  (typeof NoteListViewNotebookEventEntryPoint)[keyof typeof NoteListViewNotebookEventEntryPoint];

/**
 * Keys and texts differ: `Small` stands for 'view-as-list'. Renaming a key leaves the events as
 * they are, changing a text doesn't.
 */
export const NoteListPreviewTypeEventAction = {
  Small: 'view-as-list',
  Medium: 'view-as-snippet',
  Card: 'view-as-card',
} as const;
export type NoteListPreviewTypeEventAction =
  (typeof NoteListPreviewTypeEventAction)[keyof typeof NoteListPreviewTypeEventAction];

/**
 * On and off have texts of their own, so a caller has to choose by the state that the switch gets.
 */
export const NoteListPreviewEnabledAction = {
  ImagesOn: 'toggle-thumbprint-on',
  ImagesOff: 'toggle-thumbprint-off',
  SnippetOn: 'toggle-snippet-on',
  SnippetOff: 'toggle-snippet-off',
} as const;
export type NoteListPreviewEnabledAction =
  (typeof NoteListPreviewEnabledAction)[keyof typeof NoteListPreviewEnabledAction];
