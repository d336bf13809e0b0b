/*
 * Runs the offline provider against a fake data layer and a fresh set of preferences, and checks
 * which requests reach that layer. `showProvider` mounts the provider with `Take` inside it, so
 * that a test can call the context's functions through the shared `context` variable as a screen
 * would. The data layer has to be set up before the provider is shown. The long first test is one
 * story: each step starts from the state that the step before has left, so its steps can't be
 * reordered.
 */
import { act, type ContextType, useContext } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { StorageError } from '../../../core/errors';
import { OfflineNotebooksSetting, UserPreferenceKeys, UserPreferences } from '../../data';
import { UserPreferencesContext } from '../../data/preferences/providers';
import { testDataLayer } from '../../data/testDataLayer';
import { HalcyonText } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { useNotebookDownloadProgress } from './downloadProgress';
import { OfflineNotebooksProvider } from './OfflineNotebooksProvider';
import { OfflineNotebookPreference, OfflineNotebooksContext } from './settings';

const { OfflineNotebooks, SelectedOfflineNotebooks } = UserPreferenceKeys;
const { Download, DoNotDownloadKeepData } = OfflineNotebookPreference;
const { DownloadAll, DownloadSelected, NoDownload } = OfflineNotebooksSetting;

/**
 * Set anew at each render of `Take`, so read it at every call instead of holding on to one of its
 * functions. It is unset until `showProvider` has run.
 */
let context!: ContextType<typeof OfflineNotebooksContext>;
const Take = () => {
  context = useContext(OfflineNotebooksContext);
  return null;
};
/** Returns what the person has chosen. */
async function showProvider(): Promise<UserPreferences> {
  // The same object goes into the context and back to the test, which can therefore both read what
  // the provider has stored and make a choice of its own with `setValue`.
  const userPrefs = new UserPreferences();
  await show(
    <UserPreferencesContext.Provider value={{ userPrefs }}>
      <OfflineNotebooksProvider>
        <Take />
      </OfflineNotebooksProvider>
    </UserPreferencesContext.Provider>,
  );
  return userPrefs;
}

test('what is kept on the device follows what was chosen', { timeout: 60_000 }, async () => {
  // The answers below read these collections at each call, so changing them in place is enough to
  // change what the data layer says next.
  const notebooks = ['garden', 'house'];
  const marked = new Set<string>();
  // Shared notebooks that have to be joined before they can be kept: `guest` lets itself be
  // joined, `closed` refuses.
  const partial = new Set(['guest', 'closed']);
  const broken = new Set<string>();
  const sent: string[] = [];
  let isAllKept: unknown;
  const layer = testDataLayer({
    notebooksKeepAllOffline({ keepAll }) {
      isAllKept = keepAll;
      return { success: true };
    },
    Notebooks: () => ({ list: notebooks.map((id) => ({ id })) }),
    NotebooksMarkedForOffline: () => ({
      list: [...marked].map((id) => ({ id, contentDownloaded: true, childrenCount: 1 })),
    }),
    Notebook: ({ id }) => ({ isPartialNotebook: partial.has(id as string) }),
    notebookAcceptInvite({ notebook }) {
      sent.push(`join ${notebook}`);
      if (notebook === 'closed') return { success: false, result: null };
      // Joined, it has an id of its own.
      notebooks.splice(notebooks.indexOf('guest'), 1, 'joined');
      return { success: true, result: 'joined' };
    },
    // Recorded as `keep`, `clear` or `leave`; the last is a notebook no longer kept whose data
    // stays. It is recorded before the throw for a `broken` one, so failed tries are counted too.
    notebookToggleAvailableOffline({ id, setOffline, clearData }) {
      sent.push(`${setOffline ? 'keep' : clearData ? 'clear' : 'leave'} ${id}`);
      if (broken.has(id as string)) throw new StorageError('full', 'database or disk is full');
      if (setOffline) marked.add(id as string);
      else marked.delete(id as string);
      return { success: true };
    },
  });
  const userPrefs = await showProvider();
  /** Lets everything that follows from a step happen. */
  const after = async (step: () => void) => {
    // Emptied in place, because the answers above write to this same array; the result then holds
    // only what this step has caused.
    sent.length = 0;
    await act(async () => step());
    // Several rounds, since one change sets off the next: after a join, the new id has to reach
    // the provider before that notebook can be kept.
    for (let i = 0; i < 4; i++) {
      await wait(50);
      await layer.push();
    }
    // Sorted, as the order among notebooks doesn't matter here. Expected lists must therefore be
    // alphabetical.
    return sent.toSorted();
  };
  const selection = () => userPrefs.valueFor(SelectedOfflineNotebooks);

  // The first screens come first. Who has chosen nothing keeps everything, but joins nothing.
  notebooks.push('closed');
  expect(sent).toEqual([]);
  // The limit of 15 seconds leaves room for the five-second start delay in `useOfflineNotebooks`.
  await expect.poll(() => sent.toSorted(), { timeout: 15_000 }).toEqual(['keep garden', 'keep house']);
  await layer.push();
  // Takes `closed` away again, so that it can turn up further down as newly shared.
  notebooks.pop();
  expect(await after(() => context.setOfflineNBSettingsToNoDownloads(true))).toEqual([
    'clear garden',
    'clear house',
  ]);

  expect(isAllKept).toBe(false);
  const all = await after(() => userPrefs.setValue(DownloadAll, OfflineNotebooks));
  expect(isAllKept).toBe(true);
  expect(all).toEqual(['keep garden', 'keep house']);
  // Shared with the person later: they are joined first.
  const later = await after(() => notebooks.push('guest', 'closed'));
  // `guest` is joined and then kept under its new id `joined`. `closed` refuses, which gives the
  // alert and no `keep`. `garden` and `house` are marked already and aren't asked for again.
  expect(later).toEqual(['join closed', 'join guest', 'keep joined']);
  await expect.element(page.getByText('Can’t add notebook')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  // The next pass doesn't ask for the refused one again, and takes the new one.
  expect(await after(() => notebooks.push('new'))).toEqual(['keep new']);
  expect(page.getByText('Can’t add notebook').elements()).toHaveLength(0);

  // A choice about one notebook ends `DownloadAll`: the setting becomes `DownloadSelected`, and
  // the notebooks kept so far get entries of their own, as `garden` does here.
  expect(await after(() => context.toggleDownloadNotebook(false, 'house', false))).toEqual(['leave house']);
  expect(userPrefs.valueFor(OfflineNotebooks)).toBe(DownloadSelected);
  expect(selection()).toMatchObject({ house: DoNotDownloadKeepData, garden: Download });

  broken.add('house');
  // The second round shows that a failure is reported again when the person asks again, and not
  // just the first time.
  for (let tries = 0; tries < 2; tries++) {
    expect(await after(() => context.toggleDownloadNotebook(true, 'house'))).toEqual(['keep house']);
    await expect.element(page.getByText('Your device is full')).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
  }
  // It is not tried again before the person asks for it.
  expect(await after(() => context.toggleDownloadNotebook(false, 'new'))).toEqual(['clear new']);

  // Quick taps all count.
  const taps = await after(() => {
    // Called without a render in between, so each call has to build on the selection that the one
    // before has stored, not on the one last rendered.
    for (const id of ['garden', 'joined', 'house']) context.toggleDownloadNotebook(false, id);
  });
  // `house` gives no request: keeping it has failed, so it isn't marked and there is nothing to
  // clear.
  expect(taps).toEqual(['clear garden', 'clear joined']);
  // Off with clearing is stored as a missing entry, not as `DoNotDownloadClearData`.
  expect(selection()).not.toHaveProperty('garden');

  await after(() => context.toggleDownloadNotebook(true, 'garden'));
  // Only `garden` is still marked at this point, so it is the only one to be let go.
  expect(await after(() => context.setOfflineNBSettingsToNoDownloads(false))).toEqual(['leave garden']);
  expect(userPrefs.valueFor(OfflineNotebooks)).toBe(NoDownload);
});

test('who chooses to keep nothing before anything has begun keeps nothing', async () => {
  const told: unknown[] = [];
  testDataLayer({
    Notebooks: () => ({ list: [{ id: 'garden' }] }),
    NotebooksMarkedForOffline: () => ({ list: [] }),
    notebooksKeepAllOffline({ keepAll }) {
      told.push(keepAll);
      return { success: true };
    },
  });
  await showProvider();
  // Chosen right after mounting, before the start delay can have passed. Exactly `[false]` is
  // expected: `[true, false]` would mean that keeping everything had been switched on first.
  context.setOfflineNBSettingsToNoDownloads(true);
  await expect.poll(() => told, { timeout: 15_000 }).toEqual([false]);
});

test('each of many notebooks is asked about once on a new device', async () => {
  const ids = Array.from({ length: 30 }, (_, i) => `${i}`);
  const kept = new Set<unknown>();
  let questions = 0;
  testDataLayer({
    Notebooks: () => ({ list: ids.map((id) => ({ id })) }),
    NotebooksMarkedForOffline: () => ({ list: [] }),
    async Notebook({ id }) {
      // Answers arrive spread over 0 to 145 ms. If each one made the provider ask again for those
      // still open, `questions` would go past 30.
      questions++;
      // One answer after the other, as from a busy device.
      await wait(Number(id) * 5);
      return { isPartialNotebook: false };
    },
    notebookToggleAvailableOffline({ id }) {
      kept.add(id);
      return { success: true };
    },
  });
  await showProvider();
  await expect.poll(() => kept.size, { timeout: 15_000 }).toBe(ids.length);
  expect(questions).toBe(ids.length);
});

function Progress() {
  const progress = useNotebookDownloadProgress('garden', true);
  return <HalcyonText>{progress}</HalcyonText>;
}
test('a notebook is downloaded once all of its notes are', async () => {
  // One of two notes has arrived: 100 * 1 / 2 gives the 50 looked for below.
  const children = [{ contentDownloaded: true }, { contentDownloaded: false }];
  testDataLayer({ Notebook: () => ({ children }) });
  await show(<Progress />);
  await expect.element(page.getByText('50')).toBeVisible();
});

test('that a new device is full is said once, whatever can’t be kept', async () => {
  let refused = 0;
  testDataLayer({
    Notebooks: () => ({ list: ['garden', 'house', 'boats'].map((id) => ({ id })) }),
    NotebooksMarkedForOffline: () => ({ list: [] }),
    Notebook: () => ({ isPartialNotebook: false }),
    notebookToggleAvailableOffline() {
      refused++;
      throw new StorageError('full', 'database or disk is full');
    },
  });
  await showProvider();
  // Waits until all three notebooks have been refused, so that each of them has had its chance to
  // raise an alert.
  await expect.poll(() => refused).toBe(3);
  await expect.element(page.getByText('Downloading will continue')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  // Once the single alert is closed, no second one may be waiting behind it.
  await expect.poll(() => page.getByRole('alertdialog').query()).toBeNull();
});
