/** Gives people shares of notebooks and notes, and takes them away again. */
import { Level } from '../../protocol/rights';
import { denied } from '../failures';
import type { NotebookRecord, NoteRecord } from '../library';
import type { NoteShareRecord, ShareRecord } from './records';
import { levelOfNoteShare, levelOfShare } from './rights';
import { publicKeyOf, View } from './view';

export class Shares extends View {
  private rereadShares(): void {
    this.levels = undefined;
    this.publishers.clear();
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
  protected withoutEndedAddress(note: NoteRecord): NoteRecord {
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
}
