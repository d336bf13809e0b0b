/*
 * Defines the structures in which a client and the service tell each other how far they have come
 * and what has changed, together with the options that narrow or widen such answers. The
 * definitions are plain values built when the module loads, so one that another refers to has to
 * stand above it. A chunk takes its notes, notebooks, tags and the rest from the neighbouring
 * modules instead of describing them again. The types at the end are derived from the definitions,
 * so a changed field reaches the code that uses them without a second edit.
 */
import { define, list, map, type Struct, struct } from '../thrift/types';
import { LinkedNotebook, Note, Notebook, Resource, SavedSearch, Tag } from './notes';
import { LinkedAccount } from './people';
import { WorkspaceResponse } from './sharing';

/**
 * Must stay above SyncState, which reads this constant while the module loads.
 */
export const ClientSyncRateConfig = define({
  syncStateIntervalMillis: [1, 'i64'],
  updateNoteWhenIdleForMillis: [2, 'i64'],
  updateNoteDuringEditIntervalMillis: [3, 'i64'],
});
/**
 * The numbers in runs are i32 like updateCount, so the two can be compared. With runs of { a: 40
 * }, change 40 of run a is known, while change 41 of it, or one of a run b, is not.
 */
export const SyncState = define({
  currentTime: [1, 'i64'],
  fullSyncBefore: [2, 'i64'],
  updateCount: [3, 'i32'],
  uploaded: [4, 'i64'],
  userLastUpdated: [5, 'i64'],
  userMaxMessageEventId: [6, 'i64'],
  businessSummaryUpdated: [7, 'i64'],
  communicationEngineUpdateId: [8, 'i32'],
  currentDevicesUsed: [9, 'i32'],
  showChoiceScreen: [10, 'bool'],
  clientSyncRateConfig: [11, struct(ClientSyncRateConfig)],
  businessUsersUpdateCount: [12, 'i64'],
  /**
   * For each run of the service, up to which number it knows the changes of that run: an ended one up to its last change, the
   * present one without end. Whoever has a change that no run here knows has it from a service that was put back since.
   */
  runs: [13, map('string', 'i32')],
});
/**
 * A preference with a single value is still a list of one; how long a value may be depends on how
 * many stand in that list.
 */
export const Preferences = define({
  updateSequenceNum: [1, 'i32'],
  preferences: [2, map('string', list('string'))],
});
/**
 * Thrift tells fields apart by their numbers, not by their order here, which is why 19, 20 and 21
 * can stand among or after lower ones. Renumbering a field would make the two sides read different
 * things.
 */
export const SyncChunk = define({
  currentTime: [1, 'i64'],
  chunkHighUSN: [2, 'i32'],
  updateCount: [3, 'i32'],
  notes: [4, list(struct(Note))],
  notebooks: [5, list(struct(Notebook))],
  workspaces: [19, list(struct(WorkspaceResponse))],
  tags: [6, list(struct(Tag))],
  searches: [7, list(struct(SavedSearch))],
  resources: [8, list(struct(Resource))],
  expungedNotes: [9, list('string')],
  expungedNotebooks: [10, list('string')],
  expungedWorkspaces: [20, list('string')],
  expungedTags: [11, list('string')],
  expungedSearches: [12, list('string')],
  linkedNotebooks: [13, list(struct(LinkedNotebook))],
  expungedLinkedNotebooks: [14, list('string')],
  preferences: [15, struct(Preferences)],
  notesNoLongerSharedWithMe: [16, list('string')],
  linkedAccounts: [17, list(struct(LinkedAccount))],
  expungedLinkedAccounts: [18, list('string')],
  prevChunkHighUSN: [21, 'i32'],
});
export const SyncChunkFilter = define({
  includeSharedNotes: [1, 'bool'],
  includePreferences: [2, 'bool'],
  includeExpunged: [3, 'bool'],
  includeNotes: [4, 'bool'],
  includeNoteResources: [5, 'bool'],
  includeNoteAttributes: [6, 'bool'],
  includeNotebooks: [7, 'bool'],
  includeWorkspaces: [8, 'bool'],
  includeWorkspacesContent: [9, 'bool'],
  includeLinkedNotebooks: [10, 'bool'],
  includeSearches: [11, 'bool'],
  includeTags: [12, 'bool'],
  reverseOrder: [13, 'bool'],
  workspaceGuids: [14, list('string')],
  notebookGuids: [15, list('string')],
});
export const NoteResultSpec = define({
  includeContent: [1, 'bool'],
  includeSharedNotes: [2, 'bool'],
  includeResourcesRecognition: [3, 'bool'],
  includeResourcesAlternateData: [4, 'bool'],
});
export const NotebookResultSpec = define({
  includeSharedNotebooks: [1, 'bool'],
  includeNotebookRestrictions: [2, 'bool'],
  includeNotebookRecipientSettings: [3, 'bool'],
});
/**
 * Resources are named by the hashes of their bodies, as strings, not by their guids.
 */
export const UpdateNoteOptions = define({
  activateResourcesWithBodyHashes: [1, list('string')],
  deactivateResourcesWithBodyHashes: [2, list('string')],
});
export const UpdateNoteIfUsnMatchesResult = define({ updated: [1, 'bool'], note: [2, struct(Note)] });

export type TSyncState = Struct<typeof SyncState>;
export type TSyncChunk = Struct<typeof SyncChunk>;
export type TSyncChunkFilter = Struct<typeof SyncChunkFilter>;
export type TClientSyncRateConfig = Struct<typeof ClientSyncRateConfig>;
export type TPreferences = Struct<typeof Preferences>;
export type TNoteResultSpec = Struct<typeof NoteResultSpec>;
export type TUpdateNoteOptions = Struct<typeof UpdateNoteOptions>;
