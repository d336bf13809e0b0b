/**
 * Hands files, texts and the like to notes from outside their text. `protocol/additions.ts` explains what the data layer
 * does with them.
 */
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

/** Ids are in the order of time, so that additions are brought into a note in the order in which they were made. */
export const newAdditionID = (): string => `${Date.now().toString(36).padStart(9, '0')}-${uuid()}`;

/**
 * Resolves once the addition is on the disk. Returns whether the note has it already. `owner` is the user who has made it,
 * since somebody else may be signed in by now. Only tests have none.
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
/** Whether somebody is waiting to hear the result. */
export const isWaitedFor = (id: string): boolean => waitedFor.has(id);
/** Brings it into its note now, or as soon as that is possible. */
export async function finishAddition(id: string): Promise<AdditionResult> {
  waitedFor.add(id);
  const result = (await finishMutation.execute({ id })) as unknown as AdditionResult;
  if (!result.note) waitedFor.delete(id);
  return result;
}
/**
 * Call it when the note has the addition, or when nobody wants it any more. Returns false if it was handed over and still
 * waits for its note.
 */
export const endAddition = (id: string): Promise<boolean> => endMutation.execute({ id });
export const isAdditionDone = (id: string): Promise<boolean> => isDoneQuery.execute({ id });

/** Hands over an addition. If the caller passes an `id`, this is done only once, however often it is called. */
export async function addToNote(
  { id = newAdditionID(), ...addition }: Addition & { id?: string },
  owner: number | undefined,
): Promise<AdditionResult> {
  await keepAddition(id, addition, owner);
  return finishAddition(id);
}

/**
 * What screens of this kind were working on when the app ended, the oldest first. Without a kind, additions that come into
 * their notes by themselves.
 */
export const unfinishedAdditions = async (maker?: string) =>
  (await unfinishedQuery.execute(maker ? { maker } : {})) as unknown as { id: string; addition: Addition }[];

/**
 * Stores the latest state of what the user is working on. If several states come while one is being written, only the last
 * is written next.
 */
export function latestAddition(owner: number | undefined, id = newAdditionID()) {
  /** Null once nobody wants it any more. */
  let latest: (() => Addition) | null | undefined;
  let writing: Promise<void> | undefined;
  const write = async () => {
    while (latest !== undefined) {
      const next = latest;
      latest = undefined;
      const ended = id;
      // Anything that is stored after that is a new addition.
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
    /** Lets `bring` hand the last stored state to the note. */
    async handOver<T>(bring: (id: string) => Promise<T>): Promise<T> {
      await writing;
      const finished = id;
      id = newAdditionID();
      return bring(finished);
    },
  };
}
