/*
 * Tests the command service over HTTP, against one running service that the tests share. Each test
 * makes its own accounts through `caller` and sends batches or files with their tokens. Handlers
 * that a test needs are put straight into the `commands` table, where the service looks them up by
 * name. They stay there afterwards, so their names must not clash between tests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { COMMANDS_PATH, type CommandAnswerBatch, FILES_PATH } from '../../protocol/commands';
import { serviceGuid } from '../../protocol/ids';
import { badData } from '../failures';
import { type TestService, testService } from '../testClient';
import { commands } from './commands';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
/**
 * Creates an account and gives its id with a `send` bound to its token. Extra headers are spread
 * last, so a test can replace the token. Without a body it is a GET.
 */
const caller = (email: string) => {
  const { accounts } = running.service;
  const { id } = accounts.create({ email, password: 'secret1' });
  const token = accounts.newToken(id, 'd');
  const send = (path: string, body?: string | Uint8Array, headers: Record<string, string> = {}) =>
    fetch(running.url + path, {
      method: body === undefined ? 'GET' : 'POST',
      headers: { 'x-mono-authn-token': token, ...headers },
      ...(body !== undefined && { body: body as string }),
    });
  return { id, send };
};
const batch = (mutationID: string, name = 'count', params = {}) =>
  JSON.stringify({ clientID: '', mutations: [{ mutationID, name, params, timestamp: 1, ids: {} }] });

test('a command is carried out once, however often its answer gets lost', async () => {
  let count = 0;
  commands.count = () => ({ result: { count: ++count } });
  const { send } = caller('a@example.com');
  // The command runs but its answer is dropped, so the device sees a failed request and has to
  // send it again.
  running.service.switches.next('count', { drop: 'after' });
  await expect(send(COMMANDS_PATH, batch('m'))).rejects.toThrow();
  for (let i = 0; i < 2; i++) {
    const answer = await (await send(COMMANDS_PATH, batch('m'))).json();
    expect(answer).toEqual({ results: [{ mutationID: 'm', result: { count: 1 } }] });
  }
  // Answers are kept per user, so the same mutation id from somebody else is a new command and
  // raises the count to 2.
  const other = caller('b@example.com');
  await other.send(COMMANDS_PATH, batch('m'));
  expect(count).toBe(2);
});

test('an answer that is given again names nothing to wait for that has gone since', async () => {
  const { id, send } = caller('f@example.com');
  const ref = { id: 'b', type: 12 };
  const { entities } = running.service;
  commands.make = () => {
    entities.put({ ref }, { user: id });
    return {};
  };
  // The mutation id is the same each time, so `make` runs only at the first call. The second gets
  // the kept answer, with its versions brought up to date.
  const versions = async () => {
    const answer = (await (await send(COMMANDS_PATH, batch('v', 'make'))).json()) as CommandAnswerBatch;
    return answer.results[0]!.entities!.map(({ version }) => version);
  };
  expect(await versions()).toEqual([1]);
  entities.remove(ref);
  expect(await versions()).toEqual([Number.MAX_SAFE_INTEGER - 1]);
});

test('a command that is refused after half of its work leaves the note’s tasks and a new account as they were', async () => {
  const { id, send } = caller('g@example.com');
  const other = caller('h@example.com');
  const { service } = running;
  const { entities } = service;
  const { guid } = service.library(id).createNote({ title: 'Trip' });
  commands.half = () => {
    entities.put({ ref: { id: 'half', type: 12 } }, { note: guid });
    // Opens the other account's library inside the commit that fails. Creating a note there later
    // shows that the library still works.
    service.library(other.id);
    throw badData('half');
  };
  const answer = (await (await send(COMMANDS_PATH, batch('h', 'half'))).json()) as CommandAnswerBatch;
  expect(answer.results[0]!.error).toMatchObject({ errorKey: 'half' });
  expect(entities.list({ note: guid }, 12)).toEqual([]);
  expect(service.library(other.id).createNote({ title: 'Mine' }).title).toBe('Mine');
});

test('refuses what it does not know, and whoever has no good token', async () => {
  const { id, send } = caller('c@example.com');
  // Every object inherits `toString`, so a plain lookup in `commands` would find a function. Only
  // own names count.
  const unknown = await (await send(COMMANDS_PATH, batch('m', 'toString'))).json();
  expect(unknown).toMatchObject({ results: [{ error: { errorType: 'UNSUPPORTED_OPERATION' } }] });
  commands.readNote = ({ service, params }) => {
    service.library(id).note(String(params.note));
    return {};
  };
  // The second case also names a missing note, but oversized numbers are looked for first, at any
  // depth, so the handler isn't reached.
  for (const [params, errorType, errorKey] of [
    [{ note: 'n' }, 'QDRSNotFoundException', 'Note.guid'],
    [{ note: 'n', task: { due: 8.7e15 } }, 'BAD_DATA_FORMAT', 'readNote.task'],
  ] as const) {
    const answer = await (await send(COMMANDS_PATH, batch('r', 'readNote', params))).json();
    expect(answer).toMatchObject({ results: [{ error: { errorType, errorKey } }] });
  }
  expect((await send(COMMANDS_PATH, batch('e', 'testError', { httpErrorCode: 503 }))).status).toBe(503);
  const ended = running.service.signer.sign('access', { sub: String(id) }, -1000);
  // The first case still sends the good service token beside the ended access token, and is
  // refused all the same. The second replaces the service token.
  for (const headers of [{ authorization: `Bearer ${ended}` }, { 'x-mono-authn-token': 'x' }])
    expect((await send(COMMANDS_PATH, batch('m'), headers as never)).status).toBe(401);
});

test('a file has the id that its seed gives, and one owner', async () => {
  const { id, send } = caller('d@example.com');
  const bytes = new Uint8Array([1, 2, 3]);
  const query = `parentType=Board&parentID=b&seed=s&parentOwnerID=${id}`;
  expect((await send(`${FILES_PATH}?${query}`, bytes)).status).toBe(201);
  const address = `${FILES_PATH}/${serviceGuid('s', id, 'File')}`;
  expect(new Uint8Array(await (await send(address)).arrayBuffer())).toEqual(bytes);
  expect(running.service.uploads.of(id)).toBe(bytes.length);
  // Files are looked up in the caller's own table, hence 404. Uploading in the name of another
  // owner is refused with 403.
  const other = caller('e@example.com');
  expect((await other.send(address)).status).toBe(404);
  expect((await other.send(`${FILES_PATH}?${query}`, bytes)).status).toBe(403);
});
