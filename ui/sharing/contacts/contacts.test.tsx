/*
 * Checks who is offered, who fits a typed text and what the reducer makes of a text in the field.
 * One set of profiles runs through all of it: `contactsOfProfiles` turns it into people, of whom
 * Tomasz is already chosen when the later tests start.
 */
import { expect, test } from 'vitest';
import {
  type Contact,
  contactOfAddress,
  contactsOfProfiles,
  type KnownProfile,
  suggestContacts,
} from './contact';
import { contactsReducer } from './useContactsSelectionReducer';

/**
 * Unless `more` says otherwise, the profile is its own root, active and of another business.
 */
const profile = (id: string, label: string, more: Partial<KnownProfile> = {}) =>
  ({
    id,
    rootID: id,
    label,
    email: `${label}@example.com`,
    status: null,
    isSameBusiness: false,
    ...more,
  }) as KnownProfile;
/**
 * The last two have the same root as Gone and Tomasz. The account's own profile has to win there:
 * otherwise Gone would come back without the status that hides him.
 */
const everybody = [
  profile('Profile:USR:2', 'Tomasz', { isSameBusiness: true }),
  profile('Profile:USR:1', 'Ann'),
  profile('Profile:IDN:1', 'Hanne', { isSameBusiness: true, rootID: 'Profile:USR:3' }),
  profile('Profile:IDN:9', 'Stranger', { isSameBusiness: true }),
  profile('Profile:USR:4', 'Gone', { isSameBusiness: true, status: 'INACTIVE' }),
  // The addresses of two of them.
  profile('Profile:IDN:4', 'gone@example.com', { isSameBusiness: true, rootID: 'Profile:USR:4' }),
  profile('Profile:IDN:5', 'tomasz@example.com', { isSameBusiness: true, rootID: 'Profile:USR:2' }),
];

// The ids come in the order of the names, so Hanne's stands before Tomasz's. Hanne is listed under
// her root's id. Stranger has no account id and so is missing among the colleagues.
test.each([
  // The number of an identity would invite somebody else into a space.
  [{ known: false, addresses: false, colleagues: true }, ['Profile:USR:3', 'Profile:USR:2']],
  [
    { known: true, addresses: true, colleagues: false },
    ['Profile:USR:1', 'Profile:USR:3', 'Profile:IDN:9', 'Profile:USR:2'],
  ],
])('who is offered with %o', (sources, ids) => {
  expect(contactsOfProfiles(everybody, sources).map(({ profileId }) => profileId)).toEqual(ids);
});

const people = contactsOfProfiles(everybody, { known: true, addresses: true, colleagues: false });
const everyone = { known: people, takesAddresses: true, isOffered: () => true };
const chosen = people.filter(({ name }) => name === 'Tomasz');
// Tomasz is chosen already and therefore doesn't appear in any result, whether his name or his
// address is typed.
test.each([
  ['', true, ['Ann', 'Hanne', 'Stranger']],
  ['tomasz', true, []],
  ['maren@school.example', true, ['maren@school.example']],
  ['maren@school.example', false, []],
  ['maren@school', true, []],
  // Somebody who is known isn't offered a second time as an address.
  ['ANN@example.com', true, ['Ann']],
  ['TOMASZ@example.com', true, []],
])('for "%s" with addresses %s', (typed, takesAddresses, names) => {
  expect(suggestContacts({ ...everyone, takesAddresses }, chosen, typed).map(({ name }) => name)).toEqual(
    names,
  );
});

test('nobody is chosen twice, under whichever name', () => {
  const start = { filterValue: 'tom', selectedContacts: chosen as readonly Contact[] };
  const again = contactOfAddress('Tomasz@Example.com', 'My Tom')!;
  expect(contactsReducer(start, { type: 'SelectContact', contact: again }, everyone)).toEqual({
    filterValue: '',
    selectedContacts: chosen,
  });
});

test.each([
  ['lena@example.org', [], 'lena@example.org'],
  ['lena@example.org,', ['lena@example.org'], ''],
  ['lena@example.org;', ['lena@example.org'], ''],
  ['lena@example.org ', ['lena@example.org'], ''],
  // A name may go on, and the address behind it isn't finished.
  ['Lena ', [], 'Lena '],
  ['Lena, lena@example.o', [], 'Lena, lena@example.o'],
  // Who is known is invited as that person.
  ['ann@example.com,', ['Ann'], ''],
  ['tomasz@example.com,', [], ''],
  ['Lena Moor <lena@example.org>, "Ben" <ben@example.org>', ['Lena Moor', 'Ben'], ''],
  ['lena@example.org Maren K.; ann@example.com', ['lena@example.org', 'Ann'], 'Maren K.'],
  ['member@example.com, lena@example.org, ', ['lena@example.org'], 'member@example.com'],
])('of "%s" in the field, %j are chosen and "%s" stays', (value, names, filterValue) => {
  const start = { filterValue: '', selectedContacts: chosen };
  // Stands for a screen that turns somebody down: such an address stays in the field as text.
  const choosable = { ...everyone, isOffered: ({ email }: Contact) => !email.startsWith('member') };
  const after = contactsReducer(start, { type: 'FilterContacts', value }, choosable);
  // The first one is Tomasz, who was chosen from the start.
  expect(after.selectedContacts.slice(1).map(({ name }) => name)).toEqual(names);
  expect(after.filterValue).toBe(filterValue);
});
