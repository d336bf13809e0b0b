export { contentsOf, isFileContent } from './contents';
export { type TimeRange, timeRangeOf } from './dates';
export { isSearchPrefix, SearchPrefix } from './prefixes';
export { TSearchResultType } from './resultTypes';
export { plainWordsOf, type SearchTerms, termsOf } from './terms';
export {
  hasValidAny,
  type SearchToken,
  sanitizeQuotes,
  searchFilterFor,
  tokensOf,
  withOpenWords,
  writeToken,
} from './tokens';
export { foldAccentedWords, foldWords, holdsWords, NAME_END, NAME_START } from './words';
