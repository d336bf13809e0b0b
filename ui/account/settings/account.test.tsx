/*
 * Tests the account header and the account switcher in a browser against a data layer of plain
 * functions. Those functions read local variables, so a test changes a variable, calls layer.push
 * and then waits for the screen to follow. Expectations on the screen are awaited because the new
 * data arrives asynchronously.
 */
import { expect, test } from 'vitest';
import { testDataLayer } from '../../data/testDataLayer';
import { LightTheme } from '../../kit';
import { show } from '../../kit/testScreen';
import { AccountHeader } from './AccountHeader';
import { AccountSwitcher } from './AccountSwitcher';

const DAY = 24 * 3600 * 1000;
interface Allowance {
  uploaded?: number;
  limit?: number;
  end?: number;
}
/**
 * Amounts are in bytes. 799 of 1000 is 79.9 percent and must show as 79 without a warning, so the
 * share is rounded down; 3000 of 1000 is held at 100. A reset that lies in the past counts as 0
 * days, and one nine seconds short of a full day ahead as 1.
 */
const cases: [Allowance, percent: number, warns: boolean, text: string][] = [
  [{ uploaded: 0, limit: 1024 }, 0, false, '0 bytes out of 1 kB used'],
  [{ uploaded: 799, limit: 1000 }, 79, false, '799 bytes out of 1,000 bytes used'],
  [{ uploaded: 800, limit: 1000 }, 80, true, '800 bytes out of 1,000 bytes used'],
  [{ uploaded: 3000, limit: 1000 }, 100, true, '3 kB out of 1,000 bytes used'],
  [{ limit: 9, end: Date.now() - DAY }, 0, false, 'Monthly limit resets in 0 days'],
  [{ limit: 9, end: Date.now() + DAY - 9000 }, 0, false, 'Monthly limit resets in 1 day'],
];
test('the head of the account follows what is used of the allowance, and warns from 80 percent on', async () => {
  // Empty at first, so the limit, the amount and the end all reach the header as null.
  let now: Allowance = {};
  const layer = testDataLayer({
    me: () => ({
      email: 'ann@example.com',
      created: 0,
      accountLimits: {
        Limits: { uploadLimit: now.limit ?? null },
        Counts: { userUploadedAmount: now.uploaded ?? null },
      },
      Accounting: { uploadLimitEnd: now.end ?? null },
    }),
  });
  const screen = await show(<AccountHeader />);
  const bar = screen.getByRole('progressbar');
  const { dangerColor } = new LightTheme().accountSettings;
  // The browser may rewrite a colour when it is set as a style. The expected one passes through an
  // element too, so that both have the same notation when the bar's HTML is searched.
  const probe = document.createElement('i');
  probe.style.color = dangerColor;
  await expect.element(bar).toBeVisible();
  expect(screen.getByText(/out of/).elements(), 'while the limit isn’t known').toEqual([]);
  for (const [allowance, percent, warns, text] of cases) {
    now = allowance;
    await layer.push();
    await expect.element(screen.getByText(text)).toBeVisible();
    await expect.element(bar).toHaveAttribute('aria-valuenow', String(percent));
    expect(bar.element().innerHTML.includes(probe.style.color), text).toBe(warns);
    expect(screen.getByText(/resets/).elements()).toHaveLength(allowance.end ? 1 : 0);
  }
});

const person = (n: number, more = {}) => ({
  userID: `${n}`,
  username: null,
  email: `p${n}@example.com`,
  fullName: `Person ${n}`,
  photoUrl: null,
  businessName: null,
  ...more,
});
test('the switcher marks the account that the data layer has changed to, and takes five at most', async () => {
  const accounts = [
    person(1),
    person(2, { fullName: null, businessName: 'Hill & Co' }),
    person(3),
    person(4),
  ];
  let current = '1';
  // While this is false the change of user throws and current keeps its value.
  let isWilling = false;
  const layer = testDataLayer({
    userInfoList: () => accounts,
    currentUserID: () => current,
    SetCurrentUser({ userID }) {
      if (!isWilling) throw new Error('not now');
      current = userID as string;
      return { success: true };
    },
  });
  const screen = await show(<AccountSwitcher />);
  const row = (name: RegExp) => screen.getByRole('radio', { name });
  await expect.element(row(/Person 1/)).toHaveAttribute('aria-checked', 'true');
  // Without a full name the email serves as the name and the business name goes below it. The text
  // content joins the two lines without a space.
  await expect.element(row(/p2@example.com/)).toHaveTextContent('p2@example.comHill & Co');
  await row(/Person 3/).click();
  await expect.poll(() => layer.asked).toContain('SetCurrentUser');
  // The request was made but refused, so the pressed row must not be marked.
  await expect.element(row(/Person 3/)).toHaveAttribute('aria-checked', 'false');
  isWilling = true;
  await row(/Person 3/).click();
  await expect.poll(() => current).toBe('3');
  await layer.push();
  await expect.element(row(/Person 3/)).toHaveAttribute('aria-checked', 'true');
  await expect.element(row(/Person 1/)).toHaveAttribute('aria-checked', 'false');

  const add = screen.getByRole('button', { name: 'Add account' });
  await add.click();
  expect(screen.log).toEqual(['navigate AddAccountStack']);
  accounts.push(person(5));
  await layer.push();
  await expect.element(row(/Person 5/)).toBeVisible();
  // With four accounts the same button navigated; with five it must show the limit instead, so the
  // log keeps its one entry.
  await add.click();
  await expect.element(screen.getByText('Account limit')).toBeVisible();
  expect(screen.log).toHaveLength(1);
});
