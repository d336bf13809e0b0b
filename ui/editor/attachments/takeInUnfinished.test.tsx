import { expect, test, vi } from 'vitest';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { connector } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { NoteEditorManager } from '../session/NoteEditorManager';
import { takeInUnfinished } from './takeInUnfinished';

test('what can’t come into its note yet waits, and holds up nothing else', async () => {
  const { host } = testHost();
  setHost(host);
  const empty = '<qd-note></qd-note>';
  const texts: Record<string, string | null> = { away: null, full: empty, here: empty };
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
    Attachment: ({ id }) => ({
      id,
      mime: 'text/plain',
      filename: id,
      applicationDataKeys: [],
      data: { hash: 'a' },
    }),
    noteSetContent({ noteID, noteContent }) {
      if (noteID === 'full') throw new Error('The disk is full');
      texts[String(noteID)] = String(noteContent);
      return { result: 'hash' };
    },
  });
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'plan' });
  const { documentsDir, cacheDir } = host.files;
  const remember = async (noteID: string, words?: string) => {
    const path = `${cacheDir}/picked/${noteID}`;
    const files = words ? [] : [{ path, mime: 'text/plain', filename: 'Plan' }];
    await host.files.write(path, 'Plan');
    await host.files.write(`${documentsDir}/chosen/${noteID}`, JSON.stringify({ noteID, files, words }));
  };
  await remember('away');
  await remember('full');
  await remember('here', 'Met Ann');
  for (const name of ['given-up', 'in-the-camera'])
    await host.files.write(`${cacheDir}/pictures/${name}`, 'a picture');
  const pictures = [{ url: `${cacheDir}/pictures/in-the-camera` }];
  await host.files.write(`${documentsDir}/camera/1`, JSON.stringify({ pictures }));
  vi.spyOn(performance, 'timeOrigin', 'get').mockReturnValue(Date.now() + 1000);
  await takeInUnfinished(new NoteEditorManager(1));
  expect(texts).toEqual({ away: null, full: empty, here: '<qd-note><div>Met Ann</div></qd-note>' });
  expect(await host.files.list(`${documentsDir}/chosen`)).toEqual(['away']);
  // The full device was told of, with another try.
  expect(await host.files.list(`${cacheDir}/picked`)).toEqual(['away', 'full']);
  expect(await host.files.list(`${cacheDir}/pictures`)).toEqual(['in-the-camera']);
});
