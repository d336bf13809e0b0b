import { afterAll, beforeAll, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import type { NoteRecord } from '../../noteservice/library';
import { type TestDevice, type TestService, testDevice, testService } from '../../test/device';

let service: TestService;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());

const text = (...words: string[]) =>
  `<qd-note>${words.map((word) => `<div>${word}</div>`).join('')}</qd-note>`;

async function pair() {
  const user = service.newUser();
  const a = await testDevice(service, user);
  const b = await testDevice(service, user);
  const note = await a.run('noteCreate', { label: 'Plan', noteContent: text('start') });
  await a.push();
  await b.pull();
  const library = service.service.library(user);
  const notes = () => [...library.table<NoteRecord>('note').values()];
  return { user, a, b, note, library, notes };
}
/** What the editor sends: the text, and the one that it was made from. */
const edit = (device: TestDevice, note: string, before: string, after: string) =>
  device.run('noteSetContent', { note, noteContent: after, prevNoteHash: md5(before) });

test('an edit made over an older text leaves the newer one as a note of its own', async () => {
  const { a, b, note, notes } = await pair();
  await edit(a, note, text('start'), text('start', 'from-a'));
  await edit(b, note, text('start'), text('start', 'from-b'));
  await a.push();
  await b.push();
  await b.push();
  expect(
    notes()
      .map(({ content }) => content)
      .sort(),
  ).toEqual([text('start', 'from-a'), text('start', 'from-b')]);
  const copy = notes().find(({ guid }) => guid !== note)!;
  expect(copy).toMatchObject({
    content: text('start', 'from-a'),
    attributes: { conflictSourceNoteGuid: note },
  });
  expect(await b.at('Note', note, 'x')).toEqual([]);
  await a.pull();
  expect((await a.all('Note')).length).toBe(2);
});

test.each(['before', 'after'] as const)(
  'a connection that breaks %s the change makes nothing twice',
  async (drop) => {
    const { a, b, note, notes } = await pair();
    for (const method of [
      'createNote',
      'createNotebook',
      'createTag',
      'createSearch',
      'updateNoteIfUsnMatches',
    ])
      service.service.switches.next(method, { drop });
    const tag = await a.run('tagCreate', { name: 'red' });
    const notebook = await a.run('notebookCreate', { label: 'Work' });
    const made = await a.run('noteCreate', {
      label: 'New',
      noteContent: text('new'),
      container: notebook,
      tags: [tag],
    });
    await edit(a, note, text('start'), text('start', 'more'));
    for (let i = 0; i < 8; i++) await a.push();
    expect(a.engine.pending).toEqual([]);
    expect(a.engine.refused).toEqual([]);
    expect(
      notes()
        .map(({ title }) => title)
        .sort(),
    ).toEqual(['New', 'Plan']);
    await b.pull();
    expect((await b.all('Tag')).map(({ id, label }) => [id, label])).toEqual([[tag, 'red']]);
    expect((await b.all('Notebook')).map(({ label }) => label).sort()).toEqual(['My notebook', 'Work']);
    expect(await b.get('Note', made)).toMatchObject({ label: 'New' });
  },
);

test('typing on after a lost answer is no conflict', async () => {
  const { a, note, notes } = await pair();
  service.service.switches.next('updateNoteIfUsnMatches', { drop: 'after' });
  await edit(a, note, text('start'), text('start', 'one'));
  await a.push();
  await edit(a, note, text('start', 'one'), text('start', 'one', 'two'));
  await a.restart();
  await edit(a, note, text('start', 'one', 'two'), text('start', 'one', 'two', 'three'));
  await a.push();
  await a.push();
  expect(notes().map(({ content }) => content)).toEqual([text('start', 'one', 'two', 'three')]);
});
