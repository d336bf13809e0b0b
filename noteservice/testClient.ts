/** A service in its own folder, and users who call it as their devices do. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { MessageStore, NoteStore, UserStore, UtilityStore } from '../protocol/service';
import { readReply, writeCall } from '../protocol/thrift/call';
import type { ArgsOf, MethodDef, ResultOf } from '../protocol/thrift/types';
import { type ServiceOptions, startNoteService } from '.';

const STORES = {
  'qdrs/user': UserStore,
  notestore: NoteStore,
  utility: UtilityStore,
  messagestore: MessageStore,
} as const;
type Stores = typeof STORES;
/** A call's arguments without its token. */
type Caller<S> = <M extends keyof S & string>(
  name: M,
  args?: Omit<ArgsOf<S[M]>, 'authenticationToken'>,
) => Promise<ResultOf<S[M]>>;
/** All stores, called with one token. */
interface Callers {
  token: string;
  user: Caller<typeof UserStore>;
  note: Caller<typeof NoteStore>;
  utility: Caller<typeof UtilityStore>;
  message: Caller<typeof MessageStore>;
  get(path: string): Promise<Response>;
}

export async function testService(options: Partial<ServiceOptions> = {}) {
  const dataDir = options.dataDir ?? mkdtempSync(join(tmpdir(), 'notes-'));
  const running = await startNoteService({ ...options, dataDir });
  const { url, service } = running;

  const caller =
    <K extends keyof Stores>(store: K, token: string): Caller<Stores[K]> =>
    async (name, args) => {
      const method = (STORES[store] as Record<string, MethodDef>)[name]!;
      const body = writeCall(name, method, 1, {
        authenticationToken: token,
        ...args,
      }) as Uint8Array<ArrayBuffer>;
      const response = await fetch(`${url}/shard/s1/${store}`, { method: 'POST', body });
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      return readReply(name, method, new Uint8Array(await response.arrayBuffer())) as never;
    };
  const withToken = (token: string): Callers => ({
    token,
    user: caller('qdrs/user', token),
    note: caller('notestore', token),
    utility: caller('utility', token),
    message: caller('messagestore', token),
    get: (path: string) => fetch(url + path, { headers: { 'x-mono-authn-token': `auth=${token}` } }),
  });

  return {
    ...running,
    dataDir,
    withToken,
    /** Signs a user in, and creates the account if it doesn't exist. */
    async signIn(email = 'ann@example.com') {
      const { id } = service.accounts.find(email) ?? service.accounts.create({ email, password: 'secret1' });
      const parameters = {
        usernameOrEmail: email,
        password: 'secret1',
        consumerKey: 'k',
        deviceIdentifier: `device of ${email}`,
      };
      const answer = await caller('qdrs/user', '')('authenticateLongSessionV2', { parameters });
      return { id, email, ...withToken(answer.authenticationToken!) };
    },
    async end() {
      await running.close();
      if (!options.dataDir) rmSync(dataDir, { recursive: true, force: true });
    },
  };
}
export type TestService = Awaited<ReturnType<typeof testService>>;
export type TestPerson = Awaited<ReturnType<TestService['signIn']>>;
