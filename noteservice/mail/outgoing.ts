/**
 * What people send to others. Whoever signs up can give an address that isn't theirs, so until it is confirmed all of this
 * waits, and nobody gets a letter in a stranger's name.
 */
import type { NoteStore, TMessage } from '../../protocol/service';
import type { ArgsOf } from '../../protocol/thrift/types';
import { limitsOf } from '../accounts/accountLimits';
import type { UserRecord } from '../accounts/accounts';
import { businessOf } from '../accounts/business';
import { Desk, type NoteShareRecord } from '../desk';
import { missing, overLimit } from '../failures';
import { disconnectGoogle } from '../features/google/grants';
import type { NotebookRecord, NoteRecord } from '../library';
import type { Service } from '../service';
import type { MailedNote } from './sharingLetters';

/** A message that begins a conversation. */
export interface NewThread {
  /** The ids of the others. */
  people: readonly number[];
  message: TMessage;
  isGroup: boolean;
  time: number;
}
/** A copy of a note by mail, with its text as it was sent: what is written there later is for nobody else. */
interface NoteCopy {
  guid: string;
  parameters: ArgsOf<typeof NoteStore.sendNoteByEmail>['parameters'];
  note: MailedNote['note'];
}
type Outgoing = ({ kind: 'thread' } & NewThread) | ({ kind: 'copy' } & NoteCopy);
type Sent = ReturnType<Service['messages']['begin']>;

const tableOf = (userID: number): string => `waiting:${userID}`;

/** Returns what has been begun with it, unless it waits. */
export function sendInName(service: Service, user: UserRecord, outgoing: Outgoing): Sent | undefined {
  const { journal } = service;
  if (!user.isUnconfirmed) return deliver(service, user, outgoing);
  const table = tableOf(user.id);
  // Each may hold a whole note.
  if (journal.table(table).size >= limitsOf(user).userMailLimitDaily) throw overLimit('User.email');
  journal.commit(() => journal.set(table, String(journal.numbers.next()), outgoing));
  return undefined;
}
function deliver(service: Service, user: UserRecord, outgoing: Outgoing): Sent | undefined {
  if (outgoing.kind === 'thread') return service.messages.begin(user, outgoing);
  const { parameters, note } = outgoing;
  const copy: MailedNote = { ...parameters, from: user.email, sent: service.now(), note };
  service.post(copy);
  return undefined;
}

/** Sends what is still true: meanwhile a share may have ended, or a note may be gone. */
export function sendWhatWaits(service: Service, user: UserRecord): void {
  const { journal, people, entities } = service;
  const waiting = [...journal.table<Outgoing>(tableOf(user.id)).values()];
  forget(service, user);
  for (const outgoing of waiting)
    if (outgoing.kind === 'copy') {
      if (entities.noteOf(outgoing.guid)) deliver(service, user, outgoing);
    } else {
      const { message } = outgoing;
      const isInvited = (id: number) =>
        !people.isUnwanted(user, people.known(id)) &&
        message.attachments!.every(({ guid }) => isShared(service, guid ?? '', id));
      const invited = outgoing.people.filter(isInvited);
      if (invited.length) deliver(service, user, { ...outgoing, people: invited, time: service.now() });
    }
}
function forget({ journal }: Service, { id }: UserRecord): void {
  const table = tableOf(id);
  journal.commit(() => {
    for (const key of [...journal.table(table).keys()]) journal.set(table, key, null);
  });
}
/**
 * For an address that its owner takes over: ends all that was given away under it before it was confirmed, perhaps by
 * somebody else. What others have shared with the address stays, and so does what was given away under a former one. Returns
 * whether there was anything.
 */
export function takeBack(service: Service, user: UserRecord): boolean {
  if (!user.isUnconfirmed) return false;
  const { journal, people, credentials } = service;
  const library = service.library(user.id);
  const desk = new Desk(library, user, user.id, people, null);
  const notes = library.table<NoteRecord>('note');
  const isMeant = (time: number) => time >= (user.movedAt ?? 0);
  return journal.commit(() => {
    let isAny = journal.table(tableOf(user.id)).size > 0;
    forget(service, user);
    // Shares outlast what was deleted for good.
    const shares = [...desk.shares()];
    for (const notebook of [...library.table<NotebookRecord>('notebook').values()]) {
      const own = shares.filter(
        ({ notebookGuid, created }) => notebookGuid === notebook.guid && isMeant(created),
      );
      if (!own.length) continue;
      desk.withdraw(notebook, own);
      isAny = true;
    }
    for (const share of [...library.table<NoteShareRecord>('noteShare').values()]) {
      if (!notes.has(share.noteGuid) || !isMeant(share.created)) continue;
      desk.unshareNote(share);
      isAny = true;
    }
    for (const note of [...notes.values()]) {
      if (!note.publicKey || !isMeant(note.published ?? note.updated)) continue;
      library.putNote({ ...note, publicKey: null });
      isAny = true;
    }
    credentials.delete(user.id);
    return disconnectGoogle(service, user.id) || isAny;
  });
}

export function isShared({ journal }: Service, guid: string, person: number): boolean {
  const owner = journal.table<number>('shared').get(guid);
  const has = (table: string, key: string) => journal.table(`${table}:${owner}`).has(key);
  // Shares outlast what was deleted for good.
  return (
    (has('notebook', guid) && has('share', `${guid}-${person}`)) ||
    (has('note', guid) && has('noteShare', `${guid}/${person}`))
  );
}
/** An invitation names only what the sender has, and has shared with all who get it. */
export function checkOffers(
  service: Service,
  user: UserRecord,
  recipients: readonly number[],
  { attachments }: TMessage,
): void {
  const own = service.people.ofUser(user).id;
  for (const { guid } of attachments ?? []) {
    const owner = service.journal.table<number>('shared').get(guid ?? '');
    const note = owner ? service.library(owner).table<NoteRecord>('note').get(guid!) : null;
    // It may also be theirs through the notebook in which it lies.
    const isTheirs =
      owner === user.id ||
      owner === -(businessOf(user)?.id ?? 0) ||
      [guid, note?.notebookGuid].some((each) => each && isShared(service, each, own));
    if (!isTheirs || !recipients.every((id) => id === own || isShared(service, guid!, id)))
      throw missing('MessageAttachment.guid', guid ?? '');
  }
}
