/**
 * What the holder of a token may do in a library, and what they see of it. The owner may do everything, members of a
 * business and guests only what was shared with them.
 */
import {
  TBusinessUserRole,
  type TNote,
  type TNotebook,
  type TNotebookRecipientSettings,
  TRecipientStatus,
  type TSharedNote,
  type TSharedNotebook,
  type TTag,
  type TWorkspaceResponse,
} from '../protocol/service';
import type { UserRecord } from './accounts';
import { denied, missing } from './failures';
import type { Library, NotebookRecord, NoteRecord, ResourceRecord } from './library';
import type { People } from './people';

/** In ascending order. */
export const Level = { NONE: 0, READ: 1, EDIT: 2, MANAGE: 3 } as const;
/** The levels that correspond to the numbers in the protocol's scales of privileges. */
const OF_NOTEBOOK = [Level.READ, Level.EDIT, Level.READ, Level.EDIT, Level.MANAGE, Level.MANAGE];
const OF_NOTE = [Level.READ, Level.EDIT, Level.MANAGE];

interface Share {
  person: number;
  privilege: number;
  sharer: number;
  created: number;
  updated: number;
  /** When the recipient accepted it. Colleagues don't have to accept anything. */
  joined?: number;
}
export interface ShareRecord extends Share {
  id: number;
  globalId: string;
  notebookGuid: string;
}
export interface NoteShareRecord extends Share {
  noteGuid: string;
}
export interface SpaceRecord {
  usn: number;
  workspace: NonNullable<TWorkspaceResponse['workspace']>;
  members: Record<
    number,
    { guid: string; privilege: number; sharer: number; created: number; updated: number }
  >;
  /** Users who have opened it, and those who have asked for access. */
  viewed: number[];
  requests: Record<number, number>;
}
/**
 * The copies in which people find what they have written in a singly shared note: those who see its notebook find one
 * beside the note, all others in their own account, by their ids. Null if they have written more since.
 */
export type Copies = Readonly<Record<string, { guid: string; hash: string } | null>>;
export const BESIDE = 'beside';
/** A text that stood in a singly shared note, and who had written it last. */
export interface FormerText {
  hash: string;
  by: number | null | undefined;
}
const MOST_FORMER_TEXTS = 30;
export interface Guest {
  notebook?: string;
  note?: string;
}

export class Desk {
  readonly library: Library;
  /** The user who acts. In a business this is the person, not their business identity. */
  readonly actor: UserRecord;
  /** The user id from which the actor's device derives ids for this library. */
  readonly self: number;
  readonly people: People;
  readonly guest: Guest | null;
  private levels: Map<string, number> | undefined;
  private noteShares: Map<string, NoteShareRecord[]> | undefined;

  constructor(library: Library, actor: UserRecord, self: number, people: People, guest: Guest | null) {
    this.library = library;
    this.actor = actor;
    this.self = self;
    this.people = people;
    this.guest = guest;
  }

  /** The user id from which new notes and files get theirs: guests derive them from the owner's. */
  get seedUser(): number {
    return this.guest ? this.library.owner : this.self;
  }
  get isOwner(): boolean {
    return !this.guest && this.self === this.actor.id;
  }
  get isBusiness(): boolean {
    return !this.guest && this.self !== this.actor.id;
  }
  /** The library, for things that only the owner may see. */
  get own(): Library {
    if (!this.isOwner) throw denied('authenticationToken');
    return this.library;
  }
  /** The library, for things that all members of a business share, such as tags. */
  get whole(): Library {
    if (this.guest) throw denied('authenticationToken');
    return this.library;
  }

  // ------------------------------------------------------------------------------------------ rights

  private isActor(person: number): boolean {
    const record = this.people.byID(person);
    return record !== undefined && this.people.userOf(record)?.id === this.actor.id;
  }
  private sharedLevels(): Map<string, number> {
    if (!this.levels) {
      this.levels = new Map();
      for (const { notebookGuid, person, privilege } of this.shares())
        if (this.isActor(person)) this.levels.set(notebookGuid, OF_NOTEBOOK[privilege] ?? Level.READ);
    }
    return this.levels;
  }
  levelOfNotebook({ guid, workspaceGuid }: NotebookRecord): number {
    if (this.isOwner) return Level.MANAGE;
    if (this.guest && this.guest.notebook !== guid) return Level.NONE;
    return Math.max(this.sharedLevels().get(guid!) ?? Level.NONE, this.levelOfSpace(workspaceGuid));
  }
  levelOfSpace(guid: string | null | undefined): number {
    if (!guid || !this.isBusiness) return Level.NONE;
    const space = this.library.table<SpaceRecord>('workspace').get(guid);
    return space?.members[this.actor.id]?.privilege ?? Level.NONE;
  }
  levelOfNote({ guid, notebookGuid }: NoteRecord): number {
    if (this.isOwner) return Level.MANAGE;
    if (this.guest?.note && this.guest.note !== guid) return Level.NONE;
    const own = this.sharesOf(guid).find(({ person }) => this.isActor(person));
    const notebook = this.library.table<NotebookRecord>('notebook').get(notebookGuid);
    return Math.max(
      own && !this.guest?.notebook ? (OF_NOTE[own.privilege] ?? Level.READ) : Level.NONE,
      notebook && !this.guest?.note ? this.levelOfNotebook(notebook) : Level.NONE,
    );
  }

  private shownTags: { readable: ReadonlySet<string>; used: ReadonlySet<string> } | undefined;
  /** Others see the tags of the notes that they can read. Colleagues also see their own, and those that no note has. */
  seesTag(guid: string): boolean {
    if (this.isOwner) return true;
    if (!this.shownTags) {
      const [readable, used] = [new Set<string>(), new Set<string>()];
      for (const note of this.library.table<NoteRecord>('note').values()) {
        if (!note.tagGuids.length) continue;
        const isReadable = this.levelOfNote(note) > Level.NONE;
        for (const tag of note.tagGuids) {
          used.add(tag);
          if (isReadable) readable.add(tag);
        }
      }
      this.shownTags = { readable, used };
    }
    const { readable, used } = this.shownTags;
    if (readable.has(guid)) return true;
    return this.isBusiness && (!used.has(guid) || this.makerOf(guid) === this.actor.id);
  }
  private makerOf(tag: string): number | undefined {
    return this.library.table<number>('tagMaker').get(tag);
  }
  createTag(given: TTag): TTag {
    return this.whole.commit(() => {
      const tag = this.whole.createTag(given, this.self);
      if (this.isBusiness) this.library.put('tagMaker', tag.guid!, this.actor.id);
      return tag;
    });
  }
  /** The library, for a change of a tag that the actor sees. */
  tags(guid: string | null | undefined): Library {
    if (!this.seesTag(this.whole.tag(guid).guid!)) throw missing('Tag.guid', guid!);
    return this.library;
  }
  expungeTag(guid: string): number {
    const isAllowed =
      this.isOwner ||
      this.makerOf(guid) === this.actor.id ||
      this.actor.business?.role === TBusinessUserRole.ADMIN;
    if (!isAllowed) throw denied('Tag');
    return this.whole.expungeTag(guid);
  }

  /** Otherwise guests could learn the names of other tags by adding them to a note. */
  private checkTags({ tagGuids }: TNote): void {
    const unknown = tagGuids?.find((guid) => !this.seesTag(guid));
    if (unknown) throw missing('Tag.guid', unknown);
  }

  /** Finds a note. For callers who mustn't see it, it doesn't exist. */
  note(guid: string | null | undefined, least: number = Level.READ): NoteRecord {
    const note = this.library.note(guid);
    const level = this.levelOfNote(note);
    if (level === Level.NONE) throw this.guest?.note ? denied('Note.guid') : missing('Note.guid', guid!);
    if (level < least) throw denied('Note');
    return note;
  }
  notebook(guid: string | null | undefined, least: number = Level.READ): NotebookRecord {
    const notebook = this.library.notebook(guid);
    const level = this.levelOfNotebook(notebook);
    if (level === Level.NONE) throw missing('Notebook.guid', guid!);
    if (level < least) throw denied('Notebook');
    return notebook;
  }
  resource(guid: string | null | undefined, least: number = Level.READ): ResourceRecord {
    const resource = this.library.resource(guid);
    this.note(resource.noteGuid, least);
    return resource;
  }
  /** The notebook for notes without one. */
  get homeNotebook(): NotebookRecord {
    if (this.isOwner) return this.library.defaultNotebook;
    if (this.guest) return this.notebook(this.guest.notebook, Level.EDIT);
    const notebooks = this.library.table<NotebookRecord>('notebook');
    for (const [key, { recipientStatus }] of this.library.table<TNotebookRecipientSettings>('settings'))
      if (
        recipientStatus === TRecipientStatus.IN_MY_LIST_AND_DEFAULT_NOTEBOOK &&
        key.startsWith(`${this.actor.id}/`)
      ) {
        const notebook = notebooks.get(key.slice(key.indexOf('/') + 1));
        if (notebook && this.levelOfNotebook(notebook) >= Level.EDIT) return notebook;
      }
    for (const notebook of notebooks.values())
      if (notebook.creator === this.actor.id && !notebook.workspaceGuid) return notebook;
    return this.createNotebook({ seed: 'own', name: `${this.actor.name || this.actor.username}’s notebook` });
  }

  // ------------------------------------------------------------------------------------------ notebooks and notes

  /** In a business, the creator of a notebook gets a share of it, like everybody they invite. */
  createNotebook(given: TNotebook): NotebookRecord {
    return this.library.commit(() => {
      const { workspaceGuid } = given;
      if (this.isOwner) return this.library.createNotebook(given);
      if (this.guest || (workspaceGuid && this.levelOfSpace(workspaceGuid) < Level.EDIT))
        throw denied('Workspace');
      const made = this.library.createNotebook(given, this.self, {
        creator: this.actor.id,
        ...(workspaceGuid && { workspaceGuid }),
      });
      this.share(made.guid!, this.people.ofUser(this.actor).id, 4);
      return this.library.notebook(made.guid);
    });
  }
  createNote(given: TNote, isLimited = true): NoteRecord {
    const notebook = given.notebookGuid ? this.notebook(given.notebookGuid, Level.EDIT) : this.homeNotebook;
    this.checkTags(given);
    const note = { ...given, notebookGuid: notebook.guid };
    return this.library.createNote(note, this.seedUser, this.actor.id, isLimited);
  }
  updateNote(given: TNote, options?: Parameters<Library['updateNote']>[1]): NoteRecord {
    const old = this.note(given.guid, Level.EDIT);
    if (given.notebookGuid && given.notebookGuid !== old.notebookGuid) {
      if (this.guest) throw denied('Note.notebookGuid');
      this.notebook(given.notebookGuid, Level.EDIT);
    }
    this.checkTags(given);
    return this.library.commit(() => {
      const note = this.library.updateNote(given, options, this.actor.id);
      if (note.hash !== old.hash && this.sharesOf(note.guid).length) this.rememberTexts(old);
      return note;
    });
  }
  /** Remembers which text stood in the note, and that the actor has written words that are in no copy yet. */
  private rememberTexts({ guid, notebookGuid, hash, attributes }: NoteRecord): void {
    const former = this.library.table<FormerText[]>('formerTexts').get(guid) ?? [];
    const text: FormerText = { hash, by: attributes.lastEditorId };
    this.library.put('formerTexts', guid, [...former.slice(1 - MOST_FORMER_TEXTS), text]);
    const seesCopies = this.levelOfNotebook(this.library.notebook(notebookGuid)) > Level.NONE;
    const writer = seesCopies ? BESIDE : this.actor.id;
    this.library.put('copies', guid, { ...this.library.table<Copies>('copies').get(guid), [writer]: null });
  }

  // ------------------------------------------------------------------------------------------ shares

  shares(): Iterable<ShareRecord> {
    return this.library.table<ShareRecord>('share').values();
  }
  sharesOf(noteGuid: string): readonly NoteShareRecord[] {
    if (!this.noteShares) {
      this.noteShares = new Map();
      for (const share of this.library.table<NoteShareRecord>('noteShare').values()) {
        const others = this.noteShares.get(share.noteGuid);
        if (others) others.push(share);
        else this.noteShares.set(share.noteGuid, [share]);
      }
    }
    return this.noteShares.get(noteGuid) ?? [];
  }
  /** Creates or changes a share. Each recipient has one record. */
  share(notebookGuid: string, person: number, privilege: number): ShareRecord {
    return this.library.commit(() => {
      const time = this.library.now();
      const old = [...this.shares()].find((s) => s.notebookGuid === notebookGuid && s.person === person);
      const id = this.library.table('share').size + this.library.meta.usn + 1;
      const share: ShareRecord = old
        ? { ...old, privilege, updated: Math.max(time, old.updated + 1) }
        : {
            id,
            globalId: `${notebookGuid}-${person}`,
            notebookGuid,
            person,
            privilege,
            sharer: this.actor.id,
            created: time,
            updated: time,
            ...(this.isBusiness && { joined: time }),
          };
      this.library.put('share', share.globalId, share);
      this.library.announce(notebookGuid);
      this.levels = undefined;
      this.library.putNotebook(this.library.notebook(notebookGuid));
      return share;
    });
  }
  /** Whether the guest has accepted the share. */
  get hasJoined(): boolean {
    const { notebook, note } = this.guest!;
    const shares = notebook
      ? [...this.shares()].filter((share) => share.notebookGuid === notebook)
      : this.sharesOf(note!);
    return shares.some(({ joined, person }) => joined && this.isActor(person));
  }
  /** Accepts the share at the guest's first visit, and lets the owner know. */
  acceptShare(): void {
    const { library } = this;
    const { notebook, note } = this.guest!;
    const isNew = (share: { person: number; joined?: number }) => !share.joined && this.isActor(share.person);
    const joined = library.now();
    library.commit(() => {
      if (notebook) {
        const share = [...this.shares()].find((one) => one.notebookGuid === notebook && isNew(one));
        if (!share) return;
        library.put('share', share.globalId, { ...share, joined });
        library.putNotebook(library.notebook(notebook));
      } else {
        const share = this.sharesOf(note!).find(isNew);
        if (!share) return;
        library.put('noteShare', `${note}/${share.person}`, { ...share, joined });
        this.noteShares = undefined;
        library.putNote(library.note(note));
      }
    });
  }
  unshare({ globalId, notebookGuid, person }: ShareRecord): void {
    this.library.commit(() => {
      this.library.put('share', globalId, null);
      this.levels = undefined;
      this.forget(notebookGuid, person);
      this.library.putNotebook(this.library.notebook(notebookGuid));
      // With the next chunk, the former reader's device removes its notes.
      for (const note of this.library.notesIn(notebookGuid)) this.library.putNote(note);
    });
  }
  shareNote(noteGuid: string, person: number, privilege: number): NoteShareRecord {
    return this.library.commit(() => {
      const time = this.library.now();
      const key = `${noteGuid}/${person}`;
      const old = this.library.table<NoteShareRecord>('noteShare').get(key);
      const share: NoteShareRecord = old
        ? { ...old, privilege, updated: Math.max(time, old.updated + 1) }
        : { noteGuid, person, privilege, sharer: this.actor.id, created: time, updated: time };
      this.library.put('noteShare', key, share);
      this.library.announce(noteGuid);
      this.noteShares = undefined;
      this.library.putNote(this.library.note(noteGuid));
      return share;
    });
  }
  unshareNote({ noteGuid, person }: NoteShareRecord): void {
    this.library.commit(() => {
      this.library.put('noteShare', `${noteGuid}/${person}`, null);
      this.noteShares = undefined;
      this.forget(noteGuid, person);
      this.library.putNote(this.library.note(noteGuid));
    });
  }
  /** Remembers who could see an object, so that they learn that they no longer can. */
  forget(guid: string, person: number): void {
    const former = this.library.table<number[]>('former').get(guid) ?? [];
    this.library.put('former', guid, [...former.filter((one) => one !== person), person]);
  }
  wasSeen(guid: string): boolean {
    const former = this.library.table<number[]>('former').get(guid);
    return former?.some((person) => this.isActor(person)) ?? false;
  }
  /** Also true if the note has left a notebook that the actor sees. */
  wasNoteSeen({ guid, notebookGuid }: NoteRecord): boolean {
    const left = this.library.table<string[]>('left').get(guid) ?? [];
    return (
      this.wasSeen(guid) ||
      [notebookGuid, ...left].some((notebook) => {
        const record = this.library.table<NotebookRecord>('notebook').get(notebook);
        return this.wasSeen(notebook) || (record !== undefined && this.levelOfNotebook(record) > Level.NONE);
      })
    );
  }

  // ------------------------------------------------------------------------------------------ as the actor sees it

  showShare(share: ShareRecord): TSharedNotebook {
    const person = this.people.known(share.person);
    const user = this.people.userOf(person);
    return {
      id: share.id,
      globalId: share.globalId,
      notebookGuid: share.notebookGuid,
      userId: this.isBusiness ? this.self : this.library.owner,
      sharerUserId: share.sharer,
      email: person.email,
      recipientIdentityId: person.id,
      ...(user && { recipientUserId: user.id, recipientUsername: user.username }),
      privilege: share.privilege,
      serviceCreated: share.created,
      serviceUpdated: share.updated,
      ...(share.joined && { serviceAssigned: share.joined }),
    };
  }
  showNoteShare(share: NoteShareRecord): TSharedNote {
    return {
      sharerUserID: share.sharer,
      recipientIdentity: this.people.toService(this.people.known(share.person), this.actor),
      privilege: share.privilege,
      serviceCreated: share.created,
      serviceUpdated: share.updated,
      ...(share.joined && { serviceAssigned: share.joined }),
    };
  }
  showNotebook(notebook: NotebookRecord): TNotebook {
    const { backs: _, creator, stack, defaultNotebook, ...rest } = notebook;
    const shares = [...this.shares()].filter((share) => share.notebookGuid === notebook.guid);
    const settings = this.library
      .table<TNotebookRecipientSettings>('settings')
      .get(`${this.actor.id}/${notebook.guid}`);
    const maker = creator === undefined ? undefined : this.people.user(creator);
    const level = this.levelOfNotebook(notebook);
    return {
      ...rest,
      // How the owner arranges notebooks is no guest's business.
      ...(this.isOwner && { ...(stack && { stack }), defaultNotebook }),
      ...(shares.length && {
        sharedNotebooks: shares.map((share) => this.showShare(share)),
        sharedNotebookIds: shares.map(({ id }) => id),
      }),
      ...((settings || !this.isOwner) && {
        recipientSettings: { recipientStatus: TRecipientStatus.IN_MY_LIST, ...settings },
      }),
      ...(maker && { contact: { id: maker.id, name: maker.name, username: maker.username } }),
      ...(rest.workspaceGuid && { inWorkspace: true }),
      ...(level < Level.MANAGE && {
        restrictions: {
          noCreateNotes: level < Level.EDIT,
          noUpdateNotes: level < Level.EDIT,
          noExpungeNotes: true,
          noUpdateNotebook: true,
          noExpungeNotebook: true,
          noRenameNotebook: true,
          noCreateSharedNotebooks: true,
        },
      }),
    };
  }
  showNote(note: NoteRecord, withContent = false): TNote {
    const shown = this.library.toService(note, withContent);
    const editor = this.people.user(note.attributes.lastEditorId ?? 0);
    if (editor) shown.attributes = { ...shown.attributes, lastEditedBy: editor.name || editor.username };
    const shares = this.sharesOf(note.guid);
    if (shares.length) shown.sharedNotes = shares.map((share) => this.showNoteShare(share));
    if (!this.isOwner && this.levelOfNote(note) < Level.EDIT)
      shown.restrictions = {
        noUpdateTitle: true,
        noUpdateContent: true,
        noShare: true,
        noSharePublicly: true,
      };
    return shown;
  }
}
