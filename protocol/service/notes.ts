/*
 * Lays out notes, notebooks, tags, saved searches and their sharing records as Thrift tables, in
 * which each entry pairs a field's name with its number and type. Thrift finds a field on the wire
 * by number, so changing or reusing a number makes the other side misread it, while a rename
 * doesn't touch the bytes. Small records are built first and nested in larger ones with
 * struct(...). The tables are const values evaluated as the module loads, so Data must stand above
 * Resource, and Resource above Note. The types come from the tables through Struct and follow each
 * change there.
 */
import { define, list, map, type Struct, set, struct } from '../thrift/types';
import { Identity, User } from './people';

/**
 * Hash and size have fields of their own, so they can travel without the body. As an i32, size
 * ends at 2147483647.
 */
export const Data = define({ bodyHash: [1, 'binary'], size: [2, 'i32'], body: [3, 'binary'] });
/**
 * A tag points to its parent by guid and doesn't nest it, so receiving a tag doesn't bring the
 * parent along.
 */
export const Tag = define({
  guid: [1, 'string'],
  name: [2, 'string'],
  parentGuid: [3, 'string'],
  updateSequenceNum: [4, 'i32'],
  seed: [5, 'string'],
  /** Colleagues get it with the first note that they can read, since it may be meant for a private one. */
  isForNote: [6, 'bool'],
});
/** The keys alone, or the whole map. */
export const LazyMap = define({ keysOnly: [1, set('string')], fullMap: [2, map('string', 'string')] });
export const ResourceAttributes = define({
  sourceURL: [1, 'string'],
  timestamp: [2, 'i64'],
  latitude: [3, 'double'],
  longitude: [4, 'double'],
  altitude: [5, 'double'],
  cameraMake: [6, 'string'],
  cameraModel: [7, 'string'],
  clientWillIndex: [8, 'bool'],
  recoType: [9, 'string'],
  fileName: [10, 'string'],
  attachment: [11, 'bool'],
  applicationData: [12, struct(LazyMap)],
});
/**
 * Number 10 is not taken here; a new field needs a number that no peer already reads as something
 * else. Width, height and duration are i16 and end at 32767, so a width of 40000 doesn't fit.
 */
export const Resource = define({
  guid: [1, 'string'],
  noteGuid: [2, 'string'],
  data: [3, struct(Data)],
  mime: [4, 'string'],
  width: [5, 'i16'],
  height: [6, 'i16'],
  duration: [7, 'i16'],
  active: [8, 'bool'],
  recognition: [9, struct(Data)],
  attributes: [11, struct(ResourceAttributes)],
  updateSequenceNum: [12, 'i32'],
  alternateData: [13, struct(Data)],
  publicShared: [14, 'bool'],
  inPublicNotebook: [15, 'bool'],
  seed: [16, 'string'],
});
/**
 * Numbers count within one struct only: latitude is 10 here and 3 in ResourceAttributes, so the
 * two tables can't stand in for each other.
 */
export const NoteAttributes = define({
  subjectDate: [1, 'i64'],
  latitude: [10, 'double'],
  longitude: [11, 'double'],
  altitude: [12, 'double'],
  author: [13, 'string'],
  source: [14, 'string'],
  sourceURL: [15, 'string'],
  sourceApplication: [16, 'string'],
  shareDate: [17, 'i64'],
  reminderOrder: [18, 'i64'],
  reminderDoneTime: [19, 'i64'],
  reminderTime: [20, 'i64'],
  placeName: [21, 'string'],
  contentClass: [22, 'string'],
  applicationData: [23, struct(LazyMap)],
  lastEditedBy: [24, 'string'],
  classifications: [26, map('string', 'string')],
  creatorId: [27, 'i32'],
  lastEditorId: [28, 'i32'],
  sharedWithBusiness: [29, 'bool'],
  conflictSourceNoteGuid: [30, 'string'],
  noteTitleQuality: [31, 'i32'],
});
/**
 * No field names the note. The record gets its note from the list it sits in, so code that keeps
 * one by itself must store the note's guid beside it.
 */
export const SharedNote = define({
  sharerUserID: [1, 'i32'],
  recipientIdentity: [2, struct(Identity)],
  privilege: [3, 'i32'],
  serviceCreated: [4, 'i64'],
  serviceUpdated: [5, 'i64'],
  serviceAssigned: [6, 'i64'],
});
/**
 * These flags forbid: true takes a right away. An absent flag and false look the same to a plain
 * truth test, so a restriction that didn't arrive reads as permission.
 */
export const NoteRestrictions = define({
  noUpdateTitle: [1, 'bool'],
  noUpdateContent: [2, 'bool'],
  noEmail: [3, 'bool'],
  noShare: [4, 'bool'],
  noSharePublicly: [5, 'bool'],
});
/**
 * AccountLimits in people.ts repeats these names under other numbers, such as noteSizeMax with 4
 * here and 2 there. Copy between the two by name.
 */
export const NoteLimits = define({
  noteResourceCountMax: [1, 'i32'],
  uploadLimit: [2, 'i64'],
  resourceSizeMax: [3, 'i64'],
  noteSizeMax: [4, 'i64'],
  uploaded: [5, 'i64'],
});
/**
 * The search answer in search.ts spreads this table and adds a score as number 50. A field added
 * here therefore shows up there too, and must not take 50.
 */
export const Note = define({
  guid: [1, 'string'],
  title: [2, 'string'],
  content: [3, 'string'],
  contentHash: [4, 'binary'],
  contentLength: [5, 'i32'],
  created: [6, 'i64'],
  updated: [7, 'i64'],
  deleted: [8, 'i64'],
  active: [9, 'bool'],
  updateSequenceNum: [10, 'i32'],
  notebookGuid: [11, 'string'],
  tagGuids: [12, list('string')],
  resources: [13, list(struct(Resource))],
  attributes: [14, struct(NoteAttributes)],
  tagNames: [15, list('string')],
  sharedNotes: [16, list(struct(SharedNote))],
  restrictions: [17, struct(NoteRestrictions)],
  limits: [18, struct(NoteLimits)],
  seed: [19, 'string'],
  blobGuid: [20, 'string'],
  /** If a guest has changed it last: what their own account counted then. It goes to their devices alone. */
  guestUpdateCount: [21, 'i32'],
});
export const SavedSearchScope = define({
  includeAccount: [1, 'bool'],
  includePersonalLinkedNotebooks: [2, 'bool'],
  includeBusinessLinkedNotebooks: [3, 'bool'],
});
export const SavedSearch = define({
  guid: [1, 'string'],
  name: [2, 'string'],
  query: [3, 'string'],
  format: [4, 'i32'],
  updateSequenceNum: [5, 'i32'],
  scope: [6, struct(SavedSearchScope)],
  seed: [7, 'string'],
});
export type TData = Struct<typeof Data>;
export type TTag = Struct<typeof Tag>;
export type TLazyMap = Struct<typeof LazyMap>;
export type TResource = Struct<typeof Resource>;
export type TResourceAttributes = Struct<typeof ResourceAttributes>;
export type TNote = Struct<typeof Note>;
export type TNoteAttributes = Struct<typeof NoteAttributes>;
export type TSharedNote = Struct<typeof SharedNote>;
export type TSavedSearch = Struct<typeof SavedSearch>;

/**
 * With "as const" the values have the literal types 1 and 2 and can't be assigned in typed code,
 * but the object isn't frozen at run time. SavedSearch.format is a plain i32, so its table doesn't
 * hold it to these two.
 */
export const TQueryFormat = { USER: 1, SEXP: 2 } as const;
export const TNoteSortOrder = {
  CREATED: 1,
  UPDATED: 2,
  RELEVANCE: 3,
  UPDATE_SEQUENCE_NUMBER: 4,
  TITLE: 5,
} as const;
/**
 * READ_NOTE is 0, so a truth test takes the right to read for no privilege at all. Compare with
 * undefined or null instead.
 */
export const TSharedNotePrivilegeLevel = { READ_NOTE: 0, MODIFY_NOTE: 1, FULL_ACCESS: 2 } as const;
/**
 * This text is also the start of 'web.clip.simplified', so a prefix test matches both kinds of
 * clip. Compare the whole string to tell them apart.
 */
export const QDRS_NOTE_SOURCE_WEB_CLIP = 'web.clip';
export const QDRS_NOTE_SOURCE_WEB_CLIP_SIMPLIFIED = 'web.clip.simplified';
export const QDRS_NOTE_SOURCE_MAIL_CLIP = 'mail.clip';
export const QDRS_NOTE_SOURCE_MAIL_SMTP_GATEWAY = 'mail.smtp';

export const Publishing = define({
  uri: [1, 'string'],
  order: [2, 'i32'],
  ascending: [3, 'bool'],
  publicDescription: [4, 'string'],
});
export const BusinessNotebook = define({
  notebookDescription: [1, 'string'],
  privilege: [2, 'i32'],
  recommended: [3, 'bool'],
});
export const SharedNotebookRecipientSettings = define({
  reminderNotifyEmail: [1, 'bool'],
  reminderNotifyInApp: [2, 'bool'],
});
/**
 * The first two fields match SharedNotebookRecipientSettings in name, number and type.
 * SharedNotebook nests that shorter record, and Notebook nests this one.
 */
export const NotebookRecipientSettings = define({
  reminderNotifyEmail: [1, 'bool'],
  reminderNotifyInApp: [2, 'bool'],
  inMyList: [3, 'bool'],
  stack: [4, 'string'],
  recipientStatus: [5, 'i32'],
});
/**
 * The i64 id and the string globalId are separate keys: Notebook.sharedNotebookIds holds i64
 * values, while LinkedNotebook.sharedNotebookGlobalId is a string.
 */
export const SharedNotebook = define({
  id: [1, 'i64'],
  userId: [2, 'i32'],
  notebookGuid: [3, 'string'],
  email: [4, 'string'],
  notebookModifiable: [5, 'bool'],
  serviceCreated: [7, 'i64'],
  globalId: [8, 'string'],
  username: [9, 'string'],
  serviceUpdated: [10, 'i64'],
  privilege: [11, 'i32'],
  recipientSettings: [13, struct(SharedNotebookRecipientSettings)],
  sharerUserId: [14, 'i32'],
  recipientUsername: [15, 'string'],
  serviceAssigned: [16, 'i64'],
  recipientUserId: [17, 'i32'],
  recipientIdentityId: [18, 'i64'],
});
export const CanMoveToContainerRestrictions = define({ canMoveToContainer: [1, 'i32'] });
/**
 * Most fields are flags that forbid when true. Numbers 19 and 20 are integers and 26 is a nested
 * struct, so code that loops over the fields as booleans gets those three wrong.
 */
export const NotebookRestrictions = define({
  noReadNotes: [1, 'bool'],
  noCreateNotes: [2, 'bool'],
  noUpdateNotes: [3, 'bool'],
  noExpungeNotes: [4, 'bool'],
  noShareNotes: [5, 'bool'],
  noEmailNotes: [6, 'bool'],
  noSendMessageToRecipients: [7, 'bool'],
  noUpdateNotebook: [8, 'bool'],
  noExpungeNotebook: [9, 'bool'],
  noSetDefaultNotebook: [10, 'bool'],
  noSetNotebookStack: [11, 'bool'],
  noPublishToPublic: [12, 'bool'],
  noPublishToBusinessLibrary: [13, 'bool'],
  noCreateTags: [14, 'bool'],
  noUpdateTags: [15, 'bool'],
  noExpungeTags: [16, 'bool'],
  noSetParentTag: [17, 'bool'],
  noCreateSharedNotebooks: [18, 'bool'],
  updateWhichSharedNotebookRestrictions: [19, 'i32'],
  expungeWhichSharedNotebookRestrictions: [20, 'i32'],
  noShareNotesWithBusiness: [21, 'bool'],
  noRenameNotebook: [22, 'bool'],
  noSetInMyList: [23, 'bool'],
  noChangeContact: [24, 'bool'],
  canMoveToContainerRestrictions: [26, struct(CanMoveToContainerRestrictions)],
  noSetReminderNotifyEmail: [27, 'bool'],
  noSetReminderNotifyInApp: [28, 'bool'],
  noSetRecipientSettingsStack: [29, 'bool'],
  noCanMoveNote: [30, 'bool'],
});
export const Notebook = define({
  guid: [1, 'string'],
  name: [2, 'string'],
  updateSequenceNum: [5, 'i32'],
  defaultNotebook: [6, 'bool'],
  serviceCreated: [7, 'i64'],
  serviceUpdated: [8, 'i64'],
  publishing: [10, struct(Publishing)],
  published: [11, 'bool'],
  stack: [12, 'string'],
  sharedNotebookIds: [13, list('i64')],
  sharedNotebooks: [14, list(struct(SharedNotebook))],
  businessNotebook: [15, struct(BusinessNotebook)],
  contact: [16, struct(User)],
  restrictions: [17, struct(NotebookRestrictions)],
  recipientSettings: [18, struct(NotebookRecipientSettings)],
  workspaceGuid: [19, 'string'],
  inWorkspace: [20, 'bool'],
  seed: [21, 'string'],
});
export const LinkedNotebook = define({
  shareName: [2, 'string'],
  username: [3, 'string'],
  shardId: [4, 'string'],
  sharedNotebookGlobalId: [5, 'string'],
  uri: [6, 'string'],
  guid: [7, 'string'],
  updateSequenceNum: [8, 'i32'],
  noteStoreUrl: [9, 'string'],
  webApiUrlPrefix: [10, 'string'],
  stack: [11, 'string'],
  businessId: [12, 'i32'],
  seed: [13, 'string'],
});
export const NotebookDescriptor = define({
  guid: [1, 'string'],
  notebookDisplayName: [2, 'string'],
  contactName: [3, 'string'],
  hasSharedNotebook: [4, 'bool'],
  joinedUserCount: [5, 'i32'],
});
/** The client adds what it knows of a notebook beyond the service's record. */
export type TNotebook = Struct<typeof Notebook> & {
  /**
   * These four have no number in the Notebook table, so encoding by that table leaves them out.
   * They have to be filled in again on a notebook that was just decoded.
   */
  userNotebook?: boolean | null;
  isPartialNotebook?: boolean | null;
  noteStoreUrl?: string | null;
  shardId?: string | null;
};
export type TSharedNotebook = Struct<typeof SharedNotebook>;
export type TNotebookRecipientSettings = Struct<typeof NotebookRecipientSettings>;
export type TLinkedNotebook = Struct<typeof LinkedNotebook>;

/**
 * The numbers don't rise with the rights: MODIFY_NOTEBOOK_PLUS_ACTIVITY is 1 and
 * READ_NOTEBOOK_PLUS_ACTIVITY is 2. A test such as "privilege >= 1" would let that reader through
 * as an editor, so compare with the named values.
 */
export const TSharedNotebookPrivilegeLevel = {
  READ_NOTEBOOK: 0,
  MODIFY_NOTEBOOK_PLUS_ACTIVITY: 1,
  READ_NOTEBOOK_PLUS_ACTIVITY: 2,
  GROUP: 3,
  FULL_ACCESS: 4,
  BUSINESS_FULL_ACCESS: 5,
} as const;
export const TSharedNotebookInstanceRestrictions = { ASSIGNED: 1, NO_SHARED_NOTEBOOKS: 2 } as const;
export const TRecipientStatus = {
  NOT_IN_MY_LIST: 1,
  IN_MY_LIST: 2,
  IN_MY_LIST_AND_DEFAULT_NOTEBOOK: 3,
} as const;
/**
 * All three values are truthy, the two refusals included. Only a comparison with CAN_BE_MOVED,
 * which is 1, tells that a move is allowed.
 */
export const TCanMoveToContainerStatus = {
  CAN_BE_MOVED: 1,
  INSUFFICIENT_ENTITY_PRIVILEGE: 2,
  INSUFFICIENT_CONTAINER_PRIVILEGE: 3,
} as const;
export const TEntityType = { NOTE: 1, NOTEBOOK: 2, WORKSPACE: 3 } as const;
