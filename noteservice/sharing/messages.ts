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
} from '../../protocol/service';
import type { UserRecord } from '../accounts/accounts';
import { hasLeft } from '../accounts/business';
import type { People } from '../accounts/people';
import { SHARD } from '../accounts/sessions';
import type { NoteShareRecord } from '../desk';
import { badData, denied, missing } from '../failures';
import type { Journal } from '../journal';
import { checkOffers, isShared, type NewThread, sendInName } from '../mail/outgoing';
import type { Service } from '../service';
import { tell } from './news';

/**
 * Kept in the journal under its number. `newest` is the number of the last message, `sent` its
 * time and `snippet` the start of its text. A thread gets these with its first message, and has 0,
 * 0 and no text until then.
 */
interface ThreadRecord {
  id: number;
  name: string;
  /**
   * Numbers of people, not of users: somebody known only by an address can take part without an
   * account. Convert with `ofUser` and `userOf` before comparing.
   */
  people: number[];
  isGroup: boolean;
  newest: number;
  sent: number;
  snippet: string;
}
type Newest = Pick<ThreadRecord, 'newest' | 'sent' | 'snippet'>;
/**
 * What one user has done with a thread. `read` and `deleted` are numbers of messages, and apply to
 * everything up to and including that message.
 */
interface ThreadState {
  read?: number;
  deleted?: number;
  /** The newest message that the user has got, if somebody whom they have blocked has written since. */
  heard?: Newest;
}
/**
 * The most events in one chunk. A client that gets a full one asks again from its
 * `chunkMaxEventId`.
 */
const MOST_EVENTS = 200;
/**
 * Each tag becomes a space, so that words of neighbouring elements don't run together:
 * "<p>Hi</p><p>Ben</p>" gives "Hi" and "Ben" with two spaces between them.
 */
export const plain = (body: string) => body.replace(/<[^<>]*>/g, ' ').trim();
/**
 * A body with nothing but tags counts as empty. It is accepted only along with an attachment.
 */
function checkBody({ body, attachments }: TMessage): void {
  if (!plain(body ?? '') && !attachments?.length) throw badData('Message.body');
}

/**
 * Threads and messages are stored once for everybody, while the news and the state of a thread are
 * kept for each user. Checks are made in the public methods. `write` then stores a message and
 * tells its readers in one commit, and `chunk` turns a user's news back into objects.
 */
export class Messages {
  private readonly service: Service;
  constructor(service: Service) {
    this.service = service;
  }
  /**
   * Read anew each time, because the service creates this object before it has a journal.
   */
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
   * The names have the form "message 12", "thread 9" or "identity 4", which `chunk` takes apart
   * again.
   */
  private tell(userID: number, ...names: string[]): void {
    tell(this.journal, userID, ...names);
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
      // Only new events are counted. The 201st ends the loop before `chunkMaxEventId` moves on to
      // it, so the next chunk begins with it.
      if (count++ === MOST_EVENTS) break;
      const [kind, id = ''] = name.split(' ');
      // Both tables are asked for the ID, but only the result that fits the kind is used below.
      const [message, thread] = [this.messages.get(id), this.threads.get(id)];
      // A damaged line may have cost one of them.
      if (kind === 'message') chunk.messages.push(...(message ? [this.withOffers(user, message)] : []));
      else if (kind === 'thread') chunk.threads.push(...(thread ? [this.show(user, thread)] : []));
      else
        chunk.identities.push({
          ...this.people.toService(this.people.known(Number(id)), user),
          eventId: event,
        });
      // This moves on even when the object was missing. Otherwise a client would ask for the same
      // event forever.
      chunk.chunkMaxEventId = event;
    }
    return chunk;
  }
  /**
   * Removes the store's address from offers whose share has ended, since nobody can join them any more, and says which notes
   * the user has accepted.
   */
  private withOffers(user: UserRecord, message: TMessage): TMessage {
    const { attachments, senderId } = message;
    // Shares are kept by person, so the user's number wouldn't find them.
    const own = this.people.ofUser(user).id;
    // Senders see their own offers unchanged, as do readers of a message without attachments.
    if (!attachments?.length || senderId === user.id) return message;
    const shared = this.journal.table<number>('shared');
    // The order counts: `hasLeft` needs the number from `shared`, which is looked up only once
    // `isShared` has agreed.
    const isOpen = (guid?: string | null) =>
      isShared(this.service, guid ?? '', own) && !hasLeft(user, shared.get(guid!)!);
    const isAccepted = (guid?: string | null) => {
      const shares = this.journal.table<NoteShareRecord>(`noteShare:${shared.get(guid!)}`);
      return shares.get(`${guid}/${own}`)?.joined !== undefined;
    };
    // A copy, so that the stored message keeps its address. The state of each share is looked up
    // again whenever the message is delivered.
    return {
      ...message,
      attachments: attachments.map((each) => ({
        ...each,
        ...(!isOpen(each.guid) && { noteStoreUrl: null }),
        isAccepted: isAccepted(each.guid),
      })),
    };
  }
  private show(user: UserRecord, thread: ThreadRecord): TUserThread {
    // Without `heard` the reader sees the thread as it is. With it they see its last message from
    // before the blocked person wrote, with the snippet, number and time of that one.
    const { read, deleted, heard = thread } = this.state(user.id, thread.id);
    return {
      messageThread: {
        id: thread.id,
        name: thread.name,
        snippet: heard.snippet,
        groupThread: thread.isGroup,
        participantIds: thread.people,
        threadMaxMessageId: heard.newest,
        lastMessageSentAt: heard.sent,
      },
      ...(read && { lastReadMessageId: read }),
      ...(deleted && { maxDeletedMessageId: deleted }),
    };
  }
  private state(userID: number, threadID: number): ThreadState {
    return this.journal.table<ThreadState>(`threads:${userID}`).get(String(threadID)) ?? {};
  }
  /** A device that was away may report an old position after another device has gone further. */
  private mark(user: UserRecord, threadID: number, kind: 'read' | 'deleted', messageID: number): void {
    // Called only for its check: it throws for a thread that the user isn't part of, before
    // anything is written.
    this.thread(user, threadID);
    this.journal.commit(() => {
      const state = this.state(user.id, threadID);
      // If 40 is stored and a device reports 35, 40 stays; a report of 45 replaces it. The two
      // kinds don't affect each other.
      const next = { ...state, [kind]: Math.max(state[kind] ?? 0, messageID) };
      this.journal.set(`threads:${user.id}`, String(threadID), next);
      // The user's other devices learn of the new position by getting the thread again.
      this.tell(user.id, `thread ${threadID}`);
    });
  }
  readonly markRead = (user: UserRecord, threadID: number, read: number) =>
    this.mark(user, threadID, 'read', read);
  readonly markDeleted = (user: UserRecord, threadID: number, deleted: number) =>
    this.mark(user, threadID, 'deleted', deleted);

  /** Only confirmed participants can see a thread. */
  private isPart(user: UserRecord, thread: ThreadRecord | undefined): thread is ThreadRecord {
    // Accepts undefined too, so that callers can pass on what a table gave them. After a true
    // result the compiler knows that there is a thread.
    return thread !== undefined && !user.isUnconfirmed && thread.people.includes(this.people.ofUser(user).id);
  }
  private thread(user: UserRecord, id: number): ThreadRecord {
    const thread = this.threads.get(String(id));
    // A thread of others gives the same error as one that doesn't exist, so the answer doesn't
    // reveal which numbers are in use.
    if (!this.isPart(user, thread)) throw missing('MessageThread.id', String(id));
    return thread;
  }
  /** Call it when an address was confirmed: what was written to it before is new to the user now. */
  tellAll(user: UserRecord): void {
    this.journal.commit(() => {
      for (const thread of this.threads.values()) {
        if (!this.isPart(user, thread)) continue;
        // Messages of people whom the user has blocked are left out here, as they are in `write`.
        const messages = [...this.messages.values()].filter(
          ({ messageThreadId, senderId }) =>
            messageThreadId === thread.id && !this.people.isBlocked(user.id, senderId!),
        );
        // News is delivered in this order, so a client knows the participants before it gets their
        // messages, even when the list is split into several chunks.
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
    const refused: TContact[] = [];
    const reasons: number[] = [];
    const found: string[] = [];
    // The loop doesn't stop at the first bad contact, so that the error can name all of them.
    // `refused` and `reasons` have the same order: the first reason belongs to the first contact.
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
    // Since any refused contact has thrown above, this happens only when no contacts were given.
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
    // Several contacts may lead to the same person, who must be in the thread only once.
    const people = [...new Set(addresses.map((email) => this.people.ofEmail(email).id))];
    checkOffers(this.service, user, people, message);
    return sendInName(this.service, user, { kind: 'thread', people, message, isGroup, time }) ?? {};
  }
  /**
   * Makes no checks of its own. The recipients, the body and the offers must have been checked
   * before, as `create` does.
   */
  begin(user: UserRecord, { people: others, message, isGroup, time }: NewThread) {
    // The outer commit holds the thread and its first message together, so that no thread is left
    // without one if the writing fails.
    return this.journal.commit(() => {
      const id = this.journal.numbers.next();
      // The sender comes first, and is still there only once if they also wrote to themselves.
      const people = [...new Set([this.people.ofUser(user).id, ...others])];
      const thread = { id, name: '', people, isGroup, newest: 0, sent: 0, snippet: '' };
      this.journal.set('threads', String(id), thread);
      return { messageThreadId: id, messageId: this.write(user, thread, message, time).id! };
    });
  }
  send(user: UserRecord, given: TMessage, time = this.service.now()): TMessage {
    const thread = this.thread(user, given.messageThreadId ?? 0);
    checkBody(given);
    checkOffers(this.service, user, thread.people, given);
    return this.write(user, thread, given, time);
  }
  /**
   * The caller must have checked the body, the offers and the sender's place in the thread.
   */
  private write(user: UserRecord, thread: ThreadRecord, given: TMessage, time: number): TMessage {
    const body = given.body ?? '';
    const { noteStoreUrl, webApiUrlPrefix } = this.service.accounts.urls();
    return this.journal.commit(() => {
      const id = this.journal.numbers.next();
      // Times rise strictly within a thread, even if the clock goes back: after a message sent at
      // 1000, one at 990 gets 1001.
      const sentAt = Math.max(time, thread.sent + 1);
      // In attachments the shard and the two addresses follow the given fields, and so replace
      // whatever the client sent for them. The user's number comes before, and is only a default.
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
      // This stores a new record and leaves `thread` as it was, which `keepUp` relies on below.
      this.journal.set('threads', String(thread.id), { ...thread, newest: id, sent: sentAt, snippet });
      for (const person of thread.people) {
        const reader = this.people.userOf(this.people.known(person));
        // A participant without an account has no list of news. `tellAll` makes up for that when
        // the address is confirmed.
        if (!reader) continue;
        const isBlocked = this.people.isBlocked(reader.id, user.id);
        // Senders have read their own message, so their position moves to it.
        this.keepUp(reader, thread, isBlocked, reader.id === user.id ? id : undefined);
        if (isBlocked) continue;
        const known = this.journal.table(`events:${reader.id}`);
        // Participants already in the reader's list aren't announced again with every message.
        const unknown = thread.people.map((one) => `identity ${one}`).filter((name) => !known.has(name));
        this.tell(reader.id, ...unknown, `message ${id}`, `thread ${thread.id}`);
      }
      return message;
    });
  }
  /** Notes what a new message means for one of its readers. `thread` is as it was before. */
  private keepUp(reader: UserRecord, thread: ThreadRecord, isBlocked: boolean, read?: number): void {
    // `heard` is taken out of the state, and goes back in only if the writer is blocked. A message
    // from anybody else therefore ends the old view.
    const { heard, ...state } = this.state(reader.id, thread.id);
    if (!heard && !isBlocked && !read) return;
    // Say that the last message was 10, and a blocked person writes 11 and 12. The first stores 10
    // from the thread, the second keeps 10 from `heard`. When somebody else writes 13, the reader
    // sees the thread up to 13.
    const { newest, sent, snippet } = heard ?? thread;
    const next: ThreadState = {
      ...state,
      ...(read && { read }),
      ...(isBlocked && { heard: { newest, sent, snippet } }),
    };
    this.journal.set(`threads:${reader.id}`, String(thread.id), next);
  }
  block(user: UserRecord, other: number, isBlocked: boolean): void {
    // `other` is the number of a user, while the news and the check need that of the person.
    const account = this.people.user(other);
    const person = account && this.people.ofUser(account).id;
    // The answer names the person, and numbers can be guessed.
    if (!person || !(this.people.knows(user, person) || this.people.isBlocked(user.id, other)))
      throw missing('User.id', String(other));
    this.journal.commit(() => {
      this.people.setBlocked(user.id, other, isBlocked);
      // Only the user who blocks is told. The other person gets no news of it.
      this.tell(user.id, `identity ${person}`);
    });
  }

  // ------------------------------------------------------------------------------------------ reading

  threadsOf(user: UserRecord): { threads: TUserThread[]; identities: ReturnType<People['toService']>[] } {
    const threads = [...this.threads.values()].filter((thread) => this.isPart(user, thread));
    // Somebody who takes part in several threads is listed once.
    const people = new Set(threads.flatMap((thread) => thread.people));
    return {
      threads: threads.map((thread) => this.show(user, thread)),
      identities: [...people].map((id) => this.people.toService(this.people.known(id), user)),
    };
  }
  /** Whether the user has got the message, and hasn't deleted it. */
  private has(user: UserRecord, { id, messageThreadId = 0 }: TMessage): boolean {
    const { deleted = 0 } = this.state(user.id, messageThreadId!);
    // With `deleted` at 20, message 20 is gone and 21 is still there. Messages of a blocked sender
    // never entered the user's news, so they aren't found either.
    return id! > deleted && this.journal.table(`events:${user.id}`).has(`message ${id}`);
  }
  /** Finds messages, the newest first. They must contain every word of the query, but none that follows a hyphen. */
  find(user: UserRecord, query: string): TMessage[] {
    // A term is a word or a quoted phrase, whose closing quote may be missing, and a star at its
    // end is dropped. The query boat* -"red oar" gives "boat", which is wanted, and "red oar",
    // which is not.
    const terms = [...query.toLowerCase().matchAll(/(-?)(?:"([^"]*)"?|([^\s"]+))/g)].map(
      ([, not, phrase, word]) => ({ text: (phrase ?? word ?? '').replace(/\*$/, ''), isWanted: !not }),
    );
    // Messages are stored in the order in which they were written, so turning the result round
    // puts the newest first.
    return [...this.messages.values()]
      .filter((message) => {
        const { messageThreadId, body } = message;
        if (!this.isPart(user, this.threads.get(String(messageThreadId))) || !this.has(user, message))
          return false;
        const text = plain(body ?? '').toLowerCase();
        // Terms match inside words too: "boat" finds "boats". A query without terms finds every
        // message that the user has.
        return terms.every((term) => text.includes(term.text) === term.isWanted);
      })
      .reverse();
  }
}
