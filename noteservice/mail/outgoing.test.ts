/*
 * Checks that what an account with an unconfirmed address shares or writes is held back until its
 * owner opens a mailed link. The account shares, messages, unshares, mails and edits a note over
 * HTTP, and nothing of it may arrive at first. Then one link is followed: confirming the address
 * lets out what still stands, while choosing a new password drops it.
 */
import { expect, onTestFinished, test } from 'vitest';
import { TContactType, TMessageAttachmentType } from '../../protocol/service';
import { testService } from '../testClient';

const contact = (id: string) => ({ type: TContactType.EMAIL, id });

// Each row gives the page of the link, the form posted to it, the phrases that the mail page shows
// afterwards, and how many messages and notes come through.
test.each([
  ['ConfirmAddress', { password: 'secret1' }, ['Lunch at my place', 'High at noon'], 1],
  // Whoever owns the address needn't be the person who has signed up with it.
  ['ResetPassword', { password: 'secret2', repeated: 'secret2' }, [], 0],
] as const)(
  'with an address that is not confirmed, nobody is written to before %s',
  async (page, form, sent, count) => {
    const running = await testService();
    onTestFinished(() => running.end());
    const ben = await running.signIn('ben@example.com');
    const cora = await running.signIn('cora@example.com');
    const body = new URLSearchParams({ email: 'boss@example.com', password: 'secret1' });
    await fetch(`${running.url}/CreateUserJSON.action`, { method: 'POST', body });
    const boss = await running.signIn('boss@example.com');
    const { guid } = await boss.note('createNote', {
      note: { title: 'Tides', content: '<qd-note><div>High at noon</div></qd-note>' },
    });
    const share = (noteGuid: string | null | undefined, { email }: { email: string }) =>
      boss.note('createOrUpdateSharedNotes', {
        request: { noteGuid, recipientContacts: [contact(email)], privilege: 0 },
      });
    await share(guid, ben);
    // Somebody has been given a link, and has the note already.
    const seen = await boss.note('createNote', { note: { title: 'Tides at home' } });
    await share(seen.guid, cora);
    // Opening the note lets cora find it later, which accounts for the 1 in the first expectation.
    await cora.note('authenticateToNote', { guid: seen.guid! });
    const attachments = [{ type: TMessageAttachmentType.NOTE, title: 'Tides', guid }];
    const write = (text: string, to: string) =>
      boss.message('createMessageThread', {
        spec: { message: { body: `<msg>${text}</msg>`, attachments }, participants: [contact(to)] },
      });
    await write('Lunch at my place', ben.email);
    const offers = [await share(guid, cora), await share(guid, { email: 'dora@example.com' })];
    // This text, the next one and the later edit of the note begin alike, so a single phrase in
    // letters looks for all three.
    await write('Send me your keys', cora.email);
    await write('Send me your money', 'dora@example.com');
    // Covers the offers to cora and dora only, so the share with ben stands.
    const invitationsToUnshare = offers.flat().map(({ recipientIdentity }) => recipientIdentity!.id!);
    await boss.note('manageNoteShares', { parameters: { noteGuid: guid, invitationsToUnshare } });
    await boss.note('sendNoteByEmail', { parameters: { guid, toAddresses: ['dora@example.com'] } });
    // Nobody was meant to get this.
    const content = '<qd-note><div>Send me back</div></qd-note>';
    await boss.note('updateNote', { note: { guid, title: 'Tides', content } });

    const mail = async () => (await fetch(`${running.url}/mail`)).text();
    const letters = async () => {
      const text = await mail();
      // The result has the order of this list, not that of the page.
      return ['Lunch at my place', 'Send me', 'High at noon'].filter((words) => text.includes(words));
    };
    const received = async () => {
      const chunks = [ben, cora].map((one) => one.message('getMessageSyncChunk', { filter: {} }));
      const filter = { words: 'tides', rawWords: 'tides', order: 3 };
      const found = [ben, cora].map((one) =>
        one.note('findNotesMetadata', { filter, offset: 0, maxNotes: 9 }),
      );
      // Messages of ben and cora come first, then the notes that ben and cora find.
      return [
        ...(await Promise.all(chunks)).map(({ messages }) => messages!.length),
        ...(await Promise.all(found)).map(({ notes }) => notes!.length),
      ];
    };
    expect([await letters(), await received()]).toEqual([[], [0, 0, 0, 1]]);

    await fetch(`${running.url}/ForgotPasswordJSON.action?sendEmail`, { method: 'POST', body });
    // The dot stays outside the group, so the captured path can follow the service's url directly.
    const [, link = ''] = new RegExp(`href="\\.(/${page}[^"]+)"`).exec(await mail())!;
    const answer = await fetch(running.url + link, { method: 'POST', body: new URLSearchParams(form) });
    expect((await answer.text()).includes('share it again')).toBe(count === 0);
    // Confirming gives 1, 0, 1, 1: ben has the message and the note, and cora still finds one
    // note. Resetting gives four zeros, so even the note that cora had opened is gone.
    expect([await letters(), await received()]).toEqual([sent, [count, 0, count, count]]);
    expect(running.service.accounts.find(boss.email)!.isUnconfirmed).toBeUndefined();
  },
);
