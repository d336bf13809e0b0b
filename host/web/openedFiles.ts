/*
 * Hands files from the browser's launch queue to one listener at a time. Launches without files
 * are skipped; the others wait as batches until a listener is set, so files opened before the app
 * is ready still arrive.
 */
import type { OpenedFiles, PickedDocument } from '../types';
import { asDocument } from './pickDocuments';

interface Launch {
  files?: readonly FileSystemFileHandle[];
}
/** Installed apps get the files whose types are listed as `file_handlers` in `public/manifest.webmanifest`. */
interface LaunchQueue {
  setConsumer(consumer: (launch: Launch) => void): void;
}

export function openedFiles(): OpenedFiles {
  const waiting: PickedDocument[][] = [];
  let take: Parameters<OpenedFiles['onOpen']>[0] | undefined;
  const handOver = () => {
    // Without a listener nothing is spliced, so the batches stay in the queue.
    for (const files of take ? waiting.splice(0) : []) take?.(files);
  };
  const { launchQueue } = globalThis as { launchQueue?: LaunchQueue };
  launchQueue?.setConsumer(async ({ files = [] }) => {
    if (!files.length) return;
    waiting.push(await Promise.all(files.map(async (handle) => asDocument(await handle.getFile()))));
    handOver();
  });
  return {
    onOpen(listener) {
      take = listener;
      handOver();
      return () => {
        take = undefined;
      };
    },
  };
}
