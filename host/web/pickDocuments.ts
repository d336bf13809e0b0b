/*
 * Lets a person choose files through a temporary hidden input, and turns each into a document
 * whose uri comes from `keepPicked`. The input lives until its `change` or `cancel` event, either
 * of which removes it and settles the promise.
 */
import type { PickedDocument } from '../types';
import { keepPicked } from './localFiles';

/** Opens the browser's own window for choosing files. Resolves with an empty list if the person closes it. */
export function chooseFiles(options: { accept?: string; multiple: boolean }): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', hidden: true, ...options });
  document.body.append(input);
  return new Promise((resolve) => {
    const end = (files: Iterable<File>) => {
      input.remove();
      resolve([...files]);
    };
    input.addEventListener('change', () => end(input.files ?? []));
    input.addEventListener('cancel', () => end([]));
    input.click();
  });
}

export function asDocument(file: File): PickedDocument {
  const uri = keepPicked(file);
  // The browser leaves the type empty when it doesn't know the file's ending.
  const type = file.type || 'application/octet-stream';
  return { uri, fileCopyUri: uri, type, name: file.name, size: file.size };
}
export const pickDocuments = async (): Promise<PickedDocument[]> =>
  (await chooseFiles({ multiple: true })).map(asDocument);
