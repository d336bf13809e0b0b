import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { testHost } from '../base/testHost';
import { testDataLayer } from '../data/testDataLayer';
import { AlertContainer, setHost, ThemeProvider } from '../kit';
import { StorageNotices } from './StorageNotices';

test('a damaged file is told of once, until the person has read it', async () => {
  setHost(testHost().host);
  const storageNoticeDismiss = vi.fn((_vars: object) => ({ success: true }));
  const layer = testDataLayer({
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
