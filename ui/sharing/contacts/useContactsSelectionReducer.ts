import { type Dispatch, useMemo, useReducer } from 'react';
import { profileListQuery, useSubscription } from '../../data';
import { host } from '../../kit';
import {
  type Choosable,
  type Contact,
  type ContactSources,
  contactAt,
  contactOfAddress,
  contactsOfProfiles,
  entriesOf,
  isSameContact,
  MAX_INVITEE_COUNT,
  suggestContacts,
} from './contact';

export type ContactsAction =
  /** Sets the text of the field. In a list of addresses, chooses all that are complete. */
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
  /**
   * Who would get the message now. A complete address in the field counts as chosen. With any other text there nobody would
   * get it, since it may be somebody whose name is still being typed.
   */
  addressedContacts: readonly Contact[];
}

/** Undefined if there is no room for another one. */
function withContact(selected: readonly Contact[], contact: Contact): readonly Contact[] | undefined {
  if (selected.some((chosen) => isSameContact(chosen, contact))) return selected;
  return selected.length < MAX_INVITEE_COUNT ? [...selected, contact] : undefined;
}

export function contactsReducer(choice: Choice, action: ContactsAction, choosable: Choosable): Choice {
  const { selectedContacts } = choice;
  switch (action.type) {
    case 'FilterContacts': {
      const entries = entriesOf(action.value);
      const others: string[] = [];
      let chosen: readonly Contact[] | undefined;
      for (const [i, entry] of entries.entries()) {
        // The last address may still be incomplete, unless it was pasted together with others.
        const contact = chosen || i < entries.length - 1 ? contactAt(choosable, entry) : undefined;
        const more = contact && withContact(chosen ?? selectedContacts, contact);
        if (more) chosen = more;
        else if (entry) others.push(entry);
      }
      return chosen
        ? { filterValue: others.join(', '), selectedContacts: chosen }
        : { ...choice, filterValue: action.value };
    }
    case 'SelectContact': {
      const chosen = withContact(selectedContacts, action.contact);
      return chosen ? { filterValue: '', selectedContacts: chosen } : choice;
    }
    case 'DeselectContact':
      return { ...choice, selectedContacts: selectedContacts.filter(({ id }) => id !== action.id) };
  }
}

/**
 * Whom a person chooses in a field for names and addresses, and who is offered for what stands there.
 * `isOffered` has to stay the same function as long as it gives the same answers.
 */
export function useContactsSelectionReducer(
  { known, addresses, colleagues }: ContactSources,
  isOffered: Choosable['isOffered'],
  selected: readonly Contact[] = [],
): [ContactsSelection, Dispatch<ContactsAction>] {
  const { data: profiles } = useSubscription(profileListQuery);
  const choosable = useMemo<Choosable>(() => {
    const people = contactsOfProfiles(profiles ?? [], { known, addresses, colleagues });
    return { known: people, takesAddresses: addresses, isOffered };
  }, [profiles, known, addresses, colleagues, isOffered]);
  const [choice, dispatch] = useReducer(
    (before: Choice, action: ContactsAction) => contactsReducer(before, action, choosable),
    { filterValue: '', selectedContacts: selected },
  );
  const suggestedContacts = useMemo(
    () => suggestContacts(choosable, choice.selectedContacts, choice.filterValue),
    [choosable, choice],
  );
  const { selectedContacts, filterValue } = choice;
  const written = contactAt(choosable, filterValue);
  const addressedContacts = filterValue.trim()
    ? ((written && withContact(selectedContacts, written)) ?? [])
    : selectedContacts;
  return [{ ...choice, suggestedContacts, addressedContacts }, dispatch];
}

/** Devices that have no choice of contacts show no way to it. */
export const canPickDeviceContacts = (): boolean => host().contacts !== null;
/** Lets the person choose among the device's contacts; call it while a press is handled. Those without an address are left out. */
export async function pickDeviceContacts(): Promise<Contact[]> {
  const picked = (await host().contacts?.pick()) ?? [];
  return picked.flatMap(({ name, emails }) => contactOfAddress(emails[0] ?? '', name) ?? []);
}
