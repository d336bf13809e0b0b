import { uuid } from '../../core/ids';
import type { Files } from '../types';

const PICKED = 'content://picked/';
const picked = new Map<string, File>();

/** Gives a chosen file an address. It stays valid until the page ends, since copying the file may need a second try. */
export function keepPicked(file: File): string {
  const uri = PICKED + uuid();
  picked.set(uri, file);
  return uri;
}

/** Returns the file for a path, or for the address of a chosen file. */
export async function openFile(files: Files, address: string): Promise<File> {
  if (!address.startsWith('content://')) return files.getFile(address.replace(/^file:\/\//, ''));
  const file = picked.get(address);
  if (!file) throw new Error('The chosen file is no longer there');
  return file;
}

/** Copies a chosen file to where the page and the worker can both read it, and returns the path. */
export async function takeIn(files: Files, uri: string): Promise<string> {
  const file = await openFile(files, uri);
  const path = `${files.cacheDir}/picked/${uuid()}/${file.name.replaceAll('/', '_')}`;
  await files.write(path, new Uint8Array(await file.arrayBuffer()));
  return path;
}

/** The browser saves it in the person's downloads. */
export function saveFile(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), DOWNLOAD_START_MS);
}
const DOWNLOAD_START_MS = 60_000;
