import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { signedInClient, type testClient } from './testClient';

let running: TestService;
let phone: Awaited<ReturnType<typeof testClient>>;
const ids: Record<string, string> = {};
beforeAll(async () => {
  running = await testService();
  const { id } = running.service.accounts.create({
    email: 'a@example.com',
    password: 'secret1',
    name: 'Ann',
  });
  const library = running.service.library(id);
  ids.first = library.createNote({
    seed: 'x',
    title: 'First',
    content: '<qd-note><div>One</div></qd-note>',
  }).guid!;
  phone = await signedInClient(running.url, 'a@example.com');
});
afterAll(async () => {
  await phone.assembled.close();
  await running.end();
});
const made = async (mutation: string) => {
  const [answer] = Object.values(await phone.ask(`mutation { ${mutation} { result } }`)) as {
    result: string;
  }[];
  return answer!.result;
};

test('the text of a note comes when it is asked for, but not for whole lists', async () => {
  const note = await phone.ask(
    `{ Note(id: "${ids.first}") { content { content size editSequenceNumber } CommandPolicy { canEditContent } shareCount } }`,
  );
  expect(note).toEqual({
    Note: {
      content: { content: '<qd-note><div>One</div></qd-note>', size: 33, editSequenceNumber: 0 },
      CommandPolicy: { canEditContent: true },
      shareCount: 0,
    },
  });
  await expect(phone.ask('{ NoteList { list { id content { size } } } }')).resolves.toBeTruthy();
  await expect(phone.ask('{ NoteList { list { id content { content } } } }')).rejects.toMatchObject({
    message: 'Content fetch for content not allowed in a NoteList query without paging',
  });
});

test('the download is over, and a forced one brings what is new', async () => {
  const state = await phone.ask('{ SyncState { progressPercent syncProgressType } }');
  expect(state).toEqual({ SyncState: { progressPercent: 100, syncProgressType: 'NONE' } });
  const [, account] = [...running.service.accounts.all()].entries().next().value!;
  running.service.library(account.id).createNote({
    seed: 'y',
    title: 'From elsewhere',
    content: '<qd-note></qd-note>',
  });
  await phone.ask('mutation { ForceDownsync(wait: true, flushMutations: true) { success } }');
  const { NoteList } = (await phone.ask('{ NoteList { list { label } } }')) as {
    NoteList: { list: { label: string }[] };
  };
  expect(NoteList.list.map(({ label }) => label)).toContain('From elsewhere');
});

test('notebooks stand with their stacks, tags below their parents', async () => {
  const [b, a, c] = [
    await made('notebookCreate(label: "Bread")'),
    await made('notebookCreate(label: "Apples")'),
    await made('notebookCreate(label: "Cakes")'),
  ];
  const stack = await made(`stackCreate(name: "Baking", notebook: "${c}")`);
  await phone.ask(`mutation { stackAddNotebook(stack: "${stack}", notebook: "${b}") { success } }`);
  const { StackedNotebookList } = (await phone.ask(
    `{ StackedNotebookList { list {
      ... on StackedNotebookListStack { label notebooksCount } ... on StackedNotebookListNotebook { id } } } }`,
  )) as { StackedNotebookList: { list: Record<string, unknown>[] } };
  expect(StackedNotebookList.list.slice(0, 4)).toEqual([
    { id: a },
    { label: 'Baking', notebooksCount: 2 },
    { id: b },
    { id: c },
  ]);

  const [root, child, other] = [
    await made('tagCreate(name: "root")'),
    await made('tagCreate(name: "a child")'),
    await made('tagCreate(name: "other")'),
  ];
  await phone.ask(`mutation { tagAddChildTag(parent: "${root}", child: "${child}") { success } }`);
  const tags = async (args = '') =>
    (
      (await phone.ask(`{ AllTagsWithHierarchy${args} { id indentationLevel } }`)) as {
        AllTagsWithHierarchy: { id: string; indentationLevel: number }[];
      }
    ).AllTagsWithHierarchy.map(({ id, indentationLevel }) => [id, indentationLevel]);
  await expect(tags()).resolves.toEqual([
    [other, 0],
    [root, 0],
    [child, 1],
  ]);
  await expect(phone.ask('{ AllTagsWithHierarchy { parents } }')).resolves.toEqual({
    AllTagsWithHierarchy: [{ parents: [] }, { parents: [] }, { parents: [root] }],
  });
  await expect(tags('(filters: [{ field: label, prefix: "a ch" }])')).resolves.toEqual([
    [root, 0],
    [child, 1],
  ]);
  await expect(tags(`(filters: [{ field: rootID, match: { string: "${child}" } }])`)).resolves.toEqual([
    [child, 0],
  ]);
});

test('thousands of tags may stand below each other', async () => {
  const email = 'deep@example.com';
  const library = running.service.library(running.service.accounts.create({ email, password: 'secret1' }).id);
  const tags: string[] = [];
  for (let i = 0; i < 8000; i++)
    tags.push(library.createTag({ name: `t${i}`, parentGuid: tags.at(-1) }).guid!);
  const { ask, assembled } = await signedInClient(running.url, email);
  const { AllTagsWithHierarchy: listed } = (await ask(
    '{ AllTagsWithHierarchy { id indentationLevel } }',
  )) as { AllTagsWithHierarchy: unknown[] };
  expect(listed).toEqual(tags.map((id, indentationLevel) => ({ id, indentationLevel })));
  await assembled.close();
});
