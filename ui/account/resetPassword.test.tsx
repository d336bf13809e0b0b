/*
 * Checks which form field and value `requestResetPassword` sends for what was typed, with `fetch`
 * replaced by a recorder.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { testHost } from '../base/testHost';
import { setHost } from '../kit';
import { requestResetPassword } from './resetPassword';

afterEach(() => vi.unstubAllGlobals());

// In the second row the leading space goes and the inner one becomes `%20`; in the third
// everything from the space on is dropped.
test.each([
  ['ann', 'username', 'ann'],
  [' ann smith@example.com', 'email', 'ann%20smith@example.com'],
  ['ann@example.com #other.example', 'email', 'ann@example.com'],
])('the service is told whose password is forgotten: %s', async (input, name, value) => {
  setHost(Object.assign(testHost().host, { resolveAddress: (url: string) => url }));
  const sent: [string, [string, unknown][]][] = [];
  vi.stubGlobal('fetch', async (url: string, { body }: { body: FormData }) => {
    sent.push([url, [...body]]);
    return Response.json({ success: true });
  });
  await requestResetPassword('www.example.com', input);
  expect(sent).toEqual([['https://www.example.com/ForgotPasswordJSON.action?sendEmail', [[name, value]]]]);
});
