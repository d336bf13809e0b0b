/** What can stand before the colon of a token that narrows a search. */
export const SearchPrefix = {
  NOTEBOOK: 'notebook',
  NOTEBOOK_GUID: 'nbGuid',
  STACK: 'stack',
  SPACE: 'space',
  SPACE_GUID: 'spaceGuid',
  TAG: 'tag',
  TAG_GUID: 'tagGuid',
  AUTHOR: 'author',
  CREATOR: 'creatorID',
  SHARED_BY: 'sharedBy',
  TITLE: 'intitle',
  CONTAINS: 'contains',
  RESOURCE: 'resource',
  SOURCE: 'source',
  CREATED: 'created',
  UPDATED: 'updated',
  REMINDER_ORDER: 'reminderOrder',
  REMINDER_TIME: 'reminderTime',
  REMINDER_DONE_TIME: 'reminderDoneTime',
  IN_TRASH: 'intrash',
} as const;
export type SearchPrefix = (typeof SearchPrefix)[keyof typeof SearchPrefix];

const all = new Set<string>(Object.values(SearchPrefix));
/** Any other is a part of a word: an address has a colon, too. */
export const isSearchPrefix = (prefix: string): prefix is SearchPrefix => all.has(prefix);
