import { toError } from '../../core/errors';
import { safeParse } from '../../core/json';
import { logger } from '../../core/logger';
import { host } from '../kit';

/** How many notes of each file are here: one that can't be finished or deleted must not be imported a second time. */
type Progress = Record<string, number | 'all'>;

const keyOf = (userID: string) => `LegacyImport::${userID}`;
const saved = async (userID: string): Promise<Progress> =>
  safeParse<Progress>((await host().keyValue.getItem(keyOf(userID))) ?? '{}') ?? {};

let turn: Promise<void> = Promise.resolve();
/** Brings in the notes that an earlier app has left for this user. One import at a time, until `signal` ends it. */
export function importLegacyNotes(userID: string, signal: AbortSignal): Promise<void> {
  const mine = turn.then(() => importAll(userID, signal));
  turn = mine.catch(() => {});
  return mine;
}

async function importAll(userID: string, signal: AbortSignal): Promise<void> {
  const { files, legacyUpgrade, keyValue } = host();
  const folder = `${legacyUpgrade.qdexLegacyMigrationFolder}/${userID}`;
  // Without an earlier app there is no folder.
  const names = await files.list(folder).catch(() => []);
  if (names.length === 0) return;
  const { importQdex } = await import('../qdex/importQdex');
  const progress = await saved(userID);
  const keep = (name: string, done: Progress[string] | undefined) => {
    if (done === undefined) delete progress[name];
    else progress[name] = done;
    return keyValue.setItem(keyOf(userID), JSON.stringify(progress));
  };
  for (const name of names) {
    if (signal.aborted) return;
    const target = name.split('|')[0]!;
    const done = progress[name] ?? 0;
    try {
      if (done !== 'all') {
        await importQdex(`${folder}/${name}`, {
          ...(target !== '?' && { targetNotebook: target }),
          importTags: true,
          done,
          onNote(count) {
            void keep(name, count);
            return !signal.aborted;
          },
        });
        if (signal.aborted) return;
        await keep(name, 'all');
      }
      await files.unlink(`${folder}/${name}`);
      await keep(name, undefined);
    } catch (error) {
      logger.error('Could not import migration qdex:', toError(error));
    }
  }
}
