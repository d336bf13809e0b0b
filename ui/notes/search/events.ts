/*
 * Turns the number of a search event into the client event that is recorded. A table gives each
 * event its action, label and ID; recordSearchEvent looks the entry up, joins it with the caller's
 * details and passes it on. An event without an entry leaves a warning in the log and nothing is
 * recorded.
 */
import { createLogger } from '../../../core/logger';
import { recordClientEvent } from '../../data';

const logger = createLogger('search');

/**
 * The table below is typed by these values, so a new member without an entry there fails the type
 * check.
 */
export const SearchEventEnum = {
  FocusSearchInput: 0,
  TypeSearchInput: 1,
  EnterSearchResults: 2,
  ExitSearchResults: 3,
  ExecuteSearch: 4,
  SelectSuggestion: 5,
  OpenSavedSearchOverlay: 6,
  AddSearchFilter: 7,
  ClickTypoCorrection: 8,
  ExecuteSavedSearch: 9,
  CreateSavedSearch: 10,
  DeleteSavedSearch: 11,
  EditSavedSearch: 12,
} as const;
export type SearchEventEnum = (typeof SearchEventEnum)[keyof typeof SearchEventEnum];

/** Action, label and the number under which the event is known. */
const events: Readonly<Record<SearchEventEnum, readonly [action: string, label: string, id: string]>> = {
  [SearchEventEnum.FocusSearchInput]: ['focus-search-bar', 'main-nav>search', '519'],
  [SearchEventEnum.TypeSearchInput]: ['type-search-query', 'main-nav>search', '520'],
  [SearchEventEnum.EnterSearchResults]: ['enter-search-result', 'enter-search-result', '534'],
  [SearchEventEnum.ExitSearchResults]: ['exit-search-result', 'exit-search-result', '535'],
  [SearchEventEnum.ExecuteSearch]: ['execute', 'main-nav>search', '522'],
  [SearchEventEnum.SelectSuggestion]: ['select-search-suggestion-item', 'main-nav>search>suggestion', '521'],
  [SearchEventEnum.OpenSavedSearchOverlay]: ['open-saved-search-overlay', 'note-list>header>overflow', '527'],
  [SearchEventEnum.AddSearchFilter]: ['add-search-filter', 'main-nav>search>add-filter', '532'],
  [SearchEventEnum.ClickTypoCorrection]: ['click-typo-correction', 'note-list>header', '531'],
  [SearchEventEnum.ExecuteSavedSearch]: ['execute', 'main-nav>shortcuts>saved-search', '523'],
  [SearchEventEnum.CreateSavedSearch]: ['create-saved-search', 'saved-search-overlay>save', '528'],
  [SearchEventEnum.DeleteSavedSearch]: ['delete-saved-search', 'note-list>header>overflow', '530'],
  [SearchEventEnum.EditSavedSearch]: ['click-edit-saved-search', 'note-list>header>overflow', '529'],
};

/** Tells what people do with the search. A caller may add to an event, but not change what it is. */
export function recordSearchEvent(event: SearchEventEnum, more: Readonly<Record<string, string>> = {}): void {
  const known = events[event];
  // The types rule this out, but a number that got past them would otherwise fail at the
  // destructuring below.
  if (!known) {
    logger.warn('Search Event does not exist: ', event);
    return;
  }
  const [action, label, id] = known;
  // The order matters: action, label and ID come after `more`, so they win over details of the
  // same name. Executing a typed search and a saved one share the action 'execute', and only label
  // and ID tell them apart.
  recordClientEvent({ category: 'search', ...more, action, label, 'certified-event-id': id });
}
