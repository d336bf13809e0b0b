/**
 * Decides which of the waiting changes are sent next. Files, and new notes that bring files, are sent beside all others, since
 * one may take minutes. The text of a note waits for its file for a moment only.
 */
import type { MutatorDefinition, PendingMutation, RemoteMutationExecutor } from '../../contracts/graph';
import type { MutationEngineOptions } from './mutationEngine';
import { type Entry, intersects, type Queue } from './queue';
import { isSetAside, isUnsent } from './states';

/** For how long the text of a note waits for a file that is on its way. */
export const FILE_HEAD_START_MS = 10_000;

const isOpen = ({ mutation }: Entry): boolean => isUnsent(mutation) || mutation.state === 'refused';
const isOnItsWay = ({ mutation }: Entry): boolean => isUnsent(mutation) || mutation.state === 'sending';
export const isSlow = ({ mutation, sentAt }: Entry, now: number): boolean =>
  Boolean(mutation.failures) || (mutation.state === 'sending' && now - sentAt! >= FILE_HEAD_START_MS);

interface Batch {
  executor: RemoteMutationExecutor | 'local';
  batch: Entry[];
}

export class SendOrder {
  private readonly options: MutationEngineOptions;
  private readonly queue: Queue;

  constructor(options: MutationEngineOptions, queue: Queue) {
    this.options = options;
    this.queue = queue;
  }

  executorOf({ mutation }: Entry): RemoteMutationExecutor | 'local' | null {
    const def = this.options.mutatorDefs[mutation.name];
    const type = def?.remoteExecutor ?? def?.type;
    if (type === 'Local') return 'local';
    const executor = type && this.options.executors[type];
    return executor?.isAvailable() ? executor : null;
  }
  isCommand({ mutation }: Entry): boolean {
    return this.options.mutatorDefs[mutation.name]?.type === 'CommandService';
  }

  definition({ mutation }: Entry): MutatorDefinition | undefined {
    return this.options.mutatorDefs[mutation.name];
  }
  /** Whether the user has deleted the note for good, and that isn't in the confirmed state yet. */
  willExpunge(noteID: string): boolean {
    return this.queue.entries.some((entry) =>
      this.definition(entry)?.expunges?.(entry.mutation.params).includes(noteID),
    );
  }
  /** The files and tasks of these notes that are still to be sent. */
  partsOf(notes: readonly string[]): { noteID: string; mutation: PendingMutation }[] {
    return this.queue.entries.filter(isOnItsWay).flatMap((entry) => {
      const { mutation } = entry;
      const noteID = this.definition(entry)?.addsTo?.(mutation.params);
      return noteID && notes.includes(noteID) ? { noteID, mutation } : [];
    });
  }
  /** Whether it makes a note together with its files. */
  private bringsFiles(entry: Entry): boolean {
    return this.definition(entry)?.bringsFiles?.(entry.mutation.params) ?? false;
  }
  /** The next file whose note the service has, or new note with files. No file waits for another one that fails. */
  nextFile(now: number): Batch | null {
    const mustWait = this.queue.mustWait();
    const before: Entry[] = [];
    const files: Entry[] = [];
    for (const entry of this.queue.entries) {
      const isFile = this.definition(entry)?.carriesFile;
      if (!isFile && !this.bringsFiles(entry)) {
        if (!this.isCommand(entry)) before.push(entry);
        continue;
      }
      const executor = this.executorOf(entry);
      // A note may be made from another one whose own files are still to be sent.
      const earlier = isFile ? before : [...before, ...files];
      const isDue = isOpen(entry) && entry.after <= now && !earlier.some((other) => mustWait(entry, other));
      if (executor && isDue && !(isFile && this.willBeNeedless(entry))) return { executor, batch: [entry] };
      (isFile ? files : before).push(entry);
    }
    return null;
  }
  /** Whether its note is deleted for good by the next change that concerns the file. */
  private willBeNeedless(file: Entry): boolean {
    const { entries } = this.queue;
    const next = entries
      .slice(entries.indexOf(file) + 1)
      .find((entry) => isOnItsWay(entry) && intersects(file.writes, entry.slots));
    const noteID = file.mutation.params.noteID as string;
    return Boolean(next && this.definition(next)?.expunges?.(next.mutation.params).includes(noteID));
  }

  /**
   * The mutations other than files that can be sent now. A mutation waits for earlier ones of other executors that touch
   * the same nodes. Changes to the note store never wait for commands, though: these need the stream, which may be away
   * for long, and people write notes all the time. Mutations that were set aside are tried when nothing else can be sent,
   * and hold up only those that touch their nodes.
   */
  nextBatch(now: number): Batch | null {
    const mustWait = this.queue.mustWait();
    const blocked: { own: unknown; isCommand: boolean; isAside: boolean; entry: Entry }[] = [];
    const held = new Set<unknown>();
    let executor: RemoteMutationExecutor | 'local' | null = null;
    const batch: Entry[] = [];
    let aside: Entry | null = null;
    const files: Entry[] = [];
    for (const entry of this.queue.entries) {
      const { mutation } = entry;
      const def = this.definition(entry);
      if (def?.carriesFile) {
        files.push(entry);
        continue;
      }
      if (this.bringsFiles(entry)) {
        blocked.push({ own: null, isCommand: false, isAside: true, entry });
        continue;
      }
      const isBehindFile =
        !def?.expunges &&
        files.some(
          (file) => intersects(file.writes, entry.slots) && !(def?.overtakesFiles && isSlow(file, now)),
        );
      const expunged = def?.expunges?.(mutation.params) ?? [];
      const own = this.executorOf(entry);
      const isForStore = own === this.options.executors.Thrift;
      const isWaiting = isOpen(entry);
      const obstacles = blocked.filter((other) => {
        // The service still has to copy something from the note.
        const { sourceNoteID } = other.entry.mutation.params;
        if (isOnItsWay(other.entry) && expunged.includes(sourceNoteID as string)) return true;
        if (isForStore && other.isCommand) return false;
        if (other.isAside || isSetAside(mutation)) return mustWait(entry, other.entry);
        return other.own !== own && intersects(entry.slots, other.entry.slots);
      });
      const isFree = obstacles.length === 0 && !isBehindFile;
      const isDue = own !== null && isWaiting && entry.after <= now && isFree;
      // A mutation that waits for one that was set aside is treated as set aside, too.
      const isAside = isSetAside(mutation) || isBehindFile || obstacles.some((other) => other.isAside);
      if (isDue && !isAside && !held.has(own) && (executor === null || executor === own)) {
        executor = own;
        batch.push(entry);
        continue;
      }
      if (isDue && isSetAside(mutation)) aside ??= entry;
      // Each executor's mutations are sent in order. Those that wait for the stream have been sent already.
      if (isWaiting && !isAside) held.add(own);
      // A mutation that waits for a command holds up no more than the command does.
      const isCommand = this.isCommand(entry) || obstacles.some((other) => other.isCommand);
      blocked.push({ own, isCommand, isAside, entry });
    }
    if (executor && batch.length) return { executor, batch };
    return aside && { executor: this.executorOf(aside)!, batch: [aside] };
  }
}
