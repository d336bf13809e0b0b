/**
 * The notes, notebooks, tags and searches of one account, or of a business. One counter numbers every creation, change and
 * removal. Who may do what is asked before, at the desk.
 */
import { createHash } from 'node:crypto';
import { fromHex } from '../core/sha256';
import { serviceGuid } from '../protocol/ids';
import {
  QDRSErrorCode,
  type TAccountLimits,
  type TLinkedNotebook,
  type TNote,
  type TNoteAttributes,
  type TNotebook,
  type TResource,
  type TResourceAttributes,
  type TSavedSearch,
  type TTag,
} from '../protocol/service';
import { ChangeLog, type Entry, type Kind } from './changeLog';
import { badData, conflict, denied, missing, overLimit, refuse } from './failures';
import { imageSize } from './imageSize';
import type { Journal } from './journal';

/**
 * The stored form of a note. Updates in this class build a new object and pass it to putNote,
 * which gives it a fresh number; they don't alter a record in place.
 */
export interface NoteRecord {
  guid: string;
  usn: number;
  title: string;
  content: string;
  hash: string;
  created: number;
  updated: number;
  /**
   * When it went to the trash, or null while it is active. There is no separate flag: toService
   * derives active from this.
   */
  deleted: number | null;
  notebookGuid: string;
  tagGuids: string[];
  attributes: TNoteAttributes;
  appData: Record<string, string>;
  /**
   * Guids in the resource table, in the order in which clients get them. Each must exist there:
   * updateNote, copyNote and toService look them up one by one, and one that is gone would make
   * them throw.
   */
  resources: string[];
  /** The end of its public address. */
  publicKey?: string | null;
  /** Since when that opens; records of old don't say. */
  published?: number;
}
export interface NotebookRecord extends TNotebook {
  /** The space whose own notes lie in it; nobody sees it as a notebook. */
  backs?: string;
  /** In a business. */
  creator?: number;
}
export interface ResourceRecord {
  guid: string;
  usn: number;
  noteGuid: string;
  hash: string;
  size: number;
  mime: string;
  width: number;
  height: number;
  active: boolean;
  attributes: TResourceAttributes;
  appData: Record<string, string>;
}
/**
 * One row per library. usn is the last number given out, so the next change gets usn + 1. uploaded
 * grows in countUpload, and removing notes or files gives nothing back.
 */
interface Meta {
  usn: number;
  uploaded: number;
  defaultNotebook: string;
}
export interface LibraryParts {
  journal: Journal;
  now(): number;
  /**
   * A function, so that limits that change while the library is loaded hold from the next check
   * on.
   */
  limits(): TAccountLimits;
  /** The user id with which the client derives the ids of what it makes. */
  owner: number;
  /** Of a business, where everybody has a notebook of their own. */
  isShared?: boolean;
}

const md5 = (text: string | Uint8Array): string => createHash('md5').update(text).digest('hex');
/**
 * 1 to 100 characters, neither the first nor the last of them whitespace or a control character.
 * The optional group lets a single character pass; otherwise it is one, up to 98 in the middle,
 * and one.
 */
const NAME = /^[^\s\p{Cc}](?:.{0,98}[^\s\p{Cc}])?$/su;
/** Absent leaves as it is; everything that is there, null included, is taken. */
const defined = <T extends object>(fields: T): Partial<T> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>;
/**
 * The tables from which the constructor rebuilds the change log. A kind left out here would lose
 * its living objects from the log at the next start, and clients would no longer hear of them.
 */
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

/**
 * Rows live in the journal's tables; names and log are held in memory beside them and derived from
 * them. Whatever changes these two has to register the reverse with journal.onUndo, as rename and
 * ChangeLog.add do, or they would no longer match the tables after an undone commit.
 */
export class Library {
  readonly owner: number;
  readonly now: () => number;
  readonly log: ChangeLog;
  private readonly journal: Journal;
  private readonly limitsOf: () => TAccountLimits;
  /** Lower-case names of notebooks, tags and searches. */
  private readonly names = new Map<string, string>();

  constructor({ journal, now, limits, owner, isShared = false }: LibraryParts) {
    this.journal = journal;
    this.now = now;
    this.limitsOf = limits;
    this.owner = owner;
    // Removed objects have no row in their own tables any more, so their entries come from the
    // rows that next wrote to gone.
    const entries: Entry[] = [...this.table<Entry>('gone').values()];
    for (const kind of LOGGED)
      for (const [guid, record] of this.table<{ usn?: number; updateSequenceNum?: number; name?: string }>(
        kind,
      )) {
        // Notes, files and preferences carry their number as usn, records in the protocol's shape
        // as updateSequenceNum.
        entries.push({ usn: record.usn ?? record.updateSequenceNum ?? 0, kind, guid, isGone: false });
        if (record.name !== undefined) this.names.set(nameKey(kind, record.name), guid);
      }
    this.log = new ChangeLog(journal, entries);
    // A library that already has its counter is complete. What follows sets up a new one and needs
    // the log made above, since putNotebook adds to it.
    if (this.table('meta').has('meta')) return;
    this.commit(() => {
      // The counter has to be there first: putNotebook asks next, which reads it. The first
      // notebook thus gets number 1.
      this.put('meta', 'meta', { usn: 0, uploaded: 0, defaultNotebook: '' } satisfies Meta);
      if (isShared) return;
      const guid = serviceGuid('first', owner, 'Notebook');
      this.putNotebook({ guid, name: 'My notebook', defaultNotebook: true, serviceCreated: this.now() });
      // setMeta merges into the row as it is now, so the number that putNotebook has just used up
      // isn't lost.
      this.setMeta({ defaultNotebook: guid });
    });
  }

  // ------------------------------------------------------------------------------------------ records

  table<T>(table: string): ReadonlyMap<string, T> {
    // Each library has tables of its own within the one journal: the notes of owner 42 are in
    // note:42.
    return this.journal.table<T>(`${table}:${this.owner}`);
  }
  /**
   * Writes the row and nothing else. The number, the log and the names are up to the caller, which
   * is why notebooks, tags, notes and files have put methods of their own. The expunge methods
   * pass null to take a row out.
   */
  put(table: string, key: string, value: unknown): void {
    this.journal.set(`${table}:${this.owner}`, key, value);
  }
  /**
   * Calls nest: copyNote runs createNote within its own commit, and updateNotebook may write two
   * notebooks in one.
   */
  commit<T>(work: () => T): T {
    return this.journal.commit(work);
  }
  /** So that others find their way to a shared notebook or note. */
  announce(guid: string): void {
    // This table has no owner in its name, unlike those of put, because whoever looks here knows
    // the guid but not yet whose it is.
    this.journal.set('shared', guid, this.owner);
  }
  /**
   * Read afresh at each use, since setMeta replaces the row. It can't be absent, as the
   * constructor writes it.
   */
  get meta(): Meta {
    return this.table<Meta>('meta').get('meta')!;
  }
  get limits(): TAccountLimits {
    return this.limitsOf();
  }
  private setMeta(change: Partial<Meta>): void {
    this.put('meta', 'meta', { ...this.meta, ...change });
  }
  /**
   * Takes the next number, logs the change under it and returns it for the caller to store in the
   * record: with the counter at 41 this is 42. Call it in the same commit as the write of that
   * record, or the log and the row would disagree after a restart.
   */
  next(kind: Kind, guid: string, isGone = false): number {
    const entry: Entry = { usn: this.meta.usn + 1, kind, guid, isGone };
    this.setMeta({ usn: entry.usn });
    this.log.add(entry);
    // A removal leaves this row behind, from which the constructor restores the log entry and by
    // which newGuid recognises a guid that was used before.
    if (isGone) this.put('gone', kind + guid, entry);
    return entry.usn;
  }
  /**
   * With a seed the guid is derived from seed, owner and type, so a device that repeats a creation
   * meets a conflict instead of making a second object. This holds after a removal too, so a late
   * repetition can't bring the object back. Without a seed, time and chance make the guid.
   */
  newGuid(seed: string | null | undefined, type: string, kind: Kind, owner = this.owner): string {
    const guid = serviceGuid(seed || `${this.now()}${Math.random()}`, owner, type);
    // The same seed again is the same creation again, whatever name it carries now.
    if (this.table(kind).has(guid) || this.table('gone').has(kind + guid)) throw conflict(`${type}.guid`);
    return guid;
  }
  /**
   * To be asked before the new row is written: with a limit of 250, the 250th passes and the 251st
   * is refused. Notes in the trash still have their row and count. No limit given means none.
   */
  private checkLimit(kind: Kind, type: string, most: number | null | undefined): void {
    if (this.table(kind).size >= (most ?? Number.POSITIVE_INFINITY)) throw overLimit(type);
  }
  /**
   * Returns the name if it is well formed and free, and throws otherwise. guid is the object that
   * is being renamed; it may hold the name already, as when "work" becomes "Work".
   */
  private checkName(kind: Kind, type: string, name: string | null | undefined, guid?: string): string {
    if (!name || !NAME.test(name) || (type === 'Tag' && name.includes(','))) throw badData(`${type}.name`);
    const holder = this.names.get(nameKey(kind, name));
    if (holder !== undefined && holder !== guid) throw conflict(`${type}.name`);
    return name;
  }
  /**
   * Keeps only the index of names in step, not the record. before is the name in the row that is
   * about to be overwritten, so this has to run ahead of put. A null name just frees the old one.
   */
  private rename(kind: Kind, guid: string, before: string | null | undefined, name: string | null): void {
    // Deletes before it sets: "work" and "Work" have the same key, and the other way round the new
    // entry would be gone again.
    const change = (from: string | null | undefined, to: string | null | undefined) => {
      if (typeof from === 'string') this.names.delete(nameKey(kind, from));
      if (typeof to === 'string') this.names.set(nameKey(kind, to), guid);
    };
    if (before === name) return;
    change(before, name);
    // The same step with its arguments swapped: if A became B, undoing frees B and gives A back to
    // this guid.
    this.journal.onUndo(() => change(name, before));
  }

  // ------------------------------------------------------------------------------------------ notebooks

  putNotebook(notebook: NotebookRecord): NotebookRecord {
    // The seed has done its work once the guid exists and isn't stored.
    const { seed: _, ...rest } = notebook;
    const guid = notebook.guid!;
    // A notebook that backs a space stays out of the index, so its name can't block one that a
    // user wants to give.
    if (!notebook.backs)
      this.rename('notebook', guid, this.table<TNotebook>('notebook').get(guid)?.name, notebook.name ?? null);
    // The time and the number come after the given fields and so replace whatever stood there,
    // also when an old record is spread into a new one.
    const saved = {
      ...rest,
      serviceUpdated: this.now(),
      updateSequenceNum: this.next('notebook', guid),
    };
    this.put('notebook', guid, saved);
    return saved;
  }
  notebook(guid: string | null | undefined): NotebookRecord {
    const notebook = this.table<NotebookRecord>('notebook').get(guid ?? '');
    if (!notebook) throw missing('Notebook.guid', guid ?? '');
    return notebook;
  }
  get defaultNotebook(): NotebookRecord {
    return this.notebook(this.meta.defaultNotebook);
  }
  /**
   * owner goes into the guid only: in a business it can be the user whose device made the
   * notebook, while the row lies in this library. more comes last and can override the fields set
   * here.
   */
  createNotebook(given: TNotebook, owner = this.owner, more: Partial<NotebookRecord> = {}): NotebookRecord {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Notebook', 'notebook', owner);
      const name = this.checkName('notebook', 'Notebook', given.name);
      this.checkLimit('notebook', 'Notebook', this.limits.userNotebookCountMax);
      return this.putNotebook({
        guid,
        name,
        ...(given.stack && { stack: given.stack }),
        defaultNotebook: false,
        serviceCreated: this.now(),
        ...more,
      });
    });
  }
  /** A stack that isn't named means none. */
  updateNotebook(given: TNotebook): NotebookRecord {
    return this.commit(() => {
      const { stack: _, ...old } = this.notebook(given.guid);
      // A name that is sent unchanged isn't checked again, so other changes don't fail because of
      // it.
      if (given.name && given.name !== old.name)
        this.checkName('notebook', 'Notebook', given.name, old.guid!);
      // The role of default can be handed on but not laid down: false for the current default
      // changes nothing, since the flag below is derived from meta. With A as default and the
      // counter at 10, choosing B writes A as 11 and B as 12.
      if (given.defaultNotebook && this.meta.defaultNotebook !== old.guid) {
        // Must come before setMeta, because the getter finds the old default through meta.
        this.putNotebook({ ...this.defaultNotebook, defaultNotebook: false });
        this.setMeta({ defaultNotebook: old.guid! });
      }
      return this.putNotebook({
        ...old,
        ...(given.name && { name: given.name }),
        ...(given.stack && { stack: given.stack }),
        ...(given.workspaceGuid !== undefined && { workspaceGuid: given.workspaceGuid }),
        defaultNotebook: this.meta.defaultNotebook === old.guid,
      });
    });
  }
  /** Its notes go to the trash, in the notebook that takes over. */
  expungeNotebook(guid: string, heir = this.meta.defaultNotebook): number {
    return this.commit(() => {
      const { name, backs } = this.notebook(guid);
      // A notebook can't inherit from itself. Without another heir this also means that the
      // default notebook can't be removed.
      if (guid === heir) throw denied('Notebook.defaultNotebook');
      // Runs while the notebook's row still exists: putNote looks there whether others see the
      // notebook that the note leaves. A note that was in the trash already keeps its time.
      for (const note of this.notesIn(guid))
        this.putNote({ ...note, notebookGuid: heir, deleted: note.deleted ?? this.now() });
      if (!backs) this.rename('notebook', guid, name, null);
      this.put('notebook', guid, null);
      // Higher than the numbers of the moved notes: with the counter at 20 and three notes, they
      // get 21 to 23 and the removal 24.
      return this.next('notebook', guid, true);
    });
  }
  /**
   * Goes through all notes of the library, those in the trash included. The result is an array of
   * its own, so callers may write notes while they loop over it.
   */
  notesIn(notebookGuid: string): NoteRecord[] {
    return [...this.table<NoteRecord>('note').values()].filter((note) => note.notebookGuid === notebookGuid);
  }

  // ------------------------------------------------------------------------------------------ tags, searches, links

  tag(guid: string | null | undefined): TTag {
    const tag = this.table<TTag>('tag').get(guid ?? '');
    if (!tag) throw missing('Tag.guid', guid ?? '');
    return tag;
  }
  private putTag(tag: TTag): TTag {
    const { seed: _, ...rest } = tag;
    this.rename('tag', tag.guid!, this.table<TTag>('tag').get(tag.guid!)?.name, tag.name ?? null);
    const saved = { ...rest, updateSequenceNum: this.next('tag', tag.guid!) };
    this.put('tag', tag.guid!, saved);
    return saved;
  }
  createTag(given: TTag, owner = this.owner): TTag {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Tag', 'tag', owner);
      const name = this.checkName('tag', 'Tag', given.name);
      this.checkLimit('tag', 'Tag', this.limits.userTagCountMax);
      // Only for the exception: a parent that doesn't exist is refused.
      if (given.parentGuid) this.tag(given.parentGuid);
      return this.putTag({ guid, name, ...(given.parentGuid && { parentGuid: given.parentGuid }) });
    });
  }
  updateTag(given: TTag): number {
    return this.commit(() => {
      const old = this.tag(given.guid);
      if (given.name && given.name !== old.name) this.checkName('tag', 'Tag', given.name, old.guid!);
      // Climbs from the new parent to the top and refuses if it meets the tag itself, for a circle
      // would keep this loop and the one in syncChunk's addTags from ending properly. With A above
      // B above C, giving A the parent C visits C, B and then A, which is refused.
      let above = given.parentGuid || undefined;
      for (let at = above; at; at = this.tag(at).parentGuid || undefined)
        if (at === old.guid) throw badData('Tag.parentGuid');
      // Absent keeps the parent, null makes it a top tag. The old parent needs no climb, as
      // nothing about it changes.
      if (given.parentGuid === undefined) above = old.parentGuid || undefined;
      const { parentGuid: _, ...rest } = old;
      return this.putTag({ ...rest, name: given.name ?? old.name, ...(above && { parentGuid: above }) })
        .updateSequenceNum!;
    });
  }
  expungeTag(guid: string): number {
    return this.commit(() => {
      // Both are needed after the row is gone: the name to free it, the parent to pass the
      // children on.
      const { parentGuid, name } = this.tag(guid);
      // Each note that had the tag is written again, so that clients hear of it. That raises its
      // number, but not its updated time, which only change sets.
      for (const note of [...this.table<NoteRecord>('note').values()])
        if (note.tagGuids.includes(guid))
          this.putNote({ ...note, tagGuids: note.tagGuids.filter((t) => t !== guid) });
      // Children move up one step: if B is removed from A above B above C, C lies below A. If B
      // had no parent, C becomes a top tag.
      for (const tag of [...this.table<TTag>('tag').values()])
        if (tag.parentGuid === guid) {
          const { parentGuid: _, ...rest } = tag;
          this.putTag({ ...rest, ...(parentGuid && { parentGuid }) });
        }
      this.rename('tag', guid, name, null);
      this.put('tag', guid, null);
      return this.next('tag', guid, true);
    });
  }

  private putSearch(search: TSavedSearch): TSavedSearch {
    const { seed: _, ...rest } = search;
    const guid = search.guid!;
    this.rename('search', guid, this.table<TSavedSearch>('search').get(guid)?.name, search.name ?? null);
    const saved = { ...rest, updateSequenceNum: this.next('search', guid) };
    this.put('search', guid, saved);
    return saved;
  }
  search(guid: string | null | undefined): TSavedSearch {
    const search = this.table<TSavedSearch>('search').get(guid ?? '');
    if (!search) throw missing('SavedSearch.guid', guid ?? '');
    return search;
  }
  createSearch(given: TSavedSearch): TSavedSearch {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'SavedSearch', 'search');
      const name = this.checkName('search', 'SavedSearch', given.name);
      this.checkLimit('search', 'SavedSearch', this.limits.userSavedSearchesMax);
      return this.putSearch({ guid, name, query: given.query ?? '' });
    });
  }
  updateSearch(given: TSavedSearch): number {
    return this.commit(() => {
      const old = this.search(given.guid);
      if (given.name && given.name !== old.name)
        this.checkName('search', 'SavedSearch', given.name, old.guid!);
      return this.putSearch({ ...old, name: given.name ?? old.name, query: given.query ?? old.query })
        .updateSequenceNum!;
    });
  }
  expungeSearch(guid: string): number {
    return this.commit(() => {
      // search throws for an unknown guid before anything is written.
      this.rename('search', guid, this.search(guid).name, null);
      this.put('search', guid, null);
      return this.next('search', guid, true);
    });
  }

  preferences(): Record<string, string[]> {
    return this.table<{ values: Record<string, string[]> }>('preferences').get('all')?.values ?? {};
  }
  /**
   * Merges by key: a key that is sent replaces its whole list, the others stay. 250 shortcuts
   * pass, 251 are refused.
   */
  updatePreferences(values: Record<string, string[]>): void {
    this.commit(() => {
      if ((values['quilldex.shortcuts']?.length ?? 0) > 250)
        throw refuse(QDRSErrorCode.TOO_MANY, 'quilldex.shortcuts');
      const all = { ...this.preferences(), ...values };
      // All preferences share one row and one number, so a change of any key sends them all again.
      this.put('preferences', 'all', { values: all, usn: this.next('preferences', 'all') });
    });
  }

  linkedNotebook(guid: string | null | undefined): TLinkedNotebook {
    const linked = this.table<TLinkedNotebook>('linked').get(guid ?? '');
    if (!linked) throw missing('LinkedNotebook.guid', guid ?? '');
    return linked;
  }
  /**
   * Creates and updates alike. The limit holds only for a guid that isn't there yet, so a full
   * account can still change its links.
   */
  putLinkedNotebook(linked: TLinkedNotebook): TLinkedNotebook {
    return this.commit(() => {
      if (!this.table('linked').has(linked.guid!))
        this.checkLimit('linked', 'LinkedNotebook', this.limits.userLinkedNotebookMax);
      const saved = { ...linked, updateSequenceNum: this.next('linked', linked.guid!) };
      this.put('linked', linked.guid!, saved);
      return saved;
    });
  }
  expungeLinkedNotebook(guid: string): number {
    return this.commit(() => {
      // Only for the exception, so that an unknown guid gets no number and no row in gone.
      this.linkedNotebook(guid);
      this.put('linked', guid, null);
      return this.next('linked', guid, true);
    });
  }

  // ------------------------------------------------------------------------------------------ notes

  note(guid: string | null | undefined): NoteRecord {
    const note = this.table<NoteRecord>('note').get(guid ?? '');
    if (!note) throw missing('Note.guid', guid ?? '');
    return note;
  }
  /**
   * Stores a finished record and numbers it; it checks neither names nor limits. The notebook is
   * compared with the row still in the table, so the put has to stay last.
   */
  putNote(note: NoteRecord): NoteRecord {
    const before = this.table<NoteRecord>('note').get(note.guid)?.notebookGuid;
    // Whoever sees only the notebook that it leaves has to hear of it.
    if (before && before !== note.notebookGuid && this.isSeenByOthers(before)) {
      // Gathers each such notebook once, however often the note moves: leaving X, then Y, then X
      // again gives X and Y.
      const left = this.table<string[]>('left').get(note.guid) ?? [];
      this.put('left', note.guid, [...new Set([...left, before])]);
    }
    const saved = { ...note, usn: this.next('note', note.guid) };
    this.put('note', note.guid, saved);
    return saved;
  }
  /**
   * Either it lies in a space or somebody has a share of it. Shares of single notes don't count
   * here.
   */
  private isSeenByOthers(notebookGuid: string): boolean {
    if (this.table<NotebookRecord>('notebook').get(notebookGuid)?.workspaceGuid) return true;
    for (const share of this.table<{ notebookGuid: string }>('share').values())
      if (share.notebookGuid === notebookGuid) return true;
    return false;
  }
  /**
   * Works out the next version of a note from the fields that are given; absent ones stay. The
   * caller stores it with putNote, but the upload count is written here, so this has to run in a
   * commit.
   */
  private change(old: NoteRecord, given: TNote, by: number): NoteRecord {
    const next: NoteRecord = { ...old };
    if (typeof given.title === 'string') next.title = given.title;
    let isEdited = false;
    if (typeof given.content === 'string') {
      const size = given.content.length;
      if (size > (this.limits.noteSizeMax ?? Number.POSITIVE_INFINITY)) throw overLimit('Note.size');
      // Only growth counts: going from 100 to 130 adds 30, and a shorter text adds nothing.
      this.countUpload(Math.max(0, size - old.content.length));
      next.content = given.content;
      next.hash = md5(given.content);
      // Decided by hash, not by whether a text was sent: the same text again, or a new title
      // alone, doesn't make the sender the last editor.
      isEdited = next.hash !== old.hash;
    }
    if (given.created) next.created = given.created;
    if (given.notebookGuid) next.notebookGuid = this.notebook(given.notebookGuid).guid!;
    // The time that the client gives wins, then the one from an earlier removal, then now. If
    // active is absent, the note stays where it is.
    if (given.active === false) next.deleted = given.deleted || old.deleted || this.now();
    if (given.active === true) next.deleted = null;
    if (given.tagGuids) {
      for (const guid of given.tagGuids) this.tag(guid);
      // Counts the list as sent, before duplicates are dropped: with a limit of 100, 101 entries
      // are refused even if two are the same.
      if (given.tagGuids.length > (this.limits.noteTagCountMax ?? 100)) throw overLimit('Note.tagGuids');
      next.tagGuids = [...new Set(given.tagGuids)];
    }
    if (given.attributes) {
      // Clients send all attributes that they know: what isn't there is cleared, except what is the service's own.
      const { applicationData: _, ...attributes } = given.attributes;
      const { classifications, creatorId, lastEditorId } = old.attributes;
      next.attributes = {
        ...defined({ classifications, creatorId, lastEditorId }),
        ...defined(attributes),
      };
    }
    // Has to follow the block above, which would otherwise put back the previous editor.
    if (isEdited) next.attributes = { ...next.attributes, lastEditorId: by };
    next.updated = given.updated || this.now();
    return next;
  }
  /**
   * Refuses before it writes. Landing exactly on the limit still passes: with 1000 allowed and 900
   * used, 100 more are taken and 101 are not.
   */
  private countUpload(size: number): void {
    const uploaded = this.meta.uploaded + size;
    if (uploaded > (this.limits.uploadLimit ?? Number.POSITIVE_INFINITY))
      throw refuse(QDRSErrorCode.QUOTA_REACHED, 'Accounting.uploadLimit');
    if (size) this.setMeta({ uploaded });
  }
  /**
   * owner goes into the guid, by is the user noted as creator. A new note is a blank one to which
   * change applies what was given, so creating and updating follow the same rules.
   */
  createNote(given: TNote, owner = this.owner, by = owner): NoteRecord {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Note', 'note', owner);
      this.checkLimit('note', 'Note', this.limits.userNoteCountMax);
      const time = this.now();
      // What holds where nothing is given. The 0 never gets stored, as putNote sets the number.
      const blank: NoteRecord = {
        guid,
        usn: 0,
        title: 'Untitled',
        content: '',
        hash: md5(''),
        created: time,
        updated: time,
        deleted: null,
        notebookGuid: this.meta.defaultNotebook,
        tagGuids: [],
        attributes: { creatorId: by },
        appData: {},
        resources: [],
      };
      return this.putNote(this.change(blank, given, by));
    });
  }
  updateNote(
    given: TNote,
    options?: { activate?: readonly string[]; deactivate?: readonly string[] },
    by = this.owner,
  ): NoteRecord {
    return this.commit(() => {
      const note = this.change(this.note(given.guid), given, by);
      for (const guid of note.resources) {
        const resource = this.resource(guid);
        // Files are named by hash here, not by guid. One in both lists ends up active, one in
        // neither stays as it is.
        const isOn = options?.activate?.includes(resource.hash)
          ? true
          : options?.deactivate?.includes(resource.hash)
            ? false
            : resource.active;
        // Files whose state stays the same aren't written and keep their number.
        if (isOn !== resource.active) this.putResource({ ...resource, active: isOn });
      }
      return this.putNote(note);
    });
  }
  /**
   * The copy keeps the time of creation but is updated now, and it is active even if the source
   * lies in the trash, because active isn't passed on.
   */
  copyNote(guid: string, toNotebook: string, by = this.owner): NoteRecord {
    return this.commit(() => {
      const source = this.note(guid);
      const { created, title, content, tagGuids, attributes } = source;
      const notebookGuid = toNotebook || source.notebookGuid;
      const copy = this.createNote(
        { title, content, tagGuids, attributes, created, notebookGuid },
        this.owner,
        by,
      );
      const resources = source.resources.map((old) => {
        const file = this.resource(old);
        this.countUpload(file.size);
        // Derived from the new note and the old file, so each copy of a note gets files with guids
        // of their own.
        const made = serviceGuid(`${copy.guid}${old}`, this.owner, 'Resource');
        return this.putResource({ ...file, guid: made, noteGuid: copy.guid }).guid;
      });
      // The note is written a second time, because its files needed its guid first. With the
      // counter at 50 and two files, the note gets 51, the files 52 and 53, and the note finally
      // 54.
      return this.putNote({ ...copy, resources, appData: source.appData });
    });
  }
  expungeNotes(guids: readonly string[]): number {
    return this.commit(() => {
      // The answer for an empty list; otherwise it is the number of the last note removed.
      let usn = this.meta.usn;
      for (const guid of guids) {
        // The files go first, as the list of them is in the note's row.
        for (const file of this.note(guid).resources) {
          this.put('resource', file, null);
          this.next('resource', file, true);
        }
        this.put('note', guid, null);
        usn = this.next('note', guid, true);
      }
      return usn;
    });
  }

  // ------------------------------------------------------------------------------------------ files

  resource(guid: string | null | undefined): ResourceRecord {
    const resource = this.table<ResourceRecord>('resource').get(guid ?? '');
    if (!resource) throw missing('Resource.guid', guid ?? '');
    return resource;
  }
  /**
   * Doesn't touch the note. syncChunk sends no files by themselves, only within their note, so
   * whoever changes a file has to write the note as well, as addResource and updateNote do.
   */
  putResource(resource: ResourceRecord): ResourceRecord {
    const saved = { ...resource, usn: this.next('resource', resource.guid) };
    this.put('resource', resource.guid, saved);
    return saved;
  }
  addResource(
    given: {
      noteGuid: string;
      seed?: string;
      data: Uint8Array;
      mime: string;
      attributes: TResourceAttributes;
      appData?: Record<string, string>;
      width?: number;
      height?: number;
    },
    owner = this.owner,
  ): ResourceRecord {
    return this.commit(() => {
      const note = this.note(given.noteGuid);
      const guid = this.newGuid(given.seed, 'Resource', 'resource', owner);
      const { resourceSizeMax, noteResourceCountMax } = this.limits;
      // Size and number are checked before anything is counted or written.
      if (given.data.length > (resourceSizeMax ?? Number.POSITIVE_INFINITY))
        throw overLimit('Resource.data.size');
      if (note.resources.length >= (noteResourceCountMax ?? 1000)) throw overLimit('Note.resources');
      this.countUpload(given.data.length);
      const hash = md5(given.data);
      // A file is active at once if the text already names its hash. Otherwise it stays inactive
      // until updateNote is told to activate it.
      const resource = this.putResource({
        guid,
        usn: 0,
        noteGuid: note.guid,
        hash,
        size: given.data.length,
        mime: given.mime,
        ...shownSize(given),
        active: note.content.includes(hash),
        attributes: given.attributes,
        appData: given.appData ?? {},
      });
      // Gives the note a number above that of its file, so that clients fetch the note again with
      // the new file in it.
      this.putNote({ ...note, resources: [...note.resources, guid] });
      return resource;
    });
  }

  // ------------------------------------------------------------------------------------------ as the client reads it

  /** Complete but for its body and its shares. */
  toService(note: NoteRecord, withContent = false): TNote {
    // Taken once, since each use of the getter asks for the limits anew.
    const { limits } = this;
    return {
      guid: note.guid,
      title: note.title,
      ...(withContent && { content: note.content }),
      contentHash: fromHex(note.hash),
      contentLength: note.content.length,
      created: note.created,
      updated: note.updated,
      ...(note.deleted && { deleted: note.deleted }),
      active: !note.deleted,
      updateSequenceNum: note.usn,
      notebookGuid: note.notebookGuid,
      tagGuids: note.tagGuids,
      resources: note.resources.map((guid) => this.resourceToService(this.resource(guid))),
      attributes: {
        ...note.attributes,
        shareDate: note.publicKey ? (note.published ?? note.updated) : null,
        ...(Object.keys(note.appData).length && { applicationData: { fullMap: note.appData } }),
      },
      limits: {
        noteResourceCountMax: limits.noteResourceCountMax ?? 0,
        uploadLimit: limits.uploadLimit ?? 0,
        resourceSizeMax: limits.resourceSizeMax ?? 0,
        noteSizeMax: limits.noteSizeMax ?? 0,
        uploaded: this.meta.uploaded,
      },
    };
  }
  resourceToService(resource: ResourceRecord): TResource {
    // Only the keys of a file's application data are sent, while toService sends a note's with
    // their values.
    const keys = Object.keys(resource.appData);
    return {
      guid: resource.guid,
      noteGuid: resource.noteGuid,
      data: { bodyHash: fromHex(resource.hash), size: resource.size },
      mime: resource.mime,
      width: resource.width,
      height: resource.height,
      active: resource.active,
      attributes: { ...resource.attributes, ...(keys.length && { applicationData: { keysOnly: keys } }) },
      updateSequenceNum: resource.usn,
    };
  }
}
/** As wide as the protocol can say. */
const shownSize = ({ data, width, height }: { data: Uint8Array; width?: number; height?: number }) => {
  // The given size counts only if both sides are there and not 0; otherwise it is read from the
  // data. What can't be measured is 0 by 0.
  const size = width && height ? { width, height } : (imageSize(data) ?? { width: 0, height: 0 });
  // Both sides shrink by the same factor, and nothing is enlarged: 65,534 by 1,000 gives 0.5 and
  // so 32,767 by 500.
  const scale = Math.min(1, 32_767 / Math.max(size.width, size.height, 1));
  return { width: Math.round(size.width * scale), height: Math.round(size.height * scale) };
};
/**
 * The kind in front lets a tag and a notebook have the same name, while "Work" and "work" collide
 * within one kind.
 */
const nameKey = (kind: Kind, name: string): string => `${kind}/${name.toLowerCase()}`;
