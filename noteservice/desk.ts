/**
 * What the holder of a token may do in a library, and what they see of it. The owner may do everything, members of a
 * business and guests only what was shared with them.
 */
import { setEquals } from '../core/immutable';
import { md5 } from '../core/md5';
import { serviceGuid } from '../protocol/ids';
import {
  canExpungeFromTrash,
  type FolderRight,
  type FolderRights,
  Level,
  NO_FOLDER_RIGHTS,
  type NoteFacts,
  type NoteRight,
  type NoteRights,
  rightsToNote,
  rightsToNotebook,
} from '../protocol/rights';
import {
  TBusinessUserRole,
  type TNote,
  type TNotebook,
  type TNotebookRecipientSettings,
  TRecipientStatus,
  type TSharedNote,
  type TSharedNotebook,
  TSharedNotebookPrivilegeLevel,
  type TTag,
  type TWorkspaceResponse,
} from '../protocol/service';
import { getDefaultTaskNoteSeed } from '../protocol/tasks';
import type { UserRecord } from './accounts/accounts';
import { businessOf, hasLeft } from './accounts/business';
import type { People } from './accounts/people';
import { denied, missing } from './failures';
import type { Library, NotebookRecord, NoteRecord, ResourceRecord } from './library';

export { Level } from '../protocol/rights';

/** The levels that correspond to the numbers in the protocol's scales of privileges. */
const OF_NOTEBOOK = [Level.READ, Level.EDIT, Level.READ, Level.EDIT, Level.MANAGE, Level.MANAGE];
const OF_NOTE = [Level.READ, Level.EDIT, Level.MANAGE];

export const levelOfShare = ({ privilege }: Pick<ShareRecord, 'privilege'>): number =>
  OF_NOTEBOOK[privilege] ?? Level.READ;

const levelOfNoteShare = (privilege: number): number => OF_NOTE[privilege] ?? Level.READ;

interface Share {
  person: number;
  privilege: number;
  sharer: number;
  created: number;
  updated: number;
  /** When the recipient accepted it. */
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
/** The seed of the notebook that each member of a business has. */
const OF_USER = 'own';
export interface Guest {
  notebook?: string;
  note?: string;
}

const isDefault = (settings?: TNotebookRecipientSettings): boolean =>
  settings?.recipientStatus === TRecipientStatus.IN_MY_LIST_AND_DEFAULT_NOTEBOOK;

export class Desk {
  readonly library: Library;
  /** The user who acts. In a business this is the person, not their business identity. */
  readonly actor: UserRecord;
  /** The user id from which the actor's device derives ids for this library. */
  readonly self: number;
  readonly people: People;
  readonly guest: Guest | null;
  private levels: Map<string, number> | undefined;
  /** The desks of those who have published a note. */
  private publishers = new Map<number, Desk>();

  /** Counts a change in the guest's own account, where their devices see that it was lost, though the share may have ended. */
  private readonly countForGuest: (() => number) | undefined;

  constructor(
    library: Library,
    actor: UserRecord,
    self: number,
    people: People,
    guest: Guest | null,
    countForGuest?: () => number,
  ) {
    this.library = library;
    this.countForGuest = countForGuest;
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
        if (this.isActor(person)) this.levels.set(notebookGuid, levelOfShare({ privilege }));
    }
    return this.levels;
  }
  /** Whether the actor works for the business that has this library. */
  private get isColleague(): boolean {
    return this.isOfBusiness(this.actor);
  }
  private isOfBusiness(user: UserRecord): boolean {
    return businessOf(user)?.id === -this.library.owner;
  }
  private levelInSpace(guid: string | null | undefined): number {
    if (!guid || !this.isColleague) return Level.NONE;
    const space = this.library.table<SpaceRecord>('workspace').get(guid);
    return space?.members[this.actor.id]?.privilege ?? Level.NONE;
  }
  levelOfNotebook({ guid, workspaceGuid }: NotebookRecord): number {
    if (this.isOwner) return Level.MANAGE;
    if (this.guest && this.guest.notebook !== guid) return Level.NONE;
    return Math.max(this.sharedLevels().get(guid!) ?? Level.NONE, this.levelOfSpace(workspaceGuid));
  }
  levelOfSpace(guid: string | null | undefined): number {
    return this.isBusiness ? this.levelInSpace(guid) : Level.NONE;
  }
  levelOfNote({ guid, notebookGuid, deleted, isFromGone }: NoteRecord): number {
    if (this.isOwner) return Level.MANAGE;
    if (this.guest?.note && this.guest.note !== guid) return Level.NONE;
    const own = this.sharesOf(guid).find(({ person }) => this.isActor(person));
    const isHidden = this.guest && deleted && isFromGone;
    const notebook = isHidden ? null : this.library.table<NotebookRecord>('notebook').get(notebookGuid);
    return Math.max(
      own && !this.guest?.notebook ? levelOfNoteShare(own.privilege) : Level.NONE,
      notebook && !this.guest?.note ? this.levelOfNotebook(notebook) : Level.NONE,
    );
  }

  /**
   * The facts about the person: a token of a share says what is seen with it, but the same person may have further rights
   * to the same note.
   */
  private factsOfNote({ guid, notebookGuid, deleted }: NoteRecord): NoteFacts {
    const notebook = this.library.table<NotebookRecord>('notebook').get(notebookGuid);
    const share = this.sharesOf(guid).find(({ person }) => this.isActor(person));
    const notebookLevel = this.sharedLevels().get(notebookGuid) ?? Level.NONE;
    const spaceLevel = this.levelInSpace(notebook?.workspaceGuid);
    return {
      isOwn: this.library.owner === this.actor.id,
      isBusiness: this.isColleague,
      isTrashed: Boolean(deleted),
      isSinglyShared: share !== undefined,
      isInKnownFolder: Math.max(notebookLevel, spaceLevel) > Level.NONE,
      noteLevel: share ? levelOfNoteShare(share.privilege) : Level.NONE,
      notebookLevel,
      spaceLevel,
    };
  }
  rightsToNote(note: NoteRecord): NoteRights {
    return rightsToNote(this.factsOfNote(note));
  }
  rightsToNotebook(notebook: NotebookRecord): FolderRights {
    const { library, actor, isColleague } = this;
    const { guid, workspaceGuid } = notebook;
    // Nobody sees the hidden notebook of a space. It only takes notes.
    if (notebook.backs)
      return { ...NO_FOLDER_RIGHTS, canCreateNote: this.levelOfNotebook(notebook) >= Level.EDIT };
    const spaceLevel = this.levelInSpace(workspaceGuid);
    const isOwn = library.owner === actor.id;
    return rightsToNotebook({
      isOwn,
      isBusiness: isColleague,
      isDefault: isOwn ? notebook.defaultNotebook === true : this.isChosenDefault(notebook),
      isUserNotebook: isColleague && this.firstNotebook?.guid === guid,
      isPartial: false,
      isInSpace: Boolean(workspaceGuid),
      isInKnownSpace: spaceLevel > Level.NONE,
      levelsOfOthers: this.levelsOfOthers(guid!),
      notebookLevel: this.sharedLevels().get(guid!) ?? Level.NONE,
      spaceLevel,
    });
  }

  /** Whether somebody could share the notebook, and give it another name. */
  isManaged({ guid, workspaceGuid }: NotebookRecord): boolean {
    const isManager = (share: ShareRecord) =>
      share.notebookGuid === guid && levelOfShare(share) >= Level.MANAGE && this.joinedAt(share);
    return this.library.owner > 0 || Boolean(workspaceGuid) || [...this.shares()].some(isManager);
  }
  private levelsOfOthers(notebookGuid: string): number[] {
    return [...this.shares()]
      .filter((share) => share.notebookGuid === notebookGuid && !this.isActor(share.person))
      .map((share) => (this.joinedAt(share) ? levelOfShare(share) : Level.NONE));
  }

  private readableTags: ReadonlySet<string> | undefined;
  /**
   * Others see the tags of the notes that they can read. Colleagues also see their own, those that were made for no note, and
   * those that a note has lost which they could read.
   */
  readonly seesTag = (guid: string): boolean => {
    if (this.isOwner) return true;
    if (!this.readableTags) {
      const notes = [...this.library.table<NoteRecord>('note').values()];
      const readable = notes.filter((note) => note.tagGuids.length && this.levelOfNote(note) > Level.NONE);
      this.readableTags = new Set(readable.flatMap(({ tagGuids }) => tagGuids));
    }
    if (this.readableTags.has(guid)) return true;
    return this.isBusiness && (this.isTagForAll(guid) || this.isMakerOf(guid) || this.hasReadTag(guid));
  };
  private readonly isTagHidden = (guid: string): boolean => !this.seesTag(guid);
  private isMakerOf(tag: string): boolean {
    return this.library.table<number>('tagMaker').get(tag) === this.actor.id;
  }
  /** Of a business. Its own tags have no maker. */
  private isTagForAll(tag: string): boolean {
    return !this.library.table('tagMaker').has(tag) || this.library.table('commonTag').has(tag);
  }
  private hasReadTag(tag: string): boolean {
    return this.formerTagReaders.get(tag)?.includes(this.actor.id) ?? false;
  }
  createTag(given: TTag): TTag {
    return this.whole.commit(() => {
      // Else somebody's private tag would leave colleagues only a name with digits behind it.
      const tag = this.whole.createTag(given, this.self, this.isTagHidden);
      if (this.isBusiness) {
        this.library.put('tagMaker', tag.guid!, this.actor.id);
        // Other programs don't say what it is for.
        if (given.isForNote === false) this.library.put('commonTag', tag.guid!, true);
      }
      return tag;
    });
  }
  /** Of a tag, the users who could read a note that has lost it. */
  private get formerTagReaders(): ReadonlyMap<string, readonly number[]> {
    return this.library.table('tagReaders');
  }
  /** Call it before a note loses tags: whoever can read it goes on using them. */
  private rememberTagReaders(
    { guid, notebookGuid, tagGuids }: NoteRecord,
    kept: readonly string[] = [],
  ): void {
    const { library, people, formerTagReaders } = this;
    const tags = tagGuids.filter((tag) => !kept.includes(tag));
    if (!tags.length) return;
    const space = library.table<NotebookRecord>('notebook').get(notebookGuid)?.workspaceGuid;
    const members = library.table<SpaceRecord>('workspace').get(space ?? '')?.members ?? {};
    const shares = [...this.shares()].filter((share) => share.notebookGuid === notebookGuid);
    const readers = [
      ...Object.keys(members).map(Number),
      ...[...shares, ...this.sharesOf(guid)].flatMap(
        ({ person }) => people.userOf(people.known(person))?.id ?? [],
      ),
    ];
    if (!readers.length) return;
    for (const tag of tags) {
      library.put('tagReaders', tag, [...new Set([...(formerTagReaders.get(tag) ?? []), ...readers])]);
      // Devices that haven't synchronized meanwhile get it now, or lose it if the note was taken away from their user before.
      library.updateTag({ guid: tag });
    }
  }
  expungeNotes(notes: readonly NoteRecord[]): number {
    return this.library.commit(() => {
      for (const note of notes) this.rememberTagReaders(note);
      return this.library.expungeNotes(notes.map(({ guid }) => guid));
    });
  }
  updateTag(given: TTag): number {
    const { guid, name } = this.whole.tag(given.guid);
    this.checkTags({ tagGuids: [guid!] });
    return this.library.commit(() => {
      if (given.name && given.name !== name) {
        this.checkTagOwner(guid!);
        // Who only knows it from earlier doesn't learn what it is called now.
        this.library.put('tagReaders', guid!, null);
      }
      return this.library.updateTag(given, this.isTagHidden);
    });
  }
  expungeTag(guid: string): number {
    this.checkTagOwner(guid);
    return this.whole.expungeTag(guid);
  }
  private checkTagOwner(guid: string): void {
    const isAllowed =
      this.isOwner || this.isMakerOf(guid) || this.actor.business?.role === TBusinessUserRole.ADMIN;
    if (!isAllowed) throw denied('Tag');
  }

  /** Otherwise guests could learn the names of other tags by adding them to a note. What they have taken off they can put back. */
  private checkTags({ tagGuids }: TNote): void {
    const { library, actor, people } = this;
    // Colleagues also have the tags of the business when they open a single note by its share.
    const isColleague = this.guest && this.isColleague;
    const desk = isColleague ? new Desk(library, actor, actor.business!.vaultUserID, people, null) : this;
    const unknown = tagGuids?.find((tag) => desk.isTagHidden(tag) && !this.hasReadTag(tag));
    if (unknown) throw missing('Tag.guid', unknown);
  }

  /** Finds a note. For callers who mustn't see it, it doesn't exist. */
  note(guid: string | null | undefined, right?: NoteRight): NoteRecord {
    const note = this.library.note(guid);
    if (this.levelOfNote(note) === Level.NONE)
      throw this.guest?.note ? denied('Note.guid') : missing('Note.guid', guid!);
    if (right && !this.rightsToNote(note)[right]) throw denied('Note');
    return note;
  }
  /**
   * Finds a note that the actor may delete for good. The app deletes those of a business only by emptying the trash, which
   * can't be told from here.
   */
  noteToExpunge(guid: string): NoteRecord {
    const note = this.note(guid);
    if (!canExpungeFromTrash(this.factsOfNote(note))) throw denied('Note');
    return note;
  }
  notebook(guid: string | null | undefined, right?: FolderRight): NotebookRecord {
    const notebook = this.library.notebook(guid);
    if (this.levelOfNotebook(notebook) === Level.NONE) throw missing('Notebook.guid', guid!);
    if (right && !this.rightsToNotebook(notebook)[right]) throw denied('Notebook');
    return notebook;
  }
  resource(guid: string | null | undefined, right?: NoteRight): ResourceRecord {
    const resource = this.library.resource(guid);
    if (!this.seesFile(resource, this.note(resource.noteGuid, right))) throw missing('Resource.guid', guid!);
    return resource;
  }
  /** What was taken out of a note stays for those who may put it in again. Others don't learn of it. */
  seesFile({ active }: ResourceRecord, note: NoteRecord): boolean {
    return active || this.rightsToNote(note).canUpdateMetadata;
  }
  /** The notebook for notes without one. */
  get homeNotebook(): NotebookRecord {
    if (this.isOwner) return this.library.defaultNotebook;
    if (this.guest) return this.notebook(this.guest.notebook, 'canCreateNote');
    return this.chosenDefault ?? this.userNotebook();
  }
  private settingsOf({ guid }: NotebookRecord): TNotebookRecipientSettings | undefined {
    return this.library.table<TNotebookRecipientSettings>('settings').get(`${this.actor.id}/${guid}`);
  }
  private get marksOfDefault(): [key: string, TNotebookRecipientSettings, NotebookRecord | undefined][] {
    const own = `${this.actor.id}/`;
    const notebooks = this.library.table<NotebookRecord>('notebook');
    return [...this.library.table<TNotebookRecipientSettings>('settings')].flatMap(([key, settings]) =>
      key.startsWith(own) && isDefault(settings)
        ? [[key, settings, notebooks.get(key.slice(own.length))]]
        : [],
    );
  }
  /** The notebook of a business that the actor has made the default, as long as they can write in it. */
  get chosenDefault(): NotebookRecord | undefined {
    const chosen = this.marksOfDefault[0]?.[2];
    return chosen && this.isChosenDefault(chosen) ? chosen : undefined;
  }
  private isChosenDefault(notebook: NotebookRecord): boolean {
    return (
      this.isColleague && isDefault(this.settingsOf(notebook)) && this.levelOfNotebook(notebook) >= Level.EDIT
    );
  }
  /** Returns whether there was one. */
  endChosenDefault(): boolean {
    const marks = this.marksOfDefault;
    for (const [key, settings, notebook] of marks) {
      this.library.put('settings', key, { ...settings, recipientStatus: TRecipientStatus.IN_MY_LIST });
      // So that all devices hear of it.
      if (notebook) this.library.putNotebook(notebook);
    }
    return marks.length > 0;
  }
  /** Each member of a business has one notebook that is always there. It is made before all others. */
  userNotebook(): NotebookRecord {
    if (!this.isBusiness) return this.homeNotebook;
    if (this.firstNotebook) return this.firstNotebook;
    const name = this.library.freeName(`${this.actor.name || this.actor.username}’s notebook`);
    // Of somebody who comes back to the business, a colleague may have taken over the first one.
    const isTaken = this.library.isTaken('notebook', serviceGuid(OF_USER, this.self, 'Notebook'));
    return this.makeNotebook({ name, ...(!isTaken && { seed: OF_USER }) }, { isHome: true });
  }
  private get firstNotebook(): NotebookRecord | undefined {
    let first: NotebookRecord | undefined;
    // Where the one that was made for that has gone into a space, another of their own serves.
    for (const notebook of this.library.table<NotebookRecord>('notebook').values())
      if (notebook.creator === this.actor.id && !notebook.workspaceGuid && (!first || notebook.isHome))
        first = notebook;
    // What somebody else has taken over is theirs, also if its creator comes back.
    const isOwn = first && (first.keeper ?? this.actor.id) === this.actor.id;
    return isOwn && this.levelOfNotebook(first!) >= Level.EDIT ? first : undefined;
  }

  // ------------------------------------------------------------------------------------------ notebooks and notes

  /** In a business, the creator of a notebook gets a share of it, like everybody they invite. In a space its members have it. */
  createNotebook(given: TNotebook): NotebookRecord {
    return this.library.commit(() => {
      const { workspaceGuid } = given;
      if (this.isOwner) return this.library.createNotebook(given);
      if (this.guest || (workspaceGuid && this.levelOfSpace(workspaceGuid) < Level.EDIT))
        throw denied('Workspace');
      if (given.seed !== OF_USER) this.userNotebook();
      return this.makeNotebook(given);
    });
  }
  /** Colleagues can call theirs the same: otherwise names would tell what somebody keeps to themselves. */
  readonly isNotebookHidden = (guid: string): boolean =>
    this.levelOfNotebook(this.library.notebook(guid)) === Level.NONE;
  updateNotebook(given: TNotebook): NotebookRecord {
    return this.library.updateNotebook(given, this.isNotebookHidden);
  }
  private makeNotebook(given: TNotebook, more: Partial<NotebookRecord> = {}): NotebookRecord {
    const { workspaceGuid } = given;
    return this.library.commit(() => {
      const all = { creator: this.actor.id, ...(workspaceGuid && { workspaceGuid }), ...more };
      const made = this.library.createNotebook(given, this.self, all, this.isNotebookHidden);
      if (!workspaceGuid)
        this.share(made.guid!, this.people.ofUser(this.actor).id, TSharedNotebookPrivilegeLevel.FULL_ACCESS);
      return this.library.notebook(made.guid);
    });
  }
  createNote(given: TNote, isLimited = true): NoteRecord {
    const notebook = given.notebookGuid
      ? this.notebook(given.notebookGuid, 'canCreateNote')
      : this.homeNotebook;
    this.checkTags(given);
    // The owner's device would write tasks into it that are for nobody else.
    if (this.guest && given.seed === md5(getDefaultTaskNoteSeed(this.library.owner)))
      throw denied('Note.seed');
    const note = { ...given, notebookGuid: notebook.guid };
    return this.library.commit(() =>
      this.counted(this.library.createNote(note, this.seedUser, this.actor.id, isLimited)),
    );
  }
  private counted(note: NoteRecord): NoteRecord {
    const count = this.countForGuest?.();
    return count ? this.library.putNote({ ...note, guestChange: { by: this.actor.id, count } }) : note;
  }
  updateNote(given: TNote, options?: Parameters<Library['updateNote']>[1]): NoteRecord {
    const old = this.note(given.guid, 'canUpdateMetadata');
    this.checkChange(old, given);
    this.checkTags(given);
    return this.library.commit(() => {
      if (given.tagGuids) this.rememberTagReaders(old, given.tagGuids);
      const changed = this.library.updateNote(given, options, this.actor.id);
      const checked = this.withoutEndedAddress(changed);
      const note = this.counted(checked === changed ? changed : this.library.putNote(checked));
      if (note.hash !== old.hash && this.sharesOf(note.guid).length) this.rememberTexts(old);
      return note;
    });
  }
  private checkChange(old: NoteRecord, { title, content, notebookGuid, tagGuids, active }: TNote): void {
    const isEdited = typeof content === 'string' && content !== old.content;
    const isRenamed = typeof title === 'string' && title !== old.title;
    const isRestored = Boolean(old.deleted) && active === true;
    // New words bring a note back from the trash, into which somebody has moved it without knowing them.
    const hasNewWords = isEdited || isRenamed;
    const facts = this.factsOfNote(isRestored && hasNewWords ? { ...old, deleted: null } : old);
    const rights = rightsToNote(facts);
    const need = (right: NoteRight, isNeeded: unknown) => {
      if (isNeeded && !rights[right]) throw denied('Note');
    };
    need('canEditContent', isEdited);
    need('canEditLabel', isRenamed);
    need('canRestoreFromTrash', isRestored && !hasNewWords);
    need('canMoveToTrash', active === false && !old.deleted);
    need('canTag', tagGuids && !setEquals(new Set(tagGuids), new Set(old.tagGuids)));
    if (!notebookGuid || notebookGuid === old.notebookGuid) return;
    need('canMove', true);
    this.notebook(notebookGuid, 'canCreateNote');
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

  private rereadShares(): void {
    this.levels = undefined;
    this.publishers.clear();
  }
  shares(): Iterable<ShareRecord> {
    return this.library.table<ShareRecord>('share').values();
  }
  sharesOf(noteGuid: string): readonly NoteShareRecord[] {
    return this.library.sharesOfNote(noteGuid);
  }
  /** Nobody raises their own right to a thing: that would outlast the one to what it lies in. */
  private checkGift(person: number, level: number, present: number = Level.NONE): void {
    if (this.isActor(person) && level > present) throw denied('Contact.id');
  }
  /** For those who share. What people have by themselves, such as who makes a notebook, is given by `share`. */
  invite(notebookGuid: string, person: number, privilege: number): ShareRecord {
    const old = [...this.shares()].find((s) => s.notebookGuid === notebookGuid && s.person === person);
    this.checkGift(person, levelOfShare({ privilege }), old && levelOfShare(old));
    return this.library.commit(() => {
      const share = this.share(notebookGuid, person, privilege);
      const isJoined = this.people.userOf(this.people.known(person))?.id === share.sharer;
      if (!isJoined || this.isActor(person)) return share;
      // What somebody has given them doesn't end with the place where they have joined the notebook.
      const given = { ...share, sharer: this.actor.id };
      this.library.put('share', share.globalId, given);
      return given;
    });
  }
  /** Creates or changes a share. Each recipient has one record. */
  share(notebookGuid: string, person: number, privilege: number): ShareRecord {
    return this.library.commit(() => {
      const time = this.library.now();
      const old = [...this.shares()].find((s) => s.notebookGuid === notebookGuid && s.person === person);
      const share: ShareRecord = old
        ? { ...old, privilege, updated: Math.max(time, old.updated + 1) }
        : {
            id: this.library.newNumber(),
            globalId: `${notebookGuid}-${person}`,
            notebookGuid,
            person,
            privilege,
            sharer: this.actor.id,
            created: time,
            updated: time,
          };
      this.library.put('share', share.globalId, share);
      this.library.announce(notebookGuid);
      this.withdraw(this.library.notebook(notebookGuid), []);
      return share;
    });
  }
  /** Colleagues don't have to accept anything, whether they were invited by name or by an address. */
  private joinedAt({ joined, created, person }: Share): number | undefined {
    const record = this.people.byID(person);
    const user = record && this.people.userOf(record);
    // It opens nothing for them any more.
    if (user && hasLeft(user, this.library.owner)) return undefined;
    if (joined) return joined;
    return user && this.isOfBusiness(user) ? created : undefined;
  }
  /** Whether the guest has accepted the share. */
  get hasJoined(): boolean {
    const { notebook, note } = this.guest!;
    const shares = notebook
      ? [...this.shares()].filter((share) => share.notebookGuid === notebook)
      : this.sharesOf(note!);
    return shares.some((share) => this.isActor(share.person) && this.joinedAt(share));
  }
  /** Accepts the share at the guest's first visit, and lets the owner know. Otherwise returns false. */
  acceptShare(): boolean {
    const { library } = this;
    const { notebook, note } = this.guest!;
    const isNew = (share: { person: number; joined?: number }) => !share.joined && this.isActor(share.person);
    const joined = library.now();
    return library.commit(() => {
      if (notebook) {
        const share = [...this.shares()].find((one) => one.notebookGuid === notebook && isNew(one));
        if (!share) return false;
        library.put('share', share.globalId, { ...share, joined });
        library.putNotebook(library.notebook(notebook));
      } else {
        const share = this.sharesOf(note!).find(isNew);
        if (!share) return false;
        library.put('noteShare', `${note}/${share.person}`, { ...share, joined });
        this.rereadShares();
        library.putNote(library.note(note));
      }
      return true;
    });
  }
  unshare(share: ShareRecord): void {
    this.withdraw(this.library.notebook(share.notebookGuid), [share]);
  }
  /**
   * Ends shares of a notebook. With the next chunk, the devices of these and `others` remove it with its notes, unless
   * something else still lets them see it.
   */
  withdraw(notebook: NotebookRecord, shares: readonly ShareRecord[], others: readonly number[] = []): void {
    const { library } = this;
    library.commit(() => {
      for (const { globalId } of shares) library.put('share', globalId, null);
      this.rereadShares();
      const losing = [...shares.map(({ person }) => person), ...others];
      for (const person of losing) this.forget(notebook.guid!, person);
      library.putNotebook(notebook);
      this.endAddresses(notebook, losing.length > 0);
    });
  }
  /** Ends the public addresses of notes in a notebook whose makers have lost the right to them. */
  endAddresses({ guid }: NotebookRecord, isChangeForAll = false): void {
    for (const note of this.library.notesIn(guid!)) {
      const next = this.withoutEndedAddress(note);
      if (isChangeForAll || next !== note) this.library.putNote(next);
    }
  }
  /** A public address that has ended doesn't come back with the rights of whoever made it. */
  private withoutEndedAddress(note: NoteRecord): NoteRecord {
    const publicKey = publicKeyOf(note, this.library, this.people, this.publishers);
    return note.publicKey && !publicKey ? { ...note, publicKey } : note;
  }
  shareNote(noteGuid: string, person: number, privilege: number): NoteShareRecord {
    return this.library.commit(() => {
      const time = this.library.now();
      const key = `${noteGuid}/${person}`;
      const old = this.library.table<NoteShareRecord>('noteShare').get(key);
      this.checkGift(person, levelOfNoteShare(privilege), old && levelOfNoteShare(old.privilege));
      const share: NoteShareRecord = old
        ? { ...old, privilege, updated: Math.max(time, old.updated + 1) }
        : { noteGuid, person, privilege, sharer: this.actor.id, created: time, updated: time };
      this.library.put('noteShare', key, share);
      this.library.announce(noteGuid);
      this.rereadShares();
      this.library.putNote(this.withoutEndedAddress(this.library.note(noteGuid)));
      return share;
    });
  }
  unshareNote({ noteGuid, person }: NoteShareRecord): void {
    this.library.commit(() => {
      this.library.put('noteShare', `${noteGuid}/${person}`, null);
      this.rereadShares();
      this.forget(noteGuid, person);
      this.library.putNote(this.withoutEndedAddress(this.library.note(noteGuid)));
    });
  }
  /** Remembers who could see an object, so that they learn that they no longer can. */
  forget(guid: string, person: number): void {
    const former = this.library.table<number[]>('former').get(guid) ?? [];
    this.library.put('former', guid, [...former.filter((one) => one !== person), person]);
    const user = this.people.userOf(this.people.known(person));
    if (user) this.library.endOffers(user.id, guid);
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
    const joined = this.joinedAt(share);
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
      ...(joined && { serviceAssigned: joined }),
    };
  }
  showNoteShare(share: NoteShareRecord): TSharedNote {
    const joined = this.joinedAt(share);
    return {
      sharerUserID: share.sharer,
      recipientIdentity: this.people.toService(this.people.known(share.person), this.actor),
      privilege: share.privilege,
      serviceCreated: share.created,
      serviceUpdated: share.updated,
      ...(joined && { serviceAssigned: joined }),
    };
  }
  /** The notebook, stack and space of a note, as far as the actor may know of them. */
  placeOf({ notebookGuid }: NoteRecord) {
    const record = this.library.table<NotebookRecord>('notebook').get(notebookGuid);
    const { backs, workspaceGuid, stack } = record ?? {};
    const isSeen = record && !backs && this.levelOfNotebook(record) > Level.NONE;
    const space = this.levelOfSpace(workspaceGuid) > Level.NONE ? workspaceGuid : null;
    return {
      notebook: isSeen ? record : undefined,
      stack: this.isOwner ? stack : undefined,
      space: this.library.table<SpaceRecord>('workspace').get(space ?? '')?.workspace,
    };
  }
  showNotebook(notebook: NotebookRecord): TNotebook {
    const { backs: _, keeper: __, isHome: ___, creator, stack, defaultNotebook, ...rest } = notebook;
    const shares = [...this.shares()].filter((share) => share.notebookGuid === notebook.guid);
    const settings = this.settingsOf(notebook);
    const maker = creator === undefined ? undefined : this.people.user(creator);
    const rights = this.isOwner ? null : this.rightsToNotebook(notebook);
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
      ...(rights && {
        restrictions: {
          noCreateNotes: !rights.canCreateNote,
          noUpdateNotes: !rights.canCreateNote,
          noExpungeNotes: true,
          noUpdateNotebook: !rights.canEditLabel,
          noExpungeNotebook: !rights.canExpunge,
          noRenameNotebook: !rights.canEditLabel,
          noCreateSharedNotebooks: !rights.canShare,
        },
      }),
    };
  }
  showNote(note: NoteRecord, withContent = false): TNote {
    const files = note.resources.filter((guid) => this.seesFile(this.library.resource(guid), note));
    const publicKey = publicKeyOf(note, this.library, this.people, this.publishers);
    const shown = this.library.toService({ ...note, resources: files, publicKey }, withContent);
    const editor = this.people.user(note.attributes.lastEditorId ?? 0);
    if (editor) shown.attributes = { ...shown.attributes, lastEditedBy: editor.name || editor.username };
    const shares = this.sharesOf(note.guid);
    if (shares.length) shown.sharedNotes = shares.map((share) => this.showNoteShare(share));
    if (this.isOwner) return shown;
    if (this.guest && note.guestChange?.by === this.actor.id) shown.guestUpdateCount = note.guestChange.count;
    const rights = this.rightsToNote(note);
    const restrictions = {
      noUpdateTitle: !rights.canEditLabel,
      noUpdateContent: !rights.canEditContent,
      noShare: !rights.canShare,
      noSharePublicly: !rights.canSharePublicly,
    };
    return { ...shown, ...(Object.values(restrictions).includes(true) && { restrictions }) };
  }
}

/**
 * The last part of the note's public address, which ends with the rights of whoever has published it. For many notes, `desks`
 * keeps the desks of these people.
 */
export function publicKeyOf(
  note: NoteRecord,
  library: Library,
  people: People,
  desks = new Map<number, Desk>(),
): string | null {
  const { publicKey, publishedBy } = note;
  const publisher = publishedBy === undefined ? undefined : people.user(publishedBy);
  if (!publicKey || !publisher || publisher.id === library.owner) return publicKey ?? null;
  const desk = desks.get(publisher.id) ?? new Desk(library, publisher, publisher.id, people, null);
  desks.set(publisher.id, desk);
  return desk.rightsToNote(note).canSharePublicly ? publicKey : null;
}
