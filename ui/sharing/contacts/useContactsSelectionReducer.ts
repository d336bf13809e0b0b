import { type Dispatch, useMemo, useReducer } from 'react';
import { profileListQuery, useSubscription } from '../../data';
import { host } from '../../kit';
import {
  type Contact,
  type ContactSources,
  contactOfAddress,
  contactsOfProfiles,
  isSameAddress,
  isSameContact,
  MAX_INVITEE_COUNT,
  suggestContacts,
} from './contact';

export type ContactsAction =
  | { type: 'FilterContacts'; value: string }
  /** Empties the filter, too. */
  | { type: 'SelectContact'; contact: Contact }
  | { type: 'DeselectContact'; id: string };

interface Choice {
  /** What stands in the field. */
  filterValue: string;
  selectedContacts: readonly Contact[];
}
export interface ContactsSelection extends Choice {
  suggestedContacts: readonly Contact[];
}

export function contactsReducer(choice: Choice, action: ContactsAction): Choice {
  const { selectedContacts } = choice;
  switch (action.type) {
    case 'FilterContacts':
      return { ...choice, filterValue: action.value };
    case 'SelectContact': {
      const { contact } = action;
      const isThere = selectedContacts.some((chosen) => isSameContact(chosen, contact));
      if (isThere) return { ...choice, filterValue: '' };
      if (selectedContacts.length >= MAX_INVITEE_COUNT) return choice;
      return { filterValue: '', selectedContacts: [...selectedContacts, contact] };
    }
    case 'DeselectContact':
      return { ...choice, selectedContacts: selectedContacts.filter(({ id }) => id !== action.id) };
  }
}

/**
 * Who gets what is sent now. A whole address in the field counts as chosen; anything else there may be somebody who is still
 * being written down, so that nobody gets it.
 */
export function addressedContacts(choice: Choice, offered: readonly Contact[]): readonly Contact[] {
  const typed = choice.filterValue.trim();
  const contact = [...choice.selectedContacts, ...offered].find(({ email }) => isSameAddress(email, typed));
  const now = contact ? contactsReducer(choice, { type: 'SelectContact', contact }) : choice;
  return now.filterValue.trim() ? [] : now.selectedContacts;
}

/** Whom a person chooses in a field for names and addresses, and who is offered for what stands there. */
export function useContactsSelectionReducer(
  { known, addresses, colleagues }: ContactSources,
  selected: readonly Contact[] = [],
): [ContactsSelection, Dispatch<ContactsAction>] {
  const [choice, dispatch] = useReducer(contactsReducer, { filterValue: '', selectedContacts: selected });
  const { data: profiles } = useSubscription(profileListQuery);
  const people = useMemo(
    () => contactsOfProfiles(profiles ?? [], { known, addresses, colleagues }),
    [profiles, known, addresses, colleagues],
  );
  const suggestedContacts = useMemo(
    () => suggestContacts(people, choice.selectedContacts, choice.filterValue, addresses),
    [people, choice, addresses],
  );
  return [{ ...choice, suggestedContacts }, dispatch];
}

/** Devices that have no choice of contacts show no way to it. */
export const canPickDeviceContacts = (): boolean => host().contacts !== null;
/** Lets the person choose among the device's contacts; call it while a press is handled. Those without an address are left out. */
export async function pickDeviceContacts(): Promise<Contact[]> {
  const picked = (await host().contacts?.pick()) ?? [];
  return picked.flatMap(({ name, emails }) => contactOfAddress(emails[0] ?? '', name) ?? []);
}
