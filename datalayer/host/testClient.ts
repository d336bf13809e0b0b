import { LogLevel, setLogLevel } from '../../core/logger';
import { type FakeWorkerHost, fakeWorkerHost } from '../../host/fake/worker';
import type { VelloraEvent } from '../../protocol/bridge';
import type { Plugin } from '../contracts/plugins';
import { fileHeadersFor, type NativeUploadRequest, uploadToService } from '../service';
import { type Assembled, assemble, type VelloraParams } from './assemble';
import { makeDeps } from './makeDeps';

setLogLevel(LogLevel.OFF);
const serviceHost = 'https://www.quilldex.example';

/** The whole data layer of one device, on an in-memory platform. */
export async function testClient(
  serviceUrl: string,
  {
    host = undefined as FakeWorkerHost | undefined,
    params = {} as Partial<VelloraParams>,
    plugins = [] as readonly Plugin[],
  } = {},
) {
  const platform: FakeWorkerHost =
    host ??
    fakeWorkerHost({
      serviceUrl,
      headersFor: (key) => fileHeadersFor(platform.secureStore, key),
      upload: (request, file) =>
        uploadToService(platform.http, request as unknown as NativeUploadRequest, file as Uint8Array),
    });
  const identity = {
    consumerKey: 'key',
    consumerSecret: 'secret',
    deviceIdentifier: `device ${Math.random()}`,
    deviceDescription: 'A test',
    ...params,
  };
  const events: VelloraEvent[] = [];
  const deps = makeDeps(platform, identity);
  const assembled: Assembled = await assemble(platform, identity, (event) => events.push(event), {
    ...deps,
    plugins: (of) => [...deps.plugins(of), ...plugins],
  });
  const ask = async (text: string, variables: Record<string, unknown> = {}) => {
    const answer = await assembled.engine.getData(text, variables);
    if (answer.errors) throw answer.errors[0];
    return answer.data as never;
  };
  return {
    ask,
    assembled,
    events,
    host: platform,
    signIn: (email: string, password: string) =>
      ask(
        `mutation ($email: String!, $password: String!) {
          clientLogin(serviceHost: "${serviceHost}", email: $email, password: $password) { state }
        }`,
        { email, password },
      ) as Promise<{ clientLogin: { state: string } }>,
  };
}

/** A device of a user whose password is "secret1", with all their data downloaded. */
export async function signedInClient(
  serviceUrl: string,
  email: string,
  options?: Parameters<typeof testClient>[1],
) {
  const client = await testClient(serviceUrl, options);
  await client.signIn(email, 'secret1');
  await until('the first download is done', () => client.events.includes('BOOTSTRAP_SYNC_FINISHED'));
  return client;
}

/** What a note of these lines holds. */
export const text = (...lines: string[]) =>
  `<qd-note>${lines.map((line) => `<div>${line}</div>`).join('')}</qd-note>`;

export async function until<T>(
  what: string,
  read: () => Promise<T> | T,
  limit = 20_000,
): Promise<NonNullable<T>> {
  const end = Date.now() + limit;
  for (;;) {
    const value = await read();
    if (value) return value;
    if (Date.now() > end) throw new Error(`Waited in vain until ${what}`);
    await new Promise((done) => setTimeout(done, 20));
  }
}
