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
});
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
export const MessageThread = define({
  id: [1, 'i64'],
  name: [2, 'string'],
  snippet: [3, 'string'],
  groupThread: [4, 'bool'],
  participantIds: [5, list('i64')],
  threadMaxMessageId: [6, 'i64'],
  lastMessageSentAt: [7, 'i64'],
});
export const UserThread = define({
  messageThread: [1, struct(MessageThread)],
  lastReadMessageId: [2, 'i64'],
  maxDeletedMessageId: [3, 'i64'],
});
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
export const GetThreadsResult = define({
  threads: [1, list(struct(UserThread))],
  identities: [2, list(struct(Identity))],
});
export const MessageFilter = define({
  words: [1, 'string'],
  threadId: [2, 'i64'],
  afterMessageId: [3, 'i64'],
});
export const MessageResultSpec = define({ includeSnippets: [1, 'bool'] });
export const MessagePagination = define({ offset: [1, 'i32'], searchContextBytes: [2, 'binary'] });
export const FindMessagesResult = define({ messages: [1, list(struct(Message))] });
export const MessageDateFilter = define({ sinceTimestamp: [1, 'i64'] });

export type TMessage = Struct<typeof Message>;
export type TMessageAttachment = Struct<typeof MessageAttachment>;
export type TMessageThread = Struct<typeof MessageThread>;
export type TUserThread = Struct<typeof UserThread>;
export type TMessageSyncChunk = Struct<typeof MessageSyncChunk>;

/** In-app messages travel by a service of their own. */
const CommEvent = define({
  type: [1, 'i32'],
  timeOccurred: [2, 'i64'],
  messageKey: [3, 'string'],
  label: [4, 'string'],
});
const CommMessageContent = define({ templateUri: [1, 'string'], contentVariablesJson: [2, 'string'] });
const CommInAppMessage = define({
  key: [1, 'string'],
  priority: [2, 'i32'],
  content: [3, struct(CommMessageContent)],
  placement: [4, 'i32'],
  offline: [5, 'bool'],
  expires: [6, 'i64'],
});
const CommInAppMessageIdentifier = define({ key: [1, 'string'] });
const CommConfig = define({ cooldownPeriodMillis: [1, 'i64'] });
export const CommEngineMessageResponse = define({
  messages: [1, list(struct(CommInAppMessage))],
  messageRequestGuid: [2, 'string'],
  config: [3, struct(CommConfig)],
});
export const CommEngineMessageRequest = define({
  guid: [1, 'string'],
  knownMessages: [2, list(struct(CommInAppMessageIdentifier))],
  supportedPlacements: [3, list('i32')],
  events: [4, list(struct(CommEvent))],
  locale: [5, 'string'],
  commEngineJsVersion: [6, 'i32'],
  nativeClientVersion: [7, 'i32'],
  clientType: [8, 'i32'],
  uiLanguage: [9, 'string'],
});
export type TCommEngineMessageRequest = Struct<typeof CommEngineMessageRequest>;
export const TCommEnginePlacement = { FULLSCREEN: 0, BANNER: 1, CARD: 2 } as const;
export const TCommEngineEventType = { SHOW: 0, DISMISS: 1, TRACK: 2, ERROREVENT: 3 } as const;
export const TCommEngineClientType = {
  MAC: 0,
  WINDOWS: 1,
  IOS: 2,
  ANDROID: 3,
  WEB: 4,
  CLIPPER: 5,
  KIB: 6,
  DRAVON: 7,
} as const;
