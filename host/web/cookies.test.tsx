import { expect, test, vi } from 'vitest';
import { SERVICE_MOUNT } from '../../protocol/deployment';
import { cookies } from './cookies';
import { followPage } from './followPage';

test('a sign-in on a page ends, also if an earlier one was just being ended', async () => {
  const answers: (() => void)[] = [];
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    () => new Promise((answer) => answers.push(() => answer(new Response()))),
  );
  const page = document.createElement('iframe');
  page.src = `${SERVICE_MOUNT}/oxauth/authorize`;
  const leave = followPage(page, () => ({}));
  const earlier = cookies.clearAll();
  await expect.poll(() => answers.length).toBe(1);
  leave();
  answers[0]!();
  await earlier;
  void cookies.clearAll();
  await expect.poll(() => answers.length).toBe(2);
});
