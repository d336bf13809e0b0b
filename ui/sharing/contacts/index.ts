export {
  type Contact,
  type ContactSources,
  contactOfAddress,
  isSameContact,
  MAX_INVITEE_COUNT,
} from './contact';
export { PersonRow } from './PersonRow';
export { RecipientField } from './RecipientField';
export { SuggestionList } from './SuggestionList';
export {
  type ContactsAction,
  type ContactsSelection,
  canPickDeviceContacts,
  pickDeviceContacts,
  useContactsSelectionReducer,
} from './useContactsSelectionReducer';
