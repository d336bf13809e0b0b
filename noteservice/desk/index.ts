/**
 * What the holder of a token may do in a library, and what they see of it. The owner may do everything, members of a
 * business and guests only what was shared with them.
 *
 * Each file here has one subject and builds on the one before: records, rights, how things are shown, shares, and changes of
 * tags, notebooks and notes.
 */
import { setEquals } from '../../core/immutable';
import { md5 } from '../../core/md5';
import { serviceGuid } from '../../protocol/ids';
import { Level, type NoteRight, rightsToNote } from '../../protocol/rights';
import {
  TBusinessUserRole,
  type TNote,
  type TNotebook,
  type TNotebookRecipientSettings,
  TRecipientStatus,
  TSharedNotebookPrivilegeLevel,
  type TTag,
} from '../../protocol/service';
import { getDefaultTaskNoteSeed } from '../../protocol/tasks';
import { denied, missing } from '../failures';
import type { Library, NotebookRecord, NoteRecord } from '../library';
import { BESIDE, type Copies, type FormerText, type SpaceRecord } from './records';
import { isDefault } from './rights';
import { Shares } from './shares';

export { Level } from '../../protocol/rights';
export {
  BESIDE,
  type Copies,
  type FormerText,
  type Guest,
  type NoteShareRecord,
  type ShareRecord,
  type SpaceRecord,
} from './records';
export { levelOfShare } from './rights';
export { publicKeyOf } from './view';

const MOST_FORMER_TEXTS = 30;
/** The seed of the notebook that each member of a business has. */
const OF_USER = 'own';

export class Desk extends Shares {
  // ------------------------------------------------------------------------------------------ tags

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

  // ------------------------------------------------------------------------------------------ notebooks and notes

  /** The notebook for notes without one. */
  get homeNotebook(): NotebookRecord {
    if (this.isOwner) return this.library.defaultNotebook;
    if (this.guest) return this.notebook(this.guest.notebook, 'canCreateNote');
    return this.chosenDefault ?? this.userNotebook();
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
}
