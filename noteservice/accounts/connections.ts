/** Finds out who knows whom: people in the same conversation or business, and people who share something. */
import type { NoteShareRecord, ShareRecord } from '../desk';
import type { Service } from '../service';
import type { UserRecord } from './accounts';
import { businessOf } from './business';

/** The ids of all people whose names and addresses the user may see. */
export function connectedWith({ accounts, people, messages, journal }: Service, user: UserRecord) {
  const self = people.ofUser(user).id;
  const known = new Set<number>([self]);
  const personOf = (userID: number): number[] => {
    const other = people.user(userID);
    return other ? [people.ofUser(other).id] : [];
  };
  for (const { id } of messages.threadsOf(user).identities) known.add(id!);
  const business = businessOf(user);
  if (business)
    for (const other of accounts.all())
      if (other.business?.id === business.id) known.add(people.ofUser(other).id);
  for (const owner of new Set(journal.table<number>('shared').values())) {
    // What others have shared with an address is for whoever confirms it.
    if (user.isUnconfirmed && owner !== user.id) continue;
    const groups = new Map<string, Set<number>>();
    const join = (guid: string, person: number, sharer: number) => {
      const group = groups.get(guid) ?? new Set(personOf(owner));
      groups.set(guid, group.add(person));
      for (const id of personOf(sharer)) group.add(id);
    };
    for (const { notebookGuid, person, sharer } of journal.table<ShareRecord>(`share:${owner}`).values())
      join(notebookGuid, person, sharer);
    for (const { noteGuid, person, sharer } of journal.table<NoteShareRecord>(`noteShare:${owner}`).values())
      join(noteGuid, person, sharer);
    for (const group of groups.values()) if (group.has(self)) for (const id of group) known.add(id);
  }
  return known;
}
