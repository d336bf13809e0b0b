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
/** Nothing when the text isn't a whole address, bare or as mail programs write it: Lena Moor <lena@example.org>. */
export function contactOfAddress(text: string, name?: string): Contact | undefined {
  const [, nameBefore, inBrackets] = /^([^<>]*)<([^<>]*)>$/.exec(text.trim()) ?? [];
  const email = (inBrackets ?? text).trim();
  const called = (name ?? nameBefore)?.replaceAll('"', '').trim();
  return address.test(email) ? { id: email.toLowerCase(), email, name: called || email } : undefined;
}

/** The entries of a list of people. A blank belongs to a name, but ends an address. */
export const entriesOf = (typed: string): string[] =>
  typed
    .replace(/(@\S+)\s/g, '$1,')
    .split(/[,;]/)
    .map((entry) => entry.trim());

/** Only accounts can be named by their number; an identity's number would be that of another person. */
const accountID = ({ id, rootID }: KnownProfile) =>
  [rootID, id].find((each) => each?.startsWith('Profile:USR:'));

export function contactsOfProfiles(profiles: readonly KnownProfile[], sources: ContactSources): Contact[] {
  const people = new Map<string, KnownProfile>();
  for (const profile of profiles) {
    const profileId = accountID(profile) ?? (sources.colleagues ? undefined : profile.id);
    // An address of theirs may have no name, and doesn't know that they have left.
    if (profileId && people.get(profileId)?.id !== profileId) people.set(profileId, profile);
  }
  return [...people]
    .flatMap(([profileId, { label, username, email, photoUrl, status, isSameBusiness }]) => {
      const isWanted = sources.known || (sources.colleagues && isSameBusiness);
      const name = label || username || email;
      if (!isWanted || !name || status === 'INACTIVE') return [];
      return { id: profileId, profileId, email: email ?? '', name, photoUrl };
    })
    .sort((a, b) => standardCompare(a.name, b.name));
}

export const isSameAddress = (a: string, b: string) => !!a && a.toLowerCase() === b.toLowerCase();
export const isSameContact = (a: Contact, b: Contact): boolean =>
  a.id === b.id || isSameAddress(a.email, b.email);

/** Who can be chosen on a screen. */
export interface Choosable {
  known: readonly Contact[];
  takesAddresses: boolean;
  /** Says no about those who are in already, for instance. */
  isOffered(contact: Contact): boolean;
}

/** The person with that address, unless it isn't whole or can't be chosen. */
export function contactAt({ known, takesAddresses, isOffered }: Choosable, text: string) {
  const typed = contactOfAddress(text);
  const person = typed && known.find(({ email }) => isSameAddress(email, typed.email));
  const contact = person ?? (takesAddresses ? typed : undefined);
  return contact && isOffered(contact) ? contact : undefined;
}

/** Who fits what was typed and isn't chosen yet; the owner of a whole address comes first. */
export function suggestContacts(
  choosable: Choosable,
  selected: readonly Contact[],
  typed: string,
): Contact[] {
  const addressed = contactAt(choosable, typed);
  const fitting = choosable.known.filter(
    (contact) =>
      contact !== addressed &&
      choosable.isOffered(contact) &&
      (includeCompare(contact.name, typed) || includeCompare(contact.email, typed)),
  );
  return [...(addressed ? [addressed] : []), ...fitting]
    .filter((contact) => !selected.some((chosen) => isSameContact(chosen, contact)))
    .slice(0, MOST_SUGGESTIONS);
}
