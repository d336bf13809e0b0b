/*
 * Keeps the words of the last search in one reducer state for whatever sits below the provider. A
 * component dispatches the single action with a new list, and readers of the context render again
 * with it.
 */
import { createContext, type Dispatch, type ReactNode, useReducer } from 'react';

export const SearchContextReducerActions = { SetSearchHighlightTerms: 'SetSearchHighlightTerms' } as const;
interface SearchState {
  /** The words of the last search, marked in the rows of notes and in the editor. */
  searchHighlightTerms: readonly string[];
}
interface SearchAction {
  type: (typeof SearchContextReducerActions)[keyof typeof SearchContextReducerActions];
  value: readonly string[];
}
export const initialState: SearchState = { searchHighlightTerms: [] };
const searchContextReducer = (state: SearchState, { type, value }: SearchAction): SearchState =>
  type === SearchContextReducerActions.SetSearchHighlightTerms
    ? { ...state, searchHighlightTerms: value }
    : state;

/**
 * Without a provider above, readers get the empty list and a dispatch that does nothing, so
 * neither throws.
 */
export const SearchContext = createContext<readonly [SearchState, Dispatch<SearchAction>]>([
  initialState,
  () => {},
]);
export const SearchProvider = ({ children }: { children: ReactNode }) => (
  <SearchContext.Provider value={useReducer(searchContextReducer, initialState)}>
    {children}
  </SearchContext.Provider>
);
