// Written by calls.test.ts from the tables of protocol/service.
import type { Trace } from '../../core/trace';
import type { CommunicationEngine, ExperimentsService, MessageStore, NoteStore, UserStore, UtilityStore } from '../../protocol/service';
import type { Answer, Given } from './signatures';

/**
 * Calls to the user store, typed from the service's tables. Answer derives the result from a
 * method's table entry, and Given looks up a structured argument by its name in that entry, so a
 * change in the table reaches the callers as a type change. Strings, numbers and booleans are
 * written out directly: the compiler checks their kind, but not which value is meant. A lasting
 * change belongs in the tables, since a new run writes this code again.
 */
export interface UserStoreCalls {
  /**
   * Takes no token, so it can be called before anybody has signed in. Major goes before minor, and
   * since both are numbers, a swap such as 25, 1 for 1, 25 compiles.
   */
  checkVersion(trc: Trace, clientName: string, major: number, minor: number): Answer<typeof UserStore.checkVersion>;
  /**
   * Also without a token; whatever the service should know about the user has to be in the
   * request.
   */
  getLoginInfo(trc: Trace, request: Given<typeof UserStore.getLoginInfo, 'request'>): Answer<typeof UserStore.getLoginInfo>;
  /**
   * The credentials travel inside `parameters`, as there is no token yet that could be passed
   * beside them.
   */
  authenticateLongSessionV2(trc: Trace, parameters: Given<typeof UserStore.authenticateLongSessionV2, 'parameters'>): Answer<typeof UserStore.authenticateLongSessionV2>;
  /**
   * Unlike the other sign-in calls above, this one needs a token already. Four strings follow each
   * other, so only their order tells the one-time code from the device's identifier and
   * description.
   */
  completeTwoFactorAuthentication(trc: Trace, authenticationToken: string, oneTimeCode: string, deviceIdentifier: string, deviceDescription: string): Answer<typeof UserStore.completeTwoFactorAuthentication>;
  /**
   * The consumer and device values are four strings in a row, followed by two flags. `longSession`
   * comes before `supportsTwoFactor`, and exchanging them isn't a type error.
   */
  authenticateOpenID(trc: Trace, credential: Given<typeof UserStore.authenticateOpenID, 'credential'>, consumerKey: string, consumerSecret: string, deviceIdentifier: string, deviceDescription: string, longSession: boolean, supportsTwoFactor: boolean): Answer<typeof UserStore.authenticateOpenID>;
  /**
   * No business is named, so the token is all the service has to go by.
   */
  authenticateToBusiness(trc: Trace, authenticationToken: string): Answer<typeof UserStore.authenticateToBusiness>;
  createSessionAuthenticationToken(trc: Trace, authenticationToken: string): Answer<typeof UserStore.createSessionAuthenticationToken>;
  /**
   * There is no argument for naming another session; the token passed is the only thing that says
   * what to revoke.
   */
  revokeLongSession(trc: Trace, authenticationToken: string): Answer<typeof UserStore.revokeLongSession>;
  getUser(trc: Trace, authenticationToken: string): Answer<typeof UserStore.getUser>;
  getUserUrls(trc: Trace, authenticationToken: string): Answer<typeof UserStore.getUserUrls>;
  /**
   * The filter is required by the signature, so a caller without special wishes still has to pass
   * one.
   */
  listBusinessUsers(trc: Trace, authenticationToken: string, filter: Given<typeof UserStore.listBusinessUsers, 'filter'>): Answer<typeof UserStore.listBusinessUsers>;
  /**
   * Takes a list of ids, so several identities can be asked for in one call instead of one by one.
   */
  getConnectedIdentities(trc: Trace, authenticationToken: string, identityIds: Given<typeof UserStore.getConnectedIdentities, 'identityIds'>): Answer<typeof UserStore.getConnectedIdentities>;
  getZIRAccessJWT(trc: Trace, authenticationToken: string, request: Given<typeof UserStore.getZIRAccessJWT, 'request'>): Answer<typeof UserStore.getZIRAccessJWT>;
}

/**
 * Calls to the note store. The token is a plain string, and so is the encoded record in
 * AuthTokenAndState.token; the compiler won't notice if that whole record is passed where the
 * `token` of AuthData is meant. In nearly all of these methods the token directly follows the
 * trace. The one that differs is authenticateToSharedNotebook.
 */
export interface NoteStoreCalls {
  getSyncState(trc: Trace, authenticationToken: string): Answer<typeof NoteStore.getSyncState>;
  /**
   * Two numbers in a row: first the point to continue after, then the limit on entries. To go on
   * after 1200 with at most 50 entries, pass 1200, 50; the reverse compiles as well.
   */
  getFilteredSyncChunk(trc: Trace, authenticationToken: string, afterUSN: number, maxEntries: number, filter: Given<typeof NoteStore.getFilteredSyncChunk, 'filter'>): Answer<typeof NoteStore.getFilteredSyncChunk>;
  /**
   * Here the token comes first and the note's guid second, the opposite of the next method.
   */
  authenticateToNote(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.authenticateToNote>;
  /**
   * The share key comes before the token. Both are strings, so following the usual order by habit
   * compiles and sends each value in the other's place.
   */
  authenticateToSharedNotebook(trc: Trace, shareKeyOrGlobalId: string, authenticationToken: string): Answer<typeof NoteStore.authenticateToSharedNotebook>;
  /**
   * Names no notebook: the token alone has to identify it, so an ordinary account token and one
   * made for a share are not interchangeable by type or by argument.
   */
  getSharedNotebookByAuth(trc: Trace, authenticationToken: string): Answer<typeof NoteStore.getSharedNotebookByAuth>;
  /**
   * The four flags stand for content, resource data, recognition and alternate data, in this
   * order. getResource also ends with four flags, but with other meanings: true, false, false,
   * false asks for the content here and for the data there.
   */
  getNote(trc: Trace, authenticationToken: string, guid: string, withContent: boolean, withResourcesData: boolean, withResourcesRecognition: boolean, withResourcesAlternateData: boolean): Answer<typeof NoteStore.getNote>;
  /**
   * The spec replaces the row of flags in getNote, so what is wanted is given by name and not by
   * position.
   */
  getNoteWithResultSpec(trc: Trace, authenticationToken: string, guid: string, resultSpec: Given<typeof NoteStore.getNoteWithResultSpec, 'resultSpec'>): Answer<typeof NoteStore.getNoteWithResultSpec>;
  /**
   * The types of the note are looked up separately for creating and updating, each under its own
   * method. Code that serves both has to satisfy both entries.
   */
  createNote(trc: Trace, authenticationToken: string, note: Given<typeof NoteStore.createNote, 'note'>): Answer<typeof NoteStore.createNote>;
  updateNote(trc: Trace, authenticationToken: string, note: Given<typeof NoteStore.updateNote, 'note'>): Answer<typeof NoteStore.updateNote>;
  /**
   * The note comes first and the target notebook second. Both are guids in plain strings, so a
   * swap isn't noticed by the compiler.
   */
  copyNote(trc: Trace, authenticationToken: string, noteGuid: string, toNotebookGuid: string): Answer<typeof NoteStore.copyNote>;
  /**
   * Takes a list, unlike the other expunge calls, which take one guid. The update count is a
   * separate argument after the list, shared by all the notes in it.
   */
  expungeNotes(trc: Trace, authenticationToken: string, guids: Given<typeof NoteStore.expungeNotes, 'guids'>, updateCount: number): Answer<typeof NoteStore.expungeNotes>;
  /**
   * Reads the application data of a note as a whole. The three methods that follow work on a
   * single entry and need its key as well.
   */
  getNoteApplicationData(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.getNoteApplicationData>;
  getNoteApplicationDataEntry(trc: Trace, authenticationToken: string, guid: string, key: string): Answer<typeof NoteStore.getNoteApplicationDataEntry>;
  /**
   * Guid, key and value are all strings, so their order is the only protection against storing a
   * key as a value.
   */
  setNoteApplicationDataEntry(trc: Trace, authenticationToken: string, guid: string, key: string, value: string): Answer<typeof NoteStore.setNoteApplicationDataEntry>;
  /**
   * Has no value argument. Removing an entry is a call of its own, distinct from setting it to an
   * empty string.
   */
  unsetNoteApplicationDataEntry(trc: Trace, authenticationToken: string, guid: string, key: string): Answer<typeof NoteStore.unsetNoteApplicationDataEntry>;
  /**
   * One maximum length applies to all the notes in the list. Notes that need different lengths
   * take separate calls.
   */
  getNoteSnippetsV2(trc: Trace, authenticationToken: string, guids: Given<typeof NoteStore.getNoteSnippetsV2, 'guids'>, maxLength: number): Answer<typeof NoteStore.getNoteSnippetsV2>;
  /**
   * The third flag is for attributes and the second for recognition, while in getNote recognition
   * is third. Flags can't be copied from one call to the other.
   */
  getResource(trc: Trace, authenticationToken: string, guid: string, withData: boolean, withRecognition: boolean, withAttributes: boolean, withAlternateData: boolean): Answer<typeof NoteStore.getResource>;
  updateResource(trc: Trace, authenticationToken: string, resource: Given<typeof NoteStore.updateResource, 'resource'>): Answer<typeof NoteStore.updateResource>;
  /**
   * The four methods for a resource's application data mirror those for a note, argument by
   * argument. A note's guid passed here is therefore accepted by the compiler; the guid must be
   * the resource's.
   */
  getResourceApplicationData(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.getResourceApplicationData>;
  getResourceApplicationDataEntry(trc: Trace, authenticationToken: string, guid: string, key: string): Answer<typeof NoteStore.getResourceApplicationDataEntry>;
  setResourceApplicationDataEntry(trc: Trace, authenticationToken: string, guid: string, key: string, value: string): Answer<typeof NoteStore.setResourceApplicationDataEntry>;
  unsetResourceApplicationDataEntry(trc: Trace, authenticationToken: string, guid: string, key: string): Answer<typeof NoteStore.unsetResourceApplicationDataEntry>;
  /**
   * The notes to share aren't a separate argument, so they have to be named in the request, unlike
   * in calls that take a guid.
   */
  createOrUpdateSharedNotes(trc: Trace, authenticationToken: string, request: Given<typeof NoteStore.createOrUpdateSharedNotes, 'request'>): Answer<typeof NoteStore.createOrUpdateSharedNotes>;
  manageNoteShares(trc: Trace, authenticationToken: string, parameters: Given<typeof NoteStore.manageNoteShares, 'parameters'>): Answer<typeof NoteStore.manageNoteShares>;
  /**
   * Given finds this type under the name `shareTemplate`. The sharing calls around it use
   * `request` or `parameters`, so the name can't be carried over from one to another.
   */
  createOrUpdateNotebookShares(trc: Trace, authenticationToken: string, shareTemplate: Given<typeof NoteStore.createOrUpdateNotebookShares, 'shareTemplate'>): Answer<typeof NoteStore.createOrUpdateNotebookShares>;
  manageNotebookShares(trc: Trace, authenticationToken: string, parameters: Given<typeof NoteStore.manageNotebookShares, 'parameters'>): Answer<typeof NoteStore.manageNotebookShares>;
  createNotebook(trc: Trace, authenticationToken: string, notebook: Given<typeof NoteStore.createNotebook, 'notebook'>): Answer<typeof NoteStore.createNotebook>;
  getNotebook(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.getNotebook>;
  /**
   * Takes no guid, so the result depends on whose token is passed. The same holds for
   * getUserNotebook.
   */
  getDefaultNotebook(trc: Trace, authenticationToken: string): Answer<typeof NoteStore.getDefaultNotebook>;
  getUserNotebook(trc: Trace, authenticationToken: string): Answer<typeof NoteStore.getUserNotebook>;
  /**
   * Changes the name through two plain strings, guid first, without needing a whole notebook
   * record as updateNotebookWithResultSpec does.
   */
  renameNotebook(trc: Trace, authenticationToken: string, guid: string, name: string): Answer<typeof NoteStore.renameNotebook>;
  setNotebookRecipientSettings(trc: Trace, authenticationToken: string, notebookGuid: string, recipientSettings: Given<typeof NoteStore.setNotebookRecipientSettings, 'recipientSettings'>): Answer<typeof NoteStore.setNotebookRecipientSettings>;
  /**
   * There is no separate guid, so the notebook record has to identify itself. The spec is the last
   * argument and is looked up under its own name.
   */
  updateNotebookWithResultSpec(trc: Trace, authenticationToken: string, notebook: Given<typeof NoteStore.updateNotebookWithResultSpec, 'notebook'>, resultSpec: Given<typeof NoteStore.updateNotebookWithResultSpec, 'resultSpec'>): Answer<typeof NoteStore.updateNotebookWithResultSpec>;
  /**
   * Needs an update count after the guid, as expungeNotes does. expungeTag, expungeSearch and
   * expungeLinkedNotebook have none.
   */
  expungeNotebook(trc: Trace, authenticationToken: string, guid: string, updateCount: number): Answer<typeof NoteStore.expungeNotebook>;
  /**
   * The record comes before the response spec. updateWorkspace takes the record alone, so the
   * caller can't choose there what comes back.
   */
  createWorkspace(trc: Trace, authenticationToken: string, workspace: Given<typeof NoteStore.createWorkspace, 'workspace'>, responseSpec: Given<typeof NoteStore.createWorkspace, 'responseSpec'>): Answer<typeof NoteStore.createWorkspace>;
  getWorkspace(trc: Trace, authenticationToken: string, workspaceGuid: string, responseSpec: Given<typeof NoteStore.getWorkspace, 'responseSpec'>): Answer<typeof NoteStore.getWorkspace>;
  /**
   * The response spec comes before the filter here. In the utility store's
   * listWorkspacesWithResultSpec the filter is first.
   */
  listWorkspaces(trc: Trace, authenticationToken: string, workspaceResponseSpec: Given<typeof NoteStore.listWorkspaces, 'workspaceResponseSpec'>, filter: Given<typeof NoteStore.listWorkspaces, 'filter'>): Answer<typeof NoteStore.listWorkspaces>;
  updateWorkspace(trc: Trace, authenticationToken: string, workspace: Given<typeof NoteStore.updateWorkspace, 'workspace'>): Answer<typeof NoteStore.updateWorkspace>;
  manageWorkspaceSharing(trc: Trace, authenticationToken: string, request: Given<typeof NoteStore.manageWorkspaceSharing, 'request'>): Answer<typeof NoteStore.manageWorkspaceSharing>;
  /**
   * Joining and leaving have the same arguments and name no user, so they can only concern the one
   * the token stands for.
   */
  joinWorkspace(trc: Trace, authenticationToken: string, workspaceGuid: string): Answer<typeof NoteStore.joinWorkspace>;
  leaveWorkspace(trc: Trace, authenticationToken: string, workspaceGuid: string): Answer<typeof NoteStore.leaveWorkspace>;
  getWorkspaceUserInterfaceProperties(trc: Trace, authenticationToken: string, request: Given<typeof NoteStore.getWorkspaceUserInterfaceProperties, 'request'>): Answer<typeof NoteStore.getWorkspaceUserInterfaceProperties>;
  /**
   * The layout style is a bare number in this signature, so the compiler accepts any number; a
   * valid choice is up to the caller.
   */
  setWorkspaceUserInterfaceLayoutStyle(trc: Trace, authenticationToken: string, workspaceGuid: string, layoutStyle: number): Answer<typeof NoteStore.setWorkspaceUserInterfaceLayoutStyle>;
  /**
   * Display order and colors of notebooks are set per workspace, so the workspace's guid is needed
   * beside the new values.
   */
  setNotebookUserInterfaceDisplayOrder(trc: Trace, authenticationToken: string, workspaceGuid: string, notebookDisplayOrder: Given<typeof NoteStore.setNotebookUserInterfaceDisplayOrder, 'notebookDisplayOrder'>): Answer<typeof NoteStore.setNotebookUserInterfaceDisplayOrder>;
  setNotebookUserInterfaceColors(trc: Trace, authenticationToken: string, workspaceGuid: string, updatedColors: Given<typeof NoteStore.setNotebookUserInterfaceColors, 'updatedColors'>): Answer<typeof NoteStore.setNotebookUserInterfaceColors>;
  /**
   * Orders notes, where the method two above orders notebooks. The workspace's guid is again the
   * second string, and the order's type comes from this method's own entry.
   */
  setNoteUserInterfaceDisplayOrder(trc: Trace, authenticationToken: string, workspaceGuid: string, noteDisplayOrder: Given<typeof NoteStore.setNoteUserInterfaceDisplayOrder, 'noteDisplayOrder'>): Answer<typeof NoteStore.setNoteUserInterfaceDisplayOrder>;
  /**
   * Covers finding and creating in one call, so a caller needn't look first and then create.
   */
  getOrCreateLinkedNotebook(trc: Trace, authenticationToken: string, request: Given<typeof NoteStore.getOrCreateLinkedNotebook, 'request'>): Answer<typeof NoteStore.getOrCreateLinkedNotebook>;
  updateLinkedNotebook(trc: Trace, authenticationToken: string, linkedNotebook: Given<typeof NoteStore.updateLinkedNotebook, 'linkedNotebook'>): Answer<typeof NoteStore.updateLinkedNotebook>;
  expungeLinkedNotebook(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.expungeLinkedNotebook>;
  createSearch(trc: Trace, authenticationToken: string, search: Given<typeof NoteStore.createSearch, 'search'>): Answer<typeof NoteStore.createSearch>;
  updateSearch(trc: Trace, authenticationToken: string, search: Given<typeof NoteStore.updateSearch, 'search'>): Answer<typeof NoteStore.updateSearch>;
  /**
   * Unlike expungeNotebook, this needs no update count, only the guid.
   */
  expungeSearch(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.expungeSearch>;
  createTag(trc: Trace, authenticationToken: string, tag: Given<typeof NoteStore.createTag, 'tag'>): Answer<typeof NoteStore.createTag>;
  updateTag(trc: Trace, authenticationToken: string, tag: Given<typeof NoteStore.updateTag, 'tag'>): Answer<typeof NoteStore.updateTag>;
  expungeTag(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.expungeTag>;
  /**
   * Asks for preferences by name, while updatePreferences takes the preferences themselves. The
   * two arguments have separate types.
   */
  getPreferences(trc: Trace, authenticationToken: string, names: Given<typeof NoteStore.getPreferences, 'names'>): Answer<typeof NoteStore.getPreferences>;
  updatePreferences(trc: Trace, authenticationToken: string, preferences: Given<typeof NoteStore.updatePreferences, 'preferences'>): Answer<typeof NoteStore.updatePreferences>;
  /**
   * The setting is chosen by number, but its value is always a string. A number or a boolean has
   * to be turned into text by the caller.
   */
  updateUserSetting(trc: Trace, authenticationToken: string, setting: number, value: string): Answer<typeof NoteStore.updateUserSetting>;
  /**
   * Offset and limit stand between the filter and the spec. A first page of 50 is 0, 50 and the
   * next one 50, 50; the two numbers can be swapped without a type error.
   */
  findNotesMetadata(trc: Trace, authenticationToken: string, filter: Given<typeof NoteStore.findNotesMetadata, 'filter'>, offset: number, maxNotes: number, resultSpec: Given<typeof NoteStore.findNotesMetadata, 'resultSpec'>): Answer<typeof NoteStore.findNotesMetadata>;
  findSearchSuggestionsV2(trc: Trace, authenticationToken: string, request: Given<typeof NoteStore.findSearchSuggestionsV2, 'request'>): Answer<typeof NoteStore.findSearchSuggestionsV2>;
  /**
   * Takes a query and a spec, whereas findInBusiness takes only a query, so anything that shapes
   * its result has to be part of that query.
   */
  findRelated(trc: Trace, authenticationToken: string, query: Given<typeof NoteStore.findRelated, 'query'>, resultSpec: Given<typeof NoteStore.findRelated, 'resultSpec'>): Answer<typeof NoteStore.findRelated>;
  listPublishedBusinessNotebooks(trc: Trace, authenticationToken: string): Answer<typeof NoteStore.listPublishedBusinessNotebooks>;
  findInBusiness(trc: Trace, authenticationToken: string, query: Given<typeof NoteStore.findInBusiness, 'query'>): Answer<typeof NoteStore.findInBusiness>;
  sendLogRequest(trc: Trace, authenticationToken: string, request: Given<typeof NoteStore.sendLogRequest, 'request'>): Answer<typeof NoteStore.sendLogRequest>;
  /**
   * Publishing and unpublishing have the same arguments, so the choice of method is all that
   * separates them.
   */
  publishNoteLink(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.publishNoteLink>;
  unpublishNoteLink(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.unpublishNoteLink>;
  sendNoteByEmail(trc: Trace, authenticationToken: string, parameters: Given<typeof NoteStore.sendNoteByEmail, 'parameters'>): Answer<typeof NoteStore.sendNoteByEmail>;
  getNoteLockStatus(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.getNoteLockStatus>;
  /**
   * Acquiring and releasing both identify the lock by token and note; no separate lock id is
   * passed. A release should therefore use the same note guid as the acquisition.
   */
  acquireNoteLock(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.acquireNoteLock>;
  releaseNoteLock(trc: Trace, authenticationToken: string, guid: string): Answer<typeof NoteStore.releaseNoteLock>;
}

/**
 * Calls to the message store. Threads, messages and users are identified by numbers here, while
 * notes and notebooks in the note store have string guids. The compiler catches a mix-up between
 * the stores, but not one between two of these numbers.
 */
export interface MessageStoreCalls {
  getMessageSyncChunk(trc: Trace, authenticationToken: string, filter: Given<typeof MessageStore.getMessageSyncChunk, 'filter'>): Answer<typeof MessageStore.getMessageSyncChunk>;
  /**
   * This method and createMessageThreadWithoutEmails have the same arguments, but each spec is
   * typed by its own table entry.
   */
  createMessageThread(trc: Trace, authenticationToken: string, spec: Given<typeof MessageStore.createMessageThread, 'spec'>): Answer<typeof MessageStore.createMessageThread>;
  createMessageThreadWithoutEmails(trc: Trace, authenticationToken: string, spec: Given<typeof MessageStore.createMessageThreadWithoutEmails, 'spec'>): Answer<typeof MessageStore.createMessageThreadWithoutEmails>;
  /**
   * No thread id is passed beside the message, so the thread has to be given within it.
   */
  sendMessageToThread(trc: Trace, authenticationToken: string, message: Given<typeof MessageStore.sendMessageToThread, 'message'>): Answer<typeof MessageStore.sendMessageToThread>;
  updateParticipants(trc: Trace, authenticationToken: string, spec: Given<typeof MessageStore.updateParticipants, 'spec'>): Answer<typeof MessageStore.updateParticipants>;
  /**
   * Here the thread is an argument of its own, placed before the contact.
   */
  reinviteContact(trc: Trace, authenticationToken: string, threadId: number, contact: Given<typeof MessageStore.reinviteContact, 'contact'>): Answer<typeof MessageStore.reinviteContact>;
  renameMessageThread(trc: Trace, authenticationToken: string, threadId: number, threadName: string): Answer<typeof MessageStore.renameMessageThread>;
  /**
   * Reads the messages of one thread. The communication engine has a method of the same name that
   * takes a single request, so the two interfaces can't stand in for each other.
   */
  getMessages(trc: Trace, authenticationToken: string, threadId: number, filter: Given<typeof MessageStore.getMessages, 'filter'>): Answer<typeof MessageStore.getMessages>;
  getThreadIdWithUser(trc: Trace, authenticationToken: string, user: Given<typeof MessageStore.getThreadIdWithUser, 'user'>): Answer<typeof MessageStore.getThreadIdWithUser>;
  /**
   * The thread's id comes before the message's. Both are numbers, so with thread 7 and message 42
   * the call 42, 7 would compile too.
   */
  updateReadStatus(trc: Trace, authenticationToken: string, threadId: number, messageId: number): Answer<typeof MessageStore.updateReadStatus>;
  /**
   * Carries no flag, so it can't be asked to undo a deletion. updateBlockStatus has a flag and
   * serves both directions.
   */
  updateDeleteStatus(trc: Trace, authenticationToken: string, threadId: number, messageId: number): Answer<typeof MessageStore.updateDeleteStatus>;
  /**
   * The number here is a user's id, not a thread's as in the methods before it.
   */
  updateBlockStatus(trc: Trace, authenticationToken: string, userId: number, blockStatus: boolean): Answer<typeof MessageStore.updateBlockStatus>;
  /**
   * Recipients and contacts are checked by two methods whose arguments share a name. Their types
   * still come from separate entries.
   */
  validateRecipients(trc: Trace, authenticationToken: string, contacts: Given<typeof MessageStore.validateRecipients, 'contacts'>): Answer<typeof MessageStore.validateRecipients>;
  validateContacts(trc: Trace, authenticationToken: string, contacts: Given<typeof MessageStore.validateContacts, 'contacts'>): Answer<typeof MessageStore.validateContacts>;
  getAttachmentMessagesReceived(trc: Trace, authenticationToken: string): Answer<typeof MessageStore.getAttachmentMessagesReceived>;
  hasNonEmptyMessages(trc: Trace, authenticationToken: string, dateFilter: Given<typeof MessageStore.hasNonEmptyMessages, 'dateFilter'>): Answer<typeof MessageStore.hasNonEmptyMessages>;
  getThreads(trc: Trace, authenticationToken: string): Answer<typeof MessageStore.getThreads>;
  /**
   * The limit stands between the spec and the pagination, and there is no offset number as in
   * findNotesMetadata. Where to continue is up to the pagination argument.
   */
  findMessages(trc: Trace, authenticationToken: string, filter: Given<typeof MessageStore.findMessages, 'filter'>, resultSpec: Given<typeof MessageStore.findMessages, 'resultSpec'>, maxMessages: number, pagination: Given<typeof MessageStore.findMessages, 'pagination'>): Answer<typeof MessageStore.findMessages>;
}

/**
 * Calls to the utility store. The three session methods at the start take only a request, so their
 * callers mustn't put a token in front of it; the other methods expect the token right after the
 * trace.
 */
export interface UtilityStoreCalls {
  registerSession(trc: Trace, request: Given<typeof UtilityStore.registerSession, 'request'>): Answer<typeof UtilityStore.registerSession>;
  revokeSession(trc: Trace, request: Given<typeof UtilityStore.revokeSession, 'request'>): Answer<typeof UtilityStore.revokeSession>;
  hasActiveSessions(trc: Trace, request: Given<typeof UtilityStore.hasActiveSessions, 'request'>): Answer<typeof UtilityStore.hasActiveSessions>;
  /**
   * A string separates the two flags. The first chooses the backup phone and the second a voice
   * call; exchanging them still compiles.
   */
  sendOneTimeCode(trc: Trace, authenticationToken: string, sendToBackupPhone: boolean, messageTemplate: string, useVoice: boolean): Answer<typeof UtilityStore.sendOneTimeCode>;
  getMasked2FAMobileNumbers(trc: Trace, authenticationToken: string): Answer<typeof UtilityStore.getMasked2FAMobileNumbers>;
  getUserRestrictions(trc: Trace, authenticationToken: string): Answer<typeof UtilityStore.getUserRestrictions>;
  sendMarketingEmail(trc: Trace, authenticationToken: string, parameters: Given<typeof UtilityStore.sendMarketingEmail, 'parameters'>): Answer<typeof UtilityStore.sendMarketingEmail>;
  sendVerificationEmail(trc: Trace, authenticationToken: string): Answer<typeof UtilityStore.sendVerificationEmail>;
  /**
   * Three strings in a row: the usual token, a second one, then the scope. The order alone tells
   * the two tokens apart.
   */
  getScopedGoogleOAuthCredential(trc: Trace, authenticationToken: string, secondToken: string, scope: string): Answer<typeof UtilityStore.getScopedGoogleOAuthCredential>;
  setOAuthCredential(trc: Trace, authenticationToken: string, credential: Given<typeof UtilityStore.setOAuthCredential, 'credential'>): Answer<typeof UtilityStore.setOAuthCredential>;
  /**
   * The credential is looked up under this store's entry. authenticateOpenID has an argument of
   * the same name, but its type belongs to the user store.
   */
  associateOpenIDWithUser(trc: Trace, authenticationToken: string, credential: Given<typeof UtilityStore.associateOpenIDWithUser, 'credential'>): Answer<typeof UtilityStore.associateOpenIDWithUser>;
  /**
   * Differs from the note store's updateNote by its options, and the note's type is looked up
   * separately for this method.
   */
  updateNoteIfUsnMatches(trc: Trace, authenticationToken: string, note: Given<typeof UtilityStore.updateNoteIfUsnMatches, 'note'>, options: Given<typeof UtilityStore.updateNoteIfUsnMatches, 'options'>): Answer<typeof UtilityStore.updateNoteIfUsnMatches>;
  /**
   * Only the notebook is named. There is no argument for a target account.
   */
  moveNotebookToAccount(trc: Trace, authenticationToken: string, notebookGuid: string): Answer<typeof UtilityStore.moveNotebookToAccount>;
  sendWorkspaceViewedEvent(trc: Trace, authenticationToken: string, workspaceGuid: string): Answer<typeof UtilityStore.sendWorkspaceViewedEvent>;
  requestAccessToWorkspace(trc: Trace, authenticationToken: string, workspaceGuid: string): Answer<typeof UtilityStore.requestAccessToWorkspace>;
  /**
   * Filter first, then the spec: the reverse of the order in the note store's listWorkspaces.
   */
  listWorkspacesWithResultSpec(trc: Trace, authenticationToken: string, filter: Given<typeof UtilityStore.listWorkspacesWithResultSpec, 'filter'>, resultSpec: Given<typeof UtilityStore.listWorkspacesWithResultSpec, 'resultSpec'>): Answer<typeof UtilityStore.listWorkspacesWithResultSpec>;
  listPinnedContent(trc: Trace, authenticationToken: string, workspaceGuid: string): Answer<typeof UtilityStore.listPinnedContent>;
  /**
   * What to pin comes before what to unpin, so one call can replace content. The two lists are
   * looked up under separate names and mustn't be exchanged.
   */
  updateContentOfPinnedWidget(trc: Trace, authenticationToken: string, workspaceGuid: string, toBePinnedContentList: Given<typeof UtilityStore.updateContentOfPinnedWidget, 'toBePinnedContentList'>, toBeUnpinnedContentList: Given<typeof UtilityStore.updateContentOfPinnedWidget, 'toBeUnpinnedContentList'>): Answer<typeof UtilityStore.updateContentOfPinnedWidget>;
  changePinnedContentPosition(trc: Trace, authenticationToken: string, workspaceGuid: string, request: Given<typeof UtilityStore.changePinnedContentPosition, 'request'>): Answer<typeof UtilityStore.changePinnedContentPosition>;
  /**
   * Takes a single promotion id, while the two methods after it take a list.
   */
  promotionOptedOut(trc: Trace, authenticationToken: string, promotionId: string): Answer<typeof UtilityStore.promotionOptedOut>;
  promotionsShown(trc: Trace, authenticationToken: string, promotionIds: Given<typeof UtilityStore.promotionsShown, 'promotionIds'>): Answer<typeof UtilityStore.promotionsShown>;
  getPromotionStatus(trc: Trace, authenticationToken: string, promotionIds: Given<typeof UtilityStore.getPromotionStatus, 'promotionIds'>): Answer<typeof UtilityStore.getPromotionStatus>;
  checkUserFeatures(trc: Trace, authenticationToken: string, features: Given<typeof UtilityStore.checkUserFeatures, 'features'>): Answer<typeof UtilityStore.checkUserFeatures>;
  /**
   * The request comes before offset and limit. The second page of 20 would be 20, 20, the first 0,
   * 20.
   */
  listRecommendedNotes(trc: Trace, authenticationToken: string, request: Given<typeof UtilityStore.listRecommendedNotes, 'request'>, offset: number, maxNotes: number): Answer<typeof UtilityStore.listRecommendedNotes>;
  getRecommendedNoteCardMetadata(trc: Trace, authenticationToken: string, request: Given<typeof UtilityStore.getRecommendedNoteCardMetadata, 'request'>): Answer<typeof UtilityStore.getRecommendedNoteCardMetadata>;
  /**
   * Rating and engine are both numbers in neighbouring positions, with the rating first.
   */
  submitRatingForRecommendedNote(trc: Trace, authenticationToken: string, noteGuid: string, rating: number, engine: number): Answer<typeof UtilityStore.submitRatingForRecommendedNote>;
  getFirebaseAuthCredential(trc: Trace, authenticationToken: string): Answer<typeof UtilityStore.getFirebaseAuthCredential>;
  getKsvcThirdPartyAuthorizationToken(trc: Trace, authenticationToken: string): Answer<typeof UtilityStore.getKsvcThirdPartyAuthorizationToken>;
  /**
   * The same call as the one above with a type added. It is a plain number, so the compiler
   * doesn't limit it to known types.
   */
  getKsvcThirdPartyAuthorizationTokenByType(trc: Trace, authenticationToken: string, tokenType: number): Answer<typeof UtilityStore.getKsvcThirdPartyAuthorizationTokenByType>;
  getCrossPromotionInfo(trc: Trace, authenticationToken: string): Answer<typeof UtilityStore.getCrossPromotionInfo>;
  fileSupportTicket(trc: Trace, authenticationToken: string, ticket: Given<typeof UtilityStore.fileSupportTicket, 'ticket'>): Answer<typeof UtilityStore.fileSupportTicket>;
  /**
   * Has the same argument names and order as the note store's findNotesMetadata, but filter and
   * spec are typed by this store's entry, so they may only be shared where both types agree.
   */
  findNotesMetadataForKib(trc: Trace, authenticationToken: string, filter: Given<typeof UtilityStore.findNotesMetadataForKib, 'filter'>, offset: number, maxNotes: number, resultSpec: Given<typeof UtilityStore.findNotesMetadataForKib, 'resultSpec'>): Answer<typeof UtilityStore.findNotesMetadataForKib>;
}

/**
 * Calls to the experiments service. The methods with a 2 at the end have the same argument names
 * as their namesakes, but request and result are typed by entries of their own, so moving from one
 * to the other means checking both.
 */
export interface ExperimentsServiceCalls {
  getProps(trc: Trace, authenticationToken: string, request: Given<typeof ExperimentsService.getProps, 'request'>): Answer<typeof ExperimentsService.getProps>;
  getServiceState(trc: Trace, authenticationToken: string, request: Given<typeof ExperimentsService.getServiceState, 'request'>): Answer<typeof ExperimentsService.getServiceState>;
  getProps2(trc: Trace, authenticationToken: string, request: Given<typeof ExperimentsService.getProps2, 'request'>): Answer<typeof ExperimentsService.getProps2>;
  getServiceState2(trc: Trace, authenticationToken: string, request: Given<typeof ExperimentsService.getServiceState2, 'request'>): Answer<typeof ExperimentsService.getServiceState2>;
}

/**
 * Calls to the communication engine. Both methods take a single request after the token, so any
 * paging or filtering has to be expressed inside it.
 */
export interface CommunicationEngineCalls {
  getMessages(trc: Trace, authenticationToken: string, request: Given<typeof CommunicationEngine.getMessages, 'request'>): Answer<typeof CommunicationEngine.getMessages>;
  syncMessages(trc: Trace, authenticationToken: string, request: Given<typeof CommunicationEngine.syncMessages, 'request'>): Answer<typeof CommunicationEngine.syncMessages>;
}
