import { expect, test } from 'vitest';
import { testDataLayer } from '../../data/testDataLayer';
import { DarkTheme } from '../../kit';
import { show } from '../../kit/testScreen';
import { AccountHeader } from './AccountHeader';

const DAY = 24 * 3600 * 1000;
test.each<[string, { uploaded?: number; limit?: number; end?: number }, number, boolean, string[]]>([
  ['no limit is known', { uploaded: 5 }, 0, false, ['5 byte out of 0 byte used']],
  ['nothing is used', { uploaded: 0, limit: 1024 }, 0, false, ['0 byte out of 1 kB used']],
  ['just below the warning', { uploaded: 799, limit: 1000 }, 79, false, []],
  ['from 80 percent on', { uploaded: 800, limit: 1000 }, 80, true, []],
  ['over the limit', { uploaded: 3000, limit: 1000 }, 100, true, []],
  [
    'a period that has ended',
    { limit: 9, end: Date.now() - DAY },
    0,
    false,
    ['Monthly limit resets in 0 days'],
  ],
  ['a day', { limit: 9, end: Date.now() + DAY - 1000 }, 0, false, ['Monthly limit resets in 1 day']],
])('the allowance: %s', async (_, { uploaded, limit, end }, percent, warns, texts) => {
  testDataLayer({
    me: () => ({
      email: 'ann@example.com',
      created: 0,
      accountLimits: {
        Limits: { uploadLimit: limit ?? null },
        Counts: { userUploadedAmount: uploaded ?? null },
      },
      Accounting: { uploadLimitEnd: end ?? null },
    }),
  });
  const screen = await show(<AccountHeader />, { theme: 'Dark' });
  const bar = screen.getByRole('progressbar');
  await expect.element(bar).toHaveAttribute('aria-valuenow', String(percent));
  const danger = new DarkTheme().accountSettings.dangerColor;
  const probe = document.createElement('i');
  probe.style.color = danger;
  expect(bar.element().innerHTML.includes(probe.style.color)).toBe(warns);
  for (const text of texts) await expect.element(screen.getByText(text)).toBeVisible();
  if (end === undefined) expect(screen.getByText(/resets/).query()).toBeNull();
});
