/*
 * Checks how a request about Drive files turns into a connectivity, a list of metadata and perhaps
 * a new credential. Sign-in, credential and file requests are spied on, and before each test the
 * defaults are set again: no credential can be had, but files can be read. A test then overrides
 * what it is about. The last one goes through `ceUseGoogleDriveData`, because it depends on the
 * credential that the editor keeps between two requests.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MultiError, RetryError, ServiceError } from '../../../../core/errors';
import { setHost } from '../../../base/host';
import { testHost } from '../../../base/testHost';
import { getGoogleApiCredential, servicePagesQuery } from '../../../services/google/connection';
import { getGoogleDriveData } from './documents';
import { ceUseGoogleDriveData } from './driveFiles';
import { type GoogleCredential, handleUseGoogleDriveData } from './googleDrive';

const credential = (expiresAfter: number): GoogleCredential => ({
  accessToken: 'a',
  scopeUris: [],
  oAuthVersion: 2,
  expiresAfter,
});
/**
 * `expiresAfter` is compared with the current time in milliseconds, so this one never expires
 * during a test, while 1 is long past.
 */
const held = credential(Number.MAX_SAFE_INTEGER);
const expired = credential(1);
const unlinked = new MultiError([new ServiceError('QDRSNotFoundException', 'OAuthCredential.scope')]);
/**
 * Its cause is a RetryError, which counts as offline even though the request itself says that the
 * device is online.
 */
const offline = new MultiError([new RetryError('http.503', 1)]);
const file = { reason: 'success', message: '', fileId: 'f', data: null };

const device = testHost();
const signIn = vi.spyOn(device.host.googleSignIn, 'signIn');
const askCredential = vi.spyOn(getGoogleApiCredential, 'execute');
const askFiles = vi.spyOn(getGoogleDriveData, 'execute');
beforeEach(() => {
  // Clears the recorded calls, so that `not.toHaveBeenCalled` and `mock.calls` only speak of the
  // current test.
  vi.clearAllMocks();
  setHost(device.host);
  askCredential.mockRejectedValue(unlinked);
  askFiles.mockResolvedValue([file] as never);
});
const ask = (change: Partial<Parameters<typeof handleUseGoogleDriveData>[0]>) =>
  handleUseGoogleDriveData({
    correlationId: 'c',
    makeConnection: false,
    resourceIds: ['f'],
    isOnline: true,
    currentCredentials: undefined,
    ...change,
  });

// With the expired credential, renewal is rejected, yet the old one still has an access token, so
// the files are asked for. In the last row there are no ids, and the answer comes before any file
// request.
test.each([
  ['offline', { isOnline: false, currentCredentials: held }, 'offline', []],
  ['with a credential at hand', { currentCredentials: held }, 'connected', [file]],
  ['with an expired one that can’t be renewed', { currentCredentials: expired }, 'connected', [file]],
  ['without one', {}, 'disconnected', []],
  ['without the means to get one', { makeConnection: true }, 'disconnected', []],
  ['about no file', { currentCredentials: held, resourceIds: undefined }, 'connected', []],
])('asked %s, Google Drive is %s', async (_, request, connectivity, metadata) => {
  const { shouldMutateState, platformResponse } = await ask(request as Parameters<typeof ask>[0]);
  expect(platformResponse).toEqual({ correlationId: 'c', connectivity, metadata });
  expect(shouldMutateState).toBe(false);
  // Even the row with `makeConnection` doesn't sign in, as it lacks both the token and the host.
  expect(signIn).not.toHaveBeenCalled();
});

test('a failure while the files are asked for is told as what it is', async () => {
  askFiles.mockRejectedValue(offline);
  const { platformResponse } = await ask({ currentCredentials: held });
  expect(platformResponse).toMatchObject({ connectivity: 'offline', metadata: [] });
});

test('whoever may connect the drive does so once, and the service gets the code with the person’s own cookie', async () => {
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response());
  device.host.resolveAddress = (url) => url;
  signIn.mockResolvedValue({ idToken: 'i', serverAuthCode: 'a+b', user: { email: 'ann@example.com' } });
  // The first rejection is what leads to the sign-in. The second call follows the connection and
  // brings the credential.
  askCredential.mockRejectedValueOnce(unlinked).mockResolvedValueOnce(held as never);
  const result = await ask({ makeConnection: true, authToken: 'token', serviceHost: 'service.example' });
  expect(result).toMatchObject({ shouldMutateState: true, newCredentials: held });
  // The plus sign of the code `a+b` has to be sent as `%2B`, since a bare plus in a query is read
  // as a space.
  const address = 'https://service.example/GoogleData.action?storeRefreshToken&driveOnly=true&code=a%2Bb';
  expect(fetched.mock.calls[0]).toMatchObject([address, { credentials: 'include' }]);
  expect(device.cookies.get(address)).toBe('auth="token"');
});

test('a drive that was disconnected elsewhere can be connected again from the open note', async () => {
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response());
  vi.spyOn(servicePagesQuery, 'execute').mockResolvedValue({
    authRemoteHost: { remoteHost: 'https://service.example' },
    ceDataForTemplates: { authToken: 'token' },
  } as never);
  // `ceUseGoogleDriveData` takes the network state from the host. Unless it is exactly true, both
  // answers would be offline.
  device.host.network.report(true);
  signIn.mockResolvedValue({ idToken: 'i', serverAuthCode: 'a', user: { email: 'ann@example.com' } });
  const editor = { files: { googleApiCredential: held }, goOnWriting() {} };
  const send = vi.fn();
  const request = { correlationId: 'c', resourceIds: ['f'], makeConnection: false };
  const ask = (makeConnection: boolean) =>
    ceUseGoogleDriveData(editor as never, { ...request, makeConnection }, { send } as never);
  // The file request fails until somebody has signed in, so the second answer can only be
  // connected if the sign-in really took place.
  askFiles.mockImplementation(async () => {
    if (!signIn.mock.calls.length) throw unlinked;
    return [file] as never;
  });
  // The held credential hasn't expired, so the files are asked for at once, and their failure
  // makes the editor drop it. If it were kept, the next request would find a credential, skip the
  // sign-in and fail the same way.
  await ask(false);
  askCredential.mockRejectedValueOnce(unlinked).mockResolvedValueOnce(held as never);
  await ask(true);
  expect(send.mock.calls.map(([, { connectivity }]) => connectivity)).toEqual(['disconnected', 'connected']);
});
