/*
 * Tests the rules by themselves and then the whole path from a button to the dialog. The table
 * calls ratingTriggers with an account age, a note source and a remote setting, and compares the
 * answers to several new notes in a row. The second test renders the provider in a browser and
 * changes the setting between clicks.
 */
import { useContext } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { testHost } from '../../base/testHost';
import { UserPreferences } from '../../data/preferences';
import { testDataLayer } from '../../data/testDataLayer';
import { CtaButton, setHost } from '../../kit';
import { show } from '../../kit/testScreen';
import { AppRaterContext } from './AppRaterContext';
import { AppRaterProvider } from './AppRaterProvider';
import { ratingTriggers } from './rules';

const none = undefined;
// The answers of a case belong to successive calls with the same preferences, so their order
// counts: the second note brings '2Notes7Days', the first and third bring nothing.
test.each<
  [branch: string, days: number | undefined, source: string | null, expected: (string | undefined)[]]
>([
  ['', 30, 'web.clip', [none]],
  ['G_NoteCreates', 30, null, [none, '2NoteCreates']],
  ['B_PhoneClip', 30, 'web.clip', ['phoneClip']],
  ['C_OtherClient', 30, 'mobile.iphone', [none]],
  ['C_OtherClient', 3, null, ['otherClient']],
  ['F_SearchedNote', undefined, null, ['searchedNote']],
  ['A_2Notes7Days', 3, null, [none, '2Notes7Days', none]],
  ['A_2Notes7Days', 1, null, [none, none]],
  ['B_Note2ndWeek', 9, null, ['note2ndWeek']],
])('in %s, after %s days, new notes from %s are followed by %j', (branch, days, source, expected) => {
  const { host, state } = testHost();
  setHost(host);
  // Both groups get the same branch, so the age alone decides which rules apply. The setting's
  // name includes the host's os, which therefore has to be android here.
  for (const group of ['New', 'Existing']) state.remoteConfig[`XQ_561_android_AppRate${group}Users`] = branch;
  // Unknown days stay undefined, which makes the account an existing one.
  const created = days && Date.now() - days * 86_400_000;
  const prefs = new UserPreferences();
  const found = expected.map(() => ratingTriggers(created, prefs).triggerForOpenNote(true, source, 'words'));
  expect(found).toEqual(expected);
});

function Leave() {
  const { showAppRater } = useContext(AppRaterContext);
  return <CtaButton text="Leave" onPress={() => showAppRater('fileAttach')} />;
}
test('people are asked only where the app asks itself, and not again soon', async () => {
  // Created 1 ms after the start of 1970, so the account is an existing one and the setting for
  // ExistingUsers applies.
  testDataLayer({ me: () => ({ created: 1 }) });
  const { device } = await show(
    <AppRaterProvider>
      <Leave />
    </AppRaterProvider>,
  );
  const leave = () => page.getByRole('button', { name: 'Leave' }).click();
  const question = page.getByText('We’d love to hear your feedback');
  // Without the setting this click must not store a date either, or the next one would fall into
  // the pause.
  await leave();
  expect(question.query()).toBeNull();
  device.state.remoteConfig.XQ_561_android_AppRaterDialogExistingUsers = 'A_Control';
  await leave();
  await expect.element(question).toBeVisible();
  await page.getByRole('radio', { name: '4' }).click();
  // Retries until the wait after the star and the fade are over and the provider has removed the
  // dialog.
  await expect.element(question).not.toBeInTheDocument();
  await leave();
  // Gives a dialog time to appear, as a check right after the click could pass too early.
  await new Promise((done) => setTimeout(done, 100));
  expect(question.query()).toBeNull();
});
