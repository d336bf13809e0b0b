import { QDRS_EMAIL_REGEX, QDRS_MESSAGE_RECIPIENTS_MAX } from '../../../protocol/service/limits';
import { type Answered, includeCompare, type profileListQuery, standardCompare } from '../../data';

/** The most people that one invitation or one chat takes. */
export const MAX_INVITEE_COUNT = QDRS_MESSAGE_RECIPIENTS_MAX;
/** More than anybody reads; typing finds the others. */
const MOST_SUGGESTIONS = 50;

/** A person who can be written to: a profile that the account knows, or an address. */
export interface Contact {
  /** The profile's, or the address in small letters. */
  id: string;
  /** In the form that the service takes for invitations; an address alone has none. */
  profileId?: string;
  email: string;
  name: string;
  photoUrl?: string | null;
}
export type KnownProfile = Answered<typeof profileListQuery>[number];

/** Whom a screen offers. */
export interface ContactSources {
  /** People whom the account knows. */
  known: boolean;
  /** Addresses that are typed, or picked on the device. */
  addresses: boolean;
  /** Of the known people those of the own business, for what others can't be invited to. */
  colleagues: boolean;
}

const address = new RegExp(QDRS_EMAIL_REGEX, 'u');
/** Nothing when the text isn't a whole address. */
export function contactOfAddress(text: string, name?: string): Contact | undefined {
  const email = text.trim();
  return address.test(email) ? { id: email.toLowerCase(), email, name: name?.trim() || email } : undefined;
}

/** Only accounts can be named by their number; an identity's number would be that of another person. */
const accountID = ({ id, rootID }: KnownProfile) =>
  [rootID, id].find((each) => each?.startsWith('Profile:USR:'));

export function contactsOfProfiles(profiles: readonly KnownProfile[], sources: ContactSources): Contact[] {
  const found = new Map<string, Contact>();
  for (const profile of profiles) {
    const { id, label, username, email, photoUrl, status, isSameBusiness } = profile;
    const isWanted = sources.known || (sources.colleagues && isSameBusiness);
    const profileId = accountID(profile) ?? (sources.colleagues ? undefined : id);
    if (!isWanted || !profileId || status === 'INACTIVE') continue;
    const name = label || username || email;
    if (name) found.set(profileId, { id: profileId, profileId, email: email ?? '', name, photoUrl });
  }
  return [...found.values()].sort((a, b) => standardCompare(a.name, b.name));
}

export const isSameAddress = (a: string, b: string) => !!a && a.toLowerCase() === b.toLowerCase();
export const isSameContact = (a: Contact, b: Contact): boolean =>
  a.id === b.id || isSameAddress(a.email, b.email);

/** Who fits what was typed and isn't chosen yet; a whole address comes first, unless it belongs to a known person. */
export function suggestContacts(
  known: readonly Contact[],
  selected: readonly Contact[],
  typed: string,
  takesAddresses: boolean,
): Contact[] {
  const isFree = (contact: Contact) => !selected.some((chosen) => isSameContact(chosen, contact));
  const fitting = known.filter(
    (contact) =>
      isFree(contact) && (includeCompare(contact.name, typed) || includeCompare(contact.email, typed)),
  );
  const own = takesAddresses ? contactOfAddress(typed) : undefined;
  const isNew = own && isFree(own) && !known.some((contact) => isSameContact(contact, own));
  return [...(isNew ? [own] : []), ...fitting].slice(0, MOST_SUGGESTIONS);
}
