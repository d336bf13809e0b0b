import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startNoteService } from '../../noteservice';
import type { BlockChanges } from '../../qdml';
import { testClient, until } from './testClient';

const text = (...lines: string[]) =>
  `<qd-note>${lines.map((line) => `<div>${line}</div>`).join('')}</qd-note>`;

test('what was typed and not saved is there at the next start', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'notes-'));
  const running = await startNoteService({ dataDir });
  const account = running.service.accounts.create({
    email: 'a@example.com',
    password: 'secret1',
    name: 'Ann',
  });
  const library = running.service.library(account.id);
  const first = await testClient(running.url);
  await first.signIn('a@example.com', 'secret1');
  await until('the first download is done', () => first.events.includes('BOOTSTRAP_SYNC_FINISHED'));
  const { noteCreate } = (await first.ask(
    `mutation { noteCreate(label: "A", noteContent: "${text('one')}") { result } }`,
  )) as { noteCreate: { result: string } };
  const note = noteCreate.result;
  const hash = async (client = first) =>
    (
      (await client.ask(`{ Note(id: "${note}") { content { hash content } } }`)) as {
        Note: { content: { hash: string; content: string } };
      }
    ).Note.content;
  const before = text('one').length;
  const changed = (base: number, baseLength: number, revision: number, line: string): BlockChanges => ({
    base,
    baseLength,
    revision,
    blocks: [{ id: revision, position: 1, text: `<div>${line}</div>` }],
    removed: [],
    order: [[0, baseLength - 10], revision, [baseLength - 10, baseLength]],
  });
  const keep = async (baseHash: string, changes: BlockChanges) =>
    first.ask(
      'mutation ($n: String!, $h: String!, $c: JSON) { noteKeepDraft(note: $n, baseHash: $h, changes: $c) { isKept } }',
      { n: note, h: baseHash, c: changes },
    );
  await expect(keep('unknown', changed(0, before, 1, 'two'))).resolves.toEqual({
    noteKeepDraft: { isKept: false },
  });
  await keep((await hash()).hash, changed(0, before, 1, 'two'));
  // This much was saved, and the end came before the journal heard of it.
  await first.ask(
    `mutation { noteSetContent(note: "${note}", noteContent: "${text('one', 'two')}") { result } }`,
  );
  await keep('whatever', changed(1, text('one', 'two').length, 2, 'three'));
  await first.assembled.close();

  const again = await testClient(running.url, { host: first.host });
  await until('it is saved', async () => (await hash(again)).content === text('one', 'two', 'three'));
  await until('it has arrived', () =>
    [...library.table('note').keys()].some((id) => library.note(id).content?.includes('three')),
  );
  await again.assembled.close();
  const third = await testClient(running.url, { host: first.host });
  expect((await hash(third)).content).toBe(text('one', 'two', 'three'));
  await third.assembled.close();
  await running.close();
  rmSync(dataDir, { recursive: true });
}, 30_000);
