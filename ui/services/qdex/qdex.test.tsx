/*
 * Runs the real export and import of Qdex files against a fake data layer and a disk in memory. A
 * test gives the layer handlers for the queries and mutations it needs, then compares what
 * noteImport received, or the ids that came back, with what went in. Host and watcher cache are
 * set up anew before each test, but the disk is one object for the whole run. A test therefore
 * writes its own file before it reads one.
 */
import { beforeEach, expect, test } from 'vitest';
import { ServiceError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import { memoryFiles } from '../../../host/fake/files';
import { taskGroupBlock } from '../../../qdml';
import { importLegacyNotes } from '../../app/legacyImport';
import { testHost } from '../../base/testHost';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { host, setHost } from '../../kit';
import { exportQdex } from './exportQdex';
import { importOpened } from './importOpened';
import { importQdex } from './importQdex';

const disk = memoryFiles();
beforeEach(() => {
  const { host: device, exchange } = testHost();
  setHost({ ...device, files: disk });
  // Of the two attachments in the first test, only this one counts as being on the device, so only
  // it can reach the file.
  exchange.cached.add('here');
  // Results kept from the data layer of the test before must not answer the queries of this one.
  destroyWatcherCache();
});

test('a note that was written to a file comes back as it was, its tasks as to-dos', async () => {
  const media = `<qd-media hash="${md5('here')}" type="text/plain"/>`;
  // The note has an entity and a CDATA section of its own, so it comes back letter for letter only
  // if the export shields both from the XML around them.
  const content = `<qd-note><div>a &amp; b <![CDATA[x]]> ${media}</div>${taskGroupBlock('g')}</qd-note>`;
  // Months count from 0, so 11 is December, and this reads 20201231T235959Z in the file. The
  // update one second later falls into the next year. Both are whole seconds, since the format
  // holds nothing finer.
  const time = Date.UTC(2020, 11, 31, 23, 59, 59);
  const made: unknown[] = [];
  testDataLayer({
    Note: () => ({
      label: 'Ann & <Ben>',
      created: time,
      updated: time + 1000,
      content: { content, size: content.length },
      tags: [{ label: 'a & b' }],
      Attributes: {
        subjectDate: 5,
        contentClass: null,
        Location: { latitude: 52.5, longitude: 0, altitude: null, placeName: 'Home' },
        Editor: { author: 'Ann' },
        Source: { source: 'web.clip', sourceURL: 'https://a.example/?a=1&b=2', sourceApplication: null },
        Reminder: { reminderOrder: 7, reminderDoneTime: null, reminderTime: time },
      },
      attachments: ['here', 'missing'].map((url) => ({
        id: url,
        mime: 'text/plain',
        width: null,
        height: 3,
        filename: `${url} "1".txt`,
        applicationDataKeys: url === 'here' ? ['k'] : [],
        data: { url },
        // A character that no XML document may hold.
        recognition: { content: '6101' },
      })),
      taskGroups: [
        {
          noteLevelID: 'g',
          tasks: [
            { label: 'Pack', status: 'open', sortWeight: '2', noteLevelID: 'a' },
            { label: 'Book <train>', status: 'completed', sortWeight: '1', noteLevelID: 'b' },
          ],
        },
      ],
    }),
    attachmentGetApplicationDataEntry: () => ({ value: 'v' }),
    // The label is the same as the note's tag, so tagOf finds the id t and creates no second tag.
    TagList: () => ({ list: [{ id: 't', label: 'a & b' }] }),
    // The files have to be read in here: importNote deletes its temporary copies as soon as this
    // mutation has answered.
    async noteImport({ attachments, ...note }) {
      const files = (attachments as { path: string }[]).map(async ({ path, ...file }) => ({
        ...file,
        text: await disk.readText(path),
      }));
      made.push({ ...note, attachments: await Promise.all(files) });
      return { noteID: 'copy', attachmentHashes: [] };
    },
  });
  await exportQdex(['a'], 'Note.qdex', { appVersion: '1', exportTags: true });
  const options = { targetNotebook: 'n', importTags: true, seedOf: async (at: number) => `s-${at}` };
  expect(await importQdex('Note.qdex', options)).toEqual(['copy']);
  // The tasks come in the order of sortWeight, 1 before 2, and not as they are listed above. A
  // completed one is checked.
  const toDos =
    '<div><qd-todo checked="true"/>Book &lt;train&gt;</div><div><qd-todo checked="false"/>Pack</div>';
  // The altitude was null and is 0 now, because a location comes with all three numbers once one
  // of them isn't 0. Attributes that the import leaves undefined, such as reminderDoneTime, don't
  // count for toEqual.
  expect(made).toEqual([
    {
      label: 'Ann & <Ben>',
      container: 'n',
      noteSeed: 's-0',
      created: time,
      updated: time + 1000,
      tags: ['t'],
      noteContent: content.replace(taskGroupBlock('g'), toDos),
      untitledNoteLabel: 'Untitled',
      subjectDate: 5,
      latitude: 52.5,
      longitude: 0,
      altitude: 0,
      placeName: 'Home',
      author: 'Ann',
      source: 'web.clip',
      sourceUrl: 'https://a.example/?a=1&b=2',
      reminderOrder: 7,
      reminderTime: time,
      // What isn't on the device can't be written.
      attachments: [
        { text: 'here', mime: 'text/plain', filename: 'here "1".txt', applicationData: { k: 'v' } },
      ],
    },
  ]);
  // The temporary copies of the attachments are gone after the import, so there is no folder to
  // list.
  await expect(disk.list('cache/editor')).rejects.toThrow('No folder');
});

test('a note without a title comes back without one', async () => {
  const labels: unknown[] = [];
  testDataLayer({
    Note: () => ({
      label: 'Untitled',
      isUntitled: true,
      created: 0,
      updated: 0,
      content: { content: '', size: 0 },
      Attributes: {},
      attachments: [],
    }),
    noteImport({ label }) {
      labels.push(label);
      return { noteID: 'copy', attachmentHashes: [] };
    },
  });
  await exportQdex(['a'], 'Note.qdex');
  await importQdex('Note.qdex', { targetNotebook: 'n' });
  // The placeholder title must not go into the file as if the user had typed it. With no title
  // there, the label is undefined, and the data layer gets untitledNoteLabel beside it.
  expect(labels).toEqual([undefined]);
});

test('a note whose text isn’t here is not written without it', async () => {
  // A size of 44 with null content means that there is a text, but not on this device. An export
  // that went on would write an empty note.
  testDataLayer({ Note: () => ({ content: { content: null, size: 44 } }) });
  await expect(exportQdex(['a'], 'Note.qdex')).rejects.toThrow('The text of the note');
});

test('a file that can’t be read doesn’t keep its note, or the others, from coming', async () => {
  // A percent sign is no base64, so the file in note a can't be decoded, while the one in note b
  // can.
  const notes = ['a', 'b'].map(
    (title) =>
      `<note><title>${title}</title><resource><data encoding="base64">${title === 'a' ? '%' : 'YQ=='}</data><mime>text/plain</mime></resource></note>`,
  );
  await disk.write('Two.qdex', `<qd-export>${notes.join('')}</qd-export>`);
  testDataLayer({
    // The id carries the number of attachments, so the answer shows which note came without its
    // file.
    noteImport: ({ label, attachments }) => ({
      noteID: `${label} ${(attachments as unknown[]).length}`,
      attachmentHashes: [],
    }),
  });
  expect(await importQdex('Two.qdex', { targetNotebook: 'n' })).toEqual(['a 0', 'b 1']);
});

test('a note that is too large for the account keeps no others away, and comes alone once there is room', async () => {
  const titles = ['Film', 'Menu', 'Plan'];
  const notes = titles.map((title) => `<note><title>${title}</title></note>`);
  await disk.write('Three.qdex', `<qd-export>${notes.join('')}</qd-export>`);
  const made: unknown[] = [];
  let isSmall = true;
  testDataLayer({
    me: () => ({ defaultNotebook: { __typename: 'Notebook', id: 'n' } }),
    // Every id counts as a note outside the trash, so the second import finds Menu and Plan in
    // place and skips them.
    Note: () => ({ inTrash: false }),
    noteImport({ label }) {
      if (label === 'Film' && isSmall) throw new ServiceError('LIMIT_REACHED', 'resourceSizeMax');
      made.push(label);
      return { noteID: label, attachmentHashes: [] };
    },
  });
  const lost: string[] = [];
  const open = () => importOpened('Three.qdex', (name) => void lost.push(name));
  // Film leaves a gap at place 0 of the progress record, which is kept because the import isn't
  // whole. The gap is null in JSON and is filtered from the answer.
  expect(await open()).toEqual(['Menu', 'Plan']);
  expect(lost).toEqual(['Film']);
  isSmall = false;
  // Only place 0 has no id now, so only Film gets a seed. The answer still names all three, in the
  // order of the file.
  expect(await open()).toEqual(titles);
  expect(made).toEqual(['Menu', 'Plan', 'Film']);
});

test('what an earlier app has left comes without a note that is too large, and stays on the disk for that', async () => {
  const folder = '/legacy-notes';
  // Spreading the present host keeps the shared disk and changes nothing but the folder.
  setHost({
    ...host(),
    legacyUpgrade: { ...host().legacyUpgrade, qdexLegacyMigrationFolder: folder },
  });
  const notes = ['Film', 'Menu'].map((title) => `<note><title>${title}</title></note>`);
  await disk.write(`${folder}/1/n`, `<qd-export>${notes.join('')}</qd-export>`);
  const made: unknown[] = [];
  testDataLayer({
    noteImport({ label }) {
      if (label === 'Film') throw new ServiceError('LIMIT_REACHED', 'noteSizeMax');
      made.push(label);
      return { noteID: label, attachmentHashes: [] };
    },
  });
  // The file is tried at both starts, since Film is refused each time. Menu must still be made
  // only once.
  for (const _start of ['first', 'second']) await importLegacyNotes('1', new AbortController().signal);
  expect(made).toEqual(['Menu']);
  expect(await disk.list(`${folder}/1`)).toEqual(['n']);
});

test('an import that broke off goes on where it ended; a complete one makes the notes anew', async () => {
  const titles = ['a', 'b', 'c', 'd'];
  await disk.write(
    'Four.qdex',
    `<qd-export>${titles.map((t) => `<note><title>${t}</title></note>`)}</qd-export>`,
  );
  const notes = new Map<string, { inTrash: boolean }>();
  let isFull = true;
  testDataLayer({
    me: () => ({ defaultNotebook: { __typename: 'Notebook', id: 'n' } }),
    Note: ({ id }) => notes.get(id as string) ?? null,
    // The id contains the seed, so a note made from another seed is a new entry in the map.
    noteImport({ label, noteSeed }) {
      if (label === 'd' && isFull) throw new Error('The device is full');
      const noteID = `${label} ${noteSeed}`;
      notes.set(noteID, { inTrash: false });
      return { noteID, attachmentHashes: [] };
    },
  });
  const open = () => importOpened('Four.qdex', () => {});
  // This error is not about size, so it ends the import. The record was last written before d was
  // tried, and holds the ids of a, b and c.
  await expect(open()).rejects.toThrow('full');
  const [a, b, c] = notes.keys();
  notes.delete(a!);
  notes.set(b!, { inTrash: true });
  isFull = false;
  // Both calls find the same record path, so the second one gets the promise of the first instead
  // of a run of its own.
  const [ids, sameIDs] = await Promise.all([open(), open()]);
  expect(ids).toEqual([
    expect.stringMatching('^a '),
    expect.stringMatching('^b '),
    c,
    expect.stringMatching('^d '),
  ]);
  expect(sameIDs).toEqual(ids);
  expect(ids).not.toContain(a);
  // Without a there were 2 left, b in the trash and c. New ones for a and b, and the first d, make
  // 5.
  expect(notes.size).toBe(5);
  await open();
  // The complete import deleted its record, so this one begins with a new seed and adds 4.
  expect(notes.size).toBe(9);
});

test('an import that other windows took over before it began isn’t given up for that', async () => {
  await disk.write('Late.qdex', '<qd-export><note><title>a</title></note></qd-export>');
  const open = () => importOpened('Late.qdex', () => {});
  // Three is more than MOST_ENDS. If importOpened counted before it knew the user, the import
  // after the loop would be refused.
  for (let window = 0; window < 3; window++) {
    testDataLayer({ currentUserID: () => new Promise(() => {}) });
    void open();
    // Lets the import get as far as the question that is never answered.
    await new Promise((done) => setTimeout(done));
  }
  testDataLayer({
    me: () => ({ defaultNotebook: { __typename: 'Notebook', id: 'n' } }),
    noteImport: ({ label }) => ({ noteID: label, attachmentHashes: [] }),
  });
  expect(await open()).toEqual(['a']);
});
