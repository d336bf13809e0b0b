import { afterAll, beforeAll, expect, test } from 'vitest';
import { demoAccount, seedDemo } from '../../noteservice/demo';
import { type TestService, testService } from '../../noteservice/testClient';
import { testClient, until } from '../host/testClient';

let running: TestService;
let phone: Awaited<ReturnType<typeof testClient>>;

const search = async (text: string, mode: 'Default' | 'Strict', more = '') => {
  const { SearchEx } = (await phone.ask(
    `query ($text: String!) {
      SearchEx(query: { searchStr: $text }, param: { resultSpec: [{ type: NOTE, maxResults: 500 ${more} }] }, localSearchMode: ${mode}) {
        results { totalResultCount results { id } }
      }
    }`,
    { text },
  )) as { SearchEx: { results: { totalResultCount: number; results: { id: string }[] }[] } };
  return SearchEx.results[0]!.results.map(({ id }) => id);
};

beforeAll(async () => {
  running = await testService();
  seedDemo(running.service);
  phone = await testClient(running.url);
  await phone.signIn(demoAccount.email, demoAccount.password);
  await until('the first download is done', () => phone.events.includes('BOOTSTRAP_SYNC_FINISHED'), 60_000);
}, 120_000);
afterAll(async () => {
  await phone.assembled.close();
  await running.end();
});

test('device and service find the same', async () => {
  const { id } = running.service.accounts.find(demoAccount.email)!;
  const library = running.service.library(id);
  const notebooks = [...library.table<{ name?: string; stack?: string; guid: string }>('notebook').values()];
  const tags = [...library.table<{ name?: string; guid: string }>('tag').values()];
  const queries = [
    ...['a', 'the', 'garden*', '"in the"', 'the -garden', 'any: garden boat', 'https', '2*', 'café', '🎉'],
    ...notebooks.slice(0, 5).flatMap(({ name, guid }) => [`notebook:"${name}"`, `nbGuid:${guid} the`]),
    ...notebooks.flatMap(({ stack }) => (stack ? [`stack:"${stack}"`] : [])).slice(0, 2),
    ...tags.slice(0, 5).flatMap(({ name, guid }) => [`tag:"${name}"`, `-tagGuid:${guid}`]),
    ...[
      ...['attachment', 'filePdf', 'fileImage', 'fileAudio', 'fileOffice', 'qdTodo', 'qdCodeblock', 'table'],
      ...['list', 'url', 'webclip', 'numberPrice', 'numberPercent', 'phoneNumber', 'email', 'date', 'time'],
      ...['task', 'taskCompleted', 'taskNotCompleted'],
    ].map((kind) => `contains:${kind}`),
    ...['created:month-1', 'updated:week', '-updated:day-20', 'created:20200101-20260101'],
    ...['source:web.*', 'reminderOrder:*', 'reminderTime:*', 'intitle:the', 'author:*', 'resource:image/*'],
  ];
  const differences = async () => {
    // Texts of what others share come when somebody reads them.
    const here = await search('the', 'Strict');
    for (const id of await search('the', 'Default'))
      if (!here.includes(id)) await phone.ask(`{ Note(id: "${id}") { content { content } } }`);
    const found: string[] = [];
    for (const text of queries) {
      const [service, device] = [await search(text, 'Default'), await search(text, 'Strict')];
      const extra = device.filter((one) => !service.includes(one)).length;
      const missing = service.filter((one) => !device.includes(one)).length;
      if (extra || missing) found.push(`${text}: ${service.length} by the service, +${extra} -${missing}`);
    }
    return found;
  };
  let last: string[] = [];
  await until('everything is indexed', async () => (last = await differences()).length === 0, 40_000).catch(
    () => {},
  );
  expect(last).toEqual([]);
  // Notes that are equal in what they are sorted by may stand in any order.
  const inOrder = async (field: string, order: string, mode: 'Default' | 'Strict') => {
    const ids = await search('the', mode, order);
    return Promise.all(ids.map((id) => phone.ask(`{ Note(id: "${id}") { ${field} } }`)));
  };
  for (const [field, order] of [
    ['label', 'sort: TITLE, ascending: true'],
    ['updated', 'sort: UPDATED'],
    ['created', 'sort: CREATED, ascending: true'],
  ] as const)
    expect(await inOrder(field, order, 'Strict')).toEqual(await inOrder(field, order, 'Default'));
}, 60_000);
