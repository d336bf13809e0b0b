import { expect, test } from 'vitest';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { testDataLayer } from '../../data/testDataLayer';
import { NoteEditorManager } from '../session/NoteEditorManager';
import { takeInUnfinished } from './takeInUnfinished';

test('what can’t come into its note yet waits, and holds up nothing else', async () => {
  const { host } = testHost();
  setHost(host);
  const texts: Record<string, string | null> = { away: null, here: '<qd-note></qd-note>' };
  testDataLayer({
    RefusedMutations: () => [],
    Note: ({ id }) => ({
      id,
      label: id,
      CommandPolicy: {},
      Attributes: { Source: {} },
      tags: [],
      attachments: [],
      content: { content: texts[String(id)], hash: 'hash' },
    }),
    noteSetContent({ noteID, noteContent }) {
      texts[String(noteID)] = String(noteContent);
      return { result: 'hash' };
    },
  });
  for (const noteID of ['away', 'here'])
    await host.files.write(
      `${host.files.documentsDir}/chosen/${noteID}`,
      JSON.stringify({ noteID, files: [], words: 'Met Ann' }),
    );
  await takeInUnfinished(new NoteEditorManager(1));
  expect(texts).toEqual({ away: null, here: '<qd-note><div>Met Ann</div></qd-note>' });
  expect(await host.files.list(`${host.files.documentsDir}/chosen`)).toEqual(['away']);
});

test('pictures that are still in the camera outlast the clearing of what nobody wants', async () => {
  const { host } = testHost();
  const { files } = host;
  setHost({ ...host, files: { ...files, getFile: async () => new File([], 'old', { lastModified: 1 }) } });
  for (const name of ['wanted', 'given-up']) await files.write(`cache/pictures/${name}`, 'a picture');
  await files.write('documents/camera/1', JSON.stringify({ pictures: [{ url: 'cache/pictures/wanted' }] }));
  await takeInUnfinished(new NoteEditorManager(1));
  expect(await files.list('cache/pictures')).toEqual(['wanted']);
});
