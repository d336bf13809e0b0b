/*
 * Checks the order in which clearing and setting cookies take place, by holding back the service's
 * answer to the request that ends a session.
 */
import { expect, test, vi } from 'vitest';
import { sleep } from '../../core/promises';
import { SERVICE_MOUNT } from '../../protocol/deployment';
import { cookies } from './cookies';

test('a page that opens while the sign-in of the one before is still being ended keeps its cookie', async () => {
  let answer = () => {};
  const answered = new Promise<Response>((done) => {
    answer = () => done(new Response());
  });
  vi.spyOn(globalThis, 'fetch').mockReturnValue(answered);
  const [set, remove] = [vi.spyOn(cookieStore, 'set'), vi.spyOn(cookieStore, 'delete')];
  const ended = cookies.clearAll();
  const isSet = cookies.setFromResponse(`${location.origin}${SERVICE_MOUNT}/Picker`, 'auth=token');
  // The cookie waits for the clearing, and that for the answer, so awaiting isSet alone would
  // never end. The 100 ms give a cookie that doesn't wait the time to be set too early and then be
  // deleted.
  await Promise.race([isSet, sleep(100)]);
  answer();
  await Promise.all([ended, isSet]);
  expect(set).toHaveBeenCalledOnce();
  expect(remove).not.toHaveBeenCalled();
});

test('what the browser is signed in to ends, whichever tab did that, and also if an earlier sign-in was just being ended', async () => {
  const answers: (() => void)[] = [];
  const ask = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(() => new Promise((answer) => answers.push(() => answer(new Response()))));
  const earlier = cookies.clearAll();
  await expect.poll(() => answers.length).toBe(1);
  // This clearing queues behind the first and sends its own request only after that one is
  // answered. Its own answer never comes, so it isn't awaited.
  void cookies.clearAll();
  answers[0]!();
  await earlier;
  await expect.poll(() => answers.length).toBe(2);
  for (const [address] of ask.mock.calls) expect(String(address)).toContain('/oxauth/end_session');
});
