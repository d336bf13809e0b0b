/**
 * Message threads. The work chat doesn't show all messages, so a thread has separate markers for all and for the shown
 * ones.
 */
import { InvalidOperationError } from '../../core/errors';
import { logger } from '../../core/logger';
import { md5 } from '../../core/md5';
import { type Trace, traceAsync } from '../../core/trace';
import type { TContact, TMessage, TUserThread } from '../../protocol/service';
import { CoreEntityTypes } from '../contracts/constants';
import type { NodeChange, NodeRecord, NodeRef, RemoteCommand } from '../contracts/graph';
import { PROFILE_SOURCE } from '../model/types/people';
import { connectAsUser } from './contexts';
import {
  MessageConverter,
  messageFromService,
  storeSent,
  supportedForWorkChat,
  threadID,
  validateAndCreateMessageBody,
} from './message';
import { addNewIdentity, contactsOf } from './people';
import { convertProfileGuidFromService } from './profileIds';
import { edge, nodeFromService, port, profileRef } from './shared';
import type { ConverterParams, NodeConverter } from './types';

const { Thread } = CoreEntityTypes;
const threadRef = (id: string) => ({ id, type: Thread });
/**
 * Cuts the prefix by length, so 'Thread:42' gives 42. Text that isn't a number after it gives NaN.
 */
const toService = (id: string): number => Number(id.slice('Thread:'.length));
/**
 * The loose comparison catches undefined as well as null, but lets the id 0 through.
 */
const messageID = (id: number | null | undefined): string | null =>
  id == null ? null : MessageConverter.convertGuidFromService(String(id));
/**
 * Gives NaN for an id without a number in it. Callers rely on that: they test with
 * Number.isFinite, or use comparisons that are false for NaN.
 */
const messageNumber = (id: string): number => Number(MessageConverter.convertGuidToService(id));
const isShown = (message: TMessage): boolean =>
  supportedForWorkChat(Boolean(message.attachments?.length), message.sentAt);

/**
 * What one batch of messages says about one thread. maxWorkChatMessage stays null, and
 * supportedMessages empty, when the batch has no shown message for it.
 */
interface Newest {
  maxMessage: TMessage;
  maxWorkChatMessage: TMessage | null;
  supportedMessages: TMessage[];
}
/**
 * Goes through the batch once and sorts it by thread; messages without a thread id are skipped.
 * The messages may come in any order, as the times decide.
 */
export function getMaxSupportedMessageForThread(messages: readonly TMessage[]): Map<number, Newest> {
  const threads = new Map<number, Newest>();
  // On equal times the later one in the list wins, and a missing time counts as 0. Times 5, 9 and
  // 9 give the third message.
  const isLater = (a: TMessage, b: TMessage | null) => !b || (a.sentAt ?? 0) >= (b.sentAt ?? 0);
  for (const message of messages) {
    if (!message.messageThreadId) continue;
    let newest = threads.get(message.messageThreadId);
    if (!newest) {
      newest = { maxMessage: message, maxWorkChatMessage: null, supportedMessages: [] };
      threads.set(message.messageThreadId, newest);
    }
    if (isLater(message, newest.maxMessage)) newest.maxMessage = message;
    // A message that isn't shown has already counted for maxMessage above, but must not reach the
    // markers for shown ones.
    if (!isShown(message)) continue;
    if (isLater(message, newest.maxWorkChatMessage)) newest.maxWorkChatMessage = message;
    newest.supportedMessages.push(message);
  }
  return threads;
}

/**
 * The fields with internal_ count all messages, the others just the shown ones. The optional ones
 * are left out when the batch says nothing about them.
 */
interface Markers {
  internal_maxMessageID: string | null;
  maxMessageID?: string | null;
  lastMessageSentAt?: number;
  maxReadMessageID?: string | null;
  internal_maxReadMessageID?: string | null;
}
/**
 * Turns the newest messages into markers. With newest 12 and shown 10, an own message gives 10 for
 * both shown markers and 12 for both internal ones. If nothing is shown, the result holds
 * internal_maxMessageID alone, so no shown marker is overwritten with null.
 */
export function populateThreadMaxMessageFields(
  newest: TMessage,
  shown: TMessage | null | undefined,
  isOwn: boolean,
): Markers {
  const internal_maxMessageID = messageID(newest.id);
  if (!shown) return { internal_maxMessageID };
  const maxMessageID = messageID(shown.id);
  return {
    internal_maxMessageID,
    maxMessageID,
    lastMessageSentAt: shown.sentAt ?? 0,
    // The author of a message has read all earlier ones.
    ...(isOwn && { maxReadMessageID: maxMessageID, internal_maxReadMessageID: internal_maxMessageID }),
  };
}

/**
 * Translates the read position among all messages into one among the shown ones. The message that
 * was read last may itself not be shown, and then the nearest earlier shown one has to stand for
 * it.
 */
export function getMaxReadWorkChatMessageID(
  newestID: string | null = null,
  newestShownID: string | null = null,
  read: NodeRecord<'Message'> | null = null,
  present: string | null = null,
  shown: readonly TMessage[] = [],
): string | null {
  // Null also covers a read message that isn't in the graph yet. updateMessageMaxForThreads then
  // leaves the stored marker alone, while convertFromService stores the null.
  if (!read || !newestID) return null;
  // Whoever has read the newest message of all has read the newest shown one too, whether or not
  // the two are the same.
  if (read.id === newestID) return newestShownID;
  const { hasAttachments, created } = read.NodeFields;
  if (supportedForWorkChat(hasAttachments, created)) return read.id;
  let best: TMessage | null = null;
  // Picks the latest shown message sent no later than the one that was read. If that was created
  // at 50 and the shown ones were sent at 30, 45 and 60, the one from 45 wins. Messages without a
  // time are passed over.
  for (const message of shown)
    if (message.sentAt && message.sentAt <= created && message.sentAt > (best?.sentAt ?? 0)) best = message;
  // With no earlier shown message in the list, the present marker stays. convertFromService passes
  // no list, so it ends here when the read message is neither the newest nor shown.
  return best ? messageID(best.id) : present;
}

/**
 * Lower case and sorting make the key independent of spelling and order. The sorting is by text:
 * the ids 7 and 12 give '12;7' either way round.
 */
const participantsKey = (contacts: readonly TContact[]): string =>
  contacts
    .map(({ id }) => (id ?? '').toLowerCase())
    .sort()
    .join(';');
/** Marks threads with an unknown participant, which are never taken for duplicates of others. */
const UNKNOWN = '?';
export async function getInternalParticipantsListID(
  trc: Trace,
  params: ConverterParams,
  profileIDs: readonly string[],
  emails: readonly string[] = [],
): Promise<string> {
  const { contacts, unresolved } = await contactsOf(trc, params, { profileIDs, emails });
  // The user can be listed by id or by email, so both are taken out. The key then equals the one
  // that createThread makes from the recipients, who are given without the user.
  const own = new Set([String(params.personalUserId), params.personalProfile?.NodeFields.email]);
  const key = participantsKey(contacts.filter(({ id }) => !own.has(id ?? '')));
  return unresolved > 0 ? `${UNKNOWN}${key}` : key;
}

const participantIDs = (thread: TUserThread): string[] =>
  (thread.messageThread?.participantIds ?? []).map((id) =>
    convertProfileGuidFromService(PROFILE_SOURCE.Identity, id),
  );
/**
 * Builds the node from the record alone. The last five fields are placeholders, which
 * convertFromService replaces where it can, because they depend on the stored node or on looking
 * up the participants.
 */
export function threadFromService(record: TUserThread): NodeRecord {
  const thread = record.messageThread ?? {};
  const ref = threadRef(threadID(thread.id ?? 0));
  const participants = (thread.participantIds ?? []).map((id) =>
    edge(ref, 'participants', profileRef(id, PROFILE_SOURCE.Identity), null),
  );
  return nodeFromService(
    ref,
    {
      label: thread.name,
      NodeFields: {
        snippet: thread.snippet ?? '',
        groupThread: thread.groupThread ?? false,
        internal_maxReadMessageID: messageID(record.lastReadMessageId),
        internal_maxMessageID: messageID(thread.threadMaxMessageId),
        maxDeletedMessageID: messageID(record.maxDeletedMessageId),
        lastMessageSentAt: 0,
        maxMessageID: null,
        maxReadMessageID: null,
        internal_participantsID: '',
      },
    },
    {},
    { participants: port(...participants), messages: {} },
  );
}
const messageNode = (trc: Trace, { graphTransaction }: ConverterParams, id: unknown) =>
  id ? graphTransaction.getNode(trc, null, { id: id as string, type: CoreEntityTypes.Message }) : null;

/**
 * Stores a thread, or removes it if all its messages are deleted. The result is true just for a
 * thread that wasn't stored before.
 */
async function convertFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  record: TUserThread,
): Promise<boolean> {
  const tx = params.graphTransaction;
  const node = threadFromService(record);
  const fields = node.NodeFields;
  // Must be read before the node is replaced: it supplies the shown markers, which the record
  // lacks, and tells whether the thread is new.
  const stored = await tx.getNode(trc, null, threadRef(node.id));
  fields.internal_participantsID = await getInternalParticipantsListID(trc, params, participantIDs(record));
  fields.lastMessageSentAt =
    record.messageThread?.lastMessageSentAt ?? stored?.NodeFields.lastMessageSentAt ?? 0;
  // Keeps the shown marker as it was. updateMessageMaxForThreads moves it when the messages
  // themselves are handled.
  if (fields.internal_maxMessageID) fields.maxMessageID = stored?.NodeFields.maxMessageID ?? null;
  if (fields.internal_maxReadMessageID)
    fields.maxReadMessageID = getMaxReadWorkChatMessageID(
      fields.internal_maxMessageID as string | null,
      fields.maxMessageID as string | null,
      await messageNode(trc, params, fields.internal_maxReadMessageID),
      stored?.NodeFields.maxReadMessageID ?? null,
    );
  const { threadMaxMessageId: newest } = record.messageThread ?? {};
  // With messages deleted up to 40, a thread whose newest is 40 goes. If the newest is 41, the
  // thread stays and just the messages up to 40 are removed below. A thread without a newest
  // message isn't taken for deleted.
  if (newest && (record.maxDeletedMessageId ?? 0) >= newest) {
    // The thread was deleted, here or on another device. The next message brings it back.
    if (stored) await tx.deleteNode(trc, syncContext, node);
    return false;
  }
  await tx.replaceNodeAndEdges(trc, syncContext, node);
  if (record.maxDeletedMessageId)
    await forgetMessages(trc, params, syncContext, node, record.maxDeletedMessageId);
  return !stored;
}
/** A new message brings back a deleted thread, but not what was in it before. */
async function forgetMessages(
  trc: Trace,
  { graphTransaction: tx }: ConverterParams,
  syncContext: string,
  thread: NodeRef,
  upTo: number,
): Promise<void> {
  const { messages = {} } = (await tx.getNode(trc, null, thread))?.outputs ?? {};
  // A message whose id has no number compares as false and stays.
  for (const { dstID, dstType } of Object.values(messages))
    if (messageNumber(dstID) <= upTo) await tx.deleteNode(trc, syncContext, { id: dstID, type: dstType });
}

/**
 * Moves the markers of stored threads after a batch of messages. The threads must be stored first,
 * since one that isn't in the graph is skipped.
 */
async function updateMessageMaxForThreads(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  messages: readonly TMessage[],
): Promise<void> {
  const tx = params.graphTransaction;
  const newest = getMaxSupportedMessageForThread(messages);
  if (newest.size === 0) return;
  const ids = [...newest.keys()].map(threadID);
  const nodes = await tx.batchGetNodes(trc, null, Thread, ids);
  // Nodes and entries are paired by position. Keys and values of a map come in the same order, so
  // the ids asked for above line up with the entries here.
  for (const [i, { maxMessage, maxWorkChatMessage, supportedMessages }] of [...newest.values()].entries()) {
    const node = nodes[i];
    if (!node) continue;
    // Decided by the newest shown message, not by the newest of all. Without a shown one the
    // thread doesn't count as own.
    const isOwn = maxWorkChatMessage?.senderId === params.personalUserId;
    const fields = populateThreadMaxMessageFields(maxMessage, maxWorkChatMessage, isOwn);
    // For an own message the read markers are already set. Otherwise the shown read marker is
    // worked out again, because this batch may hold a shown message that lies closer to the read
    // position.
    if (!isOwn) {
      const read = getMaxReadWorkChatMessageID(
        fields.internal_maxMessageID,
        fields.maxMessageID ?? null,
        await messageNode(trc, params, node.NodeFields.internal_maxReadMessageID),
        node.NodeFields.maxReadMessageID,
        supportedMessages,
      );
      if (read) fields.maxReadMessageID = read;
    }
    await tx.updateNode(trc, syncContext, node, { NodeFields: { ...fields } });
  }
}

async function deleteFromService(
  trc: Trace,
  params: ConverterParams,
  _syncContext: string,
  ids: readonly string[],
): Promise<boolean> {
  const { messageStore, token } = connectAsUser(params);
  for (const id of ids) {
    const node = await params.graphTransaction.getNode(trc, null, threadRef(id));
    const marked = node?.NodeFields.internal_maxMessageID;
    if (!node || !marked) continue;
    // A late chunk may have set the marker back to before messages that were written here since.
    const messages = Object.values(node.outputs.messages ?? {}).map(({ dstID }) => dstID);
    // Messages without a number in their id are left out, as one NaN would make the whole maximum
    // NaN. A marker of 40 and messages 38 and 43 give 43, so the deletion covers 43 as well.
    const newest = Math.max(...[marked, ...messages].map(messageNumber).filter(Number.isFinite));
    await messageStore.updateThreadDeleteStatus(trc, token, toService(id), newest);
  }
  return false;
}
/**
 * Sends the read marker, the one field of a thread that goes to the service here. Other changes
 * return without a call.
 */
async function updateToService(
  trc: Trace,
  params: ConverterParams,
  _syncContext: string,
  id: string,
  { NodeFields }: NodeChange,
): Promise<boolean> {
  const { messageStore, token } = connectAsUser(params);
  const read = NodeFields?.internal_maxReadMessageID as string | null | undefined;
  if (!read) return false;
  // This is an own message under the id that it had before it was sent. For its author, the service counts the thread
  // as read.
  if (!Number.isFinite(messageNumber(read))) return true;
  // An equal marker is still sent, and a higher one in the graph stops the call: stored 41 against
  // a wanted 40 would move the service backwards.
  const known = (await params.graphTransaction.getNode(trc, null, threadRef(id)))?.NodeFields;
  // Another device may have read further since.
  if (messageNumber(String(known?.internal_maxReadMessageID)) > messageNumber(read)) return true;
  await messageStore.updateThreadReadStatus(trc, token, toService(id), messageNumber(read));
  return false;
}

/**
 * Whether the user has begun the thread with this message, and written nothing else in it. Then an earlier try may have
 * made it: the service knows that by the call, and doesn't make it again.
 */
async function isBegunWith(
  trc: Trace,
  params: ConverterParams,
  thread: NodeRecord,
  body: string,
): Promise<boolean> {
  // Passing the text through the same conversion gives a label and creator that can be compared
  // with those of stored messages.
  const wanted = messageFromService({ body, senderId: params.personalUserId });
  const ids = Object.values(thread.outputs.messages ?? {}).map(({ dstID }) => dstID);
  // Puts the oldest message first, which the index test below depends on.
  ids.sort((a, b) => messageNumber(a) - messageNumber(b));
  const messages = await params.graphTransaction.batchGetNodes(trc, null, CoreEntityTypes.Message, ids);
  // Index 0 means that the user's last message is also the thread's first. The creators own,
  // other, other give 0 and match if the text is the same; own, other, own give 2, and a thread
  // without own messages gives -1.
  const last = messages.findLastIndex((one) => one?.NodeFields.creator === wanted.NodeFields.creator);
  return last === 0 && messages[0]!.label === wanted.label;
}
/**
 * Sends the text to an existing thread with the same participants, or begins a new one, and
 * returns the thread's reference in both cases.
 */
async function createThread(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  { text, contacts, isComplete }: { text: string; contacts: readonly TContact[]; isComplete: boolean },
): Promise<NodeRef> {
  const { messageStore, token } = connectAsUser(params);
  const body = validateAndCreateMessageBody(text);
  const key = participantsKey(contacts);
  const threads = await params.graphTransaction.getGraphNodesByType(trc, null, Thread);
  // If some recipient couldn't be resolved, no thread matches: the key would lack that person, and
  // the message could land in a thread with fewer people.
  const matching = threads.filter(
    ({ NodeFields }) => isComplete && NodeFields.internal_participantsID === key,
  );
  // Each invitation has begun a thread, too.
  const same = matching.find(({ NodeFields }) => NodeFields.maxMessageID) ?? matching[0];
  // Somebody else may have begun one at the same time.
  const begun = params.isRepeated
    ? await Promise.all(matching.map((thread) => isBegunWith(trc, params, thread, body)))
    : [];
  // On a repeated try, one matching thread that was begun with this message is enough to skip this
  // branch. Sending to it would put the text there twice, so the creating call is made again
  // instead.
  if (same && !begun.includes(true)) {
    const message = { messageThreadId: toService(same.id), body };
    await storeSent(trc, params, same.id, await messageStore.messageSendToThread(trc, token, message));
    return threadRef(same.id);
  }
  // The first message travels with the creation. One recipient makes a plain thread, two or more a
  // group.
  const { messageThreadId, messageId } = await messageStore.createMessageThread(trc, token, {
    message: { body },
    participants: [...contacts],
    groupThread: contacts.length >= 2,
  });
  // Kept outside the try below, because without the id there is no reference to return, whereas a
  // failure to store can be made good later.
  if (!messageThreadId) throw new Error('thread returned without messageThreadId');
  // The app opens the thread now, so store it. If this fails, the next poll brings it.
  try {
    const { threads, identities } = await messageStore.getThreads(trc, token);
    const created = threads?.find(({ messageThread }) => messageThread?.id === messageThreadId);
    if (created) {
      // The reply can hold identities of other threads too, so just those of this thread's
      // participants are added.
      const people = new Set(created.messageThread?.participantIds);
      for (const identity of identities ?? [])
        if (people.has(identity.id!)) await addNewIdentity(trc, params, syncContext, identity);
      // The creating call returns the message's id but no time, so the thread's last time stands
      // in for it.
      const first: TMessage = {
        id: messageId,
        messageThreadId,
        senderId: params.personalUserId,
        sentAt: created.messageThread?.lastMessageSentAt,
        body,
      };
      // The thread goes first, then its message, then the markers. A new thread is stored without
      // a shown marker, and the last step finds the stored node and fills it in; as the message is
      // the user's own, it also marks it as read if it is shown.
      await convertFromService(trc, params, syncContext, created);
      await MessageConverter.convertFromService(trc, params, syncContext, first);
      await updateMessageMaxForThreads(trc, params, syncContext, [first]);
    }
  } catch (error) {
    logger.warn('A new thread is stored with the next poll:', error);
  }
  return threadRef(threadID(messageThreadId));
}
async function customToService(
  trc: Trace,
  params: ConverterParams,
  { command, params: given }: RemoteCommand,
  syncContext: string,
): Promise<unknown> {
  const { messageStore, token } = connectAsUser(params);
  const { message, participants, emails, attempt, isAgain } = given as {
    message?: string;
    participants?: string[];
    emails?: string[];
    attempt?: string;
    isAgain?: boolean;
  };
  // Resolved before the command is looked at, as both commands need the contacts.
  const { contacts, unresolved } = await contactsOf(trc, params, {
    profileIDs: participants ?? [],
    emails: emails ?? [],
  });
  if (command === 'CreateThread') {
    if (contacts.length === 0) throw new InvalidOperationError('cannot create thread with no participants');
    // The digest ties the name to the content: the same attempt with the same text and contacts
    // gives the same name, and a changed text gives another. Without an attempt there is no name,
    // and the parameters go on unchanged.
    const name = attempt && `${attempt}:${md5(JSON.stringify([message, contacts]))}`;
    const named = name && {
      thriftComm: params.thriftComm!.forChange(name),
      isRepeated: isAgain || Boolean(params.isRepeated),
    };
    // The named parameters go into a copy, so they apply to this creation and leave the caller's
    // object as it was. createThread connects again from that copy.
    return createThread(trc, { ...params, ...named }, syncContext, {
      text: message ?? '',
      contacts,
      isComplete: unresolved === 0,
    });
  }
  if (command === 'validateThreadRecipients') {
    if (contacts.length === 0) throw new InvalidOperationError('cannot validate empty list of participants');
    // A refusal by the service reaches the caller as the rejected call; null means that it raised
    // no error.
    await messageStore.validateThreadRecipients(trc, token, contacts);
    return null;
  }
  throw new InvalidOperationError(`Unknown customToService command for Thread ${command}`);
}

export const ThreadConverter = {
  nodeType: Thread,
  convertGuidFromService: (guid: string) => threadID(guid),
  convertGuidToService: (id: string) => String(toService(id)),
  convertFromService: traceAsync(Thread, convertFromService),
  // A thread can't come from a new node, since it needs recipients and a first message. The
  // CreateThread command takes that way.
  createOnService: async () => false,
  deleteFromService,
  updateToService: traceAsync(Thread, updateToService),
  applyEdgeChangesToService: async () => false,
  customToService: traceAsync(Thread, customToService),
  updateMessageMaxForThreads,
} satisfies NodeConverter & { updateMessageMaxForThreads: unknown };
