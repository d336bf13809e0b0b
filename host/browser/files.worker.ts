/** Writes files for the page, which can't do it itself in some browsers. */
import { type FileChange, writeByHandle } from './handleWriting';

self.onmessage = async ({ data, ports: [answer] }: MessageEvent<FileChange>) => {
  const failure = await writeByHandle(...data).then(
    () => null,
    ({ name, message }: Error) => ({ name, message }),
  );
  answer!.postMessage(failure);
};
