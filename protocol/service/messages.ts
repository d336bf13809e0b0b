/*
 * Describes conversations and the requests that read, search and change them. Messages, threads
 * and identities refer to one another by i64 id, so answers bring them as flat lists that the
 * reader joins. Fetching goes forward from a known place: a filter names the last event or message
 * seen, and the answer holds what follows. Requests that bring people in name them as contacts
 * instead, since those may not have an id yet.
 */
import { define, list, type Struct, struct } from '../thrift/types';
import { Contact, Identity } from './people';

export const MessageAttachment = define({
  guid: [1, 'string'],
  type: [2, 'i32'],
  title: [3, 'string'],
  snippet: [4, 'string'],
  userId: [5, 'i32'],
  shardId: [6, 'string'],
  noteStoreUrl: [7, 'string'],
  webApiUrlPrefix: [8, 'string'],
  /** Whether the reader has accepted the note, on whichever device. */
  isAccepted: [9, 'bool'],
});
/**
 * Starts at 1, unlike the tables of placements and priorities, so 0 is no valid type.
 */
export const TMessageAttachmentType = { NOTE: 1, NOTEBOOK: 2 } as const;
export const Message = define({
  id: [1, 'i64'],
  body: [2, 'string'],
  sentAt: [3, 'i64'],
  senderId: [4, 'i64'],
  messageThreadId: [5, 'i64'],
  reshareMessage: [6, 'bool'],
  attachments: [7, list(struct(MessageAttachment))],
});
/**
 * `participantIds` gives ids alone; names come from the `identities` sent beside the threads.
 */
export const MessageThread = define({
  id: [1, 'i64'],
  name: [2, 'string'],
  snippet: [3, 'string'],
  groupThread: [4, 'bool'],
  participantIds: [5, list('i64')],
  threadMaxMessageId: [6, 'i64'],
  lastMessageSentAt: [7, 'i64'],
});
/**
 * Wraps the shared thread with what belongs to one reader. With `threadMaxMessageId` 40 and
 * `lastReadMessageId` 37 there is something unread.
 */
const UserThread = define({
  messageThread: [1, struct(MessageThread)],
  lastReadMessageId: [2, 'i64'],
  maxDeletedMessageId: [3, 'i64'],
});
/**
 * Its `chunkMaxEventId` can serve as `afterEventId` of the next filter, which is how a reader
 * moves on from chunk to chunk.
 */
export const MessageSyncChunk = define({
  chunkMaxEventId: [1, 'i64'],
  messages: [2, list(struct(Message))],
  identities: [3, list(struct(Identity))],
  threads: [4, list(struct(UserThread))],
});
export const MessageSyncFilter = define({ afterEventId: [1, 'i64'] });
export const MessageThreadSpec = define({
  message: [1, struct(Message)],
  participants: [2, list(struct(Contact))],
  groupThread: [3, 'bool'],
});
export const CreateMessageThreadResult = define({ messageThreadId: [1, 'i64'], messageId: [2, 'i64'] });
/**
 * People to add are contacts, people to remove are ids, so a removal needs the id looked up first.
 */
export const UpdateParticipantsSpec = define({
  threadId: [1, 'i64'],
  participantsToAdd: [2, list(struct(Contact))],
  participantsToRemove: [3, list('i64')],
});
export const GetThreadsResult = define({
  threads: [1, list(struct(UserThread))],
  identities: [2, list(struct(Identity))],
});
/** For the messages of one conversation. */
export const ThreadMessageFilter = define({ afterMessageId: [1, 'i64'] });
export const MessageFilter = define({
  /** Words that all stand in a message; one in quotes may hold blanks, one after a hyphen must be missing. */
  query: [1, 'string'],
  sortField: [2, 'string'],
  reverse: [3, 'bool'],
});
export const MessageResultSpec = define({
  includeBody: [1, 'bool'],
  includeAttachments: [2, 'bool'],
  includeDestinationIdentityIds: [3, 'bool'],
});
export const MessagePagination = define({ afterOffset: [1, 'i32'] });
/**
 * Brings no total, so the number of matches can't be read from one page.
 */
export const FindMessagesResult = define({ messages: [1, list(struct(Message))] });
export const MessageDateFilter = define({ sinceTimestamp: [1, 'i64'] });

export type TMessage = Struct<typeof Message>;
export type TMessageAttachment = Struct<typeof MessageAttachment>;
export type TUserThread = Struct<typeof UserThread>;
export type TMessageSyncChunk = Struct<typeof MessageSyncChunk>;
