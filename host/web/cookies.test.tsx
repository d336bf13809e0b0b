import { expect, test, vi } from 'vitest';
import { cookies } from './cookies';

test('what the browser is signed in to ends, whichever tab did that, and also if an earlier sign-in was just being ended', async () => {
  const answers: (() => void)[] = [];
  const ask = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(() => new Promise((answer) => answers.push(() => answer(new Response()))));
  const earlier = cookies.clearAll();
  await expect.poll(() => answers.length).toBe(1);
  void cookies.clearAll();
  answers[0]!();
  await earlier;
  await expect.poll(() => answers.length).toBe(2);
  for (const [address] of ask.mock.calls) expect(String(address)).toContain('/oxauth/end_session');
});
