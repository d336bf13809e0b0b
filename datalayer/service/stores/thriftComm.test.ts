import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createTraceContext } from '../../../core/trace';
import { fakeWorkerHost } from '../../../host/fake/worker';
import { type TestService, testService } from '../../../noteservice/testClient';
import { httpProtocol, type ThriftProtocol } from '../calls/client';
import { updateThriftBackoffManager } from '../calls/wrapThriftCall';
import { makeThriftComm } from './thriftComm';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
beforeEach(() => updateThriftBackoffManager(16_000));

const trc = createTraceContext('test');
const host = 'https://www.quilldex.example';

async function signedIn() {
  const { service, url } = running;
  if (!service.accounts.find('ann@example.com'))
    service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const comm = makeThriftComm({ getProtocol: httpProtocol(fakeWorkerHost({ serviceUrl: url }).http) });
  const { authenticationToken } = await comm
    .getUserStore(`${host}/qdrs/user`)
    .authenticateLongSessionV2(trc, {
      usernameOrEmail: 'ann@example.com',
      password: 'secret1',
      consumerKey: 'key',
    });
  return { comm, token: authenticationToken!, notes: comm.getNoteStore(`${host}/shard/s1/notestore`) };
}

test('calls reach the service and bring its answers and refusals', async () => {
  const { comm, token, notes } = await signedIn();
  const note = await notes.createNote(trc, token, { seed: 'a', title: 'Plan' });
  await expect(notes.getNote(trc, token, note.guid!, true, false, false, false)).resolves.toMatchObject({
    title: 'Plan',
  });
  await expect(notes.getNote(trc, token, 'x', true, false, false, false)).rejects.toMatchObject({
    errorType: 'QDRSNotFoundException',
    errorKey: 'Note.guid',
  });
  await expect(notes.getSyncState(trc, 'wrong')).rejects.toMatchObject({
    errorCode: 'INVALID_AUTH',
    parameter: 'authenticationToken',
  });
  await expect(comm.getUserStore(`${host}/qdrs/user`).checkVersion(trc, 'app')).resolves.toBe(true);
  const utility = comm.getUtilityStore(`${host}/shard/s1/utility`);
  await utility.revokeSession(trc, { authenticationToken: token });
  await expect(utility.hasActiveSessions(trc, token, { authenticationToken: token })).resolves.toBe(false);
});

test('what goes wrong on the way is mapped', async () => {
  const { token, notes } = await signedIn();
  const { switches } = running.service;
  switches.next('getSyncState', { status: 429, headers: { 'X-QD-SHAPE': 'true' } });
  await expect(notes.getSyncState(trc, token)).rejects.toMatchObject({ name: 'AccessBlockedError' });
  switches.next('getSyncState', { drop: 'before' });
  await expect(notes.getSyncState(trc, token)).rejects.toMatchObject({ name: 'RetryError', timeout: 30_000 });
  const seen = vi.fn();
  const garbled = makeThriftComm({
    getProtocol: () => ({ send: async () => new TextEncoder().encode('<html>') }),
  });
  await garbled.getNoteStore('x').getSyncState(trc, token).catch(seen);
  expect(seen.mock.calls[0]?.[0]).toMatchObject({ errorType: 'ThriftParseError', errorKey: 'getSyncState' });
});

test('a client needs an address, and each request makes a new one', () => {
  const getProtocol = vi.fn((): ThriftProtocol => ({ send: async () => new Uint8Array() }));
  const comm = makeThriftComm({ getProtocol });
  expect(() => comm.getNoteStore('')).toThrow('Vellora internal error: missing url');
  expect(getProtocol).not.toHaveBeenCalled();
  expect(comm.getUserStore('u')).not.toBe(comm.getUserStore('u'));
});
