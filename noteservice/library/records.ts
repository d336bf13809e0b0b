import { serviceGuid } from '../../protocol/ids';
import {
  faultIn,
  Notebook,
  QDRS_NOTEBOOK_NAME_LEN_MAX,
  SavedSearch,
  Tag,
  type TLinkedNotebook,
  type TSavedSearch,
  type TTag,
} from '../../protocol/service';
import type { StructDef } from '../../protocol/thrift/types';
import type { Limits } from '../accounts/accountLimits';
import { badData, conflict, missing, overLimit } from '../failures';
import type { Journal } from '../journal';
import { renewOffers } from '../sharing/news';
import { ChangeLog, type Entry, type Kind } from './changeLog';
import type { LibraryParts, Meta, NotebookRecord, NoteRecord, ResourceRecord } from './types';

/** Kinds of things whose names must be unique. */
const NAMED: { [K in Kind]?: StructDef } = { notebook: Notebook, tag: Tag, search: SavedSearch };
const LOGGED: readonly Kind[] = [
  'note',
  'notebook',
  'workspace',
  'tag',
  'search',
  'resource',
  'linked',
  'preferences',
];
interface LoggedRecord {
  usn?: number;
  updateSequenceNum?: number;
  name?: string;
  /** Set for the hidden notebook of a space, whose name may be that of another one. */
  backs?: string;
}
/** A device that was away for more runs than this has to compare everything again. */
const MOST_RUNS = 100;
const WITHOUT_END = 2 ** 31 - 1;
const nameKey = (kind: Kind, name: string): string => `${kind}/${name.toLowerCase()}`;

/** The account's tables, the counter that numbers all their changes, and the rules for all kinds of things. */
export class Records {
  readonly owner: number;
  readonly now: () => number;
  readonly uploads: LibraryParts['uploads'];
  readonly log: ChangeLog;
  private readonly journal: Journal;
  private readonly limitsOf: () => Limits;
  /** What has each lower-case name of a notebook, tag or search. Only tags that not everybody sees can share one. */
  private readonly names = new Map<string, Set<string>>();
  /** The shares of single notes, by note. Any change of such a share clears it. */
  private noteShares: Map<string, { noteGuid: string }[]> | undefined;

  constructor({ journal, now, limits, uploads, owner }: LibraryParts) {
    this.journal = journal;
    this.now = now;
    this.limitsOf = limits;
    this.uploads = uploads;
    this.owner = owner;
    const entries: Entry[] = [...this.table<Entry>('gone').values()];
    for (const kind of LOGGED)
      for (const [guid, record] of this.table<LoggedRecord>(kind)) {
        entries.push({ usn: record.usn ?? record.updateSequenceNum ?? 0, kind, guid, isGone: false });
        if (record.name !== undefined && !record.backs) this.holdersOf(kind, record.name).add(guid);
      }
    this.log = new ChangeLog(journal, entries);
    if (!this.table('meta').has('meta')) {
      // Also when a damaged line has cost it.
      const known = [...entries.map((entry) => entry.usn), ...this.table<number>('runs').values()];
      const usn = known.reduce((newest, one) => Math.max(newest, one), 0);
      const notebooks = [...this.table<NotebookRecord>('notebook').values()];
      const home = notebooks.find((one) => one.defaultNotebook) ?? (owner > 0 ? notebooks[0] : undefined);
      const defaultNotebook = home?.guid ?? '';
      this.commit(() => this.put('meta', 'meta', { usn, defaultNotebook } satisfies Meta));
    }
  }

  table<T>(table: string): ReadonlyMap<string, T> {
    return this.journal.table<T>(`${table}:${this.owner}`);
  }
  put(table: string, key: string, value: unknown): void {
    this.journal.set(`${table}:${this.owner}`, key, value);
    if (table !== 'noteShare') return;
    this.noteShares = undefined;
    this.journal.onUndo(() => (this.noteShares = undefined));
  }
  sharesOfNote<T extends { noteGuid: string }>(guid: string): readonly T[] {
    if (!this.noteShares) {
      this.noteShares = new Map();
      for (const share of this.table<T>('noteShare').values()) {
        const others = this.noteShares.get(share.noteGuid);
        if (others) others.push(share);
        else this.noteShares.set(share.noteGuid, [share]);
      }
    }
    return (this.noteShares.get(guid) ?? []) as T[];
  }
  commit<T>(work: () => T): T {
    return this.journal.commit(work);
  }
  /** Registers a shared notebook or note, so that others can find it. */
  announce(guid: string): void {
    this.journal.set('shared', guid, this.owner);
  }
  /** Takes it off the lists of what is offered to that user. */
  endOffers(userID: number, guid: string): void {
    renewOffers(this.journal, userID, (offered) => offered === guid);
  }
  get meta(): Meta {
    return this.table<Meta>('meta').get('meta')!;
  }
  get limits(): Limits {
    return this.limitsOf();
  }
  protected setMeta(change: Partial<Meta>): void {
    this.put('meta', 'meta', { ...this.meta, ...change });
  }
  /** Counts a change of something that isn't in the library, but that its owner's devices know of. */
  countChange(): number {
    const usn = this.journal.numbers.after(`usn:${this.owner}`, this.meta.usn);
    this.rememberRun(usn);
    this.setMeta({ usn });
    return usn;
  }
  next(kind: Kind, guid: string, isGone = false): number {
    const usn = this.countChange();
    const entry: Entry = { usn, kind, guid, isGone };
    this.log.add(entry);
    if (isGone) this.put('gone', kind + guid, entry);
    return entry.usn;
  }
  /** All changes from before runs had names count as one run. */
  private get namedRuns(): Record<string, number> {
    const runs = this.table<number>('runs');
    return runs.size ? Object.fromEntries(runs) : { earlier: this.meta.usn };
  }
  private rememberRun(usn: number): void {
    const runs = this.table<number>('runs');
    const { run } = this.journal.numbers;
    if (!runs.size) this.put('runs', 'earlier', this.meta.usn);
    const [oldest] = runs.keys();
    if (!runs.has(run) && runs.size === MOST_RUNS) this.put('runs', oldest!, null);
    this.put('runs', run, usn);
  }
  /** See `SyncState`. */
  get runs(): Record<string, number> {
    return { ...this.namedRuns, [this.journal.numbers.run]: WITHOUT_END };
  }
  newNumber(): number {
    return this.journal.numbers.next();
  }
  newGuid(seed: string | null | undefined, type: string, kind: Kind, owner = this.owner): string {
    const guid = serviceGuid(seed || `${this.now()}${Math.random()}`, owner, type);
    // The same seed means the same creation, whatever the thing is called now.
    if (this.isTaken(kind, guid)) throw conflict(`${type}.guid`);
    return guid;
  }
  isTaken(kind: Kind, guid: string): boolean {
    return this.table(kind).has(guid) || this.table('gone').has(kind + guid);
  }
  protected checkLimit(kind: Kind, type: string, most: number): void {
    if (this.table(kind).size >= most) throw overLimit(type);
  }
  private holdersOf(kind: Kind, name: string): Set<string> {
    const key = nameKey(kind, name);
    const holders = this.names.get(key) ?? new Set();
    this.names.set(key, holders);
    return holders;
  }
  /** A name can be given once more if all that have it are hidden from whoever gives it. */
  protected checkName(
    kind: Kind,
    type: string,
    name: string | null | undefined,
    guid?: string,
    isHidden?: (holder: string) => boolean,
  ): string {
    if (!name || faultIn({ struct: NAMED[kind]! }, { name })) throw badData(`${type}.name`);
    for (const holder of this.holdersOf(kind, name))
      if (holder !== guid && !isHidden?.(holder)) throw conflict(`${type}.name`);
    return name;
  }
  /** The name for a new notebook, with a number behind it if there is one of that name that isn't hidden. */
  freeName(name: string, isHidden?: (notebook: string) => boolean): string {
    const short = [...name]
      .slice(0, QDRS_NOTEBOOK_NAME_LEN_MAX - 5)
      .join('')
      .trim();
    let free = short;
    const isTaken = () => [...this.holdersOf('notebook', free)].some((holder) => !isHidden?.(holder));
    for (let n = 2; isTaken(); n++) free = `${short} (${n})`;
    return free;
  }
  protected rename(kind: Kind, guid: string, before: string | null | undefined, name: string | null): void {
    const change = (from: string | null | undefined, to: string | null | undefined) => {
      if (typeof from === 'string') this.holdersOf(kind, from).delete(guid);
      if (typeof to === 'string') this.holdersOf(kind, to).add(guid);
    };
    if (before === name) return;
    change(before, name);
    this.journal.onUndo(() => change(name, before));
  }

  private existing<T>(kind: Kind, type: string, guid: string | null | undefined): T {
    const record = this.table<T>(kind).get(guid ?? '');
    if (!record) throw missing(`${type}.guid`, guid ?? '');
    return record;
  }
  note(guid: string | null | undefined): NoteRecord {
    return this.existing('note', 'Note', guid);
  }
  resource(guid: string | null | undefined): ResourceRecord {
    return this.existing('resource', 'Resource', guid);
  }
  notebook(guid: string | null | undefined): NotebookRecord {
    return this.existing('notebook', 'Notebook', guid);
  }
  tag(guid: string | null | undefined): TTag {
    return this.existing('tag', 'Tag', guid);
  }
  search(guid: string | null | undefined): TSavedSearch {
    return this.existing('search', 'SavedSearch', guid);
  }
  linkedNotebook(guid: string | null | undefined): TLinkedNotebook {
    return this.existing('linked', 'LinkedNotebook', guid);
  }
}
