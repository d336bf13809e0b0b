/**
 * Conversations. Each user has a numbered list of what is new to them. Every object is in it once, with its newest
 * number.
 */
import {
  QDRSInvalidContactReason,
  QDRSInvalidContactsException,
  type TContact,
  type TIdentity,
  type TMessage,
  type TMessageSyncChunk,
  type TUserThread,
} from '../protocol/service';
import { SHARD, type UserRecord } from './accounts';
import { badData, denied, missing } from './failures';
import type { Journal } from './journal';
import { checkOffers, type NewThread, sendInName } from './outgoing';
import type { People } from './people';
import type { Service } from './service';

/**
 * `people` holds person ids, not user ids, so that somebody without an account can take part.
 * `newest` and `sent` are the id and time of the last message; both are 0 only until `write`
 * stores the first one.
 */
interface ThreadRecord {
  id: number;
  name: string;
  people: number[];
  isGroup: boolean;
  newest: number;
  sent: number;
  snippet: string;
}
/**
 * One user's own position in a thread, as message ids. An absent field means that nothing was read
 * or deleted yet.
 */
interface ThreadState {
  read?: number;
  deleted?: number;
}
/**
 * Markup counts too, since the length is taken before tags are removed: 2048 characters pass and
 * 2049 don't.
 */
const LONGEST_BODY = 2048;
const MOST_EVENTS = 200;
/**
 * A tag becomes a space so that words on both sides stay apart: `a<br>b` gives “a b”. Entities
 * stay as they are.
 */
const plain = (body: string) => body.replace(/<[^>]*>/g, ' ').trim();
/**
 * A body made of nothing but tags counts as empty and passes only with an attachment.
 */
function checkBody({ body, attachments }: TMessage): void {
  const text = body ?? '';
  if (text.length > LONGEST_BODY || !(plain(text) || attachments?.length)) throw badData('Message.body');
}

/**
 * New conversations go from `create` through `sendInName` to `begin`, replies through `send`, and
 * both end in `write`, which stores the message, updates the thread and tells each participant who
 * has an account. `chunk` later reads what was told. Two kinds of number meet here: `events:` and
 * `threads:` tables are keyed by user id, while threads and “identity” events name person ids.
 * Mixing them up would reach the wrong people.
 */
export class Messages {
  private readonly service: Service;
  constructor(service: Service) {
    this.service = service;
  }
  private get journal(): Journal {
    return this.service.journal;
  }
  private get people(): People {
    return this.service.people;
  }
  private get threads(): ReadonlyMap<string, ThreadRecord> {
    return this.journal.table<ThreadRecord>('threads');
  }
  private get messages(): ReadonlyMap<string, TMessage> {
    return this.journal.table<TMessage>('messages');
  }

  // ------------------------------------------------------------------------------------------ what is new

  newest(userID: number): number {
    return this.journal.table<number>('events').get(String(userID)) ?? 0;
  }
  /**
   * Names are a kind and an id, such as “message 12”, which `chunk` splits again. Callers do this
   * within the commit that changes the object itself.
   */
  private tell(userID: number, ...names: string[]): void {
    for (const name of names) {
      const event = this.journal.numbers.after(`events:${userID}`, this.newest(userID));
      this.journal.set('events', String(userID), event);
      // A map leaves an existing key in its place when its value changes. Removing it first moves
      // it to the end: with A at 1 and B at 2, telling A again gives B at 2 and A at 3. `chunk`
      // needs that order, because it stops at its limit and reports the last number it saw.
      this.journal.set(`events:${userID}`, name, null);
      this.journal.set(`events:${userID}`, name, event);
    }
  }
  /** If there is nothing new, the result has the number that was asked for. */
  chunk(user: UserRecord, after: number): TMessageSyncChunk {
    const chunk = {
      chunkMaxEventId: after,
      messages: [] as TMessage[],
      identities: [] as TIdentity[],
      threads: [] as TUserThread[],
    };
    let count = 0;
    // Events are added at the end, so they are in order.
    for (const [name, event] of this.journal.table<number>(`events:${user.id}`)) {
      if (event <= after) continue;
      // The 201st new event ends the loop before its number is recorded, so the next request,
      // which starts from `chunkMaxEventId`, begins with it.
      if (count++ === MOST_EVENTS) break;
      const [kind, id = ''] = name.split(' ');
      // Messages and threads are numbered separately, so both lookups may find something. Only the
      // one that fits `kind` is used.
      const [message, thread] = [this.messages.get(id), this.threads.get(id)];
      // A damaged line may have cost one of them.
      if (kind === 'message') chunk.messages.push(...(message ? [message] : []));
      else if (kind === 'thread') chunk.threads.push(...(thread ? [this.show(user, thread)] : []));
      else
        chunk.identities.push({
          ...this.people.toService(this.people.known(Number(id)), user),
          eventId: event,
        });
      // This also moves past an event whose object is gone; otherwise a client could ask for the
      // same number again and again.
      chunk.chunkMaxEventId = event;
    }
    return chunk;
  }
  private show(user: UserRecord, thread: ThreadRecord): TUserThread {
    const { read, deleted } = this.state(user.id, thread.id);
    return {
      messageThread: {
        id: thread.id,
        name: thread.name,
        snippet: thread.snippet,
        groupThread: thread.isGroup,
        participantIds: thread.people,
        threadMaxMessageId: thread.newest,
        lastMessageSentAt: thread.sent,
      },
      ...(read && { lastReadMessageId: read }),
      ...(deleted && { maxDeletedMessageId: deleted }),
    };
  }
  private state(userID: number, threadID: number): ThreadState {
    return this.journal.table<ThreadState>(`threads:${userID}`).get(String(threadID)) ?? {};
  }
  /** A device that was away may report an old position after another device has gone further. */
  private mark(user: UserRecord, threadID: number, kind: keyof ThreadState, messageID: number): void {
    // Called for its error: nobody can store a position in a thread that they can't see.
    this.thread(user, threadID);
    this.journal.commit(() => {
      const state = this.state(user.id, threadID);
      // With 9 stored, a report of 5 leaves 9. The thread is told even then, so the device that
      // lags behind receives the further position.
      const next = { ...state, [kind]: Math.max(state[kind] ?? 0, messageID) };
      this.journal.set(`threads:${user.id}`, String(threadID), next);
      this.tell(user.id, `thread ${threadID}`);
    });
  }
  readonly markRead = (user: UserRecord, threadID: number, read: number) =>
    this.mark(user, threadID, 'read', read);
  readonly markDeleted = (user: UserRecord, threadID: number, deleted: number) =>
    this.mark(user, threadID, 'deleted', deleted);

  /** Only confirmed participants can see a thread. */
  private isPart(user: UserRecord, thread: ThreadRecord | undefined): thread is ThreadRecord {
    return thread !== undefined && !user.isUnconfirmed && thread.people.includes(this.people.ofUser(user).id);
  }
  /**
   * A thread that doesn't exist and one that the user has no part in give the same error, so the
   * answer doesn't reveal which it was.
   */
  private thread(user: UserRecord, id: number): ThreadRecord {
    const thread = this.threads.get(String(id));
    if (!this.isPart(user, thread)) throw missing('MessageThread.id', String(id));
    return thread;
  }
  /** Call it when an address was confirmed: what was written to it before is new to the user now. */
  tellAll(user: UserRecord): void {
    this.journal.commit(() => {
      for (const thread of this.threads.values()) {
        if (!this.isPart(user, thread)) continue;
        const messages = [...this.messages.values()].filter((one) => one.messageThreadId === thread.id);
        // Somebody who is in several of these threads is told again for each, and so ends up in
        // the list once, at the place of the last.
        const names = [
          ...thread.people.map((person) => `identity ${person}`),
          ...messages.map(({ id }) => `message ${id}`),
        ];
        this.tell(user.id, ...names, `thread ${thread.id}`);
      }
    });
  }

  // ------------------------------------------------------------------------------------------ writing

  /** The addresses of these people. Throws an error with those who can't be reached or don't want to be. */
  checkRecipients(user: UserRecord, contacts: readonly TContact[]): string[] {
    // `refused` and `reasons` run in parallel: the reason at an index belongs to the contact at
    // the same index. All contacts are looked at before anything is thrown, so the caller learns
    // of every refusal at once.
    const refused: TContact[] = [];
    const reasons: number[] = [];
    const found: string[] = [];
    for (const contact of contacts) {
      const email = this.people.addressOf(contact, user);
      if (email !== null && !this.people.isUnwanted(user, { email })) {
        found.push(email);
        continue;
      }
      refused.push(contact);
      const { BAD_ADDRESS, NO_CONNECTION } = QDRSInvalidContactReason;
      reasons.push(email === null ? BAD_ADDRESS : NO_CONNECTION);
    }
    if (refused.length)
      throw new QDRSInvalidContactsException({ contacts: refused, parameter: 'contacts', reasons });
    // Each contact lands in one of the two lists, so this is reached only if no contacts were
    // given.
    if (found.length === 0) throw badData('MessageThread.participants');
    return found;
  }
  /** Without a result, the message waits until the user has confirmed their address. */
  create(
    user: UserRecord,
    contacts: readonly TContact[],
    message: TMessage,
    isGroup: boolean,
    time = this.service.now(),
  ): { messageThreadId?: number; messageId?: number } {
    // Invitations may wait. Who wants to talk is asked to confirm the address first.
    if (user.isUnconfirmed && !message.attachments?.length) throw denied('User.email');
    checkBody(message);
    const addresses = this.checkRecipients(user, contacts);
    // Two contacts may lead to the same person, who must be in the thread once.
    const people = [...new Set(addresses.map((email) => this.people.ofEmail(email).id))];
    // Checked before the message may be put aside, so a wrong offer fails at once and not at
    // confirmation. What waits has its shares checked again when it is sent.
    checkOffers(this.service, user, people, message);
    return sendInName(this.service, user, { kind: 'thread', people, message, isGroup, time }) ?? {};
  }
  begin(user: UserRecord, { people: others, message, isGroup, time }: NewThread) {
    return this.journal.commit(() => {
      const id = this.journal.numbers.forRecord('threads');
      // The sender comes first, and the set drops them from the others if they wrote to themselves
      // as well: sender 4 with others 4 and 9 gives 4 and 9.
      const people = [...new Set([this.people.ofUser(user).id, ...others])];
      const thread = { id, name: '', people, isGroup, newest: 0, sent: 0, snippet: '' };
      this.journal.set('threads', String(id), thread);
      return { messageThreadId: id, messageId: this.write(user, thread, message, time).id! };
    });
  }
  send(user: UserRecord, given: TMessage, time = this.service.now()): TMessage {
    const thread = this.thread(user, given.messageThreadId ?? 0);
    checkBody(given);
    // The offer has to be shared with everybody in the thread as it is now, not just with those it
    // began with. The sender is in this list too, and `checkOffers` lets them pass.
    checkOffers(this.service, user, thread.people, given);
    return this.write(user, thread, given, time);
  }
  private write(user: UserRecord, thread: ThreadRecord, given: TMessage, time: number): TMessage {
    const body = given.body ?? '';
    const { noteStoreUrl, webApiUrlPrefix } = this.service.accounts.urls();
    return this.journal.commit(() => {
      const id = this.journal.numbers.forRecord('messages');
      // Times rise strictly within a thread, even if two messages come in the same millisecond or
      // the clock goes back: after one at 1000, another at 1000 is stored as 1001.
      const sentAt = Math.max(time, thread.sent + 1);
      // Built field by field, so an id, sender or time in what was given has no effect. An
      // attachment may name its own `userId`, which replaces the sender's, but the shard and the
      // addresses come after the spread and replace what it brought.
      const message: TMessage = {
        id,
        body,
        sentAt,
        senderId: user.id,
        messageThreadId: thread.id,
        reshareMessage: false,
        ...(given.attachments?.length && {
          attachments: given.attachments.map((attachment) => ({
            userId: user.id,
            ...attachment,
            shardId: SHARD,
            noteStoreUrl,
            webApiUrlPrefix,
          })),
        }),
      };
      this.journal.set('messages', String(id), message);
      const snippet = plain(body).slice(0, 160);
      this.journal.set('threads', String(thread.id), { ...thread, newest: id, sent: sentAt, snippet });
      for (const person of thread.people) {
        const reader = this.people.userOf(this.people.known(person));
        // People without an account have no list to add to. `tellAll` makes up for it once they
        // have confirmed their address.
        if (!reader) continue;
        // Writers have read their own message. The spread keeps what they have deleted.
        if (reader.id === user.id)
          this.journal.set(`threads:${user.id}`, String(thread.id), {
            ...this.state(user.id, thread.id),
            read: id,
          });
        const known = this.journal.table(`events:${reader.id}`);
        // Participants are told to a reader only if they aren't in the reader's list yet;
        // otherwise each message would send all of them again.
        const unknown = thread.people.map((one) => `identity ${one}`).filter((name) => !known.has(name));
        this.tell(reader.id, ...unknown, `message ${id}`, `thread ${thread.id}`);
      }
      return message;
    });
  }
  /**
   * `other` is a user id, but the event names the person. Somebody already blocked is accepted
   * even if the user no longer knows them, so that a block can be lifted. Only the caller's own
   * list changes.
   */
  block(user: UserRecord, other: number, isBlocked: boolean): void {
    const account = this.people.user(other);
    const person = account && this.people.ofUser(account).id;
    // The answer names the person, and numbers can be guessed.
    if (!person || !(this.people.knows(user, person) || this.people.isBlocked(user.id, other)))
      throw missing('User.id', String(other));
    this.journal.commit(() => {
      this.people.setBlocked(user.id, other, isBlocked);
      this.tell(user.id, `identity ${person}`);
    });
  }

  // ------------------------------------------------------------------------------------------ reading

  threadsOf(user: UserRecord): { threads: TUserThread[]; identities: ReturnType<People['toService']>[] } {
    const threads = [...this.threads.values()].filter((thread) => this.isPart(user, thread));
    // Somebody in several threads appears among the identities once.
    const people = new Set(threads.flatMap((thread) => thread.people));
    return {
      threads: threads.map((thread) => this.show(user, thread)),
      identities: [...people].map((id) => this.people.toService(this.people.known(id), user)),
    };
  }
  /** Finds messages, the newest first. They must contain every word of the query, but none that follows a hyphen. */
  find(user: UserRecord, query: string): TMessage[] {
    // For example, `ferry -"last call" tick*` wants “ferry” and “tick” and refuses “last call”. A
    // quotation that isn't closed runs to the end of the query, and an empty query has no terms,
    // so it finds everything the user can see.
    const terms = [...query.toLowerCase().matchAll(/(-?)(?:"([^"]*)"?|([^\s"]+))/g)].map(
      ([, not, phrase, word]) => ({ text: (phrase ?? word ?? '').replace(/\*$/, ''), isWanted: !not }),
    );
    return [...this.messages.values()]
      .filter(({ messageThreadId, body }) => {
        if (!this.isPart(user, this.threads.get(String(messageThreadId)))) return false;
        const text = plain(body ?? '').toLowerCase();
        // Terms match anywhere, also within a word: “tick” finds “ticket”.
        return terms.every((term) => text.includes(term.text) === term.isWanted);
      })
      .reverse();
  }
}
