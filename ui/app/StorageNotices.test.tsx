/*
 * Checks both tasks of the component with a data layer whose mutations fail on purpose: notices
 * about damaged files, and the answer to a press that fails for lack of room. The long test goes
 * through the cases in which the general answer must stay away, and ends with the one in which it
 * has to appear.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ServiceError, StorageError } from '../../core/errors';
import { testHost } from '../base/testHost';
import {
  createSavedSearchMutation,
  destroyWatcherCache,
  failureText,
  noteDeleteMutation,
  WidgetSelectedTab,
  widgetSetSelectedTabMutation,
} from '../data';
import { testDataLayer } from '../data/testDataLayer';
import { AlertContainer, CtaButton, setHost, showAlert, ThemeProvider } from '../kit';
import { show, wait } from '../kit/testScreen';
import { StorageNotices } from './StorageNotices';

test('a damaged file is told of once, until the person has read it', async () => {
  setHost(testHost().host);
  const storageNoticeDismiss = vi.fn((_vars: object) => ({ success: true }));
  const layer = testDataLayer({
    // The notice is returned even after it was dismissed, so `push` delivers it again. Only the
    // ids that the component remembers keep a second alert away.
    StorageNotices: () => [{ id: 'a', rescued: 'partial' }],
    storageNoticeDismiss,
  });
  const screen = await render(
    <ThemeProvider themeName="Light">
      <StorageNotices />
      <AlertContainer />
    </ThemeProvider>,
  );
  await expect.element(screen.getByText(/can no longer be read/)).toBeVisible();
  await layer.push();
  await screen.getByRole('button', { name: 'OK' }).click();
  await expect.element(screen.getByRole('button', { name: 'OK' })).not.toBeInTheDocument();
  expect(storageNoticeDismiss).toHaveBeenCalledExactlyOnceWith({ id: 'a' });
});

test('a press that does nothing because the device is full is answered, unless something else says why', async () => {
  destroyWatcherCache();
  const fail = () => {
    throw new StorageError('full', 'SQLITE_FULL');
  };
  testDataLayer({ StorageNotices: () => [], noteDelete: fail, widgetSetSelectedTab: fail });
  // The returned promise doesn't reject, as `tell` receives the error. By default it does nothing
  // with it, which leaves the failure unexplained.
  const remove = (tell = (_: unknown) => {}) => noteDeleteMutation.execute({ noteID: 'n' }).catch(tell);
  // This mutation is among those that need no answer. Recording 'not kept' proves that it did
  // fail, so the missing alert isn't due to a change that went through.
  const keepTab = () =>
    widgetSetSelectedTabMutation
      .execute({ widget: 'w', tabToSelect: WidgetSelectedTab.Suggested })
      .catch(() => seen('not kept'));
  // Opens its own alert right after the failure, before the 200 ms are over that the general
  // answer leaves to others.
  const told = async () => showAlert('Not deleted');
  const seen = vi.fn();
  const screen = await show(
    <>
      <StorageNotices />
      <CtaButton text="Delete" onPress={() => void remove()} />
      <CtaButton text="Show the other tab" onPress={() => void keepTab()} />
      <CtaButton text="Delete and tell" onPress={() => void remove().then(told)} />
      <CtaButton text="Delete and write" onPress={() => void remove((e) => seen(failureText(e)))} />
    </>,
  );
  const answer = screen.getByText('Free up some space');
  // Nobody has asked for it just now.
  await remove();
  // Longer than those 200 ms, so an unwanted alert would have had time to appear.
  await wait(300);
  await expect.element(answer).not.toBeInTheDocument();
  await screen.getByText('Delete and tell').click();
  await wait(300);
  await screen.getByRole('button', { name: 'OK' }).click();
  await expect.element(answer).not.toBeInTheDocument();
  await screen.getByText('Show the other tab').click();
  await expect.poll(() => seen.mock.calls).toEqual([['not kept']]);
  // Cleared so that the check for exactly one call below counts only the failure text.
  seen.mockClear();
  await wait(300);
  await expect.element(answer).not.toBeInTheDocument();
  // Here the caller fetches the text with `failureText` and shows it in its own way. That is
  // enough to keep the general alert away.
  await screen.getByText('Delete and write').click();
  await wait(300);
  expect(seen).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('Free up some space'));
  await expect.element(answer).not.toBeInTheDocument();
  // `exact` is needed because the labels of two other buttons also begin with 'Delete'.
  await screen.getByText('Delete', { exact: true }).click();
  await expect.element(answer).toBeVisible();
  // It lies over menus and settings.
  await screen.getByRole('button', { name: 'OK' }).click();
  await expect.element(answer).not.toBeInTheDocument();
});

test('so is one for which the account has no room', async () => {
  destroyWatcherCache();
  // The account's limit is a `ServiceError`, not a `StorageError`, but takes the same path from
  // press to alert, with a text about the account instead of the disk.
  const savedSearchCreate = () => {
    throw new ServiceError('LIMIT_REACHED', 'SavedSearch');
  };
  testDataLayer({ StorageNotices: () => [], savedSearchCreate });
  const search = { saveSearchLabel: 'Maps', saveSearchQuery: 'map' };
  const screen = await show(
    <>
      <StorageNotices />
      <CtaButton text="Save" onPress={() => void createSavedSearchMutation.execute(search).catch(() => {})} />
    </>,
  );
  await screen.getByText('Save').click();
  await expect.element(screen.getByText(/reached your account/)).toBeVisible();
});
