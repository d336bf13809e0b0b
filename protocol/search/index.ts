export { contentsOf } from './contents';
export { isSearchPrefix, SearchPrefix } from './prefixes';
export { TSearchResultType } from './resultTypes';
export {
  hasValidAny,
  type SearchToken,
  sanitizeQuotes,
  searchFilterFor,
  tokensOf,
  writeToken,
} from './tokens';
export { foldWords, holdsWords } from './words';
