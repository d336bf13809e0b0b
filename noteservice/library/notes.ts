/*
 * Creates, changes, copies and removes the notes of one library, together with their files and
 * earlier texts. `change` works out a new record from the old one and the given fields, for new
 * and existing notes alike; `putNote` and `putResource` then number the record and store it.
 * Methods that write several records do so within one `commit`. `keepBeside` and `keepFrom` build
 * their records without `change`, and so without its limits, because they save words that are
 * about to be overwritten.
 */
import { createHash } from 'node:crypto';
import { imageSize } from '../../core/imageSize';
import { MILLIS_IN_ONE_HOUR as HOUR } from '../../core/time';
import { serviceGuid } from '../../protocol/ids';
import { mostPrivate } from '../../protocol/rights';
import type { TNote, TResourceAttributes } from '../../protocol/service';
import { overLimit } from '../failures';
import { Records } from './records';
import type { NotebookRecord, NoteRecord, NoteVersion, ResourceRecord } from './types';

const MOST_VERSIONS = 20;
/** In characters, with the markup. */
const LONG_TEXT = 500;
const md5 = (text: string | Uint8Array): string => createHash('md5').update(text).digest('hex');
/** Leaves out undefined fields, which mean no change. Null counts as a value. */
const defined = <T extends object>(fields: T): Partial<T> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>;
/** The size of an image, reduced to what the protocol can express. */
const shownSize = ({ data, width, height }: { data: Uint8Array; width?: number; height?: number }) => {
  // Given sizes count only if both are there and not zero; otherwise the image itself is measured,
  // and what can't be measured is 0 by 0.
  const size = width && height ? { width, height } : (imageSize(data) ?? { width: 0, height: 0 });
  // The longer side decides, so proportions stay: 65,534 by 1,000 is halved to 32,767 by 500. The
  // 1 avoids a division by zero.
  const scale = Math.min(1, 32_767 / Math.max(size.width, size.height, 1));
  return { width: Math.round(size.width * scale), height: Math.round(size.height * scale) };
};

/** Notes and their files. */
export class Notes extends Records {
  /**
   * Includes notes in the trash, which `expungeNotebook` needs: they have to leave the notebook as
   * well.
   */
  notesIn(notebookGuid: string): NoteRecord[] {
    return [...this.table<NoteRecord>('note').values()].filter((note) => note.notebookGuid === notebookGuid);
  }

  putNote(note: NoteRecord): NoteRecord {
    // Has to be read before the new record replaces the old one. A new note has no former
    // notebook, so nothing is noted for it.
    const before = this.table<NoteRecord>('note').get(note.guid)?.notebookGuid;
    // People who only see the notebook that the note leaves must learn of that.
    if (before && before !== note.notebookGuid && this.isSeenByOthers(before)) {
      const left = this.table<string[]>('left').get(note.guid) ?? [];
      this.put('left', note.guid, [...new Set([...left, before])]);
    }
    // Whatever number the caller's record has is replaced, which is why new records can start with
    // `usn: 0`.
    const saved = { ...note, usn: this.next('note', note.guid) };
    this.put('note', note.guid, saved);
    return saved;
  }
  private isSeenByOthers(notebookGuid: string): boolean {
    if (this.table<NotebookRecord>('notebook').get(notebookGuid)?.workspaceGuid) return true;
    for (const share of this.table<{ notebookGuid: string }>('share').values())
      if (share.notebookGuid === notebookGuid) return true;
    return false;
  }
  /** For what has no other place. */
  protected mostPrivate(gone?: string): NotebookRecord | undefined {
    // `expungeNotebook` asks for another notebook while the one that goes is still in the table.
    const notebooks = [...this.table<NotebookRecord>('notebook').values()].filter(
      ({ guid }) => guid !== gone,
    );
    return mostPrivate(notebooks, ({ guid, serviceCreated }) => ({
      isReadByOthers: this.isSeenByOthers(guid!),
      isDefault: guid === this.meta.defaultNotebook,
      created: serviceCreated ?? 0,
    }));
  }
  /**
   * Stores no note and leaves `old` as it is, since `updateNote` still compares the two. Fields
   * that aren't given keep their old values.
   */
  private change(old: NoteRecord, given: TNote, by: number): NoteRecord {
    const next: NoteRecord = { ...old };
    if (typeof given.title === 'string') next.title = given.title;
    let isEdited = false;
    if (typeof given.content === 'string') {
      const size = given.content.length;
      if (size > this.limits.noteSizeMax) throw overLimit('Note.size');
      // Only growth counts as an upload: going from 1,000 to 1,500 characters counts 500, and
      // shortening counts nothing.
      this.uploads.count(by, Math.max(0, size - old.content.length));
      next.content = given.content;
      next.hash = md5(given.content);
      // Sending the same text again is no edit, so neither the last editor nor the time of the
      // update changes because of it.
      isEdited = next.hash !== old.hash;
    }
    if (given.created) next.created = given.created;
    if (given.notebookGuid) next.notebookGuid = this.notebook(given.notebookGuid).guid!;
    // A note that is already in the trash keeps the time when it got there, unless the client
    // gives another.
    if (given.active === false) next.deleted = given.deleted || old.deleted || this.now();
    if (given.active === true) {
      next.deleted = null;
      delete next.isFromGone;
    }
    if (given.tagGuids) {
      for (const guid of given.tagGuids) this.tag(guid);
      // The limit applies to the list as it was sent, before duplicates are dropped.
      if (given.tagGuids.length > this.limits.noteTagCountMax) throw overLimit('Note.tagGuids');
      next.tagGuids = [...new Set(given.tagGuids)];
    }
    if (given.attributes) {
      // Clients send all attributes that they know. Missing ones are cleared, except for those that only the service
      // sets.
      const { applicationData: _, ...attributes } = given.attributes;
      const { classifications, creatorId, lastEditorId } = old.attributes;
      // The order matters: old classifications stay only if the client sends none, whereas the old
      // creator and last editor come last and so replace whatever the client sent. The outer
      // `defined` removes those that the old note didn't have.
      next.attributes = defined({ classifications, ...defined(attributes), creatorId, lastEditorId });
    }
    // Must come after the attributes, where the former editor has just been put back.
    if (isEdited) next.attributes = { ...next.attributes, lastEditorId: by };
    // Whoever tags or moves an old note doesn't bring it to the top of the lists.
    const hasNewWords = isEdited || next.title !== old.title;
    next.updated = given.updated || (hasNewWords ? this.now() : old.updated);
    return next;
  }
  /**
   * `by` becomes the creator, and the text counts as their upload. `isLimited` lifts only the
   * limit on the number of notes; `change` still checks the size of the text.
   */
  createNote(given: TNote, owner = this.owner, by = owner, isLimited = true): NoteRecord {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Note', 'note', owner);
      if (isLimited) this.checkLimit('note', 'Note', this.limits.userNoteCountMax);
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
        attributes: { creatorId: by },
        appData: {},
        resources: [],
      };
      // The blank note serves as the old one, so the whole text counts as growth, and fields that
      // aren't given keep the defaults above.
      return this.putNote(this.change(blank, given, by));
    });
  }
  updateNote(
    given: TNote,
    options?: { activate?: readonly string[]; deactivate?: readonly string[] },
    by = this.owner,
  ): NoteRecord {
    return this.commit(() => {
      const old = this.note(given.guid);
      const note = this.change(old, given, by);
      // The version gets the old text under the old number; `note` is only needed to see how much
      // of it is gone.
      if (note.hash !== old.hash) this.keepVersion(old, note.content);
      for (const guid of note.resources) {
        const resource = this.resource(guid);
        // Files are named by their hash here, not their guid. If a hash is in both lists,
        // `activate` wins.
        const isOn = options?.activate?.includes(resource.hash)
          ? true
          : options?.deactivate?.includes(resource.hash)
            ? false
            : resource.active;
        // Files whose state stays the same aren't written, so they don't get a new number.
        if (isOn !== resource.active) this.putResource({ ...resource, active: isOn });
      }
      return this.putNote(note);
    });
  }
  /** From the oldest to the newest. */
  versionsOf(guid: string): readonly NoteVersion[] {
    return this.table<NoteVersion[]>('versions').get(guid) ?? [];
  }
  contentOfVersion(guid: string, usn: number): string {
    return this.table<string>('version').get(`${guid}/${usn}`) ?? '';
  }
  /**
   * Keeps one version an hour while a note is being written, so that the text before each session is available, and also each
   * long text of which most is deleted at once, since that may be a mistake.
   */
  private keepVersion({ guid, usn, title, content, updated }: NoteRecord, next: string): void {
    const versions = this.versionsOf(guid);
    const left = this.now();
    // Of 1,000 characters, 499 left means that most is gone, 500 doesn't.
    const isMostGone = content.length > LONG_TEXT && next.length < content.length / 2;
    // An empty text is never kept. Without earlier versions the last time is 0, so the first text
    // is kept at once.
    if (!content || (!isMostGone && left - (versions.at(-1)?.left ?? 0) < HOUR)) return;
    this.put('version', `${guid}/${usn}`, content);
    const [first, ...rest] = versions;
    // The texts are stored apart from the list, so the oldest one has to go together with its
    // entry. The list stays at 20.
    if (first && versions.length === MOST_VERSIONS) this.put('version', `${guid}/${first.usn}`, null);
    const kept = versions.length === MOST_VERSIONS ? rest : versions;
    // `left` is when this text was replaced, not when it was written; the next call measures the
    // hour from it.
    this.put('versions', guid, [...kept, { usn, title, updated, left }]);
  }
  copyNote(guid: string, toNotebook: string, by = this.owner): NoteRecord {
    return this.commit(() => {
      const source = this.note(guid);
      const { created, title, content, tagGuids, attributes } = source;
      const notebookGuid = toNotebook || source.notebookGuid;
      // `createNote` takes neither files nor app data, and the files need the guid of the copy, so
      // the note is put a second time below. The text counts as an upload here, the files in the
      // loop.
      const copy = this.createNote(
        { title, content, tagGuids, attributes, created, notebookGuid },
        this.owner,
        by,
      );
      const resources = source.resources.map((old) => {
        const file = this.resource(old);
        this.uploads.count(by, file.size);
        return this.copyFile(file, copy.guid);
      });
      return this.putNote({ ...copy, resources, appData: source.appData });
    });
  }
  private copyFile(file: ResourceRecord, noteGuid: string): string {
    // Made from both guids, so that the same file gets another guid in each note it is copied to.
    // Its hash stays, and with it the link from the text.
    const guid = serviceGuid(`${noteGuid}${file.guid}`, this.owner, 'Resource');
    return this.putResource({ ...file, guid, noteGuid }).guid;
  }
  /**
   * Keeps a note as it is now in another one beside it, because a guest is about to write over it. No limit of the account
   * prevents that: the words are there already.
   */
  keepBeside(source: NoteRecord, seed: string | null | undefined, by: number): NoteRecord {
    return this.commit(() => {
      const guid = this.newGuid(seed, 'Note', 'note');
      // `add` in place of the `count` used elsewhere, since the upload limit mustn't stop this
      // copy.
      this.uploads.add(by, source.content.length);
      // The copy isn't published along with its source.
      const { publicKey: _, published: __, ...rest } = source;
      const attributes = { ...source.attributes, conflictSourceNoteGuid: source.guid };
      const resources = source.resources.map((old) => this.copyFile(this.resource(old), guid));
      return this.putNote({ ...rest, guid, deleted: null, attributes, resources });
    });
  }
  /** Does the same for what the owner of this library has written in a note of somebody else. */
  keepFrom(other: Notes, source: NoteRecord, seed: string | null | undefined, by: number): NoteRecord {
    return this.commit(() => {
      const wanted = serviceGuid(seed ?? '', this.owner, 'Note');
      // If the guid from the seed is in use already, the copy gets a fresh one, so an existing
      // note isn't written over.
      const guid = this.isTaken('note', wanted) ? this.newGuid(null, 'Note', 'note') : wanted;
      this.uploads.add(by, source.content.length);
      const { title, content, hash, created, updated, attributes } = source;
      const { creatorId, lastEditorId, noteTitleQuality } = attributes;
      // The files are in the other library, so they are looked up there. Inactive ones aren't
      // taken along.
      const shown = source.resources.map((file) => other.resource(file)).filter(({ active }) => active);
      // Tags and the notebook belong to the other library, so the copy has no tags and goes to the
      // most private notebook here.
      return this.putNote({
        guid,
        usn: 0,
        title,
        content,
        hash,
        created,
        updated,
        deleted: null,
        notebookGuid: this.mostPrivate()!.guid!,
        tagGuids: [],
        attributes: { creatorId, lastEditorId, noteTitleQuality, conflictSourceNoteGuid: source.guid },
        appData: {},
        resources: shown.map((file) => this.copyFile(file, guid)),
      });
    });
  }
  expungeNotes(guids: readonly string[]): number {
    return this.commit(() => {
      // With an empty list, the present number is returned; otherwise that of the last removal.
      let usn = this.meta.usn;
      for (const guid of guids) {
        for (const file of this.note(guid).resources) {
          this.put('resource', file, null);
          this.next('resource', file, true);
        }
        this.put('note', guid, null);
        // The list of versions is the only way to find their texts, so it goes after them.
        for (const { usn } of this.versionsOf(guid)) this.put('version', `${guid}/${usn}`, null);
        this.put('versions', guid, null);
        this.put('copies', guid, null);
        this.put('formerTexts', guid, null);
        usn = this.next('note', guid, true);
      }
      return usn;
    });
  }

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
    by = owner,
  ): ResourceRecord {
    return this.commit(() => {
      const note = this.note(given.noteGuid);
      const guid = this.newGuid(given.seed, 'Resource', 'resource', owner);
      const { resourceSizeMax, noteResourceCountMax } = this.limits;
      if (given.data.length > resourceSizeMax) throw overLimit('Resource.data.size');
      // Inactive files count, too. This and the size are checked before the upload is counted.
      if (note.resources.length >= noteResourceCountMax) throw overLimit('Note.resources');
      this.uploads.count(by, given.data.length);
      const hash = md5(given.data);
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
      // The note is written as well, so it gets a newer number than its file.
      this.putNote({ ...note, resources: [...note.resources, guid] });
      return resource;
    });
  }
}
