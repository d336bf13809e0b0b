export type { Contact } from './contact';
export { PersonRow } from './PersonRow';
export { RecipientScreen } from './RecipientScreen';
export { SuggestionList } from './SuggestionList';
export { useContactsSelectionReducer } from './useContactsSelectionReducer';
export {
  type ContactsAction,
  type ContactsSelection,
  canPickDeviceContacts,
  pickDeviceContacts,
  useContactsSelectionReducer,
} from './useContactsSelectionReducer';
