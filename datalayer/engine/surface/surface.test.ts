import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type { Watcher } from '../../contracts/graph';
import { coreMutators } from '../../model/mutators';
import { ref } from '../../model/mutators/common';
import { testGraph } from '../../model/mutators/testGraph';
import { coreTypes } from '../../model/types';
import { LiveQueries, LiveQuery, Requests } from './requests';
import { buildSurface, type RequestContext } from './schema';

type Graph = Awaited<ReturnType<typeof testGraph>>;
let g: Graph;
let requests: Requests;
beforeAll(async () => {
  g = await testGraph();
  const { store, engine, put, home } = g;
  const schema = buildSurface({
    model: store.model,
    types: coreTypes,
    mutatorDefs: coreMutators,
    plugins: [],
    pluginContext: { featureFlags: {}, fileResolver: () => null as never },
  });
  requests = new Requests(
    schema,
    (of) =>
      ({
        ...of,
        store,
        db: {
          runMutator: (...given: Parameters<typeof engine.runMutator>) => engine.runMutator(...given),
        },
        querySelectionFields: of.selection,
        unpaged: new Map(),
      }) as unknown as RequestContext,
  );
  for (const [id, label] of [
    ['work', 'Work'],
    ['alps', 'alps'],
  ] as const)
    await put(
      'Tag',
      id,
      { label },
      id === 'alps' ? [{ from: [ref('Tag', 'work'), 'children', 'parent'] }] : [],
    );
  // One tag in both accounts.
  await put('Tag', 'work', { label: 'Work' }, [], VAULT_USER_CONTEXT);
  await put('Stack', 'Stack:s', { label: 's' });
  const other = await put('Notebook', 'other', { label: 'Other' }, [
    { from: [ref('Stack', 'Stack:s'), 'notebooks', 'stack'] },
  ]);
  const notes: [string, string, number, object, typeof home][] = [
    ['n2', 'Note 2', 30, {}, home],
    ['n10', 'note 10', 10, { 'Attributes.Reminder.reminderTime': 500 }, home],
    ['n1', 'Note 1', 20, { 'Attributes.Reminder.reminderTime': 900 }, home],
    ['away', 'Away', 5, {}, other],
    ['gone', 'Gone', 40, { deleted: 1 }, home],
  ];
  for (const [id, label, updated, more, parent] of notes)
    await put('Note', id, { label, updated, ...more }, [
      { from: [parent, id === 'gone' ? 'childrenInTrash' : 'children', 'parent'] },
      ...(id === 'n1'
        ? [{ to: ['tags', ref('Tag', 'alps'), 'refs'] as [string, ReturnType<typeof ref>, string] }]
        : []),
    ]);
});

const ask = async (text: string, vars = {}) => {
  const { data, errors } = await requests.run(text, vars, null);
  if (errors) throw new Error(errors[0]!.message);
  return Object.values(data!)[0] as { count: number; list: { id: string }[] } & Record<string, unknown>;
};
const idsOf = async (query: string) => (await ask(`{ ${query} }`)).list.map(({ id }) => id).join(' ');

test.each([
  // Numbers within labels count as numbers, and case doesn't matter.
  ['NotesNotInTrash(orderBy: label) { list { id } }', 'away n1 n2 n10'],
  ['NotesNotInTrash { list { id } }', 'n2 n1 n10 away'],
  ['NotesNotInTrash(reverseOrder: true) { list { id } }', 'away n10 n1 n2'],
  ['NotesInTrash { list { id } }', 'gone'],
  ['NotesInParent(parent: "home", orderBy: created) { list { id } }', 'n1 n10 n2'],
  ['NotesWithReminders { list { id } }', 'n1 n10'],
  ['NoteList(sorts: { field: updated, order: ASC }) { list { id } }', 'away n10 n1 n2 gone'],
  [
    'NoteList(filters: { field: label, prefix: "note" }, sorts: [{ field: label }]) { list { id } }',
    'n1 n2 n10',
  ],
  ['NoteList(filters: [{ field: reminderTime, min: { int: 600 } }]) { list { id } }', 'n1'],
  [
    'NoteList(filters: { field: parent, match: { node: { id: "other", type: "Notebook" } } }) { list { id } }',
    'away',
  ],
  ['NoteList(filters: { field: inTrash, match: { boolean: true } }) { list { id } }', 'gone'],
  ['NoteList(filters: { field: containerStack, match: { string: "Stack:s" } }) { list { id } }', 'away'],
  [
    'NoteList(filters: [{ field: inTrash, match: { boolean: false } }, { field: tags, match: { string: "alps" } }]) { list { id } }',
    'n1',
  ],
  ['NotebooksWithoutStack { list { id } }', 'home'],
  ['NotebooksWithLabel(label: "Other") { list { id } }', 'other'],
  ['Tags(orderBy: refsCount) { list { id } }', 'alps work'],
  ['Tags(parent: "work") { list { id } }', 'alps'],
  // Found under either of its accounts, and once.
  [
    `TagList(filters: { field: syncContext, match: { string: "${VAULT_USER_CONTEXT}" } }) { list { id } }`,
    'work',
  ],
  [
    `TagList(filters: { field: syncContext, match: { string: "${PERSONAL_USER_CONTEXT}" } }, sorts: { field: label }) { list { id } }`,
    'alps work',
  ],
])('%s', async (query, expected) => {
  await expect(idsOf(query)).resolves.toBe(expected);
});

test('a node answers with its fields, its edges and the lists below it', async () => {
  const node = await ask(`{ Notebook(id: "other") {
    type label hasStack childrenCount stack { id label } parent { id } unindexed { label }
    children { id type ... on Note { updated } } userForDefaultNotebook { id } } }`);
  expect(node).toEqual({
    type: 'Notebook',
    label: 'Other',
    hasStack: true,
    childrenCount: 1,
    stack: { id: 'Stack:s', label: 's' },
    parent: null,
    unindexed: { label: 'Other' },
    children: [{ id: 'away', type: 'Note', updated: 5 }],
    userForDefaultNotebook: null,
  });
  await expect(ask('{ Tag(id: "work") { childTags { count } } }')).resolves.toEqual({
    childTags: { count: 1 },
  });
  await expect(ask('{ Stack(id: "Stack:s") { childNotebooks { list { id } } } }')).resolves.toEqual({
    childNotebooks: { list: [{ id: 'other' }] },
  });
});

test('pages follow each other, also while rows come and go', async () => {
  const page = (startKey?: unknown) =>
    ask(
      `query ($p: IndexPageInfo) { NotesNotInTrash(orderBy: label, pageInfo: $p) {
        count numPriorItems numRemainingItems nextPageKey prevPageKey list { id } } }`,
      { p: { pageSize: 2, ...(startKey ? { startKey } : {}) } },
    );
  const first = await page();
  expect(first).toMatchObject({ count: 4, numPriorItems: 0, numRemainingItems: 2, prevPageKey: null });
  await g.put('Note', 'new', { label: 'Aa', updated: 1 }, [{ from: [g.home, 'children', 'parent'] }]);
  const second = await page(first.nextPageKey);
  expect(second).toMatchObject({
    numPriorItems: 3,
    numRemainingItems: 0,
    list: [{ id: 'n2' }, { id: 'n10' }],
  });
  await expect(page('nonsense')).rejects.toThrow('Unreadable page key');
  await g.store.transact({ name: 'test', id: 1 }, 'remove', (tx) =>
    tx.deleteNode({ name: 'test', id: 1 }, PERSONAL_USER_CONTEXT, ref('Note', 'new')),
  );
});

test.each([
  ['{ Note(id: "nobody") { id } }', 'Missing Note nobody'],
  ['{ Note { id } }', 'argument "id" of type "String!" is required'],
  ['{ TagsInSyncContext { count } }', 'Cannot query field'],
  ['{ Note(id: "n1") { id ... on Notebook { colour } } }', 'Cannot query field "colour" on type "Notebook"'],
  ['{ Note(id: "n1") { ...Own } } fragment Own on Note { colour }', 'Cannot query field "colour"'],
  ['{ Note(id: "n1", colour: 1) { id } }', 'Unknown argument "colour"'],
  ['query ($id: String!) { Note(id: $note) { id } }', '"$note" is not defined'],
  ['{ Note(id: "n1") }', 'must have a selection'],
  ['{ Note(id: "n1") { label { id } } }', 'Field "label" must not have a selection'],
  // Without its condition, the list would have every note.
  ['{ NoteList(filters: [{ field: label, prefx: "a" }]) { count } }', 'Field "prefx" is not defined'],
  ['{ NoteList(filters: { field: label, match: { txt: "a" } }) { count } }', 'Field "txt" is not defined'],
  ['mutation { noteSetLabel { success } }', 'noteSetLabel needs note'],
  ['mutation { tagCreate(name: "a,b") { result } }', 'Invalid tag label'],
  ['mutation { attachmentCreateInternal { result } }', 'Cannot query field'],
  ['{ Note(id: "n1") {', 'Syntax Error'],
])('%s fails with its reason', async (text, message) => {
  await expect(ask(text)).rejects.toThrow(message);
});

test('a live answer follows what it shows, and nothing else', async () => {
  const queries = new LiveQueries();
  const told: unknown[] = [];
  let runs = 0;
  const text = '{ NotesInParent(parent: "home", orderBy: label) { count list { id label } } }';
  const live = new LiveQuery(
    'w',
    'HIGH',
    queries,
    () => g.store.dependencies,
    (watcher: Watcher) => {
      runs++;
      return requests.run(text, {}, watcher);
    },
    ({ data }) => told.push((data!.NotesInParent as { count: number }).count),
  );
  queries.add(live);
  await live.first();
  const change = async (name: string, params: Record<string, unknown>) => {
    await g.run(name, params);
    await new Promise((done) => setTimeout(done, 0));
  };
  await change('noteSetLabel', { note: 'away', label: 'Elsewhere' });
  await change('notebookRename', { notebook: 'home', label: 'House' });
  expect([runs, told]).toEqual([1, []]);
  queries.setActive('w', false);
  await change('noteMoveInternal', { note: 'away', targetContainer: 'home' });
  await change('noteMoveInternal', { note: 'n1', targetContainer: 'other' });
  await change('noteMoveInternal', { note: 'n2', targetContainer: 'other' });
  expect([runs, told]).toEqual([1, []]);
  queries.setActive('w', true);
  await new Promise((done) => setTimeout(done, 0));
  expect([runs, told]).toEqual([2, [2]]);
  queries.end('w');
  await change('noteMoveInternal', { note: 'n2', targetContainer: 'home' });
  expect(runs).toBe(2);
});

test('the list of a stack has the notes of a notebook that joins it', async () => {
  const queries = new LiveQueries();
  const told: string[] = [];
  const live = new LiveQuery(
    'stack',
    'HIGH',
    queries,
    () => g.store.dependencies,
    (watcher: Watcher) =>
      requests.run(
        '{ NoteList(filters: { field: containerStack, match: { string: "Stack:s" } }, sorts: { field: label }) { list { id } } }',
        {},
        watcher,
      ),
    ({ data }) =>
      told.push((data!.NoteList as { list: { id: string }[] }).list.map(({ id }) => id).join(' ')),
  );
  queries.add(live);
  const { data } = await live.first();
  const { list } = data!.NoteList as { list: unknown[] };
  await g.run('stackAddNotebook', { stack: 'Stack:s', notebook: 'home' });
  await expect.poll(() => told.at(-1)?.split(' ').length ?? 0).toBeGreaterThan(list.length);
  await g.run('stackRemoveNotebook', { stack: 'Stack:s', notebook: 'home' });
  await expect.poll(() => told.at(-1)?.split(' ').length).toBe(list.length);
});

test('of two changes in quick succession the later answer is told last, and followed on', async () => {
  const queries = new LiveQueries();
  const told: unknown[] = [];
  const waits: (() => void)[] = [];
  let isSlow = false;
  const live = new LiveQuery(
    'slow',
    'HIGH',
    queries,
    () => g.store.dependencies,
    async (watcher: Watcher) => {
      const answer = await requests.run('{ Notebook(id: "home") { label } }', {}, watcher);
      if (isSlow) await new Promise<void>((done) => waits.push(done));
      return answer;
    },
    ({ data }) => told.push((data!.Notebook as { label: string }).label),
  );
  queries.add(live);
  await live.first();
  const turn = () => new Promise((done) => setTimeout(done, 0));
  const rename = async (label: string) => {
    await g.run('notebookRename', { notebook: 'home', label });
    await turn();
  };
  isSlow = true;
  await rename('One');
  await rename('Two');
  // If runs overlapped, the newest answer would be ready first.
  for (const done of waits.splice(0).reverse()) done();
  await turn();
  for (const done of waits.splice(0)) done();
  await turn();
  isSlow = false;
  await rename('Three');
  expect(told).toEqual(['One', 'Two', 'Three']);
});

test.each([
  ['much is new', (count: number) => ({ count, text: 'x'.repeat(10_000) }), 150, 4, 8],
  [
    'one row is new',
    (count: number) => ({ count, list: Array.from({ length: 500 }, (_, i) => (i ? `Note ${i}` : count)) }),
    100,
    40,
    60,
  ],
])(
  'a page is told at once what a person does, and together what changes many times in a row: %s',
  async (_, dataOf, apartMs, times, most) => {
    vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const queries = new LiveQueries();
    const told: unknown[] = [];
    let count = 0;
    const run = async () => ({ data: dataOf(count), isStale: false });
    const live = new LiveQuery(
      'long',
      'HIGH',
      queries,
      () => null,
      run,
      ({ data }) => told.push(data!.count),
    );
    queries.add(live);
    await live.first();
    const change = async (times: number, everyMs: number) => {
      for (let i = 0; i < times; i++) {
        count++;
        live.invalidate();
        await vi.advanceTimersByTimeAsync(everyMs);
      }
    };
    await change(times, apartMs);
    expect(told).toEqual(Array.from({ length: times }, (_, i) => i + 1));
    await change(100, 10);
    expect(told.length).toBeLessThan(times + most);
    await vi.advanceTimersByTimeAsync(250);
    expect(told.at(-1)).toBe(times + 100);
  },
);
