/** What the holder of a token may see and do in a library. */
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
} from '../../protocol/rights';
import { type TNotebookRecipientSettings, TRecipientStatus } from '../../protocol/service';
import type { UserRecord } from '../accounts/accounts';
import { businessOf, hasLeft } from '../accounts/business';
import type { People } from '../accounts/people';
import { denied, missing } from '../failures';
import type { Library, NotebookRecord, NoteRecord, ResourceRecord } from '../library';
import type { Guest, NoteShareRecord, Share, ShareRecord, SpaceRecord } from './records';

/** The levels that correspond to the numbers in the protocol's scales of privileges. */
const OF_NOTEBOOK = [Level.READ, Level.EDIT, Level.READ, Level.EDIT, Level.MANAGE, Level.MANAGE];
const OF_NOTE = [Level.READ, Level.EDIT, Level.MANAGE];

export const levelOfShare = ({ privilege }: Pick<ShareRecord, 'privilege'>): number =>
  OF_NOTEBOOK[privilege] ?? Level.READ;

export const levelOfNoteShare = (privilege: number): number => OF_NOTE[privilege] ?? Level.READ;

export const isDefault = (settings?: TNotebookRecipientSettings): boolean =>
  settings?.recipientStatus === TRecipientStatus.IN_MY_LIST_AND_DEFAULT_NOTEBOOK;

export class Rights {
  readonly library: Library;
  /** The user who acts. In a business this is the person, not their business identity. */
  readonly actor: UserRecord;
  /** The user id from which the actor's device derives ids for this library. */
  readonly self: number;
  readonly people: People;
  readonly guest: Guest | null;
  protected levels: Map<string, number> | undefined;
  /** Counts a change in the guest's own account, where their devices see that it was lost, though the share may have ended. */
  protected readonly countForGuest: (() => number) | undefined;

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

  protected isActor(person: number): boolean {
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
  protected get isColleague(): boolean {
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
  protected factsOfNote({ guid, notebookGuid, deleted }: NoteRecord): NoteFacts {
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
  protected readonly isTagHidden = (guid: string): boolean => !this.seesTag(guid);
  protected isMakerOf(tag: string): boolean {
    return this.library.table<number>('tagMaker').get(tag) === this.actor.id;
  }
  /** Of a business. Its own tags have no maker. */
  private isTagForAll(tag: string): boolean {
    return !this.library.table('tagMaker').has(tag) || this.library.table('commonTag').has(tag);
  }
  protected hasReadTag(tag: string): boolean {
    return this.formerTagReaders.get(tag)?.includes(this.actor.id) ?? false;
  }
  /** Of a tag, the users who could read a note that has lost it. */
  protected get formerTagReaders(): ReadonlyMap<string, readonly number[]> {
    return this.library.table('tagReaders');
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

  protected settingsOf({ guid }: NotebookRecord): TNotebookRecipientSettings | undefined {
    return this.library.table<TNotebookRecipientSettings>('settings').get(`${this.actor.id}/${guid}`);
  }
  protected isChosenDefault(notebook: NotebookRecord): boolean {
    return (
      this.isColleague && isDefault(this.settingsOf(notebook)) && this.levelOfNotebook(notebook) >= Level.EDIT
    );
  }
  protected get firstNotebook(): NotebookRecord | undefined {
    let first: NotebookRecord | undefined;
    // Where the one that was made for that has gone into a space, another of their own serves.
    for (const notebook of this.library.table<NotebookRecord>('notebook').values())
      if (notebook.creator === this.actor.id && !notebook.workspaceGuid && (!first || notebook.isHome))
        first = notebook;
    // What somebody else has taken over is theirs, also if its creator comes back.
    const isOwn = first && (first.keeper ?? this.actor.id) === this.actor.id;
    return isOwn && this.levelOfNotebook(first!) >= Level.EDIT ? first : undefined;
  }

  shares(): Iterable<ShareRecord> {
    return this.library.table<ShareRecord>('share').values();
  }
  sharesOf(noteGuid: string): readonly NoteShareRecord[] {
    return this.library.sharesOfNote(noteGuid);
  }
  /** Colleagues don't have to accept anything, whether they were invited by name or by an address. */
  protected joinedAt({ joined, created, person }: Share): number | undefined {
    const record = this.people.byID(person);
    const user = record && this.people.userOf(record);
    // It opens nothing for them any more.
    if (user && hasLeft(user, this.library.owner)) return undefined;
    if (joined) return joined;
    return user && this.isOfBusiness(user) ? created : undefined;
  }
}
