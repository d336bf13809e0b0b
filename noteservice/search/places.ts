/** Finds all libraries that a user may search, whichever of their tokens they use. */
import { businessIdentity, businessOf } from '../accounts/business';
import { Desk, Level } from '../desk';
import type { NoteRecord } from '../library';
import { isShared } from '../mail/outgoing';
import type { Service } from '../service';
import { openSharedNote, openSharedNotebook } from '../sharing/shares';

export interface Found {
  desk: Desk;
  note: NoteRecord;
}

/** The caller's own library, that of their business, and those of shared notes and notebooks. */
export function desksOf(service: Service, given: Desk): Desk[] {
  if (given.guest) return [given];
  const { accounts, people } = service;
  const { actor } = given;
  const own = (id: number) => new Desk(service.library(id), actor, id, people, null);
  const desks = [own(actor.id)];
  if (businessOf(actor)) desks.push(own(businessIdentity(accounts, actor).id));
  const person = people.ofUser(actor).id;
  for (const [guid, owner] of service.journal.table<number>('shared')) {
    // Somebody else may have shared thousands of notes.
    if (!isShared(service, guid, person)) continue;
    if (desks.some(({ library, guest }) => !guest && library.owner === owner)) continue;
    const isNotebook = service.library(owner).table('notebook').has(guid);
    try {
      const desk = (isNotebook ? openSharedNotebook : openSharedNote)(service, actor.id, guid);
      // A share is found before it is accepted, unless it may come in another person's name.
      if (desk.hasJoined || !people.user(owner)?.isUnconfirmed) desks.push(desk);
    } catch {
      // The user has left the business that shares it, or has still to confirm their address.
    }
  }
  return desks;
}

/** Returns each note once: a singly shared note may also be in a shared notebook. */
export function notesOf(
  desks: readonly Desk[],
  isWanted: (note: NoteRecord, desk: Desk) => boolean,
): Found[] {
  const found = new Map<string, Found>();
  for (const desk of desks) {
    const notes = desk.library.table<NoteRecord>('note');
    const single = notes.get(desk.guest?.note ?? '');
    for (const note of single ? [single] : notes.values())
      if (!found.has(note.guid) && desk.levelOfNote(note) > Level.NONE && isWanted(note, desk))
        found.set(note.guid, { desk, note });
  }
  return [...found.values()];
}
