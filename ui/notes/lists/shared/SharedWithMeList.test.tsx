import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppNavigationContext } from '../../../app/shell/AppNavigation';
import { destroyWatcherCache } from '../../../data/client';
import { testDataLayer } from '../../../data/testDataLayer';
import { FontScaleProvider } from '../../../kit';
import { show } from '../../../kit/testScreen';
import { SharedWithMeList } from './SharedWithMeList';
import { SharedWithMeRow } from './SharedWithMeRow';

const sharer = { id: 'p', label: 'Ann' };
/**
 * Five seconds before the run, so the age in whole days is 0.
 */
const created = Date.now() - 5000;
/**
 * The name stands in `parent`, and the membership's own label is empty. Its id differs from the
 * parent's, so the test can tell which of the two was opened.
 */
const membership = (type: string, label: string) => ({
  id: label,
  type: 'Membership',
  created,
  label: '',
  parent: { id: `id of ${label}`, type, label },
  sharer,
});
/**
 * The type is in capitals here and in mixed case for memberships; `kindOf` lowers both. "UNKNOWN"
 * becomes a kind that is neither notebook nor note.
 */
const offer = (label: string, invitationType: string) => ({
  id: label,
  type: 'Invitation',
  created,
  label,
  invitationType,
  sharer,
});

test('what is shared opens, and what is offered is added', async () => {
  const opened: unknown[] = [];
  // While true, an accepted offer stays in the answer, as if the download with the new thing were
  // still to come.
  let isSlow = false;
  const state = {
    error: null as Error | null,
    invitations: [offer('Garden', 'NOTEBOOK'), offer('Map', 'UNKNOWN')],
  };
  const { push } = testDataLayer({
    me: () => ({ serviceLevel: 'FREE' }),
    SharedWithMe: () => ({
      invitations: state.invitations,
      memberships: [membership('Notebook', 'Recipes'), membership('Note', 'Letter')],
    }),
    ForceDownsync: () => ({ success: true }),
    Profile: () => ({ photoUrl: null }),
    // Reads `state` at the time of the call, so setting `state.error` makes the next acceptance
    // fail and clearing it lets the same button succeed.
    invitationAccept: ({ invitation }) => {
      if (state.error) throw state.error;
      if (!isSlow) state.invitations = state.invitations.filter(({ id }) => id !== invitation);
      return { result: `id of ${invitation}` };
    },
  });
  const navigation = {
    showNoteList: ({ containerId }: { containerId: string }) => void opened.push(containerId),
    showNoteEditor: async (id: string) => void opened.push(id),
  };
  const { device } = await show(
    <AppNavigationContext.Provider value={navigation as never}>
      <SharedWithMeList />
    </AppNavigationContext.Provider>,
  );
  await page.getByRole('button', { name: 'Recipes' }).click();
  await page.getByRole('button', { name: 'Letter' }).click();
  // Pressing an offer must open nothing, which the two entries expected next confirm.
  await page.getByText('Garden').click();
  expect(opened).toEqual(['id of Recipes', 'id of Letter']);

  // A locator is looked up anew at each use, so `add` later means whichever Add button is first by
  // then: Garden, then Shed, then Song.
  const add = page.getByRole('button', { name: 'Add' }).first();
  const ok = page.getByRole('button', { name: 'OK' });
  state.error = new Error('lost access');
  await add.click();
  await expect.element(page.getByText('Can’t add notebook')).toBeVisible();
  await ok.click();
  // The next alert has an OK button too, so this one must be gone before the test goes on.
  await expect.poll(() => ok.query()).toBeNull();
  // `state.error` is still set. Seeing "No Connection" and not the other alert shows that the
  // device's state is checked before the service is asked.
  device.setReachable(false);
  await add.click();
  await expect.element(page.getByText('No Connection')).toBeVisible();
  await ok.click();
  await expect.poll(() => ok.query()).toBeNull();
  device.setReachable(true);
  state.error = null;
  await add.click();
  await expect.element(page.getByText('Added “Garden”')).toBeVisible();
  await push();
  // Garden has left the answer and Map is still offered, hence one button.
  await expect.poll(() => page.getByRole('button', { name: 'Add' }).elements().length).toBe(1);

  // A notebook that comes later is no longer on offer meanwhile.
  isSlow = true;
  state.invitations = [offer('Shed', 'NOTEBOOK')];
  await push();
  await add.click();
  await expect.element(page.getByText('Added “Shed”')).toBeVisible();
  await push();
  // The answer still holds Shed, so the button can go only because the list remembers what was
  // added.
  await expect.poll(() => add.query()).toBeNull();
  // What the service is slow to bring can be opened all the same, and its editor says why there is nothing yet.
  state.invitations = [offer('Song', 'NOTE')];
  await push();
  await add.click();
  // An offer's row is no button until its note has been added; finding one named "Song" already
  // shows the change.
  await page.getByRole('button', { name: 'Song' }).click();
  expect(opened.at(-1)).toBe('id of Song');
  // Taken away, and offered again.
  state.invitations = [{ ...offer('Song', 'NOTE'), created: created + 1 }];
  // The id is the same but the time is 1 ms later. That gives the offer a new key, so the
  // remembered acceptance no longer applies and Add returns.
  await push();
  await expect.element(add).toBeVisible();
});

test('below the name of who shared, a row tells the day alone', async () => {
  // Months count from 0, so 4 is May.
  const day = new Date(2020, 4, 8).getTime();
  const row = { shareDate: day, sharedBy: sharer, type: 'Notebook', isInvitation: false, showDivider: false };
  await show(
    <>
      <SharedWithMeRow {...row} label="Shed" isSelectedSharedBy onPressRow={() => {}} />
      <SharedWithMeRow {...row} label="Song" isSelectedSharedBy={false} onPressRow={() => {}} />
    </>,
  );
  // Without `exact` this would also match the other row, whose text contains the same date.
  await expect.element(page.getByText('May 8, 2020', { exact: true })).toBeVisible();
  await expect.element(page.getByText('Ann shared on May 8, 2020')).toBeVisible();
});

test('who hasn’t confirmed the address yet can do so where nothing is shared', async () => {
  destroyWatcherCache();
  const { asked } = testDataLayer({
    // An account without a confirmation time, together with two empty lists, brings up the button.
    me: () => ({ email: 'cora@example.com', Attributes: { emailAddressLastConfirmed: null } }),
    SharedWithMe: () => ({ invitations: [], memberships: [] }),
    sendVerificationEmail: () => ({ success: true }),
  });
  await show(<SharedWithMeList />);
  await page.getByRole('button', { name: 'Verify email' }).click();
  await expect.element(page.getByText('sent to cora@example.com')).toBeVisible();
  expect(asked).toContain('sendVerificationEmail');
});

test('on a phone with large type, nothing of a name or of who shares it is cut', async () => {
  destroyWatcherCache();
  testDataLayer({
    me: () => ({ serviceLevel: 'FREE' }),
    SharedWithMe: () => ({ invitations: [offer('Tuesday beginners', 'NOTEBOOK')], memberships: [] }),
    ForceDownsync: () => ({ success: true }),
    Profile: () => ({ photoUrl: null }),
  });
  // Nothing is drawn at first: `device` is needed to set the font scale before the list appears.
  const { device, redraw } = await show(null);
  device.state.fontScale = 2;
  await redraw(
    <FontScaleProvider>
      <SharedWithMeList />
    </FontScaleProvider>,
  );
  const name = page.getByText('Tuesday beginners');
  await expect.element(name).toBeVisible();
  // The heading of the section is a line of the list too, so the offer is the last item.
  const row = page.getByRole('listitem').last().element().getBoundingClientRect();
  for (const text of [name, page.getByText('Ann shared')]) {
    const element = text.element();
    // Text that was cut would have a scroll height above its visible height.
    expect(element.scrollHeight).toBe(element.clientHeight);
    expect(element.getBoundingClientRect().bottom).toBeLessThan(row.bottom);
  }
});
