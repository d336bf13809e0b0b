/** The kinds of what can be found; suggestions name them so. */
export const TSearchResultType = {
  HISTORY: 'HISTORY',
  TEXT: 'TEXT',
  NOTE: 'NOTE',
  NOTEBOOK: 'NOTEBOOK',
  WORKSPACE: 'WORKSPACE',
  TAG: 'TAG',
  AUTHOR: 'AUTHOR',
  CONTAINS: 'CONTAINS',
  STACK: 'STACK',
  MESSAGE: 'MESSAGE',
} as const;
export type TSearchResultType = (typeof TSearchResultType)[keyof typeof TSearchResultType];
