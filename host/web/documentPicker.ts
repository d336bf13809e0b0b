/** A file that the user has chosen. Whoever takes its content releases the address. */
export interface PickedFile {
  uri: string;
  fileCopyUri: string;
  type: string;
  name: string;
  size: number;
}

/** Lets the user choose files of the device, right after a tap; none when they change their mind. */
export const pickDocuments = (): Promise<PickedFile[]> =>
  new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.multiple = true;
    input.addEventListener('cancel', () => resolve([]));
    input.addEventListener('change', () =>
      resolve(
        [...(input.files ?? [])].map((file) => {
          const uri = URL.createObjectURL(file);
          return { uri, fileCopyUri: uri, type: file.type, name: file.name, size: file.size };
        }),
      ),
    );
    input.click();
  });
