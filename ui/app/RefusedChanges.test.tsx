import { beforeEach, expect, test, vi } from 'vitest';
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
  await layer.push();
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect
    .poll(() => refusedMutationRetry.mock.calls)
    .toEqual([[{ mutationID: 'Trips' }], [{ mutationID: 'Urgent' }]]);
  await layer.push();
  await expect.element(screen.getByRole('button', { name: 'Try again' })).not.toBeInTheDocument();
});

test('of all words that were refused for one task, the last are asked about', async () => {
  setHost(testHost().host);
  let refused = ['Call', 'Call before nine'].map((label) => ({
    ...{ mutationID: label, label, isKept: true },
    taskWords: { task: 't', label },
  }));
  const taskUpdate = vi.fn(() => ({ success: true }));
  testDataLayer({
    RefusedMutations: () => refused,
    Task: () => ({ label: 'Call Dr Weber' }),
    taskUpdate,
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
  await expect.element(screen.getByText(/“Call before nine”.*“Call Dr Weber”/)).toBeVisible();
  await screen.getByRole('button', { name: 'Keep' }).click();
  await expect.poll(() => refused).toEqual([]);
  expect(taskUpdate.mock.calls).toEqual([[{ id: 't', label: 'Call before nine' }]]);
});
