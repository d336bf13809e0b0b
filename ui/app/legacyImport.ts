import { toError } from '../../core/errors';
import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import { logger } from '../../core/logger';
import { Turns } from '../../core/promises';
import { host } from '../kit';
import { unlessFatal } from '../services/qdex/fatalImports';

/** How much of a file was imported. A file that can't be finished or deleted must not be imported again. */
interface Step {
  /** How many of its notes have been imported. */
  done: number | 'all';
  /**
   * The ids of the notes are derived from this. If the app ends right after creating a note, the next try creates the same
   * one.
   */
  seed: string;
  /** The file has unreadable parts, or notes that are too large for the account. It stays on the disk for a later version. */
  isKept?: boolean;
}

const turns = new Turns();
/** Brings in the notes that an earlier app has left for this user. One import at a time, until `signal` ends it. */
export const importLegacyNotes = (userID: string, signal: AbortSignal): Promise<void> =>
  turns.take(() => importAll(userID, signal));

async function importAll(userID: string, signal: AbortSignal): Promise<void> {
  const { files, legacyUpgrade } = host();
  const folder = `${legacyUpgrade.qdexLegacyMigrationFolder}/${userID}`;
  // Without an earlier app there is no folder.
  const names = await files.list(folder).catch(() => []);
  if (names.length === 0) return;
  const { importQdex } = await import('../services/qdex/importQdex');
  // Use a file: it is on the disk as soon as it is written, unlike the browser's key-value store.
  const record = `${folder}.json`;
  const steps = safeParse<Record<string, Step>>(await files.readText(record).catch(() => null)) ?? {};
  const keep = (name: string, step?: Step) => {
    if (step) steps[name] = step;
    else delete steps[name];
    return files.write(record, JSON.stringify(steps));
  };
  for (const name of names) {
    if (signal.aborted) return;
    const target = name.split('|')[0]!;
    let step = steps[name] ?? { done: 0, seed: uuid() };
    const keepFile = () => {
      step = { ...step, isKept: true };
    };
    const go = (change: Partial<Step>) => {
      step = { ...step, ...change };
      return keep(name, step);
    };
    try {
      if (step.done !== 'all') {
        const { done, seed } = step;
        await go({});
        const options = {
          ...(target !== '?' && { targetNotebook: target }),
          importTags: true,
          seedOf: async (at: number) => (at < done ? null : `${seed}-${at}`),
          onLost: keepFile,
          onTooLarge: keepFile,
          async onNote(at: number) {
            await go({ done: at + 1 });
            return !signal.aborted;
          },
        };
        const path = `${folder}/${name}`;
        await unlessFatal(path, () => importQdex(path, options));
        if (signal.aborted) return;
        await go({ done: 'all' });
      }
      if (step.isKept) continue;
      await files.unlink(`${folder}/${name}`);
      await keep(name);
    } catch (error) {
      logger.error('Could not import migration qdex:', toError(error));
    }
  }
}
