/** Who can read each note. */
import { TWorkspaceType } from '../../protocol/service';
import type { UserRecord } from '../accounts/accounts';
import { businessOf } from '../accounts/business';
import { Desk, Level, type NoteShareRecord, type ShareRecord, type SpaceRecord } from '../desk';
import type { Library, NotebookRecord, NoteRecord } from '../library';
import type { Service } from '../service';
import type { Audience } from './entities';

/** Who could read a note when it was deleted for good. */
export interface LastReaders {
  readers: readonly number[];
  time: number;
}

export class Readers {
  protected readonly service: Service;
  private readonly homes = new Map<string, number>();

  constructor(service: Service) {
    this.service = service;
  }

  /** Finds a note in any library. */
  noteOf(noteID: string): NoteRecord | undefined {
    const owner = this.libraryOf(noteID);
    return owner === undefined
      ? undefined
      : this.service.library(owner).table<NoteRecord>('note').get(noteID);
  }
  /** The owner of the library that has the note. */
  libraryOf(note: string): number | undefined {
    const { journal, accounts } = this.service;
    const holds = (owner: number) => journal.table(`note:${owner}`).has(note);
    const known = this.homes.get(note);
    if (known !== undefined && holds(known)) return known;
    const owners = accounts.all().flatMap(({ id, business }) => (business ? [id, -business.id] : [id]));
    const home = owners.find(holds);
    if (home !== undefined) this.homes.set(note, home);
    // For a deleted note, its last library tells who must learn of that.
    return home ?? known;
  }

  /** Who can read the note now. `readers` only knows that of notes to which something belongs. */
  findReaders(noteID: string): number[] {
    return this.lookForReaders(noteID, false);
  }
  /**
   * The same with those who only have to accept an invitation, or to join a place that is open to all colleagues. People without
   * an account have negative numbers.
   */
  findPotentialReaders(noteID: string): number[] {
    return this.lookForReaders(noteID, true);
  }
  private lookForReaders(noteID: string, withPotential: boolean): number[] {
    const owner = this.libraryOf(noteID);
    if (owner === undefined) return [];
    const { service } = this;
    const library = service.library(owner);
    const note = library.table<NoteRecord>('note').get(noteID);
    if (!note) return [];
    const readers = new Set(owner < 0 ? [] : [owner]);
    const isForAll = withPotential && owner < 0 && isOpenToAll(library, note);
    if (owner < 0)
      for (const user of service.accounts.all()) {
        if (user.vaultOf || businessOf(user)?.id !== -owner) continue;
        const desk = new Desk(library, user, user.business!.vaultUserID, service.people, null);
        if (isForAll || desk.levelOfNote(note) > Level.NONE) readers.add(user.id);
      }
    const add = ({ person, joined }: { person: number; joined?: number }) => {
      const record = joined || withPotential ? service.people.byID(person) : undefined;
      const user = record && service.people.userOf(record);
      // What colleagues have shared ends with the membership.
      if (user && user.business?.id !== -owner) readers.add(user.id);
      if (withPotential && !user) readers.add(-person);
    };
    // Guests of a notebook don't see what has come into its trash from a deleted one.
    const isHidden = note.deleted && note.isFromGone;
    for (const share of isHidden ? [] : library.table<ShareRecord>('share').values())
      if (share.notebookGuid === note.notebookGuid) add(share);
    for (const share of library.table<NoteShareRecord>('noteShare').values())
      if (share.noteGuid === noteID) add(share);
    return [...readers];
  }

  readers(audience: Audience): readonly number[] {
    if ('user' in audience) return [audience.user];
    return this.service.journal.table<number[]>('readers').get(audience.note) ?? [];
  }
  protected rememberReaders(note: string): void {
    const readers = this.findReaders(note);
    const known = this.readers({ note });
    if (readers.join() !== known.join())
      this.service.journal.set('readers', note, readers.length ? readers : null);
  }
  /** The user's privilege for the note and everything that belongs to it. */
  levelOf(user: UserRecord, noteID: string): number {
    return this.deskWith(user, noteID)?.levelOfNote(this.noteOf(noteID)!) ?? Level.NONE;
  }
  /** The user's desk in the library that has the note. Null if the user can't see the note. */
  deskWith(user: UserRecord, noteID: string): Desk | null {
    const owner = this.libraryOf(noteID);
    if (owner === undefined || !this.findReaders(noteID).includes(user.id)) return null;
    const self = owner === user.id ? owner : (user.business?.vaultUserID ?? 0);
    return new Desk(this.service.library(owner), user, self, this.service.people, null);
  }
  /** Whether the note was deleted for good, and the user could read it before. */
  hadNote({ id }: UserRecord, noteID: string): boolean {
    return this.whoHad(noteID)(id);
  }
  /** The same for many users: a note that is gone is looked for in all accounts. */
  whoHad(noteID: string): (id: number) => boolean {
    const { journal } = this.service;
    if (this.noteOf(noteID)) return () => false;
    const last = journal.table<LastReaders>('lastReaders').get(noteID);
    return (id) => (last ? last.readers.includes(id) : journal.table(`gone:${id}`).has(`note${noteID}`));
  }
}

/** Whether any colleague may join the notebook or space that has the note. */
function isOpenToAll(library: Library, { notebookGuid }: NoteRecord): boolean {
  const notebook = library.table<NotebookRecord>('notebook').get(notebookGuid);
  const space = library.table<SpaceRecord>('workspace').get(notebook?.workspaceGuid ?? '');
  return space ? space.workspace.workspaceType === TWorkspaceType.OPEN : notebook?.published === true;
}
