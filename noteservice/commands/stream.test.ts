/*
 * Checks over HTTP who hears of which change. Each test gets its people, opens streams for their
 * devices, makes a change and polls until the streams show it, because news arrives on its own
 * time after the call has returned. One service serves all tests, and accounts and open streams
 * stay in it, so each test uses email addresses of its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { TBusinessUserRole, TContactType, TUserIdentityType } from '../../protocol/service';
import { joinBusiness } from '../accounts/business';
import { type TestService, testService } from '../testClient';
import { CONNECT_PATH } from './stream';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/** A device with an open stream, which counts how often it was told of something new. */
async function listen(userID: number, device: string) {
  // The stream leaves out the device whose call made the change and knows it by the name in its
  // token. Two devices of one user therefore need different names.
  const token = running.service.accounts.newToken(userID, device);
  const response = await fetch(running.url + CONNECT_PATH, { headers: { 'x-mono-authn-token': token } });
  let text = '';
  // The answer goes on for as long as the stream is open, so it is read in the background while
  // the test makes its calls.
  const read = async () => {
    for await (const part of response.body!.pipeThrough(new TextDecoderStream())) text += part;
  };
  // A stream that breaks off rejects the read. Uncaught, that would be reported as an error of the
  // test run.
  read().catch(() => {});
  // `complete` ends the backlog, and the service registers the connection in the same turn. A
  // change made from here on can't be missed.
  await expect.poll(() => text).toContain('event: complete');
  return {
    ...running.withToken(token),
    // Two announcements split the text into three pieces, hence the minus one.
    heard: () => text.split('event: news').length - 1,
    heardOf: (note: string) => text.includes(`data: ${note}\n`),
  };
}

test('who may no longer read a single note is told so', async () => {
  const ann = await running.signIn('anna@example.com');
  const ben = await running.signIn('benno@example.com');
  const { guid } = await ann.note('createNote', { note: { title: 'Ferry' } });
  const recipientContacts = [{ type: TContactType.EMAIL, id: ben.email }];
  const request = { noteGuid: guid!, recipientContacts, privilege: 0 };
  await ann.note('createOrUpdateSharedNotes', { request });
  // The backlog contains no `news`, so what this stream hears of the note comes from the end of
  // the sharing.
  const bensPhone = await listen(ben.id, 'Ben’s phone');
  const parameters = { noteGuid: guid!, membershipsToUnshare: [ben.id] };
  await ann.note('manageNoteShares', { parameters });
  await expect.poll(() => bensPhone.heardOf(guid!)).toBe(true);
});

test('who may no longer read a notebook is told so', async () => {
  const ann = await running.signIn('annika@example.com');
  const ben = await running.signIn('bernd@example.com');
  const { guid } = await ann.note('createNotebook', { notebook: { name: 'Trips' } });
  const recipientContacts = [{ type: TContactType.EMAIL, id: ben.email }];
  const shareTemplate = { notebookGuid: guid!, recipientContacts, privilege: 0 };
  const { matchingShares } = await ann.note('createOrUpdateNotebookShares', { shareTemplate });
  const sharedNotebookGlobalId = matchingShares![0]!.globalId;
  // Ended shares are compared with the notebooks that a user has linked. Without this link, Ben's
  // stream would find nothing that he has lost.
  await ben.note('getOrCreateLinkedNotebook', { request: { sharedNotebookGlobalId } });
  const bensPhone = await listen(ben.id, 'Ben’s phone');
  const unshares = [{ type: TUserIdentityType.QUILLDEX_USERID, longIdentifier: ben.id }];
  await ann.note('manageNotebookShares', { parameters: { notebookGuid: guid!, unshares } });
  await expect.poll(bensPhone.heard).toBe(1);
});

test('who takes over a notebook when its owner leaves the business is told so', async () => {
  const { accounts } = running.service;
  const join = async (name: string, role: number) => {
    const person = await running.signIn(`${name}@example.com`);
    joinBusiness(accounts, person.id, { id: 8, name: 'Ferries', role });
    return person;
  };
  const nora = await join('nora', TBusinessUserRole.NORMAL);
  const olaf = await join('olaf', TBusinessUserRole.ADMIN);
  const { authenticationToken } = await nora.user('authenticateToBusiness');
  await running.withToken(authenticationToken!).note('createNote', { note: { title: 'Oars' } });
  const olafsPhone = await listen(olaf.id, 'Olaf’s phone');
  // This change isn't made by a device's call, so no stream is skipped as its author.
  accounts.update(nora.id, { business: { ...accounts.byID(nora.id)!.business!, isDeactivated: true } });
  await expect.poll(olafsPhone.heard).toBe(1);
});

test('each user has ten streams at most, and the oldest ends', async () => {
  const { id } = running.service.accounts.create({ email: 'dora@example.com', password: 'secret1' });
  const headers = { 'x-mono-authn-token': running.service.accounts.newToken(id, 'phone') };
  const ended: number[] = [];
  for (let i = 0; i < 12; i++) {
    // Waiting for each answer fixes the order of the streams. The eleventh drops number 0, the
    // twelfth number 1.
    const { body } = await fetch(running.url + CONNECT_PATH, { headers });
    // Only a broken stream rejects here and is counted; one that closed in the regular way would
    // not be.
    body!.pipeTo(new WritableStream()).catch(() => ended.push(i));
  }
  await expect.poll(() => ended).toEqual([0, 1]);
});

test('messages are announced to those in the chat, except to the device that sends them', async () => {
  const create = (name: string) => {
    const user = running.service.accounts.create({ email: `${name}@example.com`, password: 'secret1' });
    running.service.library(user.id);
    return user;
  };
  const [ann, ben, cem] = [create('ann'), create('ben'), create('cem')];
  const [phone, tablet] = [await listen(ann.id, 'Ann’s phone'), await listen(ann.id, 'Ann’s tablet')];
  const [bensPhone, bensTablet] = [await listen(ben.id, 'Ben’s phone'), await listen(ben.id, 'Ben’s tablet')];
  const cemsPhone = await listen(cem.id, 'Cem’s phone');
  const heard = () => [phone, tablet, bensPhone, bensTablet, cemsPhone].map((device) => device.heard());

  const participants = [{ type: TContactType.EMAIL, id: ben.email }];
  const spec = { participants, message: { body: '<msg>Ferry at nine?</msg>' } };
  const { messageThreadId, messageId } = await phone.message('createMessageThread', { spec });
  // Ann's phone made the call and Cem isn't in the chat, so both stay at 0.
  await expect.poll(heard).toEqual([0, 1, 1, 1, 0]);
  // Ben's other device learns that there is nothing unread any more.
  await bensPhone.message('updateReadStatus', { threadId: messageThreadId!, messageId: messageId! });
  // Only Ben's tablet goes up: his phone is the caller, and Ann hears nothing of what he has read.
  await expect.poll(heard).toEqual([0, 1, 1, 2, 0]);
});
