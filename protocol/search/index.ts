export { foldAccentedWords, foldWords, holdsWords, NAME_END, NAME_START } from '../../core/words';
export { contentsOf, isFileContent } from './contents';
export { type TimeRange, timeRangeOf } from './dates';
export { isSearchPrefix, SearchPrefix } from './prefixes';
export { TSearchResultType } from './resultTypes';
export { markedWordsOf, plainWordsOf, type SearchTerms, termsOf } from './terms';
export {
  hasValidAny,
  type SearchToken,
  sanitizeQuotes,
  searchFilterFor,
  tokensOf,
  withOpenWords,
  writeToken,
} from './tokens';
