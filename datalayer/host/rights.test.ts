/*
 * Puts the same question to the app and to the service: may this user do this to this note,
 * notebook or workspace? The app answers with the CommandPolicy read from a signed-in device, the
 * service by running the matching request in a transaction that is then taken back. The first test
 * collects things per user while it builds the data, and asks both sides about them only after
 * each device has signed in and accepted its invitations. The second test really deletes from the
 * trash, with a device whose idea of one right is out of date.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { UserRecord } from '../../noteservice/accounts/accounts';
import { businessIdentity, joinBusiness } from '../../noteservice/accounts/business';
import { Desk } from '../../noteservice/desk';
import type { NotebookRecord, NoteRecord } from '../../noteservice/library';
import type { Service } from '../../noteservice/service';
import { openSharedNote, openSharedNotebook } from '../../noteservice/sharing/shares';
import { createSpace, manageSpace } from '../../noteservice/sharing/spaces';
import { noteStore } from '../../noteservice/stores/note';
import { testService } from '../../noteservice/testClient';
import { type FolderRight, Level, type NoteRight } from '../../protocol/rights';
import {
  type NoteStore,
  QDRSErrorCode,
  QDRSUserException,
  TContactType,
  TMessageAttachmentType,
  TRecipientStatus,
  TSharedNotebookPrivilegeLevel,
  TSharedNotePrivilegeLevel,
  TUserIdentityType,
  TWorkspaceType,
} from '../../protocol/service';
import type { ArgsOf } from '../../protocol/thrift/types';
import { signedInClient } from './testClient';

/**
 * Each name is a key of both privilege tables below and of Level, so one loop variable gives the
 * matching privilege for a notebook, a note and a workspace.
 */
const LEVELS = ['READ', 'EDIT', 'MANAGE'] as const;
const NOTEBOOK_PRIVILEGE = {
  READ: TSharedNotebookPrivilegeLevel.READ_NOTEBOOK,
  EDIT: TSharedNotebookPrivilegeLevel.MODIFY_NOTEBOOK_PLUS_ACTIVITY,
  MANAGE: TSharedNotebookPrivilegeLevel.FULL_ACCESS,
};
const NOTE_PRIVILEGE = {
  READ: TSharedNotePrivilegeLevel.READ_NOTE,
  EDIT: TSharedNotePrivilegeLevel.MODIFY_NOTE,
  MANAGE: TSharedNotePrivilegeLevel.FULL_ACCESS,
};
/**
 * A single instance, recognised by identity in isAllowed, so an error of the service can't be
 * mistaken for it even if the message is the same.
 */
const UNDONE = new Error('It was allowed');
/**
 * None of the accounts made in these tests has this address, so sharing with it doesn't touch a
 * share that is already there.
 */
const dora = [{ type: TContactType.EMAIL, id: 'dora@example.com' }];

/**
 * Indexing the mapped type by its own keys makes a union of pairs, so a method name is only
 * accepted with the arguments of that method. The token is left out because isAllowed adds it.
 */
type Sent = {
  [M in keyof typeof NoteStore]: [
    method: M,
    args: Omit<ArgsOf<(typeof NoteStore)[M]>, 'authenticationToken'>,
  ];
}[keyof typeof NoteStore];
/** Carries out a call, and takes back whatever it has changed. */
function isAllowed(service: Service, desk: Desk, [method, args]: Sent): boolean {
  // User, desk and library are all answered from the one desk passed in, so the handler judges the
  // request as that desk's actor.
  const call = { service, token: '', user: () => desk.actor, desk: () => desk, library: () => desk.own };
  try {
    return service.journal.commit(() => {
      // Taking the pair apart loses the link between method and arguments for the type checker,
      // hence the cast; Sent has already checked them where the request was written.
      noteStore[method]!({ authenticationToken: '', ...args } as never, call);
      // Thrown even though the call succeeded: leaving the commit by an error is what takes the
      // change back. With a normal return, a probe such as canExpunge would delete the note that
      // later questions are about.
      throw UNDONE;
    });
  } catch (error) {
    if (error === UNDONE) return true;
    // Only a denied permission counts as a no. Other errors are passed on, so that a request which
    // is wrong in itself fails the test instead of passing for a refusal.
    if (error instanceof QDRSUserException && error.errorCode === QDRSErrorCode.PERMISSION_DENIED)
      return false;
    // Ends the test with the real error, which keeps its stack.
    throw error;
  }
}

/** For each right, what a device sends to use it. */
type Uses<R extends string> = Partial<Record<R, Sent>>;
/**
 * Rights that make no sense for the note are left out, and then neither side is asked about them.
 * A note with deleted set gets canRestoreFromTrash but neither canMoveToTrash nor canExpunge;
 * without elsewhere there is no canMove.
 */
const usesOfNote = ({ guid, title, deleted }: NoteRecord, elsewhere?: string): Uses<NoteRight> => {
  // The present title goes along with every update, and the fields come after it so that they can
  // replace it: for canEditLabel the title sent is New, for canTag it is the old one.
  const change = (fields: object): Sent => ['updateNote', { note: { guid, title, ...fields } }];
  return {
    canEditContent: change({ content: '<qd-note><div>New</div></qd-note>' }),
    canEditLabel: change({ title: 'New' }),
    canUpdateMetadata: change({ attributes: { placeName: 'Porto' } }),
    canTag: change({ tagGuids: [] }),
    ...(elsewhere && { canMove: change({ notebookGuid: elsewhere }) }),
    ...(deleted
      ? { canRestoreFromTrash: change({ active: true }) }
      : { canMoveToTrash: change({ active: false }) }),
    canDuplicate: ['copyNote', { noteGuid: guid, toNotebookGuid: '' }],
    canEmail: ['sendNoteByEmail', { parameters: { guid } }],
    canShare: [
      'createOrUpdateSharedNotes',
      { request: { noteGuid: guid, recipientContacts: dora, privilege: 0 } },
    ],
    canSharePublicly: ['publishNoteLink', { guid }],
    // What lies in the trash of a business is deleted by emptying that, which this right isn't about.
    ...(!deleted && { canExpunge: ['expungeNotes', { guids: [guid], updateCount: 0 }] }),
  };
};
/**
 * The user is needed for canLeave, which is sent as taking away that user's own share. The space
 * is where canMove tries to put the notebook.
 */
const usesOfNotebook = (guid: string, space: string, user: number): Uses<FolderRight> => ({
  canCreateNote: ['createNote', { note: { title: 'New', notebookGuid: guid } }],
  canEditLabel: ['renameNotebook', { guid, name: 'New' }],
  canExpunge: ['expungeNotebook', { guid, updateCount: 0 }],
  canLeave: [
    'manageNotebookShares',
    {
      parameters: {
        notebookGuid: guid,
        unshares: [{ type: TUserIdentityType.QUILLDEX_USERID, longIdentifier: user }],
      },
    },
  ],
  canMakeDefault: [
    'setNotebookRecipientSettings',
    {
      notebookGuid: guid,
      recipientSettings: { recipientStatus: TRecipientStatus.IN_MY_LIST_AND_DEFAULT_NOTEBOOK },
    },
  ],
  canMove: ['updateNotebookWithResultSpec', { notebook: { guid, workspaceGuid: space }, resultSpec: {} }],
  canShare: [
    'createOrUpdateNotebookShares',
    { shareTemplate: { notebookGuid: guid, recipientContacts: dora, privilege: 0 } },
  ],
});
/**
 * A notebook is created in the workspace by the workspace's guid, but a note needs a notebook, so
 * canCreateNote names the backing one. The request for canShare names the workspace and no change
 * to its members.
 */
const usesOfSpace = (guid: string, backing: string): Uses<FolderRight> => {
  const update = (fields: object): Sent => ['updateWorkspace', { workspace: { guid, ...fields } }];
  return {
    canCreateFolder: ['createNotebook', { notebook: { name: 'New', workspaceGuid: guid } }],
    canCreateNote: ['createNote', { note: { title: 'New', notebookGuid: backing } }],
    canEditLabel: update({ name: 'New' }),
    canUpdateDescription: update({ descriptionText: 'New' }),
    canUpdateType: update({ workspaceType: TWorkspaceType.DISCOVERABLE }),
    canSetDefaultPrivilege: update({ defaultPrivilegeLevel: 2 }),
    canShare: ['manageWorkspaceSharing', { request: { workspaceGuid: guid } }],
    canLeave: ['leaveWorkspace', { workspaceGuid: guid }],
  };
};

interface Thing {
  name: string;
  /**
   * Also the name of the field in the query to the app, so the spelling has to match the schema.
   */
  type: 'Note' | 'Notebook' | 'Workspace';
  id: string;
  uses: Uses<NoteRight | FolderRight>;
  /** A new one for each question, as for each call of a device. */
  desk(): Desk;
}

// Ann owns what is shared, Ben is her colleague in the business and Cora is a guest from outside
// it. At each level, Cora gets a notebook and a single note from Ann's personal account, while Ben
// gets a notebook, a single note and a workspace from the business.
test('the app allows an owner, a colleague and a guest what the service accepts from them, and nothing else', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  const { service } = running;
  const { accounts, people } = service;
  const [ann, ben, cora] = ['Ann', 'Ben', 'Cora'].map((name) => {
    const { id } = accounts.create({ email: `${name}@example.com`, password: 'secret1', name });
    // Joining comes before the record is read by byID, so that the desks are built from a user who
    // is already a member.
    if (name !== 'Cora') joinBusiness(accounts, id, { id: 7, name: 'Harbour Works' });
    return accounts.byID(id)!;
  }) as [UserRecord, UserRecord, UserRecord];
  // Desks are made by functions throughout, so that a question asked late sees the data as it is
  // then.
  const atHome = () => new Desk(service.library(ann.id), ann, ann.id, people, null);
  // At work a person acts through a second identity, which gives the library and the id, while the
  // user record stays the personal one.
  const atWork = (user: UserRecord) => () => {
    const { id } = businessIdentity(accounts, user);
    return new Desk(service.library(id), user, id, people, null);
  };
  const [annAtWork, benAtWork] = [atWork(ann), atWork(ben)];

  // The keys are the record objects themselves, so a lookup works only with the same ann, ben and
  // cora, not with a record read again.
  const things = new Map<UserRecord, Thing[]>([ann, ben, cora].map((user) => [user, []]));
  const ask = (user: UserRecord, desk: () => Desk, thing: Omit<Thing, 'desk'>) =>
    things.get(user)!.push({ ...thing, desk });
  const askNote = (user: UserRecord, desk: () => Desk, note: NoteRecord, elsewhere?: string) =>
    ask(user, desk, { name: note.title, type: 'Note', id: note.guid, uses: usesOfNote(note, elsewhere) });
  const askNotebook = (user: UserRecord, desk: () => Desk, { guid, name }: NotebookRecord, space: string) =>
    ask(user, desk, {
      name: name!,
      type: 'Notebook',
      id: guid!,
      uses: usesOfNotebook(guid!, space, user.id),
    });
  // The note gets a tag so that canTag, which sends an empty list, has something to remove.
  const write = (desk: Desk, title: string, notebookGuid?: string | null) =>
    desk.createNote({
      title,
      tagGuids: [desk.createTag({ name: title }).guid!],
      ...(notebookGuid && { notebookGuid }),
    });
  /** A notebook with a note, and one in the trash. */
  const fill = (desk: Desk, name: string, workspaceGuid?: string) => {
    const notebook = desk.createNotebook({ name, ...(workspaceGuid && { workspaceGuid }) });
    const note = write(desk, `${name}: a note`, notebook.guid);
    const { guid, title } = write(desk, `${name}: in the trash`, notebook.guid);
    // The record that updateNote returns is the one kept, because usesOfNote looks at its deleted
    // field to choose the rights to ask about.
    return { notebook, notes: [note, desk.updateNote({ guid, title, active: false })] };
  };

  const invitations: { guid: string; type: number; title: string }[] = [];
  // Ben's moves mostly go to a notebook and a workspace of his own, so that the answer depends on
  // his rights where the thing comes from, not where it goes.
  const benHome = benAtWork().userNotebook().guid!;
  const quay = createSpace(benAtWork(), { name: 'Quay of Ben' }).workspace.guid!;
  const home = fill(atHome(), 'At home');
  askNotebook(ann, atHome, home.notebook, quay);
  for (const note of home.notes) askNote(ann, atHome, note, atHome().homeNotebook.guid!);
  askNotebook(ann, annAtWork, annAtWork().userNotebook(), quay);

  for (const level of LEVELS) {
    const trips = fill(atHome(), `Trips ${level}`);
    // Only defined here and first called when the questions are asked, so it may stand before the
    // share it relies on.
    const asGuest = () => openSharedNotebook(service, cora.id, trips.notebook.guid!);
    atHome().share(trips.notebook.guid!, people.ofUser(cora).id, NOTEBOOK_PRIVILEGE[level]);
    askNotebook(cora, asGuest, trips.notebook, quay);
    // No target is given, so canMove isn't asked about notes in a notebook shared with a guest.
    for (const note of trips.notes) askNote(cora, asGuest, note);
    const menu = write(atHome(), `Menu ${level}`);
    atHome().shareNote(menu.guid, people.ofUser(cora).id, NOTE_PRIVILEGE[level]);
    askNote(cora, () => openSharedNote(service, cora.id, menu.guid), menu, home.notebook.guid!);
    // The short titles, without the level, are what the messages below are sorted by.
    invitations.push(
      { guid: trips.notebook.guid!, type: TMessageAttachmentType.NOTEBOOK, title: 'Trips' },
      { guid: menu.guid, type: TMessageAttachmentType.NOTE, title: 'Menu' },
    );

    const rota = fill(annAtWork(), `Rota ${level}`);
    annAtWork().share(rota.notebook.guid!, people.ofUser(ben).id, NOTEBOOK_PRIVILEGE[level]);
    const staff = write(annAtWork(), `Staff ${level}`);
    annAtWork().shareNote(staff.guid, people.ofUser(ben).id, NOTE_PRIVILEGE[level]);
    // Of what Ben receives, only the single note is attached to a message. The notebook and the
    // workspace reach him by the share and the membership alone.
    invitations.push({ guid: staff.guid, type: TMessageAttachmentType.NOTE, title: 'Staff' });
    const yard = createSpace(annAtWork(), { name: `Yard ${level}` });
    const { guid: workspaceGuid, backingNotebookGuid, name } = yard.workspace;
    const member = { common: { recipientId: ben.id }, privilege: Level[level] };
    manageSpace(annAtWork(), { workspaceGuid: workspaceGuid!, invitationsToCreate: [member] });
    const boats = fill(annAtWork(), `Boats ${level}`, workspaceGuid!);
    // Written to the backing notebook, so this note lies directly in the workspace, unlike those
    // of Boats, which have a notebook there.
    const tides = write(annAtWork(), `Tides ${level}`, backingNotebookGuid);
    // Owner and member are asked about the same things; only the targets of their moves differ.
    for (const [user, desk] of [
      [ann, annAtWork],
      [ben, benAtWork],
    ] as const) {
      for (const { notebook, notes } of [rota, boats]) {
        askNotebook(user, desk, notebook, user === ben ? quay : workspaceGuid!);
        for (const note of notes) askNote(user, desk, note, user === ben ? benHome : rota.notebook.guid!);
      }
      askNote(user, desk, tides, desk().userNotebook().guid!);
      const uses = usesOfSpace(workspaceGuid!, backingNotebookGuid!);
      ask(user, desk, { name: name!, type: 'Workspace', id: workspaceGuid!, uses });
    }
    askNote(ben, benAtWork, staff, benHome);
  }
  for (const { email } of [ben, cora]) {
    // Keeps an attachment when both comparisons agree. For Ben that is the three called Staff, one
    // for each level; for Cora both are false for the other six, Trips and Menu.
    const attachments = invitations.filter(({ title }) => (title === 'Staff') === (email === ben.email));
    service.messages.create(
      ann,
      [{ type: TContactType.EMAIL, id: email }],
      { body: 'Hi', attachments },
      false,
    );
  }

  // The devices sign in only now, when all data, shares and messages exist.
  for (const [user, asked] of things) {
    const device = await signedInClient(running.url, user.email);
    onTestFinished(() => device.assembled.close());
    const { list } = await device.read<{ list: { id: string }[] }>('InvitationsForMe { list { id } }');
    for (const { id } of list) await device.run(`invitationAccept(invitation: "${id}")`);
    // Has to follow the acceptances, so that the app knows what they opened before its policies
    // are read.
    await device.refresh();
    for (const { name, type, id, uses, desk } of asked) {
      // The names of the rights serve as the fields of the query, so the app is asked about
      // exactly those for which there is a request.
      const rights = Object.keys(uses);
      const inApp = await device.read<{ CommandPolicy: object }>(
        `${type}(id: "${id}") { CommandPolicy { ${rights.join(' ')} } }`,
      );
      const atService = Object.fromEntries(
        Object.entries(uses).map(([right, sent]) => [right, isAllowed(service, desk(), sent)]),
      );
      // Who and name are the same on both sides and are there to tell, when the comparison fails,
      // whose right to what differs.
      expect({ who: user.name, name, ...atService }).toEqual({
        who: user.name,
        name,
        ...inApp.CommandPolicy,
      });
    }
  }
});

test('emptying the trash deletes what the user manages, and nothing of others keeps that in it', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  const { service } = running;
  const { accounts, people } = service;
  const [ann, ben] = ['Ann', 'Ben'].map((name) => {
    const { id } = accounts.create({ email: `${name}@example.com`, password: 'secret1', name });
    joinBusiness(accounts, id, { id: 7, name: 'Harbour Works' });
    const user = accounts.byID(id)!;
    const identity = businessIdentity(accounts, user).id;
    return () => new Desk(service.library(identity), user, identity, people, null);
  }) as [() => Desk, () => Desk];
  const { library, actor } = ben();
  // Without a privilege the notebook isn't shared, as for Ben's own. The note is trashed by the
  // desk that made it, so Ben's right plays no part in that.
  const trash = (desk: Desk, title: string, privilege?: number) => {
    const notebookGuid = desk.createNotebook({ name: `Notebook of ${title}` }).guid!;
    if (privilege) desk.share(notebookGuid, people.ofUser(actor).id, privilege);
    const { guid } = desk.createNote({ title, notebookGuid });
    desk.updateNote({ guid, title, active: false });
    return { notebookGuid, guid };
  };
  const own = trash(ben(), 'Own');
  const edited = trash(ann(), 'Edited', NOTEBOOK_PRIVILEGE.EDIT);
  const managed = trash(ann(), 'Managed', NOTEBOOK_PRIVILEGE.MANAGE);
  const lost = trash(ann(), 'Managed until today', NOTEBOOK_PRIVILEGE.MANAGE);

  const device = await signedInClient(running.url, actor.email);
  onTestFinished(() => device.assembled.close());
  // Offline before the right is lowered, so the device still believes that Ben manages the last
  // notebook.
  device.host.setOnline(false);
  ann().share(lost.notebookGuid, people.ofUser(actor).id, NOTEBOOK_PRIVILEGE.EDIT);
  const notes = [own, edited, managed, lost].map(({ guid }) => guid);
  // The device leaves out only the note Ben may edit; by what it knows, the other three can go.
  expect(await device.run('notesExpunge { leftOut }', { notes })).toEqual({ leftOut: 1 });
  device.host.setOnline(true);
  const left = () => notes.filter((guid) => library.table('note').has(guid));
  // The command is sent in the background, so the result is polled for. The service keeps the lost
  // one as well, and the order is that of notes.
  await expect.poll(left).toEqual([edited.guid, lost.guid]);
  await device.refresh();
  const { NotesInTrash, RefusedMutations } = (await device.ask(
    '{ NotesInTrash { list { id } } RefusedMutations { mutationName } }',
  )) as { NotesInTrash: { list: { id: string }[] }; RefusedMutations: unknown[] };
  // After the refresh the note the device had deleted too eagerly is back in its trash. Both sides
  // are sorted because the order of the list doesn't matter here.
  expect(NotesInTrash.list.map(({ id }) => id).sort()).toEqual([edited.guid, lost.guid].sort());
  // Keeping one of the notes doesn't count as refusing the whole command.
  expect(RefusedMutations).toEqual([]);
});
