/*
 * Gives lists of mixed rows one function that opens a row by its type. The hooks for all
 * destinations run at each render, since they can't be called inside the returned function, which
 * then picks one destination. A type without a case does nothing.
 */
import { createLogger } from '../../../core/logger';
import {
  useShowNotebook,
  useShowNoteEditor,
  useShowNoteList,
  useShowSavedSearchResults,
  useShowSpace,
  useShowTag,
} from '../../app/shell/accessors';
import { NoteListQuery, savedSearchQuery } from '../../data';
import { recordNotebookViewEvent } from '../lists/viewEvent';
import { recordStackViewEvent } from '../organize/notebooks/stackViewEvent';
import { recordSearchEvent, SearchEventEnum } from '../search/events';

const logger = createLogger('ui');

/** From where a container is opened, for the events. */
interface EntryPoints {
  /**
   * Without it, a notebook opens but no view event is recorded.
   */
  notebook?: string;
  stack: string;
}
/** Opens what a row stands for. */
export function useOpenEntry({ notebook, stack }: EntryPoints) {
  const showNotebook = useShowNotebook();
  const showNoteList = useShowNoteList();
  const showTag = useShowTag();
  const showSpace = useShowSpace();
  const showNoteEditor = useShowNoteEditor();
  const showSavedSearchResults = useShowSavedSearchResults();
  // The results screen needs the label and the query, so the search is fetched by its id first. If
  // it isn't found or the fetch fails, nothing opens.
  const showSavedSearch = async (id: string) => {
    try {
      const search = await savedSearchQuery.execute({ id });
      if (search) showSavedSearchResults(id, search.label, search.query);
    } catch (error) {
      logger.debug('Failed to query Saved Search Label.', error);
    }
  };
  return (type: string, id: string, { isPartialNotebook = false } = {}): void => {
    switch (type) {
      case 'Notebook':
        showNotebook(id, isPartialNotebook);
        if (notebook) recordNotebookViewEvent(notebook, id);
        return;
      case 'Stack':
        showNoteList(NoteListQuery.notesInStackQuery(id));
        return recordStackViewEvent(stack);
      case 'Tag':
        return showTag(id);
      case 'Workspace':
        return showSpace(id);
      case 'Note':
        return void showNoteEditor(id);
      case 'SavedSearch':
        // Recorded before the fetch, so it counts even if no results are shown.
        recordSearchEvent(SearchEventEnum.ExecuteSavedSearch);
        return void showSavedSearch(id);
    }
  };
}
