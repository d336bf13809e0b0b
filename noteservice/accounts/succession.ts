/**
 * Finds a successor when the last manager of a notebook or space leaves it, or leaves the business. Otherwise nobody there
 * could share it, change it or even see it any more. The successor is the colleague who has been able to write there for the
 * longest time, else an administrator, else the first reader.
 */
import { TBusinessUserRole, TSharedNotebookPrivilegeLevel } from '../../protocol/service';
import { Desk, Level, levelOfShare, type ShareRecord, type SpaceRecord } from '../desk';
import type { Library, NotebookRecord, NoteRecord } from '../library';
import type { Service } from '../service';
import { renewOffers } from '../sharing/news';
import { appoint } from '../sharing/spaces';
import type { UserRecord } from './accounts';
import { businessOf } from './business';

const membershipOf = (user: UserRecord | null | undefined) =>
  user && !user.vaultOf ? businessOf(user) : undefined;

export function followColleagues(service: Service): void {
  const { journal, accounts } = service;
  journal.follow((changes) => {
    // When somebody leaves a notebook, only people from outside the business may be left there.
    const shared = changes.flatMap(([table]) => /^share:-(\d+)$/.exec(table)?.[1] ?? []);
    const businesses = new Set(shared.map(Number));
    for (const key of new Set(changes.filter(([table]) => table === 'users').map(([, id]) => id))) {
      const former = journal.former<UserRecord>('users', key);
      const now = accounts.byID(Number(key));
      const [left, joined] = [membershipOf(former), membershipOf(now)];
      if (left?.id !== joined?.id) {
        const shared = journal.table<number>('shared');
        const isOfEither = (guid: string) =>
          [left, joined].some((one) => one && shared.get(guid) === -one.id);
        renewOffers(journal, Number(key), isOfEither);
      }
      if (left && left.id !== joined?.id) {
        endAddresses(service.library(-left.id), former!);
        businesses.add(left.id);
      }
      // There may have been nobody yet who could take over.
      if (joined && left?.role !== joined.role) businesses.add(joined.id);
    }
    for (const id of businesses) handOn(service, id);
  });
}

/**
 * Ends the public addresses of somebody who has left. Otherwise the notes would be public again if that person came back.
 */
function endAddresses(library: Library, { id }: UserRecord): void {
  for (const note of [...library.table<NoteRecord>('note').values()])
    if (note.publicKey && note.publishedBy === id) library.putNote({ ...note, publicKey: null });
}

interface Member {
  user: UserRecord;
  level: number;
  since: number;
}
function handOn(service: Service, businessID: number): void {
  const { accounts, people } = service;
  const library = service.library(-businessID);
  const deskOf = (user: UserRecord) => new Desk(library, user, user.business!.vaultUserID, people, null);
  const colleagues = new Map(
    accounts
      .all()
      .filter((user) => !user.vaultOf && businessOf(user)?.id === businessID)
      .map((user) => [user.id, user]),
  );
  const admin = [...colleagues.values()].find(({ business }) => business!.role === TBusinessUserRole.ADMIN);
  /** Who takes over. Nobody if there is still a manager. */
  const heirOf = (members: readonly Member[]): UserRecord | undefined => {
    if (members.some(({ level }) => level >= Level.MANAGE)) return undefined;
    const inOrder = members.toSorted((a, b) => a.since - b.since);
    return inOrder.find(({ level }) => level >= Level.EDIT)?.user ?? admin ?? inOrder[0]?.user;
  };

  for (const space of [...library.table<SpaceRecord>('workspace').values()]) {
    const members = Object.entries(space.members).flatMap(([id, { privilege, created }]) => {
      const user = colleagues.get(Number(id));
      return user ? { user, level: privilege, since: created } : [];
    });
    const heir = heirOf(members);
    if (heir) appoint(deskOf(heir), space, heir.id);
  }
  const readers = new Map<string, Member[]>();
  for (const share of library.table<ShareRecord>('share').values()) {
    const user = colleagues.get(people.userOf(people.known(share.person))?.id ?? 0);
    const known = readers.get(share.notebookGuid) ?? [];
    if (user) known.push({ user, level: levelOfShare(share), since: share.created });
    readers.set(share.notebookGuid, known);
  }
  for (const notebook of [...library.table<NotebookRecord>('notebook').values()]) {
    const { guid, workspaceGuid, published } = notebook;
    const members = readers.get(guid!) ?? [];
    // Nobody misses an empty notebook.
    if (workspaceGuid || !(members.length || published || library.notesIn(guid!).length)) continue;
    const heir = heirOf(members);
    if (!heir) continue;
    library.putNotebook({ ...notebook, keeper: heir.id });
    deskOf(heir).share(guid!, people.ofUser(heir).id, TSharedNotebookPrivilegeLevel.FULL_ACCESS);
  }
}
