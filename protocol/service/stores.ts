/** Every call of the service: client and note service read the same tables. */
import { define, list, map, method, type Struct, struct } from '../thrift/types';
import * as access from './access';
import * as communication from './communication';
import * as experiments from './experiments';
import * as getMessages from './getMessages';
import * as messages from './messages';
import * as notes from './notes';
import * as people from './people';
import * as search from './search';
import * as sharing from './sharing';
import * as support from './support';
import * as sync from './sync';

/**
 * Without "as const" the value would have the type string instead of the literal 'string', and the
 * type of the argument could no longer be derived from it. A spread puts its keys where it is
 * written, so starting a table with it makes the token the first argument listed.
 */
const token = { authenticationToken: 'string' } as const;
/**
 * The guid stands for a different kind of record from call to call: a note, a resource, a
 * notebook, a tag, a saved search or a linked notebook. All are plain strings, so passing a tag's
 * guid to expungeNotebook compiles.
 */
const withGuid = { ...token, guid: 'string' } as const;
/**
 * A deletion says up to which change its device knows the notes. The service refuses it when one of them was changed after
 * that: what came since can't have been deleted on purpose there.
 */
const seenUpTo = { updateCount: 'i32' } as const;
/** What that refusal names. */
export const UNSEEN_CHANGE = 'Note.updateSequenceNum';

/**
 * Four calls take no authenticationToken: checkVersion, getLoginInfo, authenticateLongSessionV2
 * and authenticateOpenID, so they can be made before there is a session. The sign-in calls answer
 * with the same AuthenticationResult, and so does completeTwoFactorAuthentication, which does need
 * a token and a one-time code. A caller can therefore handle each step of signing in with one
 * piece of code. A null in place of the result, as in revokeLongSession, means that the call
 * returns no value.
 */
export const UserStore = {
  checkVersion: method({ clientName: 'string', major: 'i16', minor: 'i16' }, 'bool'),
  getLoginInfo: method({ request: struct(access.LoginInfoRequest) }, struct(access.LoginInfo)),
  authenticateLongSessionV2: method(
    { parameters: struct(access.AuthenticationParameters) },
    struct(access.AuthenticationResult),
  ),
  completeTwoFactorAuthentication: method(
    { ...token, oneTimeCode: 'string', deviceIdentifier: 'string', deviceDescription: 'string' },
    struct(access.AuthenticationResult),
  ),
  authenticateOpenID: method(
    {
      credential: struct(people.OpenIdCredential),
      consumerKey: 'string',
      consumerSecret: 'string',
      deviceIdentifier: 'string',
      deviceDescription: 'string',
      longSession: 'bool',
      supportsTwoFactor: 'bool',
    },
    struct(access.AuthenticationResult),
  ),
  authenticateToBusiness: method(token, struct(access.AuthenticationResult)),
  createSessionAuthenticationToken: method(token, 'string'),
  revokeLongSession: method(token, null),
  getUser: method(token, struct(people.User)),
  getUserUrls: method(token, struct(access.UserUrls)),
  listBusinessUsers: method(
    { ...token, filter: struct(people.BusinessUserFilter) },
    list(struct(people.UserProfile)),
  ),
  getConnectedIdentities: method({ ...token, identityIds: list('i64') }, map('i64', struct(people.Identity))),
  getZIRAccessJWT: method({ ...token, request: struct(access.ZIRAccessJWTRequest) }, 'string'),
} as const;

/**
 * Username is 2 and shareName 3, the reverse of LinkedNotebook, which the call answers with. Both
 * are strings, so using one table for the other would swap them without an error.
 */
const LinkedNotebookRequest = define({
  sharedNotebookGlobalId: [1, 'string'],
  username: [2, 'string'],
  shareName: [3, 'string'],
  shardId: [4, 'string'],
});
/**
 * Reading, acquiring and releasing a lock all answer with this record, so the outcome of
 * acquireNoteLock is found in holdsLock and lockHolderUserId and not in a result of its own. The
 * service's currentTime comes along with lockRenewBy, which lets a client take the time left as
 * their difference: 1060000 minus 1000000 leaves 60000, even if the device's clock is wrong. The
 * map unknownUsers is keyed by i32, like the ids in viewingUserIds.
 */
const LockStatus = define({
  guid: [1, 'string'],
  viewingUserIds: [2, list('i32')],
  unknownUsers: [3, map('i32', struct(people.Contact))],
  lockHolderUserId: [4, 'i32'],
  holdsLock: [5, 'bool'],
  currentTime: [6, 'i64'],
  lockRenewBy: [7, 'i64'],
  noteUpdateSequenceNumber: [8, 'i32'],
  viewIdleExpiration: [9, 'i64'],
});
/**
 * The table stays private to this module; other code gets only the type.
 */
export type TNoteLockStatus = Struct<typeof LockStatus>;
/**
 * The note's guid is inside this record, which is why sendNoteByEmail spreads token and not
 * withGuid. Recipients are lists even for a single address, and to and cc are kept apart.
 */
export const EmailParameters = define({
  guid: [1, 'string'],
  toAddresses: [2, list('string')],
  ccAddresses: [3, list('string')],
  subject: [4, 'string'],
  message: [5, 'string'],
});
/**
 * The key is workspaceGuid and not guid, so withGuid can't be used for these calls. NoteStore and
 * UtilityStore both spread it, and a renamed key would change the arguments in both.
 */
const share = { ...token, workspaceGuid: 'string' } as const;
/**
 * These are four arguments of getNote itself, not a struct: after the spread the call lists
 * authenticationToken, guid and then the flags, six in all. getNoteWithResultSpec wraps its
 * choices in one record instead, so an option added here doesn't reach it.
 */
const noteFlags = {
  withContent: 'bool',
  withResourcesData: 'bool',
  withResourcesRecognition: 'bool',
  withResourcesAlternateData: 'bool',
} as const;

/**
 * The token is listed first except in authenticateToSharedNotebook, where the share key precedes
 * it; keep that order, since the arguments have no numbers here. Creating a record answers with
 * the record, but many updates and deletions, such as updateTag or renameNotebook, answer with an
 * i32, so a caller who needs the new state must fetch it. updateNote does return the note. Only
 * expungeNotes and expungeNotebook take updateCount: a device that sends 40 is refused if a note
 * concerned was changed at 45.
 */
export const NoteStore = {
  getSyncState: method(token, struct(sync.SyncState)),
  getFilteredSyncChunk: method(
    { ...token, afterUSN: 'i32', maxEntries: 'i32', filter: struct(sync.SyncChunkFilter) },
    struct(sync.SyncChunk),
  ),
  authenticateToNote: method({ ...token, guid: 'string' }, struct(access.AuthenticationResult)),
  authenticateToSharedNotebook: method(
    { shareKeyOrGlobalId: 'string', ...token },
    struct(access.AuthenticationResult),
  ),
  getSharedNotebookByAuth: method(token, struct(notes.SharedNotebook)),
  getNote: method({ ...withGuid, ...noteFlags }, struct(notes.Note)),
  getNoteWithResultSpec: method({ ...withGuid, resultSpec: struct(sync.NoteResultSpec) }, struct(notes.Note)),
  createNote: method({ ...token, note: struct(notes.Note) }, struct(notes.Note)),
  updateNote: method({ ...token, note: struct(notes.Note) }, struct(notes.Note)),
  copyNote: method({ ...token, noteGuid: 'string', toNotebookGuid: 'string' }, struct(notes.Note)),
  expungeNotes: method({ ...token, guids: list('string'), ...seenUpTo }, 'i32'),
  getNoteApplicationData: method(withGuid, struct(notes.LazyMap)),
  getNoteApplicationDataEntry: method({ ...withGuid, key: 'string' }, 'string'),
  setNoteApplicationDataEntry: method({ ...withGuid, key: 'string', value: 'string' }, 'i32'),
  unsetNoteApplicationDataEntry: method({ ...withGuid, key: 'string' }, 'i32'),
  getNoteSnippetsV2: method({ ...token, guids: list('string'), maxLength: 'i32' }, map('string', 'string')),
  getResource: method(
    {
      ...withGuid,
      withData: 'bool',
      withRecognition: 'bool',
      withAttributes: 'bool',
      withAlternateData: 'bool',
    },
    struct(notes.Resource),
  ),
  updateResource: method({ ...token, resource: struct(notes.Resource) }, 'i32'),
  getResourceApplicationData: method(withGuid, struct(notes.LazyMap)),
  getResourceApplicationDataEntry: method({ ...withGuid, key: 'string' }, 'string'),
  setResourceApplicationDataEntry: method({ ...withGuid, key: 'string', value: 'string' }, 'i32'),
  unsetResourceApplicationDataEntry: method({ ...withGuid, key: 'string' }, 'i32'),
  createOrUpdateSharedNotes: method(
    { ...token, request: struct(sharing.NoteShareTemplate) },
    list(struct(notes.SharedNote)),
  ),
  manageNoteShares: method(
    { ...token, parameters: struct(sharing.ManageNoteSharesParameters) },
    struct(sharing.ManageNoteSharesResult),
  ),
  createOrUpdateNotebookShares: method(
    { ...token, shareTemplate: struct(sharing.NotebookShareTemplate) },
    struct(sharing.CreateNotebookSharesResult),
  ),
  manageNotebookShares: method(
    { ...token, parameters: struct(sharing.ManageNotebookSharesParameters) },
    struct(sharing.ManageNotebookSharesResult),
  ),
  createNotebook: method({ ...token, notebook: struct(notes.Notebook) }, struct(notes.Notebook)),
  getNotebook: method(withGuid, struct(notes.Notebook)),
  getDefaultNotebook: method(token, struct(notes.Notebook)),
  getUserNotebook: method(token, struct(notes.Notebook)),
  renameNotebook: method({ ...withGuid, name: 'string' }, 'i32'),
  setNotebookRecipientSettings: method(
    { ...token, notebookGuid: 'string', recipientSettings: struct(notes.NotebookRecipientSettings) },
    struct(notes.Notebook),
  ),
  updateNotebookWithResultSpec: method(
    { ...token, notebook: struct(notes.Notebook), resultSpec: struct(sync.NotebookResultSpec) },
    struct(notes.Notebook),
  ),
  expungeNotebook: method({ ...withGuid, ...seenUpTo }, 'i32'),
  createWorkspace: method(
    { ...token, workspace: struct(sharing.Workspace), responseSpec: struct(sharing.WorkspaceResponseSpec) },
    struct(sharing.WorkspaceResponse),
  ),
  getWorkspace: method(
    { ...share, responseSpec: struct(sharing.WorkspaceResponseSpec) },
    struct(sharing.WorkspaceResponse),
  ),
  listWorkspaces: method(
    {
      ...token,
      workspaceResponseSpec: struct(sharing.WorkspaceResponseSpec),
      filter: struct(sharing.WorkspaceFilter),
    },
    list(struct(sharing.WorkspaceResponse)),
  ),
  updateWorkspace: method({ ...token, workspace: struct(sharing.Workspace) }, 'i32'),
  manageWorkspaceSharing: method({ ...token, request: struct(sharing.ManageWorkspaceSharingRequest) }, null),
  joinWorkspace: method(share, null),
  leaveWorkspace: method(share, null),
  getWorkspaceUserInterfaceProperties: method(
    { ...token, request: struct(sharing.WorkspaceUserInterfaceRequest) },
    struct(sharing.WorkspaceUserInterfaceProperties),
  ),
  setWorkspaceUserInterfaceLayoutStyle: method({ ...share, layoutStyle: 'i32' }, null),
  setNotebookUserInterfaceDisplayOrder: method({ ...share, notebookDisplayOrder: list('string') }, null),
  setNotebookUserInterfaceColors: method({ ...share, updatedColors: map('string', 'i32') }, null),
  setNoteUserInterfaceDisplayOrder: method(
    { ...share, noteDisplayOrder: map('string', list('string')) },
    null,
  ),
  getOrCreateLinkedNotebook: method(
    { ...token, request: struct(LinkedNotebookRequest) },
    struct(notes.LinkedNotebook),
  ),
  updateLinkedNotebook: method({ ...token, linkedNotebook: struct(notes.LinkedNotebook) }, 'i32'),
  expungeLinkedNotebook: method(withGuid, 'i32'),
  createSearch: method({ ...token, search: struct(notes.SavedSearch) }, struct(notes.SavedSearch)),
  updateSearch: method({ ...token, search: struct(notes.SavedSearch) }, 'i32'),
  expungeSearch: method(withGuid, 'i32'),
  createTag: method({ ...token, tag: struct(notes.Tag) }, struct(notes.Tag)),
  updateTag: method({ ...token, tag: struct(notes.Tag) }, 'i32'),
  expungeTag: method(withGuid, 'i32'),
  getPreferences: method({ ...token, names: list('string') }, struct(sync.Preferences)),
  updatePreferences: method({ ...token, preferences: struct(sync.Preferences) }, null),
  updateUserSetting: method({ ...token, setting: 'i32', value: 'string' }, null),
  findNotesMetadata: method(
    {
      ...token,
      filter: struct(search.NoteFilter),
      offset: 'i32',
      maxNotes: 'i32',
      resultSpec: struct(search.NotesMetadataResultSpec),
    },
    struct(search.NotesMetadataList),
  ),
  findSearchSuggestionsV2: method(
    { ...token, request: struct(search.SearchSuggestionQuery) },
    struct(search.SearchSuggestionResult),
  ),
  findRelated: method(
    { ...token, query: struct(search.RelatedQuery), resultSpec: struct(search.RelatedResultSpec) },
    struct(search.RelatedResult),
  ),
  listPublishedBusinessNotebooks: method(token, list(struct(notes.Notebook))),
  findInBusiness: method(
    { ...token, query: struct(search.BusinessQuery) },
    struct(search.BusinessQueryResult),
  ),
  sendLogRequest: method({ ...token, request: struct(search.LogRequest) }, null),
  /** Switches the public page of a note on and off; answers its address. */
  publishNoteLink: method(withGuid, 'string'),
  unpublishNoteLink: method(withGuid, null),
  sendNoteByEmail: method({ ...token, parameters: struct(EmailParameters) }, null),
  getNoteLockStatus: method(withGuid, struct(LockStatus)),
  acquireNoteLock: method(withGuid, struct(LockStatus)),
  releaseNoteLock: method(withGuid, struct(LockStatus)),
} as const;

/**
 * Threads and messages are addressed by i64 ids, and updateReadStatus and updateDeleteStatus need
 * both, while updateBlockStatus takes an i32 user id. Creating a thread with or without emails has
 * the same arguments and answer, so the name of the call alone decides and a mix-up isn't caught
 * by the types. The two validate calls return no value, so there is no result in which to look for
 * rejected contacts. findMessages limits its answer with maxMessages and takes its position as a
 * pagination record, not as an offset like the note searches.
 */
export const MessageStore = {
  getMessageSyncChunk: method(
    { ...token, filter: struct(messages.MessageSyncFilter) },
    struct(messages.MessageSyncChunk),
  ),
  createMessageThread: method(
    { ...token, spec: struct(messages.MessageThreadSpec) },
    struct(messages.CreateMessageThreadResult),
  ),
  createMessageThreadWithoutEmails: method(
    { ...token, spec: struct(messages.MessageThreadSpec) },
    struct(messages.CreateMessageThreadResult),
  ),
  sendMessageToThread: method({ ...token, message: struct(messages.Message) }, struct(messages.Message)),
  updateParticipants: method({ ...token, spec: struct(messages.UpdateParticipantsSpec) }, null),
  reinviteContact: method({ ...token, threadId: 'i64', contact: struct(people.Contact) }, null),
  renameMessageThread: method({ ...token, threadId: 'i64', threadName: 'string' }, null),
  getMessages: method(
    { ...token, threadId: 'i64', filter: struct(messages.ThreadMessageFilter) },
    list(struct(messages.Message)),
  ),
  getThreadIdWithUser: method({ ...token, user: struct(people.Contact) }, 'i64'),
  updateReadStatus: method({ ...token, threadId: 'i64', messageId: 'i64' }, null),
  updateDeleteStatus: method({ ...token, threadId: 'i64', messageId: 'i64' }, null),
  updateBlockStatus: method({ ...token, userId: 'i32', blockStatus: 'bool' }, null),
  validateRecipients: method({ ...token, contacts: list(struct(people.Contact)) }, null),
  validateContacts: method({ ...token, contacts: list(struct(people.Contact)) }, null),
  getAttachmentMessagesReceived: method(token, list(struct(messages.Message))),
  hasNonEmptyMessages: method({ ...token, dateFilter: struct(messages.MessageDateFilter) }, 'bool'),
  getThreads: method(token, struct(messages.GetThreadsResult)),
  findMessages: method(
    {
      ...token,
      filter: struct(messages.MessageFilter),
      resultSpec: struct(messages.MessageResultSpec),
      maxMessages: 'i32',
      pagination: struct(messages.MessagePagination),
    },
    struct(messages.FindMessagesResult),
  ),
} as const;

/**
 * The three session calls use this as their whole argument list. They have no authenticationToken
 * beside it, so what identifies the session has to be inside SessionRequest.
 */
const request = { request: struct(access.SessionRequest) } as const;
/**
 * The engine is a plain i32 that goes with the request. submitRatingForRecommendedNote takes
 * engine and noteGuid as arguments of its own, so a client has to keep the engine it asked with if
 * it wants to rate the note later.
 */
const RecommendedNotesRequest = define({ engine: [1, 'i32'], noteGuid: [2, 'string'] });
/**
 * Several calls resemble ones in NoteStore but aren't interchangeable.
 * listWorkspacesWithResultSpec lists the filter before the spec and calls it resultSpec, while
 * listWorkspaces has workspaceResponseSpec first. findNotesMetadataForKib has the same arguments
 * and answer as findNotesMetadata, so a change to one signature probably has to be weighed for the
 * other. The recommendation lists also answer with NotesMetadataList, so code that reads search
 * results can read them too. updateContentOfPinnedWidget takes additions and removals in one call,
 * while a new position goes through changePinnedContentPosition.
 */
export const UtilityStore = {
  registerSession: method(request, null),
  revokeSession: method(request, null),
  hasActiveSessions: method(request, 'bool'),
  sendOneTimeCode: method(
    { ...token, sendToBackupPhone: 'bool', messageTemplate: 'string', useVoice: 'bool' },
    'string',
  ),
  getMasked2FAMobileNumbers: method(token, map('string', 'string')),
  getUserRestrictions: method(token, struct(people.UserRestrictions)),
  sendMarketingEmail: method({ ...token, parameters: struct(access.MarketingEmailParameters) }, null),
  sendVerificationEmail: method(token, null),
  getScopedGoogleOAuthCredential: method(
    { ...token, secondToken: 'string', scope: 'string' },
    struct(access.OAuthCredential),
  ),
  setOAuthCredential: method({ ...token, credential: struct(access.OAuthCredential) }, null),
  associateOpenIDWithUser: method({ ...token, credential: struct(people.OpenIdCredential) }, null),
  updateNoteIfUsnMatches: method(
    { ...token, note: struct(notes.Note), options: struct(sync.UpdateNoteOptions) },
    struct(sync.UpdateNoteIfUsnMatchesResult),
  ),
  moveNotebookToAccount: method({ ...token, notebookGuid: 'string' }, null),
  sendWorkspaceViewedEvent: method(share, null),
  requestAccessToWorkspace: method(share, null),
  listWorkspacesWithResultSpec: method(
    { ...token, filter: struct(sharing.WorkspaceFilter), resultSpec: struct(sharing.WorkspaceResponseSpec) },
    list(struct(sharing.WorkspaceResponse)),
  ),
  listPinnedContent: method(share, list(struct(sharing.PinnedContent))),
  updateContentOfPinnedWidget: method(
    {
      ...share,
      toBePinnedContentList: list(struct(sharing.PinnedContent)),
      toBeUnpinnedContentList: list(struct(sharing.PinnedContent)),
    },
    null,
  ),
  changePinnedContentPosition: method(
    { ...share, request: struct(sharing.ChangePinnedContentPositionRequest) },
    null,
  ),
  promotionOptedOut: method({ ...token, promotionId: 'string' }, null),
  promotionsShown: method({ ...token, promotionIds: list('string') }, null),
  getPromotionStatus: method(
    { ...token, promotionIds: list('string') },
    list(struct(experiments.PromotionStatus)),
  ),
  checkUserFeatures: method(
    { ...token, features: list(struct(experiments.BetaFeatureRequest)) },
    list(struct(experiments.BetaFeatureStatus)),
  ),
  listRecommendedNotes: method(
    { ...token, request: struct(RecommendedNotesRequest), offset: 'i32', maxNotes: 'i32' },
    struct(search.NotesMetadataList),
  ),
  getRecommendedNoteCardMetadata: method(
    { ...token, request: struct(RecommendedNotesRequest) },
    struct(search.NotesMetadataList),
  ),
  submitRatingForRecommendedNote: method(
    { ...token, noteGuid: 'string', rating: 'i32', engine: 'i32' },
    null,
  ),
  getFirebaseAuthCredential: method(token, 'string'),
  getKsvcThirdPartyAuthorizationToken: method(token, 'string'),
  getKsvcThirdPartyAuthorizationTokenByType: method(
    { ...token, tokenType: 'i32' },
    struct(support.KsvcAuthorizationToken),
  ),
  getCrossPromotionInfo: method(token, struct(support.CrossPromotionInfo)),
  fileSupportTicket: method({ ...token, ticket: struct(support.SupportTicket) }, null),
  findNotesMetadataForKib: method(
    {
      ...token,
      filter: struct(search.NoteFilter),
      offset: 'i32',
      maxNotes: 'i32',
      resultSpec: struct(search.NotesMetadataResultSpec),
    },
    struct(search.NotesMetadataList),
  ),
} as const;

/**
 * Each question exists twice with the same request: the calls ending in 2 answer with the Json
 * response types and the others with the plain ones. The request therefore doesn't show which
 * answer is coming, and each result must be read with the type of the call that was made.
 */
export const ExperimentsService = {
  getProps: method(
    { ...token, request: struct(experiments.GetPropsRequest) },
    struct(experiments.GetPropsResponse),
  ),
  getServiceState: method(
    { ...token, request: struct(experiments.GetServiceStateRequest) },
    struct(experiments.GetServiceStateResponse),
  ),
  getProps2: method(
    { ...token, request: struct(experiments.GetPropsRequest) },
    struct(experiments.GetPropsJsonResponse),
  ),
  getServiceState2: method(
    { ...token, request: struct(experiments.GetServiceStateRequest) },
    struct(experiments.GetServiceStateJsonResponse),
  ),
} as const;

/**
 * MessageStore also has a getMessages, with a thread id and a filter. The tables are separate
 * objects, so the names don't collide, but the store must be chosen with care: this one takes a
 * single request record and answers with a MessageResponse, not a list of messages.
 */
export const CommunicationEngine = {
  getMessages: method(
    { ...token, request: struct(getMessages.MessageRequest) },
    struct(getMessages.MessageResponse),
  ),
  syncMessages: method(
    { ...token, request: struct(communication.CommEngineMessageRequest) },
    struct(communication.CommEngineMessageResponse),
  ),
} as const;
