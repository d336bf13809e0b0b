/*
 * Runs queries and commands against a signed-in device and compares the answers with what the
 * interface should see: note texts, sync state, and the order of notebooks and tags. The first
 * three tests share one device and account, so what one creates is still there for the next. The
 * last one takes a person of its own, because its thousands of tags would change the other lists.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { type Device, person, signedInClient } from './testClient';

let running: TestService;
let phone: Device;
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
  // The note exists before the sign-in, so it arrives with the first download.
  phone = await signedInClient(running.url, 'a@example.com');
});
afterAll(async () => {
  // The device closes first, while the service it talks to is still running.
  await phone.assembled.close();
  await running.end();
});

test('the text of a note comes when it is asked for, but not for whole lists', async () => {
  const note = await phone.ask(
    `{ Note(id: "${ids.first}") { content { content size editSequenceNumber } CommandPolicy { canEditContent } shareCount } }`,
  );
  // The size counts the markup too: 9 + 5 + 3 + 6 + 10 = 33 characters.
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
  // The entries of an array are pairs of index and value, so the index is skipped here.
  const [, account] = [...running.service.accounts.all()].entries().next().value!;
  running.service.library(account.id).createNote({
    seed: 'y',
    title: 'From elsewhere',
    content: '<qd-note></qd-note>',
  });
  // The note was put straight into the library, not through this device, so the list is read only
  // after a finished sync.
  await phone.sync();
  const noteList = await phone.read<{ list: { label: string }[] }>('NoteList { list { label } }');
  expect(noteList.list.map(({ label }) => label)).toContain('From elsewhere');
});

test('notebooks stand with their stacks, tags below their parents', async () => {
  // Created out of alphabetical order, so that the order of creation can't pass for a sorted list.
  const [b, a, c] = [
    await phone.run('notebookCreate(label: "Bread")'),
    await phone.run('notebookCreate(label: "Apples")'),
    await phone.run('notebookCreate(label: "Cakes")'),
  ];
  const stack = await phone.run(`stackCreate(name: "Baking", notebook: "${c}")`);
  await phone.run(`stackAddNotebook(stack: "${stack}", notebook: "${b}")`);
  const stackedNotebookList = await phone.read<{
    list: Record<string, unknown>[];
  }>(`StackedNotebookList { list {
      ... on StackedNotebookListStack { label notebooksCount } ... on StackedNotebookListNotebook { id } } }`);
  // "Baking" sorts between "Apples" and "Bread", and its two notebooks follow it directly. Only
  // the first four entries are compared, so others may come later in the list.
  expect(stackedNotebookList.list.slice(0, 4)).toEqual([
    { id: a },
    { label: 'Baking', notebooksCount: 2 },
    { id: b },
    { id: c },
  ]);

  const [root, child, other] = [
    await phone.run('tagCreate(name: "root")'),
    await phone.run('tagCreate(name: "a child")'),
    await phone.run('tagCreate(name: "other")'),
  ];
  await phone.run(`tagAddChildTag(parent: "${root}", child: "${child}")`);
  const tags = async (args = '') => {
    const field = `AllTagsWithHierarchy${args} { id indentationLevel }`;
    const listed = await phone.read<{ id: string; indentationLevel: number }[]>(field);
    return listed.map(({ id, indentationLevel }) => [id, indentationLevel]);
  };
  await expect(tags()).resolves.toEqual([
    [other, 0],
    [root, 0],
    [child, 1],
  ]);
  await expect(phone.ask('{ AllTagsWithHierarchy { parents } }')).resolves.toEqual({
    AllTagsWithHierarchy: [{ parents: [] }, { parents: [] }, { parents: [root] }],
  });
  // Only the child matches the prefix, but its parent is listed as well, so that the child keeps
  // its place at level 1.
  await expect(tags('(filters: [{ field: label, prefix: "a ch" }])')).resolves.toEqual([
    [root, 0],
    [child, 1],
  ]);
  // With the child as the root, levels are counted from it, so it stands at 0 instead of 1.
  await expect(tags(`(filters: [{ field: rootID, match: { string: "${child}" } }])`)).resolves.toEqual([
    [child, 0],
  ]);
});

test('thousands of tags may stand below each other', async () => {
  const { library, device } = person(running);
  const tags: string[] = [];
  // Each tag gets the one before it as its parent, and the first has none. The result is a single
  // chain, in which t0 has level 0 and t7999 has level 7999. Code that calls itself once per level
  // could run out of stack here.
  for (let i = 0; i < 8000; i++)
    tags.push(library.createTag({ name: `t${i}`, parentGuid: tags.at(-1) }).guid!);
  const { read } = await device();
  const listed = await read('AllTagsWithHierarchy { id indentationLevel }');
  expect(listed).toEqual(tags.map((id, indentationLevel) => ({ id, indentationLevel })));
});
