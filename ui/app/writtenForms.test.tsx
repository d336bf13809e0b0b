/*
 * Checks in a real page that the text of a form outlives slow reads, slow or failed sending and a
 * restart, and is dropped once it was sent. `answerWith` replaces the data layer with handlers
 * around a `Map` that plays the disk, so a test can look at the drafts directly. The `send`
 * function that a test passes in decides whether sending succeeds, fails or stays open. The forms
 * are drawn within a `FormDraftsProvider`, and drafts travel from the field through it to the
 * `Map` and back.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SupportRequest } from '../account/settings/support/SupportRequest';
import { ShareItemType } from '../data';
import { destroyWatcherCache } from '../data/client';
import { FormDraftsProvider } from '../data/formDrafts';
import { testDataLayer } from '../data/testDataLayer';
import { show, wait } from '../kit/testScreen';
import { Framed } from '../notes/testFramed';
import { EmailACopy } from '../sharing/invite/EmailACopy';
import { InviteSomeone } from '../sharing/invite/InviteSomeone';
import { Navigator, NavigatorContext } from './navigation/controller';

afterEach(destroyWatcherCache);

/** The drafts are on `disk`, and `send` answers for all that is sent. */
function answerWith(
  disk: Map<string, unknown>,
  send: (variables: Record<string, unknown>) => unknown,
  whenRead?: Promise<void>,
): void {
  testDataLayer({
    async FormDrafts() {
      // Without `whenRead` this goes on at once. The disk is listed only after the wait, so the
      // answer includes drafts that were written in the meantime.
      await whenRead;
      return [...disk].map(([key, draft]) => ({ key, draft }));
    },
    formDraftKeep({ key, draft }) {
      // A null draft means that the form has nothing left to keep, so its key goes away instead of
      // holding null.
      if (draft === null) disk.delete(String(key));
      else disk.set(String(key), draft);
      return { success: true };
    },
    Note: () => ({ id: 'n', label: 'Plan', memberships: [], creator: null, owner: 1 }),
    me: () => ({
      profile: { id: 'me' },
      email: 'me@example.com',
      Attributes: { emailAddressLastConfirmed: 1 },
    }),
    ProfileList: () => ({ list: [] }),
    ForceDownsync: send,
    noteInvite: send,
    noteSendByEmail: send,
    fileSupportTicket: send,
  });
}
async function chooseBen() {
  await page.getByPlaceholder('Enter name or email').fill('ben@example.com');
  await userEvent.keyboard('{Enter}');
}

test('what is written at once is kept, though a slow disk hasn’t told yet what was left', async () => {
  const disk = new Map<string, unknown>();
  let read = () => {};
  // The executor runs at once, so `read` is already the real resolver when the test calls it.
  const whenRead = new Promise<void>((resolve) => {
    read = resolve;
  });
  answerWith(disk, () => ({ success: true }), whenRead);
  await show(
    <NavigatorContext value={new Navigator({ Home: null })}>
      <FormDraftsProvider userID="8">
        <Framed Content={InviteSomeone} />
      </FormDraftsProvider>
    </NavigatorContext>,
    { params: { id: 'n', shareItemType: ShareItemType.Note } },
  );
  // Not awaited yet, because the field may not take text until the drafts are read. The race lets
  // the test go on after 500 ms at the latest; awaiting `writing` alone could then wait forever
  // for a `read` that comes after it.
  const writing = page.getByRole('textbox', { name: 'Message (optional)' }).fill('Dear Ben');
  await Promise.race([writing, wait(500)]);
  read();
  await writing;
  await expect.poll(() => [...disk.values()]).toEqual([{ message: 'Dear Ben' }]);
});

test('a message that is still on its way to somebody isn’t in the next invitation, nor takes that one’s along', async () => {
  const disk = new Map<string, unknown>();
  const sent: unknown[] = [];
  let answer = () => {};
  answerWith(disk, ({ message }) => {
    sent.push(message);
    // The request stays open until the test calls `answer`, which belongs to the latest request.
    return new Promise((resolve) => {
      answer = () => resolve({ success: true });
    });
  });
  const navigator = new Navigator({ Home: null });
  // Another `person` changes the key, so the form is mounted anew, while the provider around it
  // stays and still knows the draft that is being sent.
  const invitation = (person: string) => (
    <NavigatorContext value={navigator}>
      <FormDraftsProvider userID="7">
        <Framed key={person} Content={InviteSomeone} />
      </FormDraftsProvider>
    </NavigatorContext>
  );
  const words = page.getByRole('textbox', { name: 'Message (optional)' });
  const { redraw } = await show(invitation('Ben'), {
    params: { id: 'n', shareItemType: ShareItemType.Note },
  });
  await chooseBen();
  await words.fill('Dear Ben');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect.poll(() => sent).toEqual(['Dear Ben']);
  await redraw(invitation('Ann'));
  await expect.element(words).toHaveValue('');
  await words.fill('Dear Ann');
  // Both drafts are there side by side, so the two forms must use different keys. With a shared
  // key, the second text would have replaced the first.
  expect([...disk.values()]).toEqual([{ message: 'Dear Ben' }, { message: 'Dear Ann' }]);
  // Ben's invitation succeeds only now, when its form is gone. That may remove his draft but
  // neither Ann's draft nor the text in her field.
  answer();
  await expect.poll(() => [...disk.values()]).toEqual([{ message: 'Dear Ann' }]);
  await expect.element(words).toHaveValue('Dear Ann');
});

// The last entry of each row fills in what the form needs besides the text: a recipient, or a
// subject for the support request.
test.each([
  ['an invitation', InviteSomeone, 'Message (optional)', 'Send', chooseBen],
  ['a mailed copy', EmailACopy, 'Message', 'Send', chooseBen],
  [
    'a support request',
    SupportRequest,
    /^ISSUE/,
    'Submit',
    () => page.getByLabelText('SUBJECT').fill('Help'),
  ],
])(
  'what was written for %s is there after a restart until it was sent',
  async (what, Content, field, button, prepare) => {
    const disk = new Map<string, unknown>();
    let isBusy = true;
    // Reads `isBusy` at each call, so the same handler fails in the first run and succeeds in the
    // second.
    const take = () => {
      if (isBusy) throw new Error('The service is busy');
      return { success: true };
    };
    answerWith(disk, take);
    // The `userID` differs between the runs, but the disk handlers don't look at it, so the second
    // run is offered what the first has left.
    const start = async (run: number) => {
      const screen = await show(
        <NavigatorContext value={new Navigator({ Home: null })}>
          <FormDraftsProvider userID={`${what} ${run}`}>
            <Framed Content={Content} />
          </FormDraftsProvider>
        </NavigatorContext>,
        { params: { id: 'n', shareItemType: ShareItemType.Note } },
      );
      await prepare();
      return screen;
    };
    const words = page.getByRole('textbox', { name: field });
    const send = () => page.getByRole('button', { name: button }).click();

    const first = await start(1);
    await words.fill('See the second page');
    await send();
    // The failed send brings up an alert, which is answered before the form goes away.
    await page.getByRole('alertdialog').getByRole('button').first().click();
    await first.unmount();

    const second = await start(2);
    // The first form is unmounted and `prepare` doesn't fill this field, so the text has come from
    // the kept draft.
    await expect.element(words).toHaveValue('See the second page');
    isBusy = false;
    await send();
    // Polled, since the draft is removed only after the answer to the send has arrived.
    await expect.poll(() => disk.size).toBe(0);
    await second.unmount();
  },
);
