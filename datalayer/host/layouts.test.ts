/*
 * Checks that store files kept in a folder still open with the present code. The writing test,
 * skipped unless its environment variable is set, runs a client against a test service and exports
 * the client's database. The reading test runs once for each file found. Both rely on the same
 * data, a received note labelled Old and an unsent `noteCreate` labelled Unsent, so they have to
 * change together.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openMemory } from '../../host/worker/sqlite';
import { testService } from '../../noteservice/testClient';
import { GraphStore } from '../engine/graph/store';
import { coreTypes } from '../model/types';
import { testClient, until } from './testClient';

const folder = 'test/stores';

/** Every layout that people have on their devices. `WRITE_STORE=name` adds the present one when it has changed. */
test.skipIf(!process.env.WRITE_STORE)('writes a store file', async () => {
  const running = await testService();
  const { id } = running.service.accounts.create({ email: 'a@example.com', password: 'secret1' });
  const content = '<qd-note><div>Sent</div></qd-note>';
  running.service.library(id).createNote({ seed: 'x', title: 'Old', content });
  const client = await testClient(running.url);
  await client.signIn('a@example.com', 'secret1');
  await until('the note is here', async () => {
    const { NoteList } = (await client.ask(
      '{ NoteList(pageInfo: { pageSize: 9 }) { list { content { content } } } }',
    )) as {
      NoteList: { list: { content: { content: string } }[] };
    };
    return NoteList.list[0]?.content.content === content;
  });
  // The service ends first, so the mutation after it can't be delivered and stays in the exported
  // database as a pending command.
  await running.end();
  await client.ask(
    'mutation { noteCreate(label: "Unsent", noteContent: "<qd-note><div>Waiting</div></qd-note>") { result } }',
  );
  writeFileSync(
    join(folder, `${process.env.WRITE_STORE}.db`),
    client.assembled.accounts.current!.store.disk.db.export(),
  );
  await client.assembled.close();
});

// The folder is listed when the module loads, so a file name first written in this run gets its
// test in the next one.
test.each(readdirSync(folder))('the store %s opens with its notes and what was not sent', async (file) => {
  const store = new GraphStore(await openMemory(new Uint8Array(readFileSync(join(folder, file)))), coreTypes);
  const notes = [...store.rowsOf('Note').allRows()].map(({ id }) => id);
  expect(notes).toHaveLength(1);
  const ref = { type: 'Note', id: notes[0]! };
  expect(store.combined.read(null, ref)?.label).toBe('Old');
  const text = store.combined.readCached(null, ref, 'content.content');
  expect(text).toMatchObject({
    isStale: false,
    values: { 'content.content': expect.stringContaining('Sent') },
  });
  expect(store.loadPending()).toMatchObject([{ name: 'noteCreate', params: { label: 'Unsent' } }]);
});
