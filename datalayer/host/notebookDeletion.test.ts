/*
 * Deletes notebooks on a device that doesn't know their latest contents, and checks that no note
 * is lost by it. A test service holds the library, which stands for the user's other devices,
 * while the device under test is offline. Both tests change the library behind the device's back,
 * delete the notebook there, go online and wait for the pending mutations to settle. Then they
 * compare the service's notes with what the device shows.
 */
import { expect, onTestFinished, test } from 'vitest';
import { testService } from '../../noteservice/testClient';
import { person, until } from './testClient';

// The columns are the number of unseen notes, when they come, what is expected, and the notebooks
// that are left besides the default one. Ten unseen notes are moved and the deletion goes through,
// while eleven make it fail. One is enough if the default notebook is shared.
test.each([
  [10, 'aren’t on the device yet', 'they move to the default notebook', []],
  [11, 'aren’t on the device yet', 'it comes back with all of them, and the app says why', ['old']],
  [1, 'aren’t there yet, while others read the only other notebook', 'it comes back, too', ['old']],
  [11, 'come to the device before it can tell the service', 'it comes back with all of them, too', ['old']],
])(
  'who deletes a notebook throws away none of the %i notes that %s: %s',
  async (count, when, _what, left) => {
    const running = await testService();
    onTestFinished(running.end);
    const { library, device } = person(running);
    const old = library.createNotebook({ name: 'Old' }).guid!;
    const seen = library.createNote({ title: 'Seen', notebookGuid: old }).guid;
    // These start outside the old notebook, so the first refresh shows them to the device
    // elsewhere.
    const others = Array.from({ length: count }, (_, i) => library.createNote({ title: `${i}` }).guid);
    const { sync, run, refresh, ask, host, assembled } = await device();
    await refresh();
    await run(`shortcutCreate(source: "${seen}", weight: "5")`);
    if (when.includes('others read'))
      await run(
        `notebookInvite(notebook: "${library.defaultNotebook.guid}", emails: ["ben@example.com"], privilege: READ)`,
      );
    await sync();
    host.setOnline(false);
    // The device is offline and misses this, so it deletes the notebook believing that it holds
    // just the note it has seen.
    for (const guid of others) library.updateNote({ guid, notebookGuid: old });
    await run(`notebookDelete(notebook: "${old}")`);
    host.setOnline(true);
    if (when.startsWith('come')) {
      // In the last case this call fails with 503 during the refresh, so the notes can arrive
      // while the deletion is still undecided.
      const { switches } = running.service;
      switches.chance = (method) => (method === 'findNotesMetadata' ? { status: 503 } : undefined);
      await refresh();
      switches.clear();
      // Coming back online makes the account resume its mutations at once.
      host.setOnline(false);
      host.setOnline(true);
    }
    // An empty list passes as well: a deletion that went through leaves nothing pending, and one
    // that failed stays as refused.
    await until('the service has answered', () =>
      assembled.accounts.current!.store.loadPending().every(({ state }) => state === 'refused'),
    );
    const isKept = left.length > 0;
    for (const guid of others)
      expect(library.note(guid)).toMatchObject({
        deleted: null,
        notebookGuid: isKept ? old : library.defaultNotebook.guid,
      });
    // The note that the device knew shares the fate of the notebook, unlike the unseen ones.
    expect(Boolean(library.note(seen).deleted)).toBe(!isKept);
    const { NotebookList, RefusedMutations, ShortcutList } = (await ask(`{
    NotebookList { list { label } } RefusedMutations { fullNotebook } ShortcutList { list { id } }
  }`)) as Record<string, { list: object[] }>;
    // The default notebook is always there: one entry after a deletion, two when the old notebook
    // has come back.
    expect(NotebookList!.list).toHaveLength(1 + left.length);
    expect(RefusedMutations).toEqual(left.map(() => ({ fullNotebook: old })));
    expect(ShortcutList!.list).toHaveLength(left.length);
  },
);

test('a note that another device has moved out of the notebook in time is where that has put it', async () => {
  const running = await testService();
  onTestFinished(running.end);
  const { library, device } = person(running);
  const [old, other] = ['Old', 'Other'].map((name) => library.createNotebook({ name }).guid!);
  // Just the first guid is taken. The second note stays behind, so the notebook isn't empty when
  // it is deleted.
  const [guid] = ['Moved', 'Left'].map((title) => library.createNote({ title, notebookGuid: old }).guid);
  const { run, refresh, ask, host, assembled } = await device();
  await refresh();
  host.setOnline(false);
  library.updateNote({ guid, notebookGuid: other });
  await run(`notebookDelete(notebook: "${old}")`);
  host.setOnline(true);
  // Here the list has to be empty, so a refused deletion would not pass.
  await until('it is deleted', () => assembled.accounts.current!.store.loadPending().length === 0);
  await refresh();
  expect(await ask(`{ Note(id: "${guid}") { deleted parent { id } } }`)).toEqual({
    Note: { deleted: null, parent: { id: other } },
  });
});
