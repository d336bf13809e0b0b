/*
 * These tests run against the browser's private file system and check that recordings and logs
 * survive an app that ends halfway, a storage that fails, and a browser without writable streams.
 * Most of them set up files through privateFiles, the first two then let recordingFiles find what
 * is unfinished, and the others look at the files or errors directly. Tests that replace a browser
 * function put it back when they finish.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { recordingFiles } from '../web/audio/recordingFiles';
import { privateFiles } from './files';

/** A folder for each test, since other tests record at the same time, and an unfinished file can't be deleted. */
function ownFolder() {
  const documentsDir = `test ${Math.random()}`;
  return { files: { ...privateFiles(), documentsDir }, folder: `${documentsDir}/recordings` };
}

test('a recording that has been taken in doesn’t come back from pieces that nobody had cleared away', async () => {
  const { files, folder } = ownFolder();
  // Both the piece and the joined file exist, as when the app ended before the pieces were cleared
  // away. They must count as one recording, and forgetting it must leave nothing to be found.
  await files.write(`${folder}/r.key/000001.webm`, 'one');
  await files.write(`${folder}/r.key.webm`, 'one');
  const { getUnfinished, forget } = recordingFiles(files);
  const found = await getUnfinished();
  expect(found).toHaveLength(1);
  await forget(found[0]!.path);
  expect(await getUnfinished()).toEqual([]);
});

/**
 * Leaves a file as a browser does that ends while it writes: empty, with another file beside it that has what was written.
 */
async function breakOff(path: string): Promise<void> {
  const files = privateFiles();
  const names = path.split('/');
  const name = names.pop()!;
  await files.write(path, '');
  let folder = await navigator.storage.getDirectory();
  for (const part of names) folder = await folder.getDirectoryHandle(part);
  // The stream is never closed. What is written to it reaches the file only on closing, so the
  // file itself stays empty.
  const stream = await (await folder.getFileHandle(name)).createWritable();
  await stream.write('half');
}

test('a recording that was being joined when the app ended is joined from its pieces', async () => {
  const { files, folder } = ownFolder();
  await files.write(`${folder}/r.key/000001.webm`, 'one');
  await files.write(`${folder}/r.key/000002.webm`, 'two');
  // The third piece and the joined file are both broken off, so the result must be rebuilt from
  // the two whole pieces, giving "onetwo".
  await breakOff(`${folder}/r.key/000003.webm`);
  await breakOff(`${folder}/r.key.webm`);
  const found = await recordingFiles(files).getUnfinished();
  expect(found).toMatchObject([{ identifier: 'r', path: `${folder}/r.key.webm` }]);
  expect(await files.readText(found[0]!.path)).toBe('onetwo');
});

const safarisReason = 'The operation failed for an unknown transient reason (e.g. out of memory).';
// The first name is the one the browser throws, the last the one expected. Two rows share
// UnknownError, so only the message can tell them apart.
test.each([
  ['a disk without room for the browser’s own notes on its files', 'InvalidStateError', '', 'StorageError'],
  ['a private window of Safari', 'UnknownError', safarisReason, 'SecurityError'],
  ['a broken disk in Firefox', 'UnknownError', 'Could not create actor', 'UnknownError'],
])('%s is told from other failures', async (_, name, message, kind) => {
  const open = vi.spyOn(navigator.storage, 'getDirectory').mockRejectedValue(new DOMException(message, name));
  onTestFinished(() => open.mockRestore());
  await expect(privateFiles().readText('log')).rejects.toMatchObject({ name: kind });
});

test('a browser without streams into files also keeps them whole, and in order', async () => {
  const { createWritable } = FileSystemFileHandle.prototype;
  // Taken from the prototype, so every file handle lacks it and another way of writing has to be
  // used.
  Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable');
  onTestFinished(() => void Object.assign(FileSystemFileHandle.prototype, { createWritable }));
  const { files, folder } = ownFolder();
  const path = `${folder}/log`;
  // None of these is awaited before the next starts. The shorter text must replace the longer one
  // completely, and both additions must follow it in the order of the calls.
  await Promise.all([
    files.write(path, 'a longer text'),
    files.write(path, 'short'),
    files.append(path, ' and'),
    // Another page writes at the same time.
    privateFiles().append(`${folder}/other`, 'x'),
    privateFiles().append(`${folder}/other`, 'y'),
    files.appendBytes(path, new TextEncoder().encode(' more')),
  ]);
  expect(await files.readText(path)).toBe('short and more');
  // Two separate instances write here, so only the length is checked: neither letter may be lost,
  // but either may come first.
  expect((await files.readText(`${folder}/other`)).length).toBe(2);
  expect((await files.list(folder)).sort()).toEqual(['log', 'other']);
});
