/*
 * Holds the GraphQL queries and mutations of the chat screens, and derives the types of threads,
 * participants, messages and the own profile from their answers. Screens watch a query with
 * useSubscription or run it once with execute. A field added to a selection here reaches the
 * derived types by itself, while a field taken away breaks the code that reads it.
 */
import { type Answered, gql } from '../../data';

/**
 * Put into both thread queries, so a participant has the same fields in the list and in an opened
 * chat.
 */
const profile = '{ id username label name email photoUrl rootID isBlocked }' as const;

/** Newest first. */
export const threadListQuery = gql(
  `{ Threads { list { id maxMessageID maxReadMessageID lastMessageSentAt participants ${profile} } } }`,
);
/**
 * Layers that hold a single field fall away in the answer: `Threads` and `list` are gone here, and
 * the array itself is left.
 */
export type Thread = Answered<typeof threadListQuery>[number];
export type Participant = Thread['participants'][number];

/** Whether the first download has yet to bring the rest. */
export const isChatComingQuery = gql('{ SyncState { isChatComing } }');

/**
 * Selects no lastMessageSentAt, so its answer can't stand in for a Thread from the list.
 */
export const threadQuery = gql(
  `query ($threadID: String!) { Thread(id: $threadID) { id maxMessageID maxReadMessageID participants ${profile} } }`,
);

/** Newest first. */
export const messagesQuery = gql(
  `query ($threadID: String!, $pageSize: Float!) {
  MessagesInThread(thread: $threadID, pageInfo: { pageSize: $pageSize }) {
    nextPageKey
    list { unindexed { id label created creator hasAttachments localChangeTimestamp } }
  }
}`,
);
/**
 * Here `list` has to be named, because nextPageKey stands beside it and the layer therefore stays.
 */
export type Message = Answered<typeof messagesQuery>['list'][number]['unindexed'];

/**
 * Leads from a message that the search has found to its chat, since messageSearchQuery brings only
 * message ids.
 */
export const threadOfMessageQuery = gql(
  'query ($messageID: String!) { Message(id: $messageID) { label thread { id } } }',
);
export const messageCreatorQuery = gql(
  'query ($messageID: String!) { Message(id: $messageID) { id creator } }',
);
export const messageAttachmentsQuery = gql(
  'query ($messageID: String!) { Message(id: $messageID) { notes { id } notebooks { id } } }',
);
export const noteAttachmentQuery = gql('query ($id: String!) { Note(id: $id) { id label } }');
export const notebookAttachmentQuery = gql('query ($id: String!) { Notebook(id: $id) { id label } }');
export const invitationQuery = gql('query ($id: String!) { Invitation(id: $id) { id label } }');

export const ownProfileQuery = gql(
  '{ me { profile { id email username label photoUrl relatedIdentities { id } } } }',
);
export type OwnProfile = NonNullable<Answered<typeof ownProfileQuery>>;
export const blockedProfilesQuery = gql('{ ProfileList { list { id isBlocked relatedIdentities { id } } } }');

/**
 * The outer results hold a group for each resultSpec. With the one spec given here, the messages
 * are in `results[0].results`, 10000 at most.
 */
export const messageSearchQuery = gql(
  `query ($text: String!) {
  SearchEx(
    query: { searchStr: $text }
    param: { resultSpec: [{ type: MESSAGE, textSearchField: ALL, sort: RELEVANCE, maxResults: 10000 }] }
  ) {
    results { results { id } }
    meta { searchLogInfo { searchGuid } }
  }
}`,
);

export const sendMessageMutation = gql(
  `mutation ($thread: String!, $content: String!, $formDraft: String) {
  messageSendToThread(thread: $thread, content: $content, formDraft: $formDraft) { success }
}`,
);
export const markThreadReadMutation = gql(
  'mutation ($thread: String!) { threadUpdateReadStatus(thread: $thread) { success } }',
);
export const deleteThreadMutation = gql(
  'mutation ($thread: String!) { threadDelete(thread: $thread) { success } }',
);

/** Fails if the service refuses one of them, without saying which. */
export const validateRecipientsMutation = gql(
  `mutation ($participants: [String!]!, $emails: [String!]!) {
  threadValidateRecipients(participants: $participants, emails: $emails) { success }
}`,
);
/** The result is the thread's id. */
export const createThreadMutation = gql(
  `mutation ($participants: [String!]!, $emails: [String!]!, $message: String!, $attempt: String, $isAgain: Boolean) {
  threadCreate(participants: $participants, emails: $emails, message: $message, attempt: $attempt, isAgain: $isAgain) { result }
}`,
);
