import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import { host } from './host';

const logger = createLogger('ui');

/** Records made by this run, which are still in use. */
const begun = new Set<string>();

/** Makes a name for a record of work in progress, so that only a later run treats it as left over. */
export function newRecordID(): string {
  const id = uuid();
  begun.add(id);
  return id;
}

/** Hands over each record that an earlier run has left in the folder. Where the answer is false, or it fails, it stays. */
export async function takeInLeftovers<T>(
  folder: string,
  takeIn: (record: T) => Promise<boolean>,
): Promise<void> {
  const { files } = host();
  for (const id of await files.list(folder).catch(() => [])) {
    if (begun.has(id)) continue;
    const path = `${folder}/${id}`;
    try {
      const record = safeParse<T>(await files.readText(path));
      if (!record || (await takeIn(record))) await files.unlink(path);
    } catch (error) {
      logger.error(`${path} waits for the next start`, error);
    }
  }
}
