/*
 * Runs the component against a data layer whose resolvers read local variables. The tests change
 * these variables, call `push` to deliver the lists again, and watch which question is on the
 * screen. Covered are the shared question for ordinary changes and the separate ones for words of
 * a task, where it matters whether one refusal continues another.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testHost } from '../base/testHost';
import { destroyWatcherCache } from '../data/client';
import { testDataLayer } from '../data/testDataLayer';
import { AlertContainer, setHost, ThemeProvider } from '../kit';
import { RefusedChanges } from './RefusedChanges';

beforeEach(destroyWatcherCache);

test('refused changes are asked about together, once, and what the journal has isn’t', async () => {
  setHost(testHost().host);
  let refused = ['Trips', 'Urgent'].map((name) => ({
    mutationID: name,
    label: name,
    isKept: true,
  }));
  const refusedMutationRetry = vi.fn(({ mutationID }: { mutationID?: string }) => {
    refused = refused.filter((one) => one.mutationID !== mutationID);
    return { success: true };
  });
  const layer = testDataLayer({
    UnsentChanges: () => [],
    // The third entry isn't kept, so it must not be named. The space after “Urgent” in the
    // expected text would fail to match if another name followed after a comma.
    RefusedMutations: () => [...refused, { mutationID: 'text', label: 'Note', isKept: false }],
    refusedMutationRetry,
  });
  const screen = await render(
    <ThemeProvider themeName="Light">
      <RefusedChanges />
      <AlertContainer />
    </ThemeProvider>,
  );
  await expect.element(screen.getByText(/save “Trips”, “Urgent” /)).toBeVisible();
  // Delivers the same list while the question is open. The ids are marked as asked by then, so no
  // second alert may come up.
  await layer.push();
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect
    .poll(() => refusedMutationRetry.mock.calls)
    .toEqual([[{ mutationID: 'Trips' }], [{ mutationID: 'Urgent' }]]);
  await layer.push();
  await expect.element(screen.getByRole('button', { name: 'Try again' })).not.toBeInTheDocument();
});

test('of all words that were refused for one task, the last are asked about, with those that it has by now', async () => {
  setHost(testHost().host);
  // `others` holds the words that stood in the way at the time of the refusal. They can be older
  // than what `Task` returns later.
  const refusalOf = (formerLabel: string, label: string) => ({
    ...{ mutationID: label, label, isKept: true },
    taskWords: { task: 't', label, formerLabel, others: 'Call Dr Weber' },
  });
  let refused = [refusalOf('Call?', 'Call')];
  const taskUpdate = vi.fn(() => ({ success: true }));
  // The stream hasn't brought the words yet for which the own ones were refused.
  let label = 'Call?';
  // As long as this entry names the task and isn't set aside, the question is held back.
  let unsent = [{ nodes: ['t'], isSetAside: false }];
  const layer = testDataLayer({
    RefusedMutations: () => refused,
    UnsentChanges: () => unsent,
    Task: () => ({ label }),
    taskUpdate,
    refusedMutationDiscard: ({ mutationID }) => {
      refused = refused.filter((one) => one.mutationID !== mutationID);
      return { success: true };
    },
  });
  const start = () =>
    render(
      <ThemeProvider themeName="Light">
        <RefusedChanges />
        <AlertContainer />
      </ThemeProvider>,
    );
  let screen = await start();
  // What was written last is still on its way, and is refused, too.
  await new Promise((done) => setTimeout(done, 100));
  // This refusal starts from 'Call', the label of the first one, so both form a single run, and
  // only its last wording, 'Call before nine', is asked about.
  refused = [...refused, refusalOf('Call', 'Call before nine')];
  unsent = [];
  await layer.push();
  const asks = (present: string) =>
    expect.element(screen.getByText(new RegExp(`“Call before nine”.*“${present}”`))).toBeVisible();
  // `Task` still returns 'Call?', from which the person had started. The question therefore shows
  // the words stored with the refusal.
  await asks('Call Dr Weber');
  label = 'Call the dentist';
  await layer.push();
  await asks('Call the dentist');
  // Escape closes the question without an answer: both refusals stay in the list, and nothing is
  // written. Later pushes must not open it again in this mounted component, but a new mount asks
  // afresh.
  await userEvent.keyboard('{Escape}');
  label = 'Call the dentist now';
  await layer.push();
  await new Promise((done) => setTimeout(done, 100));
  await expect.element(screen.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(taskUpdate).not.toHaveBeenCalled();
  await screen.unmount();
  screen = await start();
  await asks('Call the dentist now');
  await screen.getByRole('button', { name: 'Keep' }).click();
  await expect.poll(() => refused).toEqual([]);
  // `formerLabel` is the wording that the question showed last, not the 'Call?' from which the
  // person once started.
  expect(taskUpdate.mock.calls).toEqual([
    [{ id: 't', label: 'Call before nine', formerLabel: 'Call the dentist now', mayBeLate: true }],
  ]);
});

test('who has gone on from the words of others after a refusal is asked about both of their own wordings', async () => {
  setHost(testHost().host);
  // The second refusal starts from 'Milk and', the words of others in the first, and not from the
  // own 'Milk, two'. The run is broken there, so neither own wording replaces the other.
  let refused = [
    ['Milk', 'Milk, two', 'Milk and'],
    ['Milk and', 'Milk and tea', 'Milk and eggs'],
  ].map(([formerLabel, label, others]) => ({
    ...{ mutationID: label, label, isKept: true },
    taskWords: { task: 't', label, formerLabel, others },
  }));
  testDataLayer({
    RefusedMutations: () => refused,
    UnsentChanges: () => [],
    Task: () => ({ label: 'Milk and eggs' }),
    refusedMutationDiscard: ({ mutationID }) => {
      refused = refused.filter((one) => one.mutationID !== mutationID);
      return { success: true };
    },
  });
  const screen = await render(
    <ThemeProvider themeName="Light">
      <RefusedChanges />
      <AlertContainer />
    </ThemeProvider>,
  );
  for (const own of ['Milk, two', 'Milk and tea']) {
    await expect.element(screen.getByText(new RegExp(`“${own}”.*“Milk and eggs”`))).toBeVisible();
    await screen.getByRole('button', { name: 'Discard' }).click();
  }
  await expect.poll(() => refused).toEqual([]);
});
