import type { PickedDocument } from '../types';
import { keepPicked } from './localFiles';

export function pickDocuments(): Promise<PickedDocument[]> {
  const input = document.createElement('input');
  input.type = 'file';
  input.multiple = true;
  input.hidden = true;
  document.body.append(input);
  return new Promise((resolve) => {
    const end = (files: Iterable<File>) => {
      input.remove();
      resolve(
        Array.from(files, (file) => {
          const uri = keepPicked(file);
          const type = file.type || 'application/octet-stream';
          return { uri, fileCopyUri: uri, type, name: file.name, size: file.size };
        }),
      );
    };
    input.addEventListener('change', () => end(input.files ?? []));
    input.addEventListener('cancel', () => end([]));
    input.click();
  });
}
