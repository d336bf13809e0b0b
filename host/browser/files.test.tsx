import { expect, test } from 'vitest';
import { recordingFiles } from '../web/audio/recordingFiles';
import { privateFiles } from './files';

/** As a browser that is ended while it writes a file leaves it: empty, and beside it what was written by then. */
async function breakOff(path: string): Promise<void> {
  const files = privateFiles();
  const names = path.split('/');
  const name = names.pop()!;
  await files.write(path, '');
  let folder = await navigator.storage.getDirectory();
  for (const part of names) folder = await folder.getDirectoryHandle(part);
  const stream = await (await folder.getFileHandle(name)).createWritable();
  await stream.write('half');
}

test('a recording that was being joined when the app ended is joined from its pieces', async () => {
  const files = privateFiles();
  await files.unlink('documents').catch(() => {});
  await files.write('documents/recordings/r.key/000001.webm', 'one');
  await files.write('documents/recordings/r.key/000002.webm', 'two');
  await breakOff('documents/recordings/r.key/000003.webm');
  await breakOff('documents/recordings/r.key.webm');
  const found = await recordingFiles(files).getUnfinished();
  expect(found).toMatchObject([{ identifier: 'r', path: 'documents/recordings/r.key.webm' }]);
  expect(await files.readText(found[0]!.path)).toBe('onetwo');
});
