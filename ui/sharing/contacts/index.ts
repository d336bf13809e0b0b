export { type Contact, isSameAddress } from './contact';
export { PersonRow } from './PersonRow';
export { RecipientScreen, useFootStyle } from './RecipientScreen';
export { SuggestionList } from './SuggestionList';
export { useContactsSelectionReducer } from './useContactsSelectionReducer';
