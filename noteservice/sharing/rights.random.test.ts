/*
 * Plays random sharing calls against the library of one business and checks the stored state after
 * each step. Every seed gets its own service with an administrator, three further members and a
 * guest who stays outside the business. A step either lets a member leave or come back, or passes
 * one call from `anyCall` to the note store, with a desk built for that user. `faultsIn` then
 * reads the library's tables directly, so it judges what was stored and not what the calls
 * returned. Calls may be refused, but an error of another type ends the test.
 */
import { expect, test } from 'vitest';
import { type Chance, chanceOf } from '../../core/chance';
import { isEqual } from '../../core/immutable';
import {
  QDRSNotFoundException,
  QDRSUserException,
  TBusinessUserRole,
  TContactType,
} from '../../protocol/service';
import { businessIdentity, businessOf, joinBusiness } from '../accounts/business';
import {
  Desk,
  Level,
  levelOfShare,
  type NoteShareRecord,
  publicKeyOf,
  type ShareRecord,
  type SpaceRecord,
} from '../desk';
import type { Library, NotebookRecord, NoteRecord } from '../library';
import type { Service } from '../service';
import { noteStore } from '../stores/note';
import type { CallContext } from '../stores/types';
import { testService } from '../testClient';

type Calls = Record<string, object>;
/** Something that somebody may want to do with one of the notebooks, notes and spaces there are. */
function anyCall({ of }: Chance, library: Library, user: { id: number; email: string }, name: string): Calls {
  // The extra 'none' leaves something to draw while a table is still empty, and sends calls with a
  // guid that doesn't exist.
  const keyOf = (table: string) => of([...library.table(table).keys(), 'none']);
  // The three are drawn independently: the note need not lie in the notebook, so `updateNote`
  // below also moves notes from one notebook to another.
  const [guid, noteGuid, workspaceGuid] = ['notebook', 'note', 'workspace'].map(keyOf);
  const recipientContacts = [{ type: TContactType.EMAIL, id: user.email }];
  const invitationsToCreate = [{ common: { recipientId: user.id }, privilege: of([1, 2, 3]) }];
  const { members = {} } = library.table<SpaceRecord>('workspace').get(workspaceGuid!) ?? {};
  const shareTemplate = { notebookGuid: guid, recipientContacts, privilege: of([0, 1, 4]) };
  const change = (notebook: object) => ({
    updateNotebookWithResultSpec: { notebook: { guid, ...notebook } },
  });
  // The whole list is built before one entry is drawn, so the random values inside the other
  // entries are drawn as well. A new entry or choice can therefore change what each seed plays.
  return of<Calls>([
    { createNotebook: { notebook: { name, workspaceGuid: of([null, workspaceGuid]) } } },
    { createNote: { note: { title: name, notebookGuid: guid } } },
    { createWorkspace: { workspace: { name, workspaceType: of([1, 3]), defaultPrivilegeLevel: 2 } } },
    { joinWorkspace: { workspaceGuid } },
    { leaveWorkspace: { workspaceGuid } },
    { manageWorkspaceSharing: { request: { workspaceGuid, invitationsToCreate } } },
    { manageWorkspaceSharing: { request: { workspaceGuid, membershipsToRemove: [members[user.id]?.guid] } } },
    { createOrUpdateNotebookShares: { shareTemplate } },
    {
      manageNotebookShares: {
        parameters: { notebookGuid: guid, unshares: [{ type: 1, longIdentifier: user.id }] },
      },
    },
    { createOrUpdateSharedNotes: { request: { noteGuid, recipientContacts, privilege: of([0, 2]) } } },
    { manageNoteShares: { parameters: { noteGuid, membershipsToUnshare: [user.id] } } },
    change({ workspaceGuid }),
    change({ workspaceGuid: '' }),
    change({ published: true, businessNotebook: { privilege: of([0, 4]) } }),
    { setNotebookRecipientSettings: { notebookGuid: guid, recipientSettings: { recipientStatus: 2 } } },
    { publishNoteLink: { guid: noteGuid } },
    { updateNote: { note: { guid: noteGuid, notebookGuid: guid } } },
    { expungeNotebook: { guid, updateCount: 0 } },
  ])!;
}

/** What must never be true of a business. */
function faultsIn({ accounts, people }: Service, library: Library): string[] {
  // A share may belong to a person without a user. Their id is then undefined, and 0 is looked up
  // instead.
  const isColleague = (id = 0) => businessOf(accounts.byID(id)!) !== undefined;
  const userOf = ({ person }: ShareRecord) => people.userOf(people.known(person))?.id;
  const shares = [...library.table<ShareRecord>('share').values()];
  const notebooks = [...library.table<NotebookRecord>('notebook').values()].flatMap((notebook) => {
    const own = shares.filter(({ notebookGuid }) => notebookGuid === notebook.guid);
    const isManaged = own.some((share) => isColleague(userOf(share)) && levelOfShare(share) === Level.MANAGE);
    // Outside a space, a notebook needs a manager who is still in the business. It may lack one
    // only while it holds no notes.
    if (!notebook.workspaceGuid)
      return isManaged || !library.notesIn(notebook.guid!).length ? [] : ['a notebook that nobody manages'];
    // Where recipient and sharer are the same, the share came from joining. `moveNotebook`
    // withdraws such shares or puts the mover in as sharer, so in a space one may remain only if
    // the notebook is published.
    const isOwned = own.some((share) => userOf(share) === share.sharer);
    return isOwned || notebook.published ? ['a right in a space that belongs elsewhere'] : [];
  });
  const spaces = [...library.table<SpaceRecord>('workspace').values()].filter(
    ({ members }) =>
      !Object.entries(members).some(([id, one]) => isColleague(Number(id)) && one.privilege === Level.MANAGE),
  );
  const notes = [...library.table<NoteRecord>('note').values()].filter(
    (note) => note.publicKey && !publicKeyOf(note, library, people),
  );
  const noteShares = [...library.table<NoteShareRecord>('noteShare').values()];
  // The note share table is the reference here. What `sharesOfNote` answers has to match it after
  // any change.
  const isOutdated = (guid: string) =>
    !isEqual(
      library.sharesOfNote(guid),
      noteShares.filter(({ noteGuid }) => noteGuid === guid),
    );
  return [
    ...[...library.table('note').keys()].filter(isOutdated).map(() => 'a note with its former shares'),
    ...notebooks,
    ...spaces.map(() => 'a space that nobody manages'),
    ...notes.map(() => 'an old address'),
  ];
}

test('whatever people do with what they share, somebody manages each thing, and no right outlasts what it came from', async () => {
  for (let seed = 1; seed <= 20; seed++) {
    const running = await testService();
    const { service } = running;
    const { accounts, people } = service;
    const chance = chanceOf(seed);
    const users = ['ann', 'ben', 'cora', 'dan', 'guest'].map((name) =>
      accounts.create({ email: `${name}@example.com`, password: null, name }),
    );
    // The administrator stays.
    const [admin, ...others] = users.slice(0, -1);
    const { ADMIN, NORMAL } = TBusinessUserRole;
    // The guest was cut off by `slice(0, -1)` and never joins, but calls can still name them as a
    // recipient.
    for (const { id } of [admin!, ...others])
      joinBusiness(accounts, id, { id: 7, name: 'Harbour Works', role: id === admin!.id ? ADMIN : NORMAL });
    const library = service.library(-7);
    const done: string[] = [];
    for (let step = 0; step < 300; step++) {
      // Read again at each step, because the record from `create` doesn't show who has left since.
      const user = accounts.byID(chance.of([admin!, ...others])!.id)!;
      const business = businessOf(user);
      // Whoever is away does nothing but come back at their next turn, so calls are made by
      // current members only. A member leaves in about 2 of 100 turns.
      if (user.id !== admin!.id && (!business || chance.next() < 0.02)) {
        accounts.update(user.id, { business: { ...user.business!, isDeactivated: business !== undefined } });
        done.push(`${user.name} ${business ? 'leaves' : 'comes back'}`);
      } else {
        const desk = new Desk(library, user, businessIdentity(accounts, user).id, people, null);
        const context = { service, token: '', user: () => user, desk: () => desk, library: () => desk.own };
        const [[name, args]] = Object.entries(
          anyCall(chance, library, chance.of(users)!, `Thing ${step}`),
        ) as [[keyof typeof noteStore, object]];
        try {
          noteStore[name]!(args as never, context satisfies CallContext);
          done.push(`${user.name} ${name} ${JSON.stringify(args)}`);
        } catch (error) {
          // A refused call isn't logged, but the check below still runs after it, so a call that
          // fails halfway must not leave a fault behind either.
          if (!(error instanceof QDRSUserException || error instanceof QDRSNotFoundException)) throw error;
        }
      }
      expect(faultsIn(service, library), `${seed}: ${done.slice(-10).join('\n')}`).toEqual([]);
    }
    await running.end();
  }
});
