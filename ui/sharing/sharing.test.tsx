/*
 * Runs the sharing screens in a browser against a data layer whose answers come from functions
 * given here. `service` answers from one mutable `state`: a test changes it, calls `push` to let
 * the screens see the change, and finds recorded invitations in `sent`. The tests cover the public
 * link, losing access, the list of people, and invitations. The watcher cache is destroyed after
 * each test, so that no test starts with what an earlier one watched.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { NotFoundError } from '../../core/errors';
import { Navigator, NavigatorContext } from '../app/navigation/controller';
import { ShareItemType } from '../data';
import { destroyWatcherCache } from '../data/client';
import { testDataLayer } from '../data/testDataLayer';
import { TraitCollectionContext } from '../kit';
import { show } from '../kit/testScreen';
import { Framed } from '../notes/testFramed';
import { cutMessage } from './chat/text';
import { InviteSomeone } from './invite/InviteSomeone';
import { Share } from './share/ShareScreen';
import { WhoHasAccessList } from './share/WhoHasAccessList';

afterEach(destroyWatcherCache);

const ann = { id: 'Profile:USR:1', label: 'Ann', email: 'ann@example.com', photoUrl: null };
const ben = { ...ann, id: 'Profile:USR:2', label: 'Ben', email: 'ben@example.com' };
const rights = { canShare: true, canSharePublicly: true, canEmail: true };
/** What the service does with the public link, and who has access. */
function service(setLink: (enable: boolean) => Promise<string | null>) {
  // The answers below read these fields at the time of each request, so a test can change them
  // while a screen is open.
  const state = {
    shareUrl: null as string | null,
    memberships: [] as object[],
    syncContexts: ['PersonalUser'],
    sent: [] as unknown[],
    problem: null as Error | null,
    // `layer` is declared further down. The arrow function reads it only when called, by which
    // time it exists.
    push: () => layer.push(),
  };
  // Stands for any note or notebook, whatever id is asked for. While `problem` is set, each read
  // fails with it.
  const node = () => {
    if (state.problem) throw state.problem;
    return whole();
  };
  const whole = () => ({
    id: 'n',
    label: 'Plan',
    shareUrl: state.shareUrl,
    memberships: state.memberships,
    syncContexts: state.syncContexts,
    CommandPolicy: rights,
    Attributes: { Share: { sharedWithBusiness: false } },
    owner: 1,
    creator: ann,
    parent: null,
    content: { size: 1 },
    attachments: [],
  });
  // Keeps the variables of an invitation for the test to compare, and reports success.
  const record = (variables: unknown) => {
    state.sent.push(variables);
    return { success: true };
  };
  const layer = testDataLayer({
    Note: node,
    Notebook: node,
    // Ann is the user of the device. Her address is unconfirmed, which is what the invitation test
    // needs for its last expectation.
    me: () => ({
      profile: { ...ann, username: 'ann', relatedIdentities: [] },
      email: ann.email,
      Attributes: { emailAddressLastConfirmed: null },
    }),
    sendVerificationEmail: () => ({ success: true }),
    Profile: () => ann,
    ProfileList: () => ({
      list: [ann, ben].map((one) => ({ ...one, rootID: one.id, username: '', status: null })),
    }),
    UnsentChanges: () => [],
    ForceDownsync: () => ({ success: true }),
    notebookInvite: record,
    // The new link is stored before the push, so the push already carries it. If `setLink`
    // rejects, the function ends here: the old link stays and nothing is pushed.
    noteSetSharePublic: async ({ enable }) => {
      state.shareUrl = await setLink(enable as boolean);
      void layer.push();
      return { result: state.shareUrl };
    },
  });
  return state;
}
const openShare = (id: string) => show(<Framed Content={Share} />, { params: { id } });
const linkSwitch = page.getByRole('switch', { name: 'Shareable link' });

test('the switch for the public link shows what is true once the service has answered', async () => {
  let fail = () => {};
  // The first answer stays open until `fail` is called, which leaves time to see the switch in
  // between. A later assignment replaces it, as `service` looks up `answer` at each call.
  let answer: () => Promise<string | null> = () =>
    new Promise((_, reject) => {
      fail = () => reject(new Error('Too busy'));
    });
  service(() => answer());
  const { device } = await openShare('n');
  await linkSwitch.click();
  // Checked although `shareUrl` is still null: the switch shows the wish while the answer is
  // pending.
  await expect.element(linkSwitch).toBeChecked();
  fail();
  await expect.element(page.getByText('Too busy')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.element(linkSwitch).not.toBeChecked();
  // Switching on also copies the link, but this link was never made, so the clipboard must stay
  // empty.
  expect(device.exchange.pasteboard).toEqual({});

  answer = async () => 'https://example.com/plan';
  await linkSwitch.click();
  await expect.element(page.getByText('Link copied to clipboard')).toBeVisible();
  // There are no memberships, so the 1 is Ann, who owns the note.
  await expect.element(page.getByText('Who has access (1+)')).toBeVisible();
  expect(device.exchange.pasteboard).toEqual({ plain: 'https://example.com/plan' });

  // Without a connection the switch stops before the service is asked, so the note stays public
  // and the switch stays on.
  device.setReachable(null);
  await linkSwitch.click();
  await expect.element(page.getByText('No Connection')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.element(linkSwitch).toBeChecked();
});

test('the share sheet gets the link that is still being made', async () => {
  // Replaced once the service is called. Until `answer` runs, the link is still being made.
  let answer = (_: string) => {};
  let made = 0;
  service(() => {
    made++;
    return new Promise((done) => {
      answer = done;
    });
  });
  const { device } = await openShare('another');
  await linkSwitch.click();
  // People are quicker than a test, which first looks whether anything lies over the button.
  const send = page.getByRole('button', { name: 'More sharing options' }).element() as HTMLElement;
  // Both taps come before the answer. They must wait for the link that the switch has already
  // asked for, and together leave a single shared entry.
  for (let tap = 0; tap < 2; tap++) send.click();
  answer('https://example.com/plan');
  await expect.poll(() => device.exchange.shared).toMatchObject([{ url: 'https://example.com/plan' }]);
  // A second call would mean that a tap had asked for a link of its own.
  expect(made).toBe(1);
});

test('who loses access meanwhile is led back to the screen below, which says so', async () => {
  const state = service(async () => null);
  const { log } = await openShare('left');
  await expect.element(linkSwitch).toBeVisible();
  expect(log).toEqual([]);
  // An ordinary failure takes the switch away but doesn't leave the screen. Only the
  // `NotFoundError` below leads to a `pop`.
  state.problem = new Error('The store is busy');
  await state.push();
  await expect.element(linkSwitch).not.toBeInTheDocument();
  expect(log).toEqual([]);
  state.problem = new NotFoundError('n');
  await state.push();
  await expect.poll(() => log).toEqual(['pop']);
});

test('in a business only members have access, and the last manager of a notebook can’t be removed', async () => {
  const state = service(async () => null);
  const member = (recipient: typeof ben, privilege: string) => ({
    id: recipient.label,
    recipient,
    privilege,
    hasAccepted: true,
    recipientIsMe: false,
  });
  // Makes the notebook one of a business, where having created it gives Ann no row. Cora and Ben
  // remain, which makes 2.
  state.syncContexts = ['VaultUser'];
  state.memberships = [member({ ...ben, id: 'Profile:USR:3', label: 'Cora' }, 'EDIT'), member(ben, 'MANAGE')];
  let sections: { data: { key: string; onDismissAfterPress(): void }[] }[] = [];
  // Catches the sheet that the list would open, so that the test can call its entries directly.
  const navigate = (_: string, sheet: { sections: typeof sections }) => {
    sections = sheet.sections;
  };
  const { Notebook } = ShareItemType;
  const list = { id: 'business', shareItemType: Notebook, hasShareableLink: false, canManage: true };
  await show(<WhoHasAccessList {...list} navigation={{ navigate } as never} />);
  // Ann has made it, and has left it since.
  await expect.element(page.getByText('Who has access (2)')).toBeVisible();
  await page.getByRole('button', { name: 'Ben: Can edit and invite' }).click();
  // Ben is the only one with MANAGE, as Cora may only edit. Removing him must bring up the message
  // instead.
  sections[0]!.data.find(({ key }) => key === 'Remove')!.onDismissAfterPress();
  await expect.element(page.getByText(/permission to manage this notebook first/)).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
});

test('a phone on its side shows the people who are offered in place of what stands below them', async () => {
  service(async () => null);
  // Little height but enough width, as on a phone that is turned.
  const traitCollection = {
    isHorizontalSizeCompact: false,
    isVerticalSizeCompact: true,
    isExternalKeyboard: false,
  };
  await show(
    <TraitCollectionContext value={{ traitCollection }}>
      <NavigatorContext value={new Navigator({ Home: null })}>
        <Framed Content={InviteSomeone} />
      </NavigatorContext>
    </TraitCollectionContext>,
    { params: { id: 'b', shareItemType: ShareItemType.Notebook } },
  );
  const message = page.getByRole('textbox', { name: 'Message (optional)' });
  await expect.element(message).toBeVisible();
  await page.getByPlaceholder('Enter name or email').click();
  await userEvent.keyboard('be');
  await expect.element(page.getByRole('button', { name: 'Ben' })).toBeVisible();
  // The message field gives way while Ben is offered, and comes back once Enter has chosen him.
  expect(message.query()).toBeNull();
  await userEvent.keyboard('{Enter}');
  await expect.element(message).toBeVisible();
});

test('people are invited by name and by address, all by keys', async () => {
  const state = service(async () => null);
  const { log } = await show(
    <NavigatorContext value={new Navigator({ Home: null })}>
      <Framed Content={InviteSomeone} />
    </NavigatorContext>,
    { params: { id: 'b', shareItemType: ShareItemType.Notebook } },
  );
  const send = page.getByRole('button', { name: 'Send' });
  await expect.element(page.getByRole('button', { name: 'Ben' })).toBeVisible();
  // Nobody invites himself.
  await expect.element(page.getByRole('button', { name: 'Ann' })).not.toBeInTheDocument();
  await page.getByPlaceholder('Enter name or email').click();
  // Enter takes the offered Ben first, then each typed address. Ann's own address is written with
  // a capital here, and must still be missing from what is sent.
  await userEvent.keyboard('be{Enter}Ann@example.com{Enter}old@example.com{Enter}');
  await expect.element(send).toBeEnabled();
  await userEvent.keyboard('{Backspace}new@');
  await expect.element(send).toBeDisabled();
  // A whole address counts without another key.
  await userEvent.keyboard('example.com');
  await page.getByRole('textbox', { name: 'Message (optional)' }).fill('<b> & co');
  await send.click();
  expect(log).toContain('pop');
  // Ben goes by his profile and the new person by address. The message arrives escaped, and MANAGE
  // is sent without the test having chosen a right.
  await expect
    .poll(() => state.sent)
    .toEqual([
      {
        notebook: 'b',
        emails: ['new@example.com'],
        profileIDs: [ben.id],
        privilege: 'MANAGE',
        message: '&lt;b&gt; &amp; co',
      },
    ]);
  // It waits until the address of who invites is confirmed.
  await expect.element(page.getByText('sent to ann@example.com')).toBeVisible();
});

test('a message is cut where the service would refuse it', () => {
  // The limit counts the escaped text. Plain letters fit up to 2037, but each `&` becomes the five
  // characters `&amp;`: 407 of them take 2035, and one more would take 2040.
  expect(cutMessage('a'.repeat(2037))).toHaveLength(2037);
  expect(cutMessage('a'.repeat(3000))).toHaveLength(2037);
  expect(cutMessage('&'.repeat(3000))).toHaveLength(407);
});
