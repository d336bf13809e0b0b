import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import { host } from './host';

const logger = createLogger('ui');

/** Those of this run: somebody still works on them. */
const begun = new Set<string>();

/** Names a record of what is under way, so that only a later run takes it for left over. */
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
