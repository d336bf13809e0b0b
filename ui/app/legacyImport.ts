import { toError } from '../../core/errors';
import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import { logger } from '../../core/logger';
import { Turns } from '../../core/promises';
import { host } from '../kit';

/** How far a file has come: one that can't be finished or deleted must not be imported a second time. */
interface Step {
  /** How many of its notes have been imported. */
  done: number | 'all';
  /** Gives the notes their ids: one that was made just before the app ended is made again as the same note. */
  seed: string;
  /** Something in it could not be read: it stays on the disk, for a later version. */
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
  // A file is on the disk when it is written; the browser's key-value store takes its time.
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
    const go = (change: Partial<Step>) => {
      step = { ...step, ...change };
      return keep(name, step);
    };
    try {
      if (step.done !== 'all') {
        const { done, seed } = step;
        await go({});
        await importQdex(`${folder}/${name}`, {
          ...(target !== '?' && { targetNotebook: target }),
          importTags: true,
          seedOf: async (at) => (at < done ? null : `${seed}-${at}`),
          onLost() {
            step = { ...step, isKept: true };
          },
          async onNote(at) {
            await go({ done: at + 1 });
            return !signal.aborted;
          },
        });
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
