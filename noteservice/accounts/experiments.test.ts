/*
 * Signs up four people over HTTP at a running test service, then reads from their stored accounts
 * which first run each of them got.
 */
import { expect, onTestFinished, test } from 'vitest';
import { testService } from '../testClient';
import { propertiesOf } from './experiments';

test('people who sign up get the first runs in turn, and keep theirs', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  const { accounts } = running.service;
  // Accounts that are created in another way don't count.
  accounts.create({ email: 'old@example.com', password: 'secret1' });
  const emails = ['a', 'b', 'c', 'd'].map((name) => `${name}@example.com`);
  for (const email of emails) {
    const body = new URLSearchParams({ email, password: 'secret1' });
    const answer = await fetch(`${running.url}/CreateUserJSON.action`, { method: 'POST', body });
    expect(await answer.json()).toEqual({ success: true });
  }
  const flows = emails.map((email) => propertiesOf(accounts.find(email)!).new_user_obe_v10_6.new_user_flow);
  // The fourth person starts the cycle of three again. If the account created directly counted
  // too, the row would begin with 2.
  expect(flows).toEqual([0, 2, 3, 0]);
});
