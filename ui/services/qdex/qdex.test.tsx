import { expect, test, vi } from 'vitest';
import { md5 } from '../../../core/md5';
import { memoryFiles } from '../../../host/fake/files';
import { DEFAULT_NOTE_CONTENT } from '../../../qdml';
import { testHost } from '../../base/testHost';
import { connector, destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { setHost } from '../../kit';
import { exportQdex } from './exportQdex';
import { importQdex } from './importQdex';

test('a note that was written to a file comes back as it was', async () => {
  const { host: device, exchange } = testHost();
  const disk = memoryFiles();
  setHost({ ...device, files: disk });
  destroyWatcherCache();
  const made: Record<string, unknown>[] = [];
  const content = `<qd-note><div>a &amp; b <![CDATA[x]]> <qd-media hash="${md5('here')}" type="text/plain"/></div></qd-note>`;
  const time = Date.UTC(2020, 11, 31, 23, 59, 59);
  testDataLayer({
    Note: () => ({
      label: 'Ann & <Ben>',
      created: time,
      updated: time + 1000,
      content: { content },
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
        recognition: { content: null },
      })),
    }),
    attachmentGetApplicationDataEntry: () => ({ value: 'v' }),
    TagList: () => ({ list: [{ id: 't', label: 'a & b' }] }),
    noteCreate: (variables) => {
      made.push(variables);
      return { result: 'copy' };
    },
    noteSetContent: (variables) => {
      made.push(variables);
      return { result: '' };
    },
  });
  exchange.cached.add('here');
  const files: unknown[] = [];
  vi.spyOn(connector, 'uploadFile').mockImplementation(async ({ path, ...file }: Record<string, unknown>) => {
    files.push({ ...file, text: await disk.readText(path as string) });
    return { uploadedNodeID: 'f' };
  });
  await exportQdex(['a'], 'Note.qdex', { appVersion: '1', exportTags: true });
  expect(await importQdex('Note.qdex', { targetNotebook: 'n', importTags: true })).toEqual(['copy']);
  expect(made).toEqual([
    {
      label: 'Ann & <Ben>',
      container: 'n',
      created: time,
      updated: time + 1000,
      tags: ['t'],
      noteContent: DEFAULT_NOTE_CONTENT,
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
    },
    { noteID: 'copy', noteContent: content },
  ]);
  // What isn't on the device can't be written.
  expect(files).toEqual([
    {
      text: 'here',
      mime: 'text/plain',
      filename: 'here "1".txt',
      applicationData: '{"k":"v"}',
      parentID: 'copy',
      parentType: 'Note',
    },
  ]);
});
