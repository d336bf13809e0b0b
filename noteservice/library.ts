/**
 * The notes, notebooks, tags and searches of one account. One counter numbers every creation, change and removal; an object
 * stands in the log at its newest number only.
 */
import { createHash } from 'node:crypto';
import { fromHex } from '../core/sha256';
import { serviceGuid } from '../protocol/ids';
import {
  QDRSErrorCode,
  type TLinkedNotebook,
  type TNote,
  type TNoteAttributes,
  type TNotebook,
  type TResource,
  type TResourceAttributes,
  type TSavedSearch,
  type TSyncChunk,
  type TSyncChunkFilter,
  type TTag,
} from '../protocol/service';
import type { Accounts, UserRecord } from './accounts';
import { badData, conflict, denied, missing, overLimit, refuse } from './failures';
import type { Journal } from './journal';

export interface NoteRecord {
  guid: string;
  usn: number;
  title: string;
  content: string;
  hash: string;
  created: number;
  updated: number;
  deleted: number | null;
  notebookGuid: string;
  tagGuids: string[];
  attributes: TNoteAttributes;
  appData: Record<string, string>;
  resources: string[];
  publicKey?: string | null;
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
type Kind = 'note' | 'notebook' | 'tag' | 'search' | 'resource' | 'linked' | 'preferences';
interface Entry {
  usn: number;
  kind: Kind;
  guid: string;
  isGone: boolean;
}
interface Meta {
  usn: number;
  uploaded: number;
  defaultNotebook: string;
}

const md5 = (text: string | Uint8Array): string => createHash('md5').update(text).digest('hex');
const NAME = /^[^\s\p{Cc}](?:.{0,98}[^\s\p{Cc}])?$/su;
/** Absent leaves as it is; everything that is there, null included, is taken. */
const defined = <T extends object>(fields: T): Partial<T> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>;

export class Library {
  readonly owner: number;
  private readonly journal: Journal;
  private readonly accounts: Accounts;
  private readonly now: () => number;
  /** In rising order; entries whose object has moved on stay until the next start and are passed over. */
  private log: Entry[] = [];
  private readonly newest = new Map<string, number>();

  constructor(journal: Journal, accounts: Accounts, owner: number, now: () => number) {
    this.journal = journal;
    this.accounts = accounts;
    this.owner = owner;
    this.now = now;
    const add = (kind: Kind, guid: string, usn: number, isGone = false) => {
      this.log.push({ usn, kind, guid, isGone });
      this.newest.set(`${kind}${guid}`, usn);
    };
    for (const kind of ['note', 'notebook', 'tag', 'search', 'resource', 'linked', 'preferences'] as const)
      for (const [guid, record] of this.table<{ usn?: number; updateSequenceNum?: number }>(kind))
        add(kind, guid, record.usn ?? record.updateSequenceNum ?? 0);
    for (const [key, entry] of this.table<Entry>('gone'))
      add(entry.kind, key.slice(entry.kind.length), entry.usn, true);
    this.log.sort((a, b) => a.usn - b.usn);
    if (!this.table('meta').has('meta')) {
      this.commit(() => {
        this.put('meta', 'meta', { usn: 0, uploaded: 0, defaultNotebook: '' } satisfies Meta);
        const guid = serviceGuid('first', owner, 'Notebook');
        this.putNotebook({ guid, name: 'My notebook', defaultNotebook: true, serviceCreated: this.now() });
        this.setMeta({ defaultNotebook: guid });
      });
    }
  }

  // ------------------------------------------------------------------------------------------ records

  private name(table: string): string {
    return `${table}:${this.owner}`;
  }
  table<T>(table: string): ReadonlyMap<string, T> {
    return this.journal.table<T>(this.name(table));
  }
  private put(table: string, key: string, value: unknown): void {
    this.journal.set(this.name(table), key, value);
  }
  /** A refused change takes back its place in the log too. */
  commit<T>(work: () => T): T {
    const { length } = this.log;
    const newest = new Map<string, number | undefined>();
    const step = this.touched;
    this.touched = newest;
    try {
      return this.journal.commit(work);
    } catch (error) {
      this.log.length = length;
      for (const [key, usn] of newest)
        if (usn === undefined) this.newest.delete(key);
        else this.newest.set(key, usn);
      throw error;
    } finally {
      this.touched = step;
    }
  }
  private touched: Map<string, number | undefined> | null = null;

  get meta(): Meta {
    return this.table<Meta>('meta').get('meta')!;
  }
  private setMeta(change: Partial<Meta>): void {
    this.put('meta', 'meta', { ...this.meta, ...change });
  }
  get user(): UserRecord {
    return this.accounts.byID(this.owner)!;
  }
  private next(kind: Kind, guid: string, isGone = false): number {
    const usn = this.meta.usn + 1;
    this.setMeta({ usn });
    const key = `${kind}${guid}`;
    if (this.touched && !this.touched.has(key)) this.touched.set(key, this.newest.get(key));
    this.log.push({ usn, kind, guid, isGone });
    this.newest.set(key, usn);
    if (isGone) this.put('gone', key, { usn, kind, guid, isGone });
    return usn;
  }
  private newGuid(seed: string | null | undefined, type: string, table: Kind): string {
    const guid = serviceGuid(seed || `${this.now()}${Math.random()}`, this.owner, type);
    // The same seed again is the same creation again, whatever name it carries now.
    if (this.table(table).has(guid) || this.table('gone').has(`${table}${guid}`))
      throw conflict(`${type}.guid`);
    return guid;
  }

  // ------------------------------------------------------------------------------------------ notebooks

  private putNotebook(notebook: TNotebook): TNotebook {
    const { seed: _, ...rest } = notebook;
    const saved = {
      ...rest,
      serviceUpdated: this.now(),
      updateSequenceNum: this.next('notebook', notebook.guid!),
    };
    this.put('notebook', notebook.guid!, saved);
    return saved;
  }
  private checkName(table: Kind, type: string, name: string | null | undefined, guid?: string): string {
    if (!name || !NAME.test(name) || (type === 'Tag' && name.includes(','))) throw badData(`${type}.name`);
    for (const [other, record] of this.table<{ name?: string }>(table))
      if (other !== guid && record.name?.toLowerCase() === name.toLowerCase()) throw conflict(`${type}.name`);
    return name;
  }
  notebook(guid: string | null | undefined): TNotebook {
    const notebook = this.table<TNotebook>('notebook').get(guid ?? '');
    if (!notebook) throw missing('Notebook.guid', guid ?? '');
    return notebook;
  }
  get defaultNotebook(): TNotebook {
    return this.notebook(this.meta.defaultNotebook);
  }
  createNotebook(given: TNotebook): TNotebook {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Notebook', 'notebook');
      const name = this.checkName('notebook', 'Notebook', given.name);
      if (this.table('notebook').size >= (this.user.limits.userNotebookCountMax ?? 250))
        throw overLimit('Notebook');
      return this.putNotebook({
        guid,
        name,
        ...(given.stack && { stack: given.stack }),
        defaultNotebook: false,
        serviceCreated: this.now(),
      });
    });
  }
  /** A stack that isn't named means none. */
  updateNotebook(given: TNotebook): TNotebook {
    return this.commit(() => {
      const { stack: _, ...old } = this.notebook(given.guid);
      if (given.name && given.name !== old.name)
        this.checkName('notebook', 'Notebook', given.name, old.guid!);
      if (given.defaultNotebook && this.meta.defaultNotebook !== old.guid) {
        this.putNotebook({ ...this.defaultNotebook, defaultNotebook: false });
        this.setMeta({ defaultNotebook: old.guid! });
      }
      return this.putNotebook({
        ...old,
        ...(given.name && { name: given.name }),
        ...(given.stack && { stack: given.stack }),
        ...(given.recipientSettings && { recipientSettings: given.recipientSettings }),
        defaultNotebook: this.meta.defaultNotebook === old.guid,
      });
    });
  }
  expungeNotebook(guid: string): number {
    return this.commit(() => {
      this.notebook(guid);
      if (guid === this.meta.defaultNotebook) throw denied('Notebook.defaultNotebook');
      for (const note of this.table<NoteRecord>('note').values())
        if (note.notebookGuid === guid)
          this.putNote({
            ...note,
            notebookGuid: this.meta.defaultNotebook,
            deleted: note.deleted ?? this.now(),
          });
      this.put('notebook', guid, null);
      return this.next('notebook', guid, true);
    });
  }

  // ------------------------------------------------------------------------------------------ tags, searches, links

  tag(guid: string | null | undefined): TTag {
    const tag = this.table<TTag>('tag').get(guid ?? '');
    if (!tag) throw missing('Tag.guid', guid ?? '');
    return tag;
  }
  private putTag(tag: TTag): TTag {
    const { seed: _, ...rest } = tag;
    const saved = { ...rest, updateSequenceNum: this.next('tag', tag.guid!) };
    this.put('tag', tag.guid!, saved);
    return saved;
  }
  createTag(given: TTag): TTag {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Tag', 'tag');
      const name = this.checkName('tag', 'Tag', given.name);
      if (given.parentGuid) this.tag(given.parentGuid);
      return this.putTag({ guid, name, ...(given.parentGuid && { parentGuid: given.parentGuid }) });
    });
  }
  updateTag(given: TTag): number {
    return this.commit(() => {
      const old = this.tag(given.guid);
      if (given.name && given.name !== old.name) this.checkName('tag', 'Tag', given.name, old.guid!);
      let above = given.parentGuid || undefined;
      for (let at = above; at; at = this.tag(at).parentGuid || undefined)
        if (at === old.guid) throw badData('Tag.parentGuid');
      if (given.parentGuid === undefined) above = old.parentGuid || undefined;
      const { parentGuid: _, ...rest } = old;
      return this.putTag({ ...rest, name: given.name ?? old.name, ...(above && { parentGuid: above }) })
        .updateSequenceNum!;
    });
  }
  expungeTag(guid: string): number {
    return this.commit(() => {
      const { parentGuid } = this.tag(guid);
      for (const note of this.table<NoteRecord>('note').values())
        if (note.tagGuids.includes(guid))
          this.putNote({ ...note, tagGuids: note.tagGuids.filter((t) => t !== guid) });
      for (const tag of [...this.table<TTag>('tag').values()])
        if (tag.parentGuid === guid) {
          const { parentGuid: _, ...rest } = tag;
          this.putTag({ ...rest, ...(parentGuid && { parentGuid }) });
        }
      this.put('tag', guid, null);
      return this.next('tag', guid, true);
    });
  }

  private putSearch(search: TSavedSearch): TSavedSearch {
    const { seed: _, ...rest } = search;
    const saved = { ...rest, updateSequenceNum: this.next('search', search.guid!) };
    this.put('search', search.guid!, saved);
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
      if (this.table('search').size >= (this.user.limits.userSavedSearchesMax ?? 100))
        throw overLimit('SavedSearch');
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
      this.search(guid);
      this.put('search', guid, null);
      return this.next('search', guid, true);
    });
  }

  preferences(): Record<string, string[]> {
    return this.table<{ values: Record<string, string[]> }>('preferences').get('all')?.values ?? {};
  }
  updatePreferences(values: Record<string, string[]>): void {
    this.commit(() => {
      if ((values['quilldex.shortcuts']?.length ?? 0) > 250)
        throw refuse(QDRSErrorCode.TOO_MANY, 'quilldex.shortcuts');
      const all = { ...this.preferences(), ...values };
      this.put('preferences', 'all', { values: all, usn: this.next('preferences', 'all') });
    });
  }
  linkedNotebooks(): ReadonlyMap<string, TLinkedNotebook> {
    return this.table<TLinkedNotebook>('linked');
  }

  // ------------------------------------------------------------------------------------------ notes

  note(guid: string | null | undefined): NoteRecord {
    const note = this.table<NoteRecord>('note').get(guid ?? '');
    if (!note) throw missing('Note.guid', guid ?? '');
    return note;
  }
  putNote(note: NoteRecord): NoteRecord {
    const saved = { ...note, usn: this.next('note', note.guid) };
    this.put('note', note.guid, saved);
    return saved;
  }
  private change(old: NoteRecord, given: TNote): NoteRecord {
    const next: NoteRecord = { ...old };
    if (typeof given.title === 'string') next.title = given.title;
    if (typeof given.content === 'string') {
      if (given.content.length > (this.user.limits.noteSizeMax ?? Number.POSITIVE_INFINITY))
        throw overLimit('Note.size');
      this.countUpload(Math.max(0, given.content.length - old.content.length));
      next.content = given.content;
      next.hash = md5(given.content);
    }
    if (given.created) next.created = given.created;
    if (given.notebookGuid) next.notebookGuid = this.notebook(given.notebookGuid).guid!;
    if (given.active === false) next.deleted = given.deleted || this.now();
    if (given.active === true) next.deleted = null;
    if (given.tagGuids) {
      for (const guid of given.tagGuids) this.tag(guid);
      if (given.tagGuids.length > (this.user.limits.noteTagCountMax ?? 100)) throw overLimit('Note.tagGuids');
      next.tagGuids = [...new Set(given.tagGuids)];
    }
    if (given.attributes) {
      // Clients send all attributes that they know: what isn't there is cleared.
      const { applicationData: _, ...attributes } = given.attributes;
      const { classifications } = old.attributes;
      next.attributes = { ...(classifications && { classifications }), ...defined(attributes) };
    }
    next.updated = given.updated || this.now();
    return next;
  }
  private countUpload(size: number): void {
    const uploaded = this.meta.uploaded + size;
    if (uploaded > (this.user.limits.uploadLimit ?? Number.POSITIVE_INFINITY))
      throw refuse(QDRSErrorCode.QUOTA_REACHED, 'Accounting.uploadLimit');
    if (size) this.setMeta({ uploaded });
  }
  createNote(given: TNote): NoteRecord {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Note', 'note');
      if (this.table('note').size >= (this.user.limits.userNoteCountMax ?? 100_000)) throw overLimit('Note');
      const time = this.now();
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
        attributes: {},
        appData: {},
        resources: [],
      };
      return this.putNote(this.change(blank, given));
    });
  }
  updateNote(
    given: TNote,
    options?: { activate?: readonly string[]; deactivate?: readonly string[] },
  ): NoteRecord {
    return this.commit(() => {
      const note = this.change(this.note(given.guid), given);
      for (const guid of note.resources) {
        const resource = this.resource(guid);
        const isOn = options?.activate?.includes(resource.hash)
          ? true
          : options?.deactivate?.includes(resource.hash)
            ? false
            : resource.active;
        if (isOn !== resource.active) this.putResource({ ...resource, active: isOn });
      }
      return this.putNote(note);
    });
  }
  copyNote(guid: string, toNotebook: string): NoteRecord {
    return this.commit(() => {
      const source = this.note(guid);
      const copy = this.createNote({
        title: source.title,
        content: source.content,
        notebookGuid: toNotebook || source.notebookGuid,
        tagGuids: source.tagGuids,
        attributes: source.attributes,
      });
      const resources = source.resources.map((old) => {
        const file = this.resource(old);
        const made = serviceGuid(`${copy.guid}${old}`, this.owner, 'Resource');
        return this.putResource({ ...file, guid: made, noteGuid: copy.guid }).guid;
      });
      return resources.length ? this.putNote({ ...copy, resources }) : copy;
    });
  }
  expungeNotes(guids: readonly string[]): number {
    return this.commit(() => {
      let usn = this.meta.usn;
      for (const guid of guids) {
        for (const file of this.note(guid).resources) this.put('resource', file, null);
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
  putResource(resource: ResourceRecord): ResourceRecord {
    const saved = { ...resource, usn: this.next('resource', resource.guid) };
    this.put('resource', resource.guid, saved);
    return saved;
  }
  addResource(given: {
    noteGuid: string;
    seed?: string;
    data: Uint8Array;
    mime: string;
    attributes: TResourceAttributes;
    appData?: Record<string, string>;
    width?: number;
    height?: number;
  }): ResourceRecord {
    return this.commit(() => {
      const note = this.note(given.noteGuid);
      const guid = this.newGuid(given.seed, 'Resource', 'resource');
      const { resourceSizeMax, noteResourceCountMax } = this.user.limits;
      if (given.data.length > (resourceSizeMax ?? Number.POSITIVE_INFINITY))
        throw overLimit('Resource.data.size');
      if (note.resources.length >= (noteResourceCountMax ?? 1000)) throw overLimit('Note.resources');
      this.countUpload(given.data.length);
      const hash = md5(given.data);
      const resource = this.putResource({
        guid,
        usn: 0,
        noteGuid: note.guid,
        hash,
        size: given.data.length,
        mime: given.mime,
        width: given.width ?? 0,
        height: given.height ?? 0,
        active: note.content.includes(hash),
        attributes: given.attributes,
        appData: given.appData ?? {},
      });
      this.putNote({ ...note, resources: [...note.resources, guid] });
      return resource;
    });
  }

  // ------------------------------------------------------------------------------------------ as the client reads it

  toService(note: NoteRecord, withContent = false): TNote {
    const { limits } = this.user;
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

  private firstAfter(usn: number): number {
    let low = 0;
    let high = this.log.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.log[middle]!.usn <= usn) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  chunk(after: number, most: number, filter: TSyncChunkFilter): TSyncChunk {
    const chunk: TSyncChunk = { currentTime: this.now(), updateCount: this.meta.usn };
    const add = <K extends keyof TSyncChunk>(key: K, item: unknown) => {
      (chunk[key] ??= [] as never as TSyncChunk[K]) && (chunk[key] as unknown[]).push(item);
    };
    const isCurrent = (entry: Entry) => this.newest.get(`${entry.kind}${entry.guid}`) === entry.usn;
    const take = ({ kind, guid, isGone }: Entry): boolean => {
      if (isGone) {
        if (!filter.includeExpunged) return false;
        const keys = {
          note: 'expungedNotes',
          notebook: 'expungedNotebooks',
          tag: 'expungedTags',
          search: 'expungedSearches',
          linked: 'expungedLinkedNotebooks',
        } as const;
        if (!(kind in keys)) return false;
        add(keys[kind as keyof typeof keys], guid);
        return true;
      }
      switch (kind) {
        case 'note': {
          const note = this.note(guid);
          if (!filter.includeNotes) return false;
          if (filter.notebookGuids?.length && !filter.notebookGuids.includes(note.notebookGuid)) return false;
          add('notes', this.toService(note));
          return true;
        }
        case 'notebook':
          if (!filter.includeNotebooks) return false;
          add('notebooks', this.notebook(guid));
          return true;
        case 'tag':
          if (!filter.includeTags) return false;
          add('tags', this.tag(guid));
          return true;
        case 'search':
          if (!filter.includeSearches) return false;
          add('searches', this.search(guid));
          return true;
        case 'linked':
          if (!filter.includeLinkedNotebooks) return false;
          add('linkedNotebooks', this.linkedNotebooks().get(guid));
          return true;
        case 'preferences':
          if (!filter.includePreferences) return false;
          chunk.preferences = {
            updateSequenceNum: this.newest.get('preferencesall') ?? 0,
            preferences: this.preferences(),
          };
          return true;
        default:
          return false;
      }
    };

    if (filter.reverseOrder) {
      let count = 0;
      let lowest = 0;
      let at = this.firstAfter(after) - 1;
      for (; at >= 0 && count < most; at--) {
        const entry = this.log[at]!;
        if (entry.kind !== 'note' || entry.isGone || !isCurrent(entry) || !take(entry)) continue;
        lowest = entry.usn;
        count++;
      }
      let isMore = false;
      for (; at >= 0 && !isMore; at--)
        isMore = this.log[at]!.kind === 'note' && !this.log[at]!.isGone && isCurrent(this.log[at]!);
      chunk.prevChunkHighUSN = isMore && lowest > 0 ? lowest - 1 : 0;
      chunk.chunkHighUSN = after;
      return chunk;
    }
    let count = 0;
    let at = this.firstAfter(after);
    let highest = after;
    for (; at < this.log.length && count < most; at++) {
      const entry = this.log[at]!;
      if (isCurrent(entry) && take(entry)) count++;
      highest = entry.usn;
    }
    chunk.chunkHighUSN = at < this.log.length ? highest : Math.max(after, this.meta.usn);
    return chunk;
  }
}
