export { type LogRequestArgs, sendLogRequest } from './log';
export { onlineMessageSearch } from './messages';
export {
  onlineSearch,
  onlineSuggest,
  type SearchArgs,
  type SearchResult,
  type SuggestArgs,
  type SuggestResult,
} from './notes';
export { onlineRelatedWithExArgs, onlineSearchEx } from './searchEx';
