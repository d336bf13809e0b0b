import { onTestFinished } from 'vitest';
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
  const start = async (): Promise<Assembled> => {
    const deps = makeDeps(platform, identity);
    const app = await assemble(platform, identity, (event) => events.push(event), {
      ...deps,
      plugins: (of) => [...deps.plugins(of), ...plugins],
    });
    let isRunning = true;
    const close = async () => {
      if (isRunning) {
        isRunning = false;
        await app.close();
      }
    };
    return { ...app, close };
  };
  const assembled = await start();
  const ask = async (text: string, variables: Record<string, unknown> = {}) => {
    const answer = await assembled.engine.getData(text, variables);
    if (answer.errors) throw answer.errors[0];
    return answer.data as never;
  };
  const askOne = async <T>(document: string, variables?: Record<string, unknown>) =>
    Object.values((await ask(document, variables)) as Record<string, unknown>)[0] as T;
  return {
    ask,
    /** Returns the value of one field: `read<{ count: number }>('NotesNotInTrash { count }')`. */
    read: <T>(field: string) => askOne<T>(`{ ${field} }`),
    /**
     * Makes a change and returns its `result`, often an id: `run('tagCreate(name: "Sea")')` or `run('tagCreate', { name })`.
     * Name the fields of any other answer: `run<{ isKept: boolean }>('noteKeepDraft { isKept }', { session, note })`.
     */
    async run<T = string>(mutation: string, args: Record<string, unknown> = {}): Promise<T> {
      const names = Object.keys(args).filter((name) => args[name] !== undefined);
      const types = names.map((name) => `$${name}: JSON`);
      const values = names.map((name) => `${name}: $${name}`);
      const head = names.length ? `mutation (${types})` : 'mutation';
      const change = names.length ? mutation.replace(/^\w+/, (name) => `${name}(${values})`) : mutation;
      if (change.endsWith('}')) return askOne(`${head} { ${change} }`, args);
      return (await askOne<{ result: T }>(`${head} { ${change} { result } }`, args)).result;
    },
    /** Fetches what is new. */
    refresh: () => ask('mutation { ForceDownsync(wait: true) { success } }'),
    /** Sends what waits, and fetches what is new. */
    sync: () => ask('mutation { ForceDownsync(wait: true, flushMutations: true) { success } }'),
    /** Waits until nothing is left to send. */
    sent: () => until('all is sent', async () => !(await assembled.accounts.current!.work.flush(1000))),
    /** Ends the app, if it still runs, and starts it again with all that is on the device. */
    async restart() {
      await assembled.close();
      events.length = 0;
      Object.assign(assembled, await start());
    },
    /**
     * Does this once the service has answered a call that contains all these words, but before the device has the answer.
     * The returned function tells whether it has happened.
     */
    onceAnswered(words: readonly string[], act: () => unknown): () => boolean {
      const { http } = platform;
      const { request } = http;
      http.request = async (asked) => {
        const answer = await request(asked);
        const call = new TextDecoder().decode(asked.body as Uint8Array);
        if (words.every((word) => call.includes(word))) {
          http.request = request;
          await act();
        }
        return answer;
      };
      return () => http.request === request;
    },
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

interface Running<Account, Library> {
  url: string;
  service: { accounts: { create(account: Account): { id: number } }; library(id: number): Library };
}
let people = 0;
/**
 * Somebody with an account, whose devices are closed after the test:
 *
 *     const { library, device } = person(running);
 *     const [phone, tablet] = [await device(), await device()];
 *     const note = await phone.run('noteCreate(label: "Plan", noteContent: "")');
 *     await phone.sync();
 *
 * `library` is what the service has. A test of several accounts on one device signs in with `testClient` instead.
 */
export function person<Account extends { email: string }, Library>(
  { url, service }: Running<Account, Library>,
  account: Partial<Account> = {},
) {
  const email = account.email ?? `person${++people}@example.com`;
  const { id } = service.accounts.create({ ...account, email, password: 'secret1' } as unknown as Account);
  return {
    id,
    email,
    library: service.library(id),
    async device(options?: Parameters<typeof testClient>[1]) {
      const device = await signedInClient(url, email, options);
      onTestFinished(() => device.assembled.close());
      return device;
    },
  };
}
export type Device = Awaited<ReturnType<typeof testClient>>;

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
