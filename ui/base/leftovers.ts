import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import { host } from './host';

const logger = createLogger('ui');

/** Records made by this run, which are still in use. */
const begun = new Set<string>();

/** Makes a name for a record of work in progress, so that only a later run treats it as left over. Names sort by time. */
export function newRecordID(): string {
  const id = `${Date.now().toString(36)}-${uuid()}`;
  begun.add(id);
  return id;
}

/**
 * Hands over each record that an earlier run has left in the folder, the oldest first. Where the answer is false, or it
 * fails, the record stays. `keep` puts another in its place.
 */
export async function takeInLeftovers<T>(
  folder: string,
  takeIn: (record: T, keep: (record: T) => Promise<void>) => Promise<boolean>,
): Promise<void> {
  const { files } = host();
  for (const id of (await files.list(folder).catch(() => [])).sort()) {
    if (begun.has(id)) continue;
    const path = `${folder}/${id}`;
    try {
      const record = safeParse<T>(await files.readText(path));
      const keep = (changed: T) => files.write(path, JSON.stringify(changed));
      if (!record || (await takeIn(record, keep))) await files.unlink(path);
    } catch (error) {
      logger.error(`${path} waits for the next start`, error);
    }
  }
}
