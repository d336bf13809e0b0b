/** The additions on disk. Each has a record until it is done; after that only its id is kept. */
import { MILLIS_IN_ONE_DAY, MILLIS_IN_SEVEN_DAYS } from '../../../core/time';
import type { Trace } from '../../../core/trace';
import type { AddedFile, Addition } from '../../../protocol/additions';
import type { KeyValueTransaction } from '../../contracts/graph';
import { ADDITION_TABLE, DONE_ADDITION_TABLE } from '../../engine/graph/keyValue';
import type { GraphStore } from '../../engine/graph/store';

const REFUSAL_TABLE = 'RefusedFiles';
const OLD_COPY_TABLE = 'OldCopies';
/** The only key in each of these two tables. */
const ALL = 'all';
/** For how long an addition that was handed over again is recognised. */
const DONE_MEMORY_MS = 90 * MILLIS_IN_ONE_DAY;

/** A copy is only deleted after it has looked too old for this long, since the clock may be wrong for a while. */
export const LAST_CHANCE_MS = MILLIS_IN_SEVEN_DAYS;

/** The time when each copy first looked too old, by its path. */
export type OldCopies = Readonly<Record<string, number>>;

/** Files that couldn't be stored in a note. The user hasn't been told about them yet. */
export interface Refusal {
  id: string;
  note: string;
  files: readonly AddedFile[];
  limit: string | null;
}

/** Call it in the transaction that saves the result of the addition. */
export async function endIn(trc: Trace, tx: KeyValueTransaction, id: string): Promise<void> {
  await tx.removeValue(trc, ADDITION_TABLE, id);
  await tx.setValue(trc, DONE_ADDITION_TABLE, id, Date.now());
}

export function recordsOf({ keyValues }: Pick<GraphStore, 'keyValues'>, trc: Trace) {
  const isDone = async (id: string) =>
    (await keyValues.getValue(trc, null, DONE_ADDITION_TABLE, id)) !== null;
  const changeRefusals = (change: (refusals: readonly Refusal[]) => readonly Refusal[]) =>
    keyValues.transact(trc, 'refusedFiles', async (tx) => {
      const known = (await tx.getValue<Refusal[]>(trc, null, REFUSAL_TABLE, ALL)) ?? [];
      await tx.setValue(trc, REFUSAL_TABLE, ALL, change(known));
    });
  return {
    isDone,
    read: (id: string) => keyValues.getValue<Addition>(trc, null, ADDITION_TABLE, id),
    /** Returns false if it is done already. */
    keep: (id: string, addition: Addition): Promise<boolean> =>
      keyValues.transact(trc, 'keepAddition', async (tx) => {
        if ((await tx.getValue(trc, null, DONE_ADDITION_TABLE, id)) !== null) return false;
        await tx.setValue(trc, ADDITION_TABLE, id, addition);
        return true;
      }),
    end: (id: string): Promise<void> => keyValues.transact(trc, 'endAddition', (tx) => endIn(trc, tx, id)),
    /** The oldest first. */
    async list(): Promise<{ id: string; addition: Addition }[]> {
      const all = await keyValues.transact(trc, 'listAdditions', async (tx) =>
        tx.batchGetValues<Addition>(trc, null, ADDITION_TABLE, await tx.getKeys(trc, null, ADDITION_TABLE)),
      );
      return [...all].map(([id, addition]) => ({ id, addition })).sort((a, b) => (a.id < b.id ? -1 : 1));
    },
    forgetDone: (): Promise<void> =>
      keyValues.transact(trc, 'forgetDone', async (tx) => {
        const ids = await tx.getKeys(trc, null, DONE_ADDITION_TABLE);
        const times = await tx.batchGetValues<number>(trc, null, DONE_ADDITION_TABLE, ids);
        for (const [id, time] of times)
          if (Date.now() - time > DONE_MEMORY_MS) await tx.removeValue(trc, DONE_ADDITION_TABLE, id);
      }),
    oldCopies: async () => (await keyValues.getValue<OldCopies>(trc, null, OLD_COPY_TABLE, ALL)) ?? {},
    keepOldCopies: (copies: OldCopies): Promise<void> =>
      keyValues.transact(trc, 'oldCopies', (tx) => tx.setValue(trc, OLD_COPY_TABLE, ALL, copies)),
    addRefusal: (refusal: Refusal) =>
      changeRefusals((known) => [...known.filter(({ id }) => id !== refusal.id), refusal]),
    dropRefusal: (id: string) => changeRefusals((known) => known.filter((one) => one.id !== id)),
  };
}
export type Records = ReturnType<typeof recordsOf>;

export const refusalsOf = async (
  { keyValues }: Pick<GraphStore, 'keyValues'>,
  trc: Trace,
  watcher: Parameters<GraphStore['keyValues']['getValue']>[1],
): Promise<Refusal[]> => (await keyValues.getValue<Refusal[]>(trc, watcher, REFUSAL_TABLE, ALL)) ?? [];
