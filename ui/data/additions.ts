/** What is given to a note from outside its text. `protocol/additions.ts` says what the data layer does with it. */
import { uuid } from '../../core/ids';
import { createLogger } from '../../core/logger';
import type { AddedFile, AddedNote, Addition, AdditionResult } from '../../protocol/additions';
import { gql } from './client';
import { mobileNoteSource } from './documents';

export type { AddedFile, AddedNote, Addition, AdditionResult };

const logger = createLogger('additions');

const keepMutation = gql(`
  mutation KeepAddition($id: String!, $owner: Float, $addition: JSON) {
    additionKeep(id: $id, owner: $owner, addition: $addition) { isDone }
  }
`);
const finishMutation = gql(`
  mutation FinishAddition($id: String!) {
    additionFinish(id: $id) { note attachments refused limit }
  }
`);
const endMutation = gql('mutation EndAddition($id: String!) { additionEnd(id: $id) { success } }');
const unfinishedQuery = gql(`
  query UnfinishedAdditions($maker: String) { UnfinishedAdditions(maker: $maker) { id addition } }
`);
const isDoneQuery = gql('query AdditionIsDone($id: String!) { AdditionIsDone(id: $id) }');
/** Brings in what earlier runs of the app have left, for all notes or for one. */
export const takeInAdditionsMutation = gql(
  'mutation TakeInAdditions($note: String) { additionsTakeIn(note: $note) { waiting } }',
);
/** Files that the last run of the app has left, and that no note has. End the addition once the user was told. */
export const refusedFilesQuery = gql('{ RefusedFiles { id note files limit } }');

/** Ids sort by time: what was begun first comes into a note first. */
export const newAdditionID = (): string => `${Date.now().toString(36).padStart(9, '0')}-${uuid()}`;

/**
 * Done when it is on the disk. Answers whether the note has it already. `owner` is who gave it, by now perhaps somebody else
 * has signed in. Only tests have none.
 */
export function keepAddition(
  id: string,
  { note, ...more }: Addition,
  owner: number | undefined,
): Promise<boolean> {
  const place: string | AddedNote = typeof note === 'string' ? note : { source: mobileNoteSource, ...note };
  return keepMutation.execute({ id, addition: { ...more, note: place }, ...(owner && { owner }) });
}
const waitedFor = new Set<string>();
/** Whether a listener will hear what has become of it. */
export const isWaitedFor = (id: string): boolean => waitedFor.has(id);
/** Brings it into its note now, or as soon as that is possible. */
export async function finishAddition(id: string): Promise<AdditionResult> {
  waitedFor.add(id);
  const result = (await finishMutation.execute({ id })) as unknown as AdditionResult;
  if (!result.note) waitedFor.delete(id);
  return result;
}
/** The note has it, or it isn't wanted any more. False if it was handed over and still waits for its note. */
export const endAddition = (id: string): Promise<boolean> => endMutation.execute({ id });
export const isAdditionDone = (id: string): Promise<boolean> => isDoneQuery.execute({ id });

/** Hands it over. With an `id` of the caller's it is done once, however often that is asked for. */
export async function addToNote(
  { id = newAdditionID(), ...addition }: Addition & { id?: string },
  owner: number | undefined,
): Promise<AdditionResult> {
  await keepAddition(id, addition, owner);
  return finishAddition(id);
}

/** What screens of this kind were making when the app ended, the oldest first. Without a kind, what notes get by themselves. */
export const unfinishedAdditions = async (maker?: string) =>
  (await unfinishedQuery.execute(maker ? { maker } : {})) as unknown as { id: string; addition: Addition }[];

/** Keeps the latest state of what the user is making. States that come while one is written go together. */
export function latestAddition(owner: number | undefined, id = newAdditionID()) {
  /** `null` once it isn't wanted any more. */
  let latest: (() => Addition) | null | undefined;
  let writing: Promise<void> | undefined;
  const write = async () => {
    while (latest !== undefined) {
      const next = latest;
      latest = undefined;
      const ended = id;
      // What is kept after that is something new.
      if (!next) id = newAdditionID();
      await (next ? keepAddition(id, next(), owner) : endAddition(ended)).catch((error) =>
        logger.error('The latest state isn’t on the disk yet', error),
      );
    }
    writing = undefined;
  };
  const follow = (next: typeof latest) => {
    latest = next;
    writing ??= write();
    return writing;
  };
  return {
    /** Done when it is on the disk. */
    keep: (addition: () => Addition): Promise<void> => follow(addition),
    forget: (): Promise<void> => follow(null),
    /** The note gets what was kept last; `bring` sees to that. */
    async handOver<T>(bring: (id: string) => Promise<T>): Promise<T> {
      await writing;
      const finished = id;
      id = newAdditionID();
      return bring(finished);
    },
  };
}
