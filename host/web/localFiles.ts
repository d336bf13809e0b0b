import { uuid } from '../../core/ids';
import type { Files } from '../types';

const PICKED = 'content://picked/';
const picked = new Map<string, File>();

/** Gives a chosen file an address; it lives until the page ends, for taking it in may need a second try. */
export function keepPicked(file: File): string {
  const uri = PICKED + uuid();
  picked.set(uri, file);
  return uri;
}

/** What stands behind a path or the address of a picked file. */
export async function openFile(files: Files, address: string): Promise<File> {
  if (!address.startsWith('content://')) return files.getFile(address.replace(/^file:\/\//, ''));
  const file = picked.get(address);
  if (!file) throw new Error('The chosen file is no longer there');
  return file;
}

/** Copies a picked file to where both threads can read it, and answers its path. */
export async function takeIn(files: Files, uri: string): Promise<string> {
  const file = await openFile(files, uri);
  const path = `${files.cacheDir}/picked/${uuid()}/${file.name.replaceAll('/', '_')}`;
  await files.write(path, new Uint8Array(await file.arrayBuffer()));
  return path;
}

/** The browser puts it among the person's downloads. */
export function saveFile(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), DOWNLOAD_START_MS);
}
const DOWNLOAD_START_MS = 60_000;
