/** Makes queue entries from the events of the stream, and writes them into the graph. */
import { StorageError } from '../../../core/errors';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import { steadyNow } from '../../../core/time';
import type { Trace } from '../../../core/trace';
import type { GraphTransaction } from '../../contracts/graph';
import type { SyncParams, VantleGraphAccess } from '../types';
import { type ConnectionInfo, timeOfEvent } from './connection';
import { HalfWrittenError } from './documents';
import type { StreamDocument } from './types';

const logger = createLogger('vellora:stream');
const TRANSACTION_LIMIT = 1000;

export interface StreamEvent {
  type: string;
  data: string;
  lastEventId: string;
}
export interface DocQueueEntry {
  /** Null for an entry that only marks how far the stream has come. */
  doc: StreamDocument | null;
  eventTime: number;
  event: string | null;
  /**
   * From a connection that only fetches what newly added types have missed. Its time says nothing about the other
   * types.
   */
  isCatchup?: boolean;
  /** For a "complete" event, when its connection was opened. */
  openedAt?: number;
}
type Source = Pick<DocQueueEntry, 'isCatchup' | 'openedAt'>;

/** Only the end of a batch says how far the stream has come. */
export function entriesOf({ type, data, lastEventId }: StreamEvent, source: Source): DocQueueEntry[] {
  const parsed = safeParse<StreamDocument | StreamDocument[]>(data);
  const marker = { eventTime: timeOfEvent(lastEventId), event: type, ...source };
  if (!Array.isArray(parsed)) return parsed ? [{ doc: parsed, ...marker }] : [];
  const { isCatchup } = source;
  const elements = parsed.map((doc) => ({ doc, eventTime: 0, event: null, ...(isCatchup && { isCatchup }) }));
  return [...elements, { doc: null, ...marker }];
}

export type Progress = Pick<ConnectionInfo, 'lastConnection' | 'lastFilter'>;
export interface Applying {
  storage: VantleGraphAccess;
  lastConnection: number;
  nodeFilter: readonly string[];
  isStopped(): boolean;
  apply(entry: DocQueueEntry, tx: GraphTransaction): Promise<void>;
  /** Called within the transaction that writes the documents up to there. */
  saveProgress(tx: GraphTransaction, progress: Progress): Promise<void>;
  /** Called when a transaction has failed, to forget what was remembered about its documents. */
  onUndone(): void;
  /** Called after each commit. The first `done` entries are on disk. */
  onCommit(done: number, progress: Progress | null): void;
}

/**
 * Writes the entries in order, in transactions short enough for others to get a turn. When one fails, its entries are
 * written again.
 */
export async function applyEntries(
  trc: Trace,
  entries: readonly DocQueueEntry[],
  params: Partial<Pick<SyncParams, 'yieldCheck'>>,
  work: Applying,
): Promise<void> {
  const isInterrupted = async () => {
    try {
      await params.yieldCheck;
      return false;
    } catch {
      return true;
    }
  };
  /** Documents whose writing has failed; their transaction runs again without them. */
  const unwritable = new Set<DocQueueEntry>();
  let reached = work.lastConnection;
  for (let index = 0; index < entries.length; ) {
    if (await isInterrupted()) {
      logger.info(`processVantleData yielded and stopped at index ${index}. Docs length ${entries.length}`);
      return;
    }
    if (work.isStopped()) return;
    const run = async (tx: GraphTransaction) => {
      const start = steadyNow();
      let progress: Progress | null = null;
      let at = index;
      for (; at < entries.length; at++) {
        if (await isInterrupted()) {
          logger.debug(`processVantleData yield and break inner loop. idx ${at} docs ${entries.length}`);
          break;
        }
        if (work.isStopped() || steadyNow() - start > TRANSACTION_LIMIT) break;
        const entry = entries[at]!;
        if (!unwritable.has(entry))
          try {
            await work.apply(entry, tx);
          } catch (error) {
            // The disk has failed, not the document: it will come again.
            const cause = error instanceof HalfWrittenError ? error.cause : error;
            if (cause instanceof StorageError) throw cause;
            logger.error('Unable to process document', error);
            if (error instanceof HalfWrittenError) {
              unwritable.add(entry);
              throw error;
            }
          }
        const { event, eventTime, isCatchup } = entry;
        const isFurther = event === 'complete' || eventTime > (progress?.lastConnection ?? reached);
        if (isFurther && !isCatchup) progress = { lastConnection: eventTime, lastFilter: work.nodeFilter };
      }
      if (progress) await work.saveProgress(tx, progress);
      return { at, progress };
    };
    try {
      const { at, progress } = await work.storage.transact(trc, 'processVantleData', run);
      index = at;
      reached = progress?.lastConnection ?? reached;
      work.onCommit(index, progress);
    } catch (error) {
      work.onUndone();
      if (!(error instanceof HalfWrittenError)) throw error;
    }
  }
}
