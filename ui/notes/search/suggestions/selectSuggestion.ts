/*
 * Carries out the press on a suggestion. The choice is recorded first, then filterOf tries to make
 * a filter of the item. If there is one, it goes to addFilter and nothing else happens; otherwise
 * the keyboard is dismissed and the item is opened, or run again if it is a recent search.
 */
import { Keyboard } from 'react-native';
import type { AppNavigation } from '../../../app/shell/AppNavigation';
import type { Navigation } from '../../../base/navigation';
import { NoteListQuery } from '../../../data';
import { recordSearchEvent, SearchEventEnum } from '../events';
import type { SearchFilter } from '../grammar';
import { getContainsFilterTitle } from '../grammar/contains';
import type { SearchSuggestionItemType, SuggestionItem } from './sections';

export type AddFilter = (
  filter: SearchFilter,
  searchSessionID: string,
  itemType: SearchSuggestionItemType,
  isSuggested: true,
) => void;

/** Stands before the account's number in a person's id. */
const PROFILE_PREFIX = 'Profile:USR:';

function filterOf({ itemType, title, objectGuid, searchFilter }: SuggestionItem): SearchFilter | undefined {
  switch (itemType) {
    case 'tag':
      return { label: title, icon: 'tag', query: `tagGuid:${objectGuid}` };
    case 'author': {
      // Cuts by length without looking at the text, so the id must start with the prefix:
      // "Profile:USR:42" gives "creatorID:42". The whole id is kept as profileID.
      const query = `creatorID:${objectGuid.slice(PROFILE_PREFIX.length)}`;
      return { label: title, icon: 'person', query, profileID: objectGuid };
    }
    case 'notebookFilter':
      return { label: title, icon: 'notebook', query: `nbGuid:${objectGuid}` };
    case 'workspaceFilter':
      return { label: title, icon: 'space', query: `spaceGuid:${objectGuid}` };
    case 'contains':
      return { label: getContainsFilterTitle(searchFilter), icon: 'contains', query: searchFilter };
    // Types that are opened or run instead of added end up here, and undefined sends the caller on
    // to navigation.
    default:
      return undefined;
  }
}

/** Goes to what was picked, or narrows the search down by it. */
export function selectSuggestion(
  item: SuggestionItem,
  showNoteEditor: AppNavigation['showNoteEditor'],
  navigation: Pick<Navigation, 'getParam' | 'push' | 'setParams'>,
  addFilter: AddFilter,
  { searchSessionID, searchText }: { searchSessionID: string; searchText: string },
): void {
  const { itemType, objectGuid, title } = item;
  // Comes before the branches, so that added filters and opened places are both recorded. The rank
  // counts from 0 within the section, not across the list.
  recordSearchEvent(SearchEventEnum.SelectSuggestion, {
    'search-session-id': searchSessionID,
    'search-suggestion-type': itemType,
    'search-suggestion-rank': String(item.listIndex),
    'search-char-length': String(searchText.length),
    // The id of a recent search is its words.
    'note-guid': itemType === 'recentSearch' ? '' : objectGuid,
  });
  const filter = filterOf(item);
  // Returns before the keyboard is dismissed, so adding a filter doesn't close it here.
  if (filter) return addFilter(filter, searchSessionID, itemType, true);
  // An item type that matches none of the branches below has no effect beyond this.
  Keyboard.dismiss();
  if (itemType === 'note')
    void showNoteEditor(objectGuid, { searchRequest: navigation.getParam('searchRequest', '') });
  else if (itemType === 'notebook')
    navigation.push('NoteList', {
      query: NoteListQuery.notesInNotebookQuery(objectGuid),
      isBackButtonVisible: true,
    });
  else if (itemType === 'workspace') navigation.push('Space', { id: objectGuid });
  else if (itemType === 'recentSearch')
    navigation.setParams({
      searchRequest: title,
      performSearch: true,
      suggestedFilter: null,
      savedSearch: null,
    });
}
