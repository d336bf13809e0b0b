/**
 * What people send to others. Whoever signs up can give an address that isn't theirs, so until it is confirmed all of this
 * waits, and nobody gets a letter in a stranger's name.
 */
import type { NoteStore, TMessage } from '../protocol/service';
import type { ArgsOf } from '../protocol/thrift/types';
import type { UserRecord } from './accounts';
import type { Service } from './service';
import type { MailedNote } from './sharingLetters';

/** A message that begins a conversation. */
export interface NewThread {
  /** The ids of the others. */
  people: readonly number[];
  message: TMessage;
  isGroup: boolean;
  time: number;
}
/** A copy of a note by mail. */
interface NoteCopy {
  guid: string;
  parameters: ArgsOf<typeof NoteStore.sendNoteByEmail>['parameters'];
}
type Outgoing = ({ kind: 'thread' } & NewThread) | ({ kind: 'copy' } & NoteCopy);
type Sent = ReturnType<Service['messages']['begin']>;

const tableOf = (userID: number): string => `waiting:${userID}`;

/** Returns what has been begun with it, unless it waits. */
export function sendInName(service: Service, user: UserRecord, outgoing: Outgoing): Sent | undefined {
  const { journal } = service;
  if (!user.isUnconfirmed) return deliver(service, user, outgoing);
  const table = tableOf(user.id);
  journal.commit(() => journal.set(table, String(journal.table(table).size), outgoing));
  return undefined;
}
function deliver(service: Service, user: UserRecord, outgoing: Outgoing): Sent | undefined {
  if (outgoing.kind === 'thread') return service.messages.begin(user, outgoing);
  const { title, content } = service.entities.noteOf(outgoing.guid)!;
  const copy: MailedNote = {
    ...outgoing.parameters,
    from: user.email,
    sent: service.now(),
    note: { title, content },
  };
  service.mail.push(copy);
  return undefined;
}

/** Sends what is still true: meanwhile a share may have ended, or a note may be gone. */
export function sendWhatWaits(service: Service, user: UserRecord): void {
  const { journal, people, entities } = service;
  const waiting = [...journal.table<Outgoing>(tableOf(user.id)).values()];
  dropWhatWaits(service, user.id);
  for (const outgoing of waiting)
    if (outgoing.kind === 'copy') {
      if (entities.noteOf(outgoing.guid)) deliver(service, user, outgoing);
    } else {
      const { message } = outgoing;
      const isInvited = (id: number) =>
        !people.isUnwanted(user, people.byID(id)!) &&
        message.attachments!.every(({ guid }) => isShared(service, guid ?? '', id));
      const invited = outgoing.people.filter(isInvited);
      if (invited.length) deliver(service, user, { ...outgoing, people: invited, time: service.now() });
    }
}
export function dropWhatWaits({ journal }: Service, userID: number): void {
  const table = tableOf(userID);
  journal.commit(() => {
    for (const key of [...journal.table(table).keys()]) journal.set(table, key, null);
  });
}

function isShared({ journal }: Service, guid: string, person: number): boolean {
  const owner = journal.table<number>('shared').get(guid);
  return (
    journal.table(`share:${owner}`).has(`${guid}-${person}`) ||
    journal.table(`noteShare:${owner}`).has(`${guid}/${person}`)
  );
}
