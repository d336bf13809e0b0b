/*
 * Checks how people, shares, notes and spaces get from service records into the graph, and how
 * commands on them go out. Records are converted on a test device, and the tests then read nodes
 * and their edges back from it. Outgoing changes run through `withStub`, which gives prepared
 * answers and lists the calls that were made. The service is shared by all tests, but the user and
 * the device are new for each one, so ids such as 'nb' and 'n' can be used again.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { PermissionError } from '../../core/errors';
import type {
  TSharedNote,
  TSharedNotebook,
  TWorkspaceMembership,
  TWorkspaceResponse,
} from '../../protocol/service';
import { type TestDevice, type TestService, testDevice, testService, trc } from '../../test/device';
import { stubService } from '../../test/stubService';
import { type CoreEntityType, PERSONAL_USER_CONTEXT as personal } from '../contracts/constants';
import { ProfileStatusEnum } from '../model/types/people';
import type { AuthData } from '../service';
import { MembershipConverter } from './membership';
import { NoteConverter } from './note';
import { NotebookConverter } from './notebook';
import { customToService } from './noteCommands';
import {
  ProfileConverter,
  type ProfileRecord,
  profileFromIdentity,
  profileFromUser,
  profileFromUserProfile,
} from './people';
import { getNodeConverter } from './registry';
import type { ConverterParams } from './types';
import { WorkspaceConverter } from './workspace';

let service: TestService;
/**
 * Set anew before each test. Helpers therefore read it when they are called, and the tables of
 * `test.each`, which are built while the module loads, can't contain it.
 */
let me: number;
let device: TestDevice;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());
beforeEach(async () => {
  me = service.newUser();
  device = await testDevice(service, me);
});
const fieldsOf = async <T extends CoreEntityType>(type: T, id: string) =>
  (await device.get(type, id))?.NodeFields;

// ---------------------------------------------------------------------------------------------- people

const profile = async (...records: ProfileRecord[]) => {
  // Each record gets a conversion of its own, in order, so that a later one meets what the earlier
  // ones have stored.
  const isNew: boolean[] = [];
  for (const record of records)
    isNew.push(
      await device.convert((params) => ProfileConverter.convertFromService(trc(), params, personal, record)),
    );
  return isNew;
};
const ann = { id: 7, name: 'Ann', username: 'ann', email: 'ann@x' };
/**
 * Its `userId` is the id of `ann`, so both kinds of record lead to 'Profile:USR:7'. `more`
 * replaces whole fields: a new `contact` must give its type, id and name again.
 */
const identity = (more = {}) =>
  profileFromIdentity({ id: 3, userId: 7, contact: { type: 4, id: 'ann@x', name: 'Annie' }, ...more });

test('a person known by an address hangs below the user they are', async () => {
  expect(await profile(identity())).toEqual([true]);
  expect(await device.get('Profile', 'Profile:USR:7')).toMatchObject({ version: 2, label: 'Annie' });
  expect(await fieldsOf('Profile', 'Profile:IDN:3')).toMatchObject({ rootID: 'Profile:USR:7' });
  // A later record that doesn't name the user leaves the link.
  await profile(identity({ userId: null, contact: { type: 4, id: 'new@x', name: 'Annie' } }));
  expect(await device.at('Profile', 'Profile:USR:7', 'relatedIdentities')).toEqual(['Profile:IDN:3']);
});
test('the better informed record wins, and others fill its gaps', async () => {
  const { email: _, ...known } = ann;
  expect(await profile(profileFromUser(known), profileFromUser(known))).toEqual([true, false]);
  await profile(
    profileFromUser({ id: 7, name: 'A.', email: 'ann@x', photoUrl: 'p', photoLastUpdated: 5 }, 1),
  );
  // The third record says 'A.', which doesn't replace 'Ann', while its email and photo are taken
  // over because the first record had none.
  expect(await device.get('Profile', 'Profile:USR:7')).toMatchObject({
    version: 3,
    label: 'Ann',
    NodeFields: { name: 'Ann', email: 'ann@x', photoUrl: 'p' },
  });
});
test('who is unblocked, or has left the business, does not stay so here', async () => {
  await profile(identity({ blocked: true, sameBusiness: true }));
  expect(await fieldsOf('Profile', 'Profile:USR:7')).toMatchObject({ isBlocked: true, isSameBusiness: true });
  await profile(identity({ blocked: false }), profileFromUserProfile({ ...ann, status: 1 }, false));
  // The two flags end differently: an identity that isn't blocked leaves null, while the user
  // profile writes false.
  expect(await fieldsOf('Profile', 'Profile:USR:7')).toMatchObject({
    isBlocked: null,
    isSameBusiness: false,
  });
  // The status has to change in both directions. In the first round the address claims ACTIVE
  // against the profile's INACTIVE and must lose.
  for (const status of [2, 1]) {
    await profile(profileFromUserProfile({ ...ann, status }, true));
    // An address doesn't know it.
    await profile({ ...identity(), status: ProfileStatusEnum.ACTIVE });
    expect((await fieldsOf('Profile', 'Profile:USR:7'))?.status).toBe(status === 1 ? 'ACTIVE' : 'INACTIVE');
  }
});

// ---------------------------------------------------------------------------------------------- memberships

const notebookShare = (more: Partial<TSharedNotebook> = {}): TSharedNotebook => ({
  id: 11,
  globalId: 'g1',
  notebookGuid: 'nb',
  userId: me,
  sharerUserId: me,
  recipientUserId: 7,
  privilege: 1,
  ...more,
});
/**
 * The ids are taken from the same list, so the two agree. A test that converts the notebook again
 * passes a higher number, to make it a newer record.
 */
const convertNotebook = (sharedNotebooks: TSharedNotebook[], updateSequenceNum = 2) =>
  device.convert((params) =>
    NotebookConverter.convertFromService(trc(), params, personal, {
      guid: 'nb',
      name: 'Shared',
      updateSequenceNum,
      sharedNotebooks,
      sharedNotebookIds: sharedNotebooks.map(({ id }) => id!),
    }),
  );

test('the shares of a notebook come and go with it', async () => {
  // A share by mail has an address in place of a user id, which makes its recipient an EMAIL. Its
  // privilege 5 becomes MANAGE, while the default 1 becomes EDIT.
  const mail = notebookShare({ id: 12, globalId: 'g2', recipientUserId: null, email: 'c@x', privilege: 5 });
  await convertNotebook([notebookShare(), mail]);
  expect((await device.at('Notebook', 'nb', 'memberships')).sort()).toEqual([
    'Membership:nb:g1',
    'Membership:nb:g2',
  ]);
  expect(await fieldsOf('Membership', 'Membership:nb:g1')).toMatchObject({
    privilege: 'EDIT',
    recipientType: 'USER',
  });
  expect(await fieldsOf('Membership', 'Membership:nb:g2')).toMatchObject({
    privilege: 'MANAGE',
    recipientType: 'EMAIL',
  });
  // The sharer counts once for each of the two shares, hence 2, and each recipient once. An
  // address counts under the key of an identity.
  expect((await fieldsOf('Notebook', 'nb'))!.internal_shareCountProfiles).toEqual({
    [`Profile:USR:${me}`]: 2,
    'Profile:USR:7': 1,
    'Profile:IDN:c@x': 1,
  });
  await convertNotebook([mail], 3);
  expect(await device.at('Notebook', 'nb', 'memberships')).toEqual(['Membership:nb:g2']);
});

const personalAuth = { token: 't', urls: {}, shard: 's1' } as AuthData;
/**
 * `done` may still be pending when this returns. Await it, or expect its rejection, before looking
 * at `calls`, which fills up while the work runs.
 */
const withStub = <T>(answers: Record<string, unknown>, work: (params: ConverterParams) => Promise<T>) => {
  const stub = stubService(answers);
  return { ...stub, done: device.convert(work, { thriftComm: stub.thriftComm, personalAuth }) };
};
test('a changed privilege goes out on the scale of what is shared', async () => {
  await convertNotebook([
    notebookShare(),
    notebookShare({ id: 12, globalId: 'g2', recipientUserId: null, email: 'c@x' }),
  ]);
  const change = { NodeFields: { privilege: 'READ' } };
  const { done, calls } = withStub({ manageNotebookShares: {} }, (params) =>
    MembershipConverter.updateToService(trc(), params, personal, 'Membership:nb:g1', change),
  );
  await done;
  // READ goes out as 10, though shares come in with 1 for EDIT and 5 for MANAGE: this update uses
  // another scale than the records. Just the changed member is named, by user id.
  expect(calls).toEqual([
    [
      'manageNotebookShares',
      { notebookGuid: 'nb', membershipsToUpdate: [{ recipientUserId: 7, individualPrivilege: 10 }] },
    ],
  ]);
  const mail = withStub({}, (params) =>
    MembershipConverter.updateToService(trc(), params, personal, 'Membership:nb:g2', change),
  );
  await expect(mail.done).rejects.toThrow('Cannot update share to email');
  expect(mail.calls).toEqual([]);
});

test('the shares of a note follow it, and a refused removal leaves them', async () => {
  // Without a user id, the membership is named after the identity: share 2 becomes
  // 'Membership:note:n;Identity:2'.
  const share = (id: number, userId: number | null): TSharedNote => ({
    sharerUserID: me,
    recipientIdentity: { id, userId, contact: { type: 4, id: `${id}@x` } },
    privilege: 2,
  });
  const note = (usn: number, sharedNotes: TSharedNote[]) => ({
    guid: 'n',
    title: 'N',
    updateSequenceNum: usn,
    notebookGuid: 'nb',
    sharedNotes,
    resources: [],
  });
  const convert = (usn: number, shares: TSharedNote[]) =>
    device.convert((params) => NoteConverter.convertFromService(trc(), params, personal, note(usn, shares)));
  await convert(1, [share(1, 7), share(2, null)]);
  const ids = await device.at('Note', 'n', 'memberships');
  expect(ids).toHaveLength(2);
  expect(ids).toContain('Membership:note:n;Identity:2');
  // The call itself succeeds, and the failure is just an entry in its answer. The converter has to
  // turn that into a rejection, or the removal would seem to have worked.
  const errors = [{ userID: 7, notFoundException: {} }];
  const command = {
    command: 'RemoveMembership',
    nodeType: 'Membership',
    params: { membership: ids[0] },
    owner: 0,
  };
  const refused = withStub({ manageNoteShares: { errors } }, (params) =>
    MembershipConverter.customToService(trc(), params, command, personal),
  );
  await expect(refused.done).rejects.toMatchObject({ errorList: [{ name: 'NotFoundError' }] });
  expect(await device.at('Note', 'n', 'memberships')).toHaveLength(2);
  await convert(2, [share(2, null)]);
  expect(await device.at('Note', 'n', 'memberships')).toEqual(['Membership:note:n;Identity:2']);
  // The two of them, for whom lists mark the note as shared.
  expect(Object.keys((await fieldsOf('Note', 'n'))!.internal_shareCountProfiles as object)).toHaveLength(2);
});

// Each row has the command, its converter, its parameters, the stub's answers and the expected
// result. The answers cover just the calls that carry the command out, with null for a call that
// returns nothing, so reading the outcome afterwards finds no answer.
test.each([
  ['setShare', NoteConverter, { note: 'n', enable: true }, { publishNoteLink: 'https://x' }, 'https://x'],
  ['setShare', NoteConverter, { note: 'n', enable: false }, { unpublishNoteLink: null }, null],
  [
    'NoteInvite',
    NoteConverter,
    { note: 'n', emails: ['c@x'], privilege: 'READ' },
    { createOrUpdateSharedNotes: [], createMessageThread: {} },
    null,
  ],
  [
    'NotebookInvite',
    NotebookConverter,
    { notebook: 'nb', emails: ['c@x'], privilege: 'READ' },
    { createOrUpdateNotebookShares: { matchingShares: [] }, createMessageThread: {} },
    null,
  ],
  ['WorkspaceJoin', WorkspaceConverter, { workspace: 'ws' }, { joinWorkspace: null }, null],
  [
    'WorkspaceChangePinnedContentPosition',
    WorkspaceConverter,
    { workspace: 'ws', contentNodeID: 'n', index: 1 },
    { changePinnedContentPosition: null },
    null,
  ],
])(
  'what the service has done counts though its outcome cannot be read: %s',
  async (command, converter, params, answers, result) => {
    await convertNotebook([]);
    await device.convert((given) =>
      NoteConverter.convertFromService(trc(), given, personal, {
        guid: 'n',
        title: 'N',
        updateSequenceNum: 1,
        notebookGuid: 'nb',
        attributes: { shareDate: 5 },
      }),
    );
    const remote = { command, nodeType: converter.nodeType, params, owner: me };
    const { done, calls } = withStub(answers, (given) =>
      getNodeConverter(converter.nodeType)!.customToService!(trc(), given, remote, personal),
    );
    expect(await done).toBe(result);
    // Shows that the outcome was asked for at all: setShare has one answer, so at least two calls
    // must have been made.
    expect(calls.length).toBeGreaterThan(Object.keys(answers).length);
    if (command === 'setShare') {
      const shown = await device.store.getNodeCachedField(trc(), null, { id: 'n', type: 'Note' }, 'shareUrl');
      expect(shown).toEqual({ values: { shareUrl: result }, isStale: false });
    }
  },
);

test('people whom no message could tell of a note don’t keep their new share of it', async () => {
  await convertNotebook([]);
  const note = { guid: 'n', title: 'N', updateSequenceNum: 1, notebookGuid: 'nb' };
  await device.convert((params) => NoteConverter.convertFromService(trc(), params, personal, note));
  // Equal times mark a share that the invitation has just created. Share 3 was updated at 6 after
  // its creation at 5, so it existed before and has to survive.
  const share = (id: number, userId: number | null, serviceUpdated = 5): TSharedNote => ({
    recipientIdentity: { id, userId, contact: { type: 4, id: `${id}@x` } },
    serviceCreated: 5,
    serviceUpdated,
  });
  const answers = {
    createOrUpdateSharedNotes: [share(1, 7), share(2, null), share(3, 8, 6)],
    createMessageThread() {
      throw new PermissionError('blocked');
    },
    manageNoteShares: {},
  };
  const given = { note: 'n', emails: ['1@x', '2@x', '3@x'], privilege: 'READ' };
  const { done, calls } = withStub(answers, (params) =>
    customToService(
      trc(),
      params,
      { command: 'NoteInvite', nodeType: 'Note', params: given, owner: me },
      personal,
    ),
  );
  await expect(done).rejects.toThrow('blocked');
  // The withdrawal is the last call. User 7 goes as a membership and identity 2, which has no
  // user, as an invitation; user 8 from share 3 isn't named. The caller still gets the error of
  // the message.
  expect(calls.at(-1)).toEqual([
    'manageNoteShares',
    { noteGuid: 'n', membershipsToUnshare: [7], invitationsToUnshare: [2] },
  ]);
});

// ---------------------------------------------------------------------------------------------- spaces

const space = (more: Partial<TWorkspaceResponse> = {}, workspace = {}): TWorkspaceResponse => ({
  workspace: {
    guid: 'ws',
    name: 'Space',
    backingNotebookGuid: 'back',
    workspaceType: 1,
    updateSequenceNum: 2,
    ...workspace,
  },
  member: true,
  ...more,
});
const convertSpace = (response: TWorkspaceResponse) =>
  device.convert((params) => WorkspaceConverter.convertFromService(trc(), params, personal, response));
/**
 * Owner and sharer are user 9 in each membership, so two members give 'Profile:USR:9' a count of
 * 2.
 */
const member = (guid: string, recipientId: number): TWorkspaceMembership => ({
  common: { guid, recipientId, recipientType: 1, entityOwnerId: 9, sharerUserId: 9 },
  privilege: 1,
});

test('the notes of a hidden notebook lie in the space itself', async () => {
  await device.convert(async (params) => {
    // The notebook and its notes come before the space, so at this point nothing marks 'back' as
    // hidden, and it is stored like an ordinary notebook.
    const notebook = { guid: 'back', name: 'hidden', updateSequenceNum: 1 };
    await NotebookConverter.convertFromService(trc(), params, personal, notebook);
    for (const [guid, deleted] of [
      ['a', null],
      ['b', 5],
    ] as const)
      await NoteConverter.convertFromService(trc(), params, personal, {
        guid,
        deleted,
        title: guid,
        notebookGuid: 'back',
        updateSequenceNum: 1,
      });
  });
  await convertSpace(space());
  // Converting the space removes the notebook's node and moves the notes: 'a' to the children, and
  // 'b', which has a deletion time, to the trash.
  expect(await device.get('Notebook', 'back')).toBeNull();
  expect(await device.at('Workspace', 'ws', 'children')).toEqual(['a']);
  expect(await device.at('Workspace', 'ws', 'childrenInTrash')).toEqual(['b']);
  // From now on its notes and the notebook itself are known for what they are.
  await device.convert(async (params) => {
    const note = { guid: 'c', title: 'c', notebookGuid: 'back', updateSequenceNum: 1 };
    await NoteConverter.convertFromService(trc(), params, personal, note);
    const again = { guid: 'back', name: 'hidden', workspaceGuid: 'ws', updateSequenceNum: 3 };
    expect(await NotebookConverter.convertFromService(trc(), params, personal, again)).toBe(false);
  });
  expect((await device.at('Workspace', 'ws', 'children')).sort()).toEqual(['a', 'c']);
  await device.convert((_params, tx) => tx.deleteNode(trc(), personal, { id: 'ws', type: 'Workspace' }));
  // Deleting the space must also clear both directions of the map between spaces and hidden
  // notebooks, or 'back' would still point to a space that is gone.
  expect(await device.store.getSyncState(trc(), null, ['workspaces'])).toEqual({
    wsToBackingNb: {},
    backingNbToWs: {},
  });
});
test('a list of members replaces the old one, and no list says nothing', async () => {
  await convertSpace(space({ memberships: [member('m1', 7), member('m2', 8)] }));
  // This response has no `memberships` at all, which leaves both members. The empty list further
  // down does remove them.
  await convertSpace(space());
  expect(await device.at('Workspace', 'ws', 'memberships')).toHaveLength(2);
  expect((await fieldsOf('Workspace', 'ws'))!.internal_shareCountProfiles).toMatchObject({
    'Profile:USR:9': 2,
  });
  await convertSpace(space({ memberships: [] }));
  expect(await device.at('Workspace', 'ws', 'memberships')).toEqual([]);
});
// Membership comes first. Otherwise type 3 gives OPEN even though access was requested at 5; with
// the default type 1, that request gives PENDING; a request time of 0 counts as none and leaves
// DISCOVERABLE.
test.each([
  [{ member: true }, {}, 'MEMBER'],
  [{ member: false, accessInfo: { accessRequestedTimestamp: 5 } }, { workspaceType: 3 }, 'OPEN'],
  [{ member: false, accessInfo: { accessRequestedTimestamp: 5 } }, {}, 'PENDING'],
  [{ member: false, accessInfo: { accessRequestedTimestamp: 0 } }, { workspaceType: null }, 'DISCOVERABLE'],
])('%j with %j is %s', async (more, workspace, accessStatus) => {
  await convertSpace(space(more, workspace));
  expect(await fieldsOf('Workspace', 'ws')).toMatchObject({ accessStatus });
});
test('a space that somebody has only asked to join isn’t on the device yet', async () => {
  const ask = async (member: boolean) => {
    const remote = {
      command: 'WorkspaceRequestAccess',
      nodeType: 'Workspace',
      params: { workspace: 'ws' },
      owner: me,
    };
    // The request time is the same in both rounds, so `member` alone decides whether the space is
    // stored.
    const getWorkspace = space({ member, accessInfo: { accessRequestedTimestamp: 5 } });
    const { done } = withStub({ requestAccessToWorkspace: null, getWorkspace }, (given) =>
      WorkspaceConverter.customToService(trc(), given, remote, personal),
    );
    await done;
    return fieldsOf('Workspace', 'ws');
  };
  expect(await ask(false)).toBeUndefined();
  // Someone has let them in meanwhile.
  expect(await ask(true)).toMatchObject({ accessStatus: 'MEMBER' });
});
