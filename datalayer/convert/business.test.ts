/*
 * Checks the converters of boards, pins, conversations and invitations from two sides: what they
 * leave in the device's graph, and which calls they make to the service. A test usually fills the
 * graph through `device.convert` first, then runs the conversion in question through `ask`, which
 * puts fixed answers in place of the service and hands back the value or error along with the
 * recorded calls. The order of the steps matters, because later conversions build on nodes that
 * earlier ones stored. The service is shared by the tests, while the user and the device are new
 * for each.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { ServiceError } from '../../core/errors';
import type { TMessage, TUserThread } from '../../protocol/service';
import { type TestDevice, type TestService, testDevice, testService, trc } from '../../test/device';
import { stubService } from '../../test/stubService';
import { PERSONAL_USER_CONTEXT as personal } from '../contracts/constants';
import type { AuthData } from '../service';
import { ErrorWithCleanup } from './errorWithCleanup';
import { InvitationConverter } from './invitation';
import { ATTACHMENT_IN_WORKCHAT_AVAILABILITY_DATE_TO as LAST, MessageConverter } from './message';
import { NotebookConverter } from './notebook';
import { addNewIdentity, addNewShare } from './people';
import { convertPinnedContentFromService } from './spacePreferences';
import { ThreadConverter } from './thread';
import type { ConverterParams } from './types';
import { WorkspaceConverter } from './workspace';

let service: TestService;
let me: number;
let device: TestDevice;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());
// A new user and device for each test keep the graphs apart, which lets several tests use the same
// ids, such as `Thread:1`, for different things.
beforeEach(async () => {
  me = service.newUser();
  device = await testDevice(service, me);
});
const personalAuth = {
  token: 't',
  urls: {},
  shard: 's1',
  thriftHost: 'https://a.example',
  urlHost: 'https://a.example',
} as AuthData;
/** Runs a conversion with fixed answers in place of the service. */
const ask = async <T>(answers: Record<string, unknown>, work: (params: ConverterParams) => Promise<T>) => {
  const { thriftComm, calls } = stubService(answers);
  // A failure is turned into a result instead of being thrown, so that a test can look at the
  // error and the calls in the same way as at a value.
  const result = await device.convert(work, { thriftComm, personalAuth }).then(
    (value) => ({ value, error: undefined }),
    (error: Error) => ({ value: undefined, error }),
  );
  return { ...result, calls };
};

// ---------------------------------------------------------------------------------------------- boards

test('board preferences go out as whole maps, with the hidden notebook in place of the space', async () => {
  // The space comes first, then its two notebooks, which name it as theirs. Its
  // `backingNotebookGuid` is what later appears in the calls instead of `ws`.
  await device.convert(async (params) => {
    const workspace = { guid: 'ws', name: 'Space', backingNotebookGuid: 'back' };
    await WorkspaceConverter.convertFromService(trc(), params, personal, { workspace, member: true });
    for (const guid of ['a', 'b'])
      await NotebookConverter.convertFromService(trc(), params, personal, {
        guid,
        name: guid,
        workspaceGuid: 'ws',
      });
  });
  // What the service already has for the space. Notebook `b` has a colour but no order of notes
  // yet, so the updates below have one entry to replace and one to add.
  const known = { layoutStyle: 1, noteDisplayOrder: { a: ['a1'], back: ['w1'] }, notebookColor: { b: 5 } };
  const answers = {
    getWorkspaceUserInterfaceProperties: known,
    setNotebookUserInterfaceDisplayOrder: undefined,
    setNoteUserInterfaceDisplayOrder: undefined,
    setNotebookUserInterfaceColors: undefined,
  };
  const space = await ask(answers, (params) =>
    WorkspaceConverter.updateToService(trc(), params, personal, 'ws', {
      CacheFields: { notebookDisplayOrder: ['b', 'ws', 'a'] },
    }),
  );
  // The first call only reads the present preferences and is cut off. In the one that writes, `ws`
  // has become `back` and keeps its place between `b` and `a`.
  expect(space.calls.slice(1)).toEqual([['setNotebookUserInterfaceDisplayOrder', 'ws', ['b', 'back', 'a']]]);
  const notebook = await ask(answers, (params) =>
    NotebookConverter.updateToService(trc(), params, personal, 'b', {
      CacheFields: { noteDisplayOrder: ['b2', 'b1'], displayColor: 7 },
    }),
  );
  // Each call replaces a whole map, so the entries of the other notebooks must go along or they
  // would be lost. The orders of `a` and `back` come unchanged from `known`, `b` is added to them,
  // and its colour goes from 5 to 7.
  expect(notebook.calls.slice(1)).toEqual([
    ['setNoteUserInterfaceDisplayOrder', 'ws', { a: ['a1'], b: ['b2', 'b1'], back: ['w1'] }],
    ['setNotebookUserInterfaceColors', 'ws', { b: 7 }],
  ]);
  // The later key wins over the one spread from `answers`, so here the service reports layout
  // style 0 and no maps at all. The change of colour must then fail instead of being sent.
  const list = { ...answers, getWorkspaceUserInterfaceProperties: { layoutStyle: 0 } };
  const refused = await ask(list, (params) =>
    NotebookConverter.updateToService(trc(), params, personal, 'b', { CacheFields: { displayColor: 1 } }),
  );
  expect(refused.error?.message).toBe('Mutation allowed only when board view is enabled');
});
// A web pin has an address and no entity, a note pin has an entity. The first case has `sortIndex:
// 0` and is kept, while the third lacks the index and gives null, so zero must not be taken for
// missing. An entity type that isn't known gives null too.
test.each([
  [
    { guid: 'p', entityType: 3, entityUri: 'https://x', sortIndex: 0 },
    { entity: null, uri: 'https://x' },
  ],
  [{ guid: 'p', entityType: 1, entityGuid: 'n', sortIndex: 1 }, { entity: { id: 'n', type: 'Note' } }],
  [{ guid: 'p', entityType: 1, entityGuid: 'n' }, null],
  [{ guid: 'p', entityType: 9, sortIndex: 1 }, null],
])('the pin %j becomes %j', (pin, record) => {
  const made = convertPinnedContentFromService(pin);
  if (record) expect(made).toMatchObject(record);
  else expect(made).toBeNull();
});

// ---------------------------------------------------------------------------------------------- conversations

const thread = (id: number, participantIds: number[], more = {}): TUserThread => ({
  messageThread: { id, name: '', participantIds, threadMaxMessageId: 3 },
  ...more,
});
/**
 * The body contains the id, so that messages differ in their text unless a test gives them one.
 * Whatever is in `more` replaces the defaults, such as the sender or the conversation.
 */
const message = (id: number, sentAt: number, more: Partial<TMessage> = {}): TMessage => ({
  id,
  sentAt,
  senderId: 7,
  messageThreadId: 1,
  body: `<msg>${id}</msg>`,
  ...more,
});
test('hidden messages count as read, but are not shown as the newest', async () => {
  // Only the third message has this attachment, and it was sent after `LAST`, which is what hides
  // it. The second is later than `LAST` too, but has no attachment and stays visible.
  const file = { attachments: [{ type: 1, guid: 'n' }] };
  const messages = [message(1, LAST - 5), message(2, LAST + 5), message(3, LAST + 9, file)];
  await device.convert(async (params) => {
    for (const each of messages) await MessageConverter.convertFromService(trc(), params, personal, each);
    await ThreadConverter.convertFromService(
      trc(),
      params,
      personal,
      thread(1, [], { lastReadMessageId: 3 }),
    );
    // The maxima are worked out in this last step, when both the messages and the conversation are
    // in the graph.
    await ThreadConverter.updateMessageMaxForThreads(trc(), params, personal, messages);
  });
  // The internal maximum still counts the hidden message 3. The visible maximum and the time fall
  // back to message 2, and having read up to 3 becomes having read up to 2, so the conversation
  // doesn't look unread.
  expect((await device.get('Thread', 'Thread:1'))!.NodeFields).toMatchObject({
    internal_maxMessageID: 'Message:3',
    maxMessageID: 'Message:2',
    maxReadMessageID: 'Message:2',
    lastMessageSentAt: LAST + 5,
  });
});
test('an older answer of the service takes back no message that was sent meanwhile', async () => {
  // This answer was given before message 3 existed, so its maximum is 2, while the device has
  // already seen 3.
  const older = { messageThread: { id: 1, name: '', participantIds: [], threadMaxMessageId: 2 } };
  await device.convert(async (params) => {
    await ThreadConverter.convertFromService(trc(), params, personal, thread(1, []));
    await MessageConverter.convertFromService(trc(), params, personal, message(3, LAST + 1));
    await ThreadConverter.convertFromService(trc(), params, personal, older);
    await ThreadConverter.updateMessageMaxForThreads(trc(), params, personal, [message(2, LAST)]);
  });
  const { calls } = await ask({ updateThreadDeleteStatus: null }, (params) =>
    ThreadConverter.deleteFromService(trc(), params, personal, ['Thread:1']),
  );
  // The last argument shows which maximum the device has kept. If the older answer had set it
  // back, the call would end with 2, and message 3 would be left out of the deletion.
  expect(calls).toEqual([['updateThreadDeleteStatus', 1, 3]]);
});
test('a message for one person never reaches a group of which somebody is unknown', async () => {
  await device.convert(async (params) => {
    // The capital letter is deliberate: the command below writes to `ann@x` and must still find
    // this contact.
    const contact = { type: 4, id: 'Ann@x', name: 'Ann' };
    await addNewIdentity(trc(), params, personal, { id: 2, contact });
    // Nobody has added an identity for 99. If such a participant were simply skipped, this group
    // would look like a conversation with Ann alone.
    await ThreadConverter.convertFromService(trc(), params, personal, thread(1, [2, 99]));
  });
  const send = () =>
    ask({ createMessageThread: { messageThreadId: 5 }, messageSendToThread: message(9, 1) }, (params) =>
      ThreadConverter.customToService(
        trc(),
        params,
        {
          command: 'CreateThread',
          nodeType: 'Thread',
          params: { message: 'x', emails: ['ann@x'] },
          owner: me,
        },
        personal,
      ),
    );
  // The new conversation 5 comes from the stubbed answer. Getting `Thread:1` here would mean that
  // the group had been taken.
  expect((await send()).value).toEqual({ id: 'Thread:5', type: 'Thread' });
  await device.convert((params) =>
    ThreadConverter.convertFromService(trc(), params, personal, thread(6, [2])),
  );
  const again = await send();
  expect(again.value).toEqual({ id: 'Thread:6', type: 'Thread' });
  // The lists must have the same length, so this also proves that no second conversation was
  // created once one with only Ann is known.
  expect(again.calls).toMatchObject([['messageSendToThread', { messageThreadId: 6, body: '<msg>x</msg>' }]]);
});

test('the first message to somebody is sent once, though its conversation arrives before the answer', async () => {
  const contact = { type: 4, id: 'ann@x', name: 'Ann' };
  await device.convert(async (params) => {
    await addNewIdentity(trc(), params, personal, { id: 2, contact });
    await ThreadConverter.convertFromService(trc(), params, personal, thread(6, [2]));
    // This is the user's own first message, which came down through synchronization while the
    // answer to the call that sent it is still outstanding.
    await MessageConverter.convertFromService(trc(), params, personal, {
      ...message(9, LAST),
      messageThreadId: 6,
      senderId: me,
      body: '<msg>x</msg>',
    });
  });
  const send = (isRepeated: boolean, text: string) =>
    ask({ createMessageThread: { messageThreadId: 6 }, messageSendToThread: message(10, 1) }, (params) => {
      const command = { command: 'CreateThread', nodeType: 'Thread', owner: me };
      const given = { ...command, params: { message: text, emails: ['ann@x'] } };
      return ThreadConverter.customToService(trc(), { ...params, isRepeated }, given, personal);
    });
  // The name of the first call tells the two ways apart: `createMessageThread` repeats the
  // beginning of the conversation, `messageSendToThread` adds a message to the one that is there.
  const first = async (...given: Parameters<typeof send>) => (await send(...given)).calls[0]![0];
  // The service answers the same call as before, also once there is a reply.
  await device.convert((params) =>
    MessageConverter.convertFromService(trc(), params, personal, {
      ...message(10, LAST),
      messageThreadId: 6,
      senderId: 2,
      body: '<msg>and you?</msg>',
    }),
  );
  // A repeated command with the text of message 9 must make the same call again, though the
  // conversation is known by now. Sending to it instead would deliver the text twice.
  expect(await first(true, 'x')).toBe('createMessageThread');
  // Another text can't be what began the conversation, so it is a message of its own.
  expect(await first(true, 'y')).toBe('messageSendToThread');
  // The same words in a command that isn't repeated were written anew and have to be sent again.
  expect(await first(false, 'x')).toBe('messageSendToThread');
  // What answers somebody else's first message can't have begun the conversation.
  await device.convert((params) =>
    MessageConverter.convertFromService(trc(), params, personal, {
      ...message(8, LAST),
      messageThreadId: 6,
      senderId: 2,
      body: '<msg>hello</msg>',
    }),
  );
  // Messages 8 and 9 have the same time, so the lower id makes 8 the first one. The text `x` in
  // message 9 is then no longer the beginning.
  expect(await first(true, 'x')).toBe('messageSendToThread');
});

// ---------------------------------------------------------------------------------------------- invitations

const invite = () =>
  device.convert((params) => {
    const attachment = {
      type: 2,
      guid: 'G',
      shardId: 's2',
      noteStoreUrl: 'https://a.example/shard/s2/notestore',
      userId: 7,
    };
    return addNewShare(trc(), params, personal, 'G', 7, 5, attachment);
  });
const accept = (answers: Record<string, unknown>) =>
  ask(answers, (params) =>
    InvitationConverter.customToService(
      trc(),
      params,
      {
        command: 'AcceptInvitation',
        nodeType: 'Invitation',
        params: { invitation: 'Invitation:G' },
        owner: me,
      },
      personal,
    ),
  );
test('an accepted notebook is known by its state, and its token is in none', async () => {
  await invite();
  const share = { id: 4, globalId: 'G', notebookGuid: 'nb', username: 'ann', userId: 7 };
  const answers = {
    authenticateToSharedNotebook: {
      authenticationToken: 'secret',
      publicUserInfo: { userId: 7, serviceLevel: 1, shardId: 's2' },
      urls: { noteStoreUrl: 'https://a.example/s' },
    },
    getSharedNotebookByAuth: share,
    getOrCreateLinkedNotebook: { guid: 'L', sharedNotebookGlobalId: 'G' },
  };
  // Accepting a second time, now with the share already in the state, must give the same notebook
  // and no error.
  for (let i = 0; i < 2; i++) expect(await accept(answers)).toMatchObject({ value: 'nb', error: undefined });
  const state = await device.store.getSyncState(trc(), null, ['sharing']);
  expect(state).toMatchObject({
    sharedNotebooks: { G: { notebookGuid: 'nb', ownerId: 7, linkedNotebook: { guid: 'L' } } },
  });
  // The whole state is searched as text, so the field would be found at any depth.
  expect(JSON.stringify(state)).not.toContain('authStr');
  // The context is named after the guid of the linked notebook, `L`, and its metadata lead back to
  // the owner 7 and the share `G`.
  const metadata = await device.store.getSyncContextMetadata(trc(), null, 'LinkedNotebook:L');
  expect(metadata).toMatchObject({ userID: 7, sharedNotebookGlobalID: 'G' });
});
test('a share that is gone takes its invitation along', async () => {
  await invite();
  // An answer can be a function, which lets the stubbed call fail instead of returning something.
  const gone = () => {
    throw new ServiceError('QDRSNotFoundException', 'SharedNotebook', '');
  };
  const { error } = await accept({ authenticateToSharedNotebook: gone });
  expect(error).toBeInstanceOf(ErrorWithCleanup);
  // The wrapper carries the cleanup, while the error inside is the one that says what went wrong:
  // the service's "not found" has become a lack of access.
  expect((error as ErrorWithCleanup).actualErr.name).toBe('NoAccessError');
});
