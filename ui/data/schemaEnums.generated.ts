// Written from the data layer's schema by `npm run schema`.
export const AdaptiveDownsyncTypeEnum = {
  FullDownsyncLargeAccount: 'FULL_DOWNSYNC_LARGE_ACCOUNT',
  FullDownsyncSmallAccount: 'FULL_DOWNSYNC_SMALL_ACCOUNT',
  LimitedDownsync: 'LIMITED_DOWNSYNC',
  None: 'NONE',
} as const;
/**
 * The constant and the type share a name: the first gives values at run time, the second is the
 * union of its strings. `as const` keeps the strings literal; without it the union would be plain
 * `string`. One import brings both, and a literal such as 'NONE' fits wherever the type is asked
 * for.
 */
export type AdaptiveDownsyncTypeEnum = (typeof AdaptiveDownsyncTypeEnum)[keyof typeof AdaptiveDownsyncTypeEnum];

/**
 * What can be filtered by and what can be sorted by are separate sets, even where they hold the
 * same strings, as they do for attachments. TypeScript compares the strings and not the names, so
 * it won't notice if one is used for the other.
 */
export const AttachmentFilterField = {
  IsActive: 'isActive',
  Label: 'label',
  Parent: 'parent',
} as const;
export type AttachmentFilterField = (typeof AttachmentFilterField)[keyof typeof AttachmentFilterField];

export const AttachmentSortField = {
  IsActive: 'isActive',
  Label: 'label',
  Parent: 'parent',
} as const;
export type AttachmentSortField = (typeof AttachmentSortField)[keyof typeof AttachmentSortField];

/**
 * The values are spelled like their keys, capitals included, unlike the upper-case strings of most
 * sets here. `Authorized` is one member among nine, and a check for `NoAuth` alone doesn't cover
 * states such as `Expired` or `BadAuthToken`.
 */
export const AuthStateEnum = {
  Authorized: 'Authorized',
  BadAuthToken: 'BadAuthToken',
  ClientNotSupported: 'ClientNotSupported',
  Expired: 'Expired',
  NeedSSO: 'NeedSSO',
  NeedTwoFactor: 'NeedTwoFactor',
  NoAuth: 'NoAuth',
  PasswordResetRequired: 'PasswordResetRequired',
  UserChanged: 'UserChanged',
} as const;
export type AuthStateEnum = (typeof AuthStateEnum)[keyof typeof AuthStateEnum];

export const BetaFeatureFilterField = {
  BetaFeatureKey: 'betaFeatureKey',
  IsAvailable: 'isAvailable',
} as const;
export type BetaFeatureFilterField = (typeof BetaFeatureFilterField)[keyof typeof BetaFeatureFilterField];

/**
 * Holds the same two strings as `BetaFeatureFilterField`. The values begin with a small letter
 * while the keys don't, so a key can't stand in for its value.
 */
export const BetaFeatureSortField = {
  BetaFeatureKey: 'betaFeatureKey',
  IsAvailable: 'isAvailable',
} as const;
export type BetaFeatureSortField = (typeof BetaFeatureSortField)[keyof typeof BetaFeatureSortField];

export const BoardBoardType = {
  Home: 'Home',
} as const;
/**
 * With a single member, the type is just the literal 'Home'. `WidgetBoardType` has the same one,
 * so the two types fit each other.
 */
export type BoardBoardType = (typeof BoardBoardType)[keyof typeof BoardBoardType];

/**
 * Capitalised values: 'Desktop' here isn't the 'desktop' of `ClientTypeEnum` and
 * `WidgetsInBoardPlatform`. Passing one for the other is a type error, and comparing them at run
 * time gives false.
 */
export const BoardBootstrapPlatform = {
  Desktop: 'Desktop',
  Mobile: 'Mobile',
} as const;
export type BoardBootstrapPlatform = (typeof BoardBootstrapPlatform)[keyof typeof BoardBootstrapPlatform];

/**
 * Has the same strings as `BoardBootstrapPlatform`, so a value of either type can be passed on as
 * the other without conversion.
 */
export const BoardCreateHome_Platform = {
  Desktop: 'Desktop',
  Mobile: 'Mobile',
} as const;
export type BoardCreateHome_Platform = (typeof BoardCreateHome_Platform)[keyof typeof BoardCreateHome_Platform];

/**
 * The same four levels as `UserServiceLevel`, so the level of a user fits here unchanged. The
 * members stand in alphabetical order, so their position says nothing about rank.
 */
export const BoardCreateHome_ServiceLevel = {
  Basic: 'BASIC',
  Business: 'BUSINESS',
  Plus: 'PLUS',
  Premium: 'PREMIUM',
} as const;
export type BoardCreateHome_ServiceLevel = (typeof BoardCreateHome_ServiceLevel)[keyof typeof BoardCreateHome_ServiceLevel];

/**
 * One member today means that the type accepts nothing but 'ThreeColumnFlex'. The layout for
 * mobile is a set of its own, and the two have no string in common.
 */
export const BoardDesktopLayout = {
  ThreeColumnFlex: 'ThreeColumnFlex',
} as const;
export type BoardDesktopLayout = (typeof BoardDesktopLayout)[keyof typeof BoardDesktopLayout];

export const BoardFilterField = {
  Created: 'created',
  IsSupported: 'isSupported',
} as const;
export type BoardFilterField = (typeof BoardFilterField)[keyof typeof BoardFilterField];

export const BoardMobileLayout = {
  SingleColumnStack: 'SingleColumnStack',
} as const;
export type BoardMobileLayout = (typeof BoardMobileLayout)[keyof typeof BoardMobileLayout];

/**
 * The same strings as `BoardFilterField`. There is no label to sort boards by, unlike most of the
 * other sort fields here.
 */
export const BoardSortField = {
  Created: 'created',
  IsSupported: 'isSupported',
} as const;
export type BoardSortField = (typeof BoardSortField)[keyof typeof BoardSortField];

/**
 * Overlaps with `ClientType` in 'DRAVON' and 'KIB', but 'HALCYON' is missing there. A value of
 * this type therefore doesn't fit `ClientType` without a check that narrows it first.
 */
export const CadenzoClientType = {
  Dravon: 'DRAVON',
  Halcyon: 'HALCYON',
  Kib: 'KIB',
} as const;
export type CadenzoClientType = (typeof CadenzoClientType)[keyof typeof CadenzoClientType];

/**
 * The prefix is part of each value: 'PLATFORM_IOS' here is 'IOS' in `ClientType`, so the two need
 * a mapping. `PlatformUnknown` is an ordinary non-empty string and has to be compared for, since a
 * test for truthiness lets it through.
 */
export const CadenzoPlatform = {
  PlatformAndroid: 'PLATFORM_ANDROID',
  PlatformIos: 'PLATFORM_IOS',
  PlatformLinux: 'PLATFORM_LINUX',
  PlatformMac: 'PLATFORM_MAC',
  PlatformUnknown: 'PLATFORM_UNKNOWN',
  PlatformWindows: 'PLATFORM_WINDOWS',
} as const;
export type CadenzoPlatform = (typeof CadenzoPlatform)[keyof typeof CadenzoPlatform];

/**
 * The strings are upper case, so the name of an environment in small letters, such as
 * 'production', doesn't match 'PRODUCTION'.
 */
export const CadenzoRequestingEnvironment = {
  Dozu: 'DOZU',
  Localhost: 'LOCALHOST',
  Preprod: 'PREPROD',
  Production: 'PRODUCTION',
  Stage: 'STAGE',
} as const;
export type CadenzoRequestingEnvironment = (typeof CadenzoRequestingEnvironment)[keyof typeof CadenzoRequestingEnvironment];

/**
 * 'CANCELED' has one L. Comparing with another spelling gives false at run time, and the constant
 * avoids that.
 */
export const CalendarEventStatus = {
  Canceled: 'CANCELED',
  Confirmed: 'CONFIRMED',
  Tentative: 'TENTATIVE',
} as const;
export type CalendarEventStatus = (typeof CalendarEventStatus)[keyof typeof CalendarEventStatus];

/**
 * The one string, 'GOOGLE', is also in `OAuthProvider` and `ServiceProvider`. A calendar provider
 * therefore fits those types, but not the other way round, because they also allow 'APPLE' and
 * 'FACEBOOK'.
 */
export const CalendarProvider = {
  Google: 'GOOGLE',
} as const;
export type CalendarProvider = (typeof CalendarProvider)[keyof typeof CalendarProvider];

/**
 * Names single clients, whereas `ClientTypeEnum` below has just the two kinds 'desktop' and
 * 'mobile'. The sets share no string, so neither can take the place of the other.
 */
export const ClientType = {
  Android: 'ANDROID',
  Clipper: 'CLIPPER',
  Dravon: 'DRAVON',
  Ios: 'IOS',
  Kib: 'KIB',
  Mac: 'MAC',
  Web: 'WEB',
  Windows: 'WINDOWS',
} as const;
export type ClientType = (typeof ClientType)[keyof typeof ClientType];

export const ClientTypeEnum = {
  Desktop: 'desktop',
  Mobile: 'mobile',
} as const;
/**
 * Equal in its strings to `WidgetsInBoardPlatform`, but not to the capitalised platforms of
 * boards.
 */
export type ClientTypeEnum = (typeof ClientTypeEnum)[keyof typeof ClientTypeEnum];

/**
 * `Errorevent` is written as one word, as its value 'ERROREVENT' has no underscore to split it by.
 * Looking for `ErrorEvent` finds nothing.
 */
export const CommEngineEventType = {
  Dismiss: 'DISMISS',
  Errorevent: 'ERROREVENT',
  Show: 'SHOW',
  Track: 'TRACK',
} as const;
export type CommEngineEventType = (typeof CommEngineEventType)[keyof typeof CommEngineEventType];

/**
 * These are the strings of the schema. They are not the scope URLs that OAuth requests carry, so
 * they can't be put into such a request as they are.
 */
export const GoogleScopesEnum = {
  Calendar: 'CALENDAR',
  Contacts: 'CONTACTS',
  Drive: 'DRIVE',
} as const;
export type GoogleScopesEnum = (typeof GoogleScopesEnum)[keyof typeof GoogleScopesEnum];

/**
 * The direction for the sorted lists. `sorting.ts` makes it from a stored boolean for some lists,
 * true giving 'ASC', and for others takes the stored preference as one of these strings, so for
 * those the spelling is also a format of stored data.
 */
export const IndexOrderType = {
  Asc: 'ASC',
  Desc: 'DESC',
} as const;
export type IndexOrderType = (typeof IndexOrderType)[keyof typeof IndexOrderType];

/**
 * 'created' and 'label' come back in `InvitationSortField` and `InvitationsForMeOrderBy`. A field
 * added to one of these sets isn't thereby added to the others.
 */
export const InvitationFilterField = {
  Created: 'created',
  Label: 'label',
} as const;
export type InvitationFilterField = (typeof InvitationFilterField)[keyof typeof InvitationFilterField];

/**
 * `Unknown` is a value of its own, so code that tells notes from notebooks needs a third branch:
 * whatever isn't 'NOTE' needn't be 'NOTEBOOK'.
 */
export const InvitationInvitationType = {
  Note: 'NOTE',
  Notebook: 'NOTEBOOK',
  Unknown: 'UNKNOWN',
} as const;
export type InvitationInvitationType = (typeof InvitationInvitationType)[keyof typeof InvitationInvitationType];

export const InvitationSortField = {
  Created: 'created',
  Label: 'label',
} as const;
export type InvitationSortField = (typeof InvitationSortField)[keyof typeof InvitationSortField];

/**
 * Narrower than the sort fields of many types: 'updated', for instance, isn't accepted for
 * invitations.
 */
export const InvitationsForMeOrderBy = {
  Created: 'created',
  Label: 'label',
} as const;
export type InvitationsForMeOrderBy = (typeof InvitationsForMeOrderBy)[keyof typeof InvitationsForMeOrderBy];

/**
 * 'Default' is a real value that is sent as it stands. It doesn't mean the same as leaving the
 * mode out as far as the types go: undefined isn't in the union.
 */
export const LocalSearchMode = {
  Default: 'Default',
  Strict: 'Strict',
} as const;
export type LocalSearchMode = (typeof LocalSearchMode)[keyof typeof LocalSearchMode];

/**
 * Both `None` and `Unknown` are non-empty strings and therefore truthy. Testing whether there is a
 * value doesn't tell a business user from the others; compare with the members.
 */
export const LoginInfoBusinessUserType = {
  Business: 'BUSINESS',
  Legacy: 'LEGACY',
  None: 'NONE',
  Unknown: 'UNKNOWN',
} as const;
export type LoginInfoBusinessUserType = (typeof LoginInfoBusinessUserType)[keyof typeof LoginInfoBusinessUserType];

/**
 * Four outcomes in one set: 'PASSWORD' and 'SSO' stand beside 'INVALID_FORMAT' and 'NOT_FOUND'. A
 * status being present therefore doesn't mean that a way to log in was found.
 */
export const LoginInfoLoginStatus = {
  InvalidFormat: 'INVALID_FORMAT',
  NotFound: 'NOT_FOUND',
  Password: 'PASSWORD',
  Sso: 'SSO',
} as const;
export type LoginInfoLoginStatus = (typeof LoginInfoLoginStatus)[keyof typeof LoginInfoLoginStatus];

/**
 * Migration is more than yes or no. A check for `Migrated` misses `MigratedZirOnly`, and
 * `MigrateOnLogin` and `MigrationFailed` are states of their own. 'LEGACY' and 'UNKNOWN' are also
 * in `LoginInfoBusinessUserType`, so mixing up the two fields can pass the compiler for these.
 */
export const LoginInfoZirMigrationState = {
  Legacy: 'LEGACY',
  Migrated: 'MIGRATED',
  MigratedZirOnly: 'MIGRATED_ZIR_ONLY',
  MigrateOnLogin: 'MIGRATE_ON_LOGIN',
  MigrationFailed: 'MIGRATION_FAILED',
  NotFound: 'NOT_FOUND',
  Unknown: 'UNKNOWN',
} as const;
export type LoginInfoZirMigrationState = (typeof LoginInfoZirMigrationState)[keyof typeof LoginInfoZirMigrationState];

/**
 * Each value ends in '_UPSELL' and begins with the client, but the beginnings aren't all members
 * of `ClientType`: 'CLIPPER' is one, 'DESKTOP' and 'MOBILE' aren't.
 */
export const MarketingEmailType = {
  ClipperUpsell: 'CLIPPER_UPSELL',
  DesktopUpsell: 'DESKTOP_UPSELL',
  MobileUpsell: 'MOBILE_UPSELL',
} as const;
export type MarketingEmailType = (typeof MarketingEmailType)[keyof typeof MarketingEmailType];

/**
 * Filters can use 'parent' and 'recipientIsMe' beside the two fields that the `OrderBy` sets for
 * memberships below allow.
 */
export const MembershipFilterField = {
  Created: 'created',
  Label: 'label',
  Parent: 'parent',
  RecipientIsMe: 'recipientIsMe',
} as const;
export type MembershipFilterField = (typeof MembershipFilterField)[keyof typeof MembershipFilterField];

/**
 * The order is alphabetical, not by strength: `Edit`, `Manage`, `Read`. Code that needs the higher
 * of two privileges must rank them itself, since comparing the strings puts 'READ' after 'MANAGE'.
 */
export const MembershipPrivilege = {
  Edit: 'EDIT',
  Manage: 'MANAGE',
  Read: 'READ',
} as const;
export type MembershipPrivilege = (typeof MembershipPrivilege)[keyof typeof MembershipPrivilege];

/**
 * 'BUSINESS' here is a kind of recipient, while in `UserServiceLevel` the same string is a level.
 * The compiler can't tell them apart once they are plain literals.
 */
export const MembershipRecipientType = {
  Business: 'BUSINESS',
  Email: 'EMAIL',
  Identity: 'IDENTITY',
  User: 'USER',
} as const;
export type MembershipRecipientType = (typeof MembershipRecipientType)[keyof typeof MembershipRecipientType];

export const MembershipSortField = {
  Created: 'created',
  Label: 'label',
  Parent: 'parent',
  RecipientIsMe: 'recipientIsMe',
} as const;
export type MembershipSortField = (typeof MembershipSortField)[keyof typeof MembershipSortField];

/**
 * The same three strings as `MembershipPrivilege`, so a privilege that was read can be written
 * back without conversion. The sets for inviting to notes, notebooks and workspaces match it as
 * well.
 */
export const MembershipUpdatePrivilege_Privilege = {
  Edit: 'EDIT',
  Manage: 'MANAGE',
  Read: 'READ',
} as const;
export type MembershipUpdatePrivilege_Privilege = (typeof MembershipUpdatePrivilege_Privilege)[keyof typeof MembershipUpdatePrivilege_Privilege];

/**
 * A subset of `MembershipSortField`: its values fit there, but 'parent' and 'recipientIsMe' don't
 * fit here. The same holds for the two sets that follow.
 */
export const MembershipsForMeInParentOrderBy = {
  Created: 'created',
  Label: 'label',
} as const;
export type MembershipsForMeInParentOrderBy = (typeof MembershipsForMeInParentOrderBy)[keyof typeof MembershipsForMeInParentOrderBy];

export const MembershipsForMeOrderBy = {
  Created: 'created',
  Label: 'label',
} as const;
export type MembershipsForMeOrderBy = (typeof MembershipsForMeOrderBy)[keyof typeof MembershipsForMeOrderBy];

/**
 * Equal to `MembershipsForMeOrderBy`, so an order chosen for one list of memberships can be used
 * for the other.
 */
export const MembershipsInParentOrderBy = {
  Created: 'created',
  Label: 'label',
} as const;
export type MembershipsInParentOrderBy = (typeof MembershipsInParentOrderBy)[keyof typeof MembershipsInParentOrderBy];

/**
 * 'supportedForWorkChat' is spelled out with its inner capitals, as are the other field names, so
 * it has to match letter by letter.
 */
export const MessageFilterField = {
  Created: 'created',
  SupportedForWorkChat: 'supportedForWorkChat',
  Thread: 'thread',
} as const;
export type MessageFilterField = (typeof MessageFilterField)[keyof typeof MessageFilterField];

export const MessageSortField = {
  Created: 'created',
  SupportedForWorkChat: 'supportedForWorkChat',
  Thread: 'thread',
} as const;
export type MessageSortField = (typeof MessageSortField)[keyof typeof MessageSortField];

export const NoteContentInfoFilterField = {
  Parent: 'parent',
} as const;
export type NoteContentInfoFilterField = (typeof NoteContentInfoFilterField)[keyof typeof NoteContentInfoFilterField];

/**
 * One field, the same as for filtering: content infos can be sorted by 'parent', but not by
 * 'created' or 'updated'.
 */
export const NoteContentInfoSortField = {
  Parent: 'parent',
} as const;
export type NoteContentInfoSortField = (typeof NoteContentInfoSortField)[keyof typeof NoteContentInfoSortField];

/**
 * Filtering and sorting notes have the same fifteen fields. `HasReminder`, `InTrash` and
 * `ReminderIsDone` are among them, so a list can also be grouped by such a field by sorting on it.
 */
export const NoteFilterField = {
  ContainerStack: 'containerStack',
  ContainerWorkspace: 'containerWorkspace',
  Created: 'created',
  Deleted: 'deleted',
  HasReminder: 'hasReminder',
  InTrash: 'inTrash',
  Label: 'label',
  Parent: 'parent',
  ReminderIsDone: 'reminderIsDone',
  ReminderOrder: 'reminderOrder',
  ReminderTime: 'reminderTime',
  Source: 'source',
  SourceNote: 'sourceNote',
  Tags: 'tags',
  Updated: 'updated',
} as const;
export type NoteFilterField = (typeof NoteFilterField)[keyof typeof NoteFilterField];

/**
 * Layouts, not clients: 'ANDROID', 'MAC' and 'WEB' are also in `ClientType`, but its 'IOS' is
 * split here into 'IPAD' and 'IPHONE'. A client type can't be passed on without a mapping. Joined
 * words have one capital in their keys, as in `Nativeembed` and `Oauthmicro`.
 */
export const NoteHistoryUrl_Layout = {
  Android: 'ANDROID',
  App: 'APP',
  Embed: 'EMBED',
  Ipad: 'IPAD',
  Iphone: 'IPHONE',
  Mac: 'MAC',
  Micro: 'MICRO',
  Mobile: 'MOBILE',
  Nativeembed: 'NATIVEEMBED',
  Oauthmicro: 'OAUTHMICRO',
  Small: 'SMALL',
  Web: 'WEB',
  Webembed: 'WEBEMBED',
  Wp7: 'WP7',
} as const;
export type NoteHistoryUrl_Layout = (typeof NoteHistoryUrl_Layout)[keyof typeof NoteHistoryUrl_Layout];

/**
 * An invitation takes any of the three privileges, 'MANAGE' included, so a limit on what may be
 * given isn't expressed by this type.
 */
export const NoteInvite_Privilege = {
  Edit: 'EDIT',
  Manage: 'MANAGE',
  Read: 'READ',
} as const;
export type NoteInvite_Privilege = (typeof NoteInvite_Privilege)[keyof typeof NoteInvite_Privilege];

/**
 * The sort tables in `sortOrders.ts` take their fields from here. The title of a note is `Label`:
 * key 2 of `noteOrders` gives 'label'. Reminders are sorted as notes, and for them key 2 gives
 * 'reminderTime'. If a member used there vanishes from the schema, the table no longer compiles.
 */
export const NoteSortField = {
  ContainerStack: 'containerStack',
  ContainerWorkspace: 'containerWorkspace',
  Created: 'created',
  Deleted: 'deleted',
  HasReminder: 'hasReminder',
  InTrash: 'inTrash',
  Label: 'label',
  Parent: 'parent',
  ReminderIsDone: 'reminderIsDone',
  ReminderOrder: 'reminderOrder',
  ReminderTime: 'reminderTime',
  Source: 'source',
  SourceNote: 'sourceNote',
  Tags: 'tags',
  Updated: 'updated',
} as const;
export type NoteSortField = (typeof NoteSortField)[keyof typeof NoteSortField];

/**
 * `Stack` and `HasStack` are different fields, and so are `MarkedForOffline` and
 * `ContentDownloaded`; the names aren't interchangeable, though each pair is about one matter.
 */
export const NotebookFilterField = {
  ChildrenCount: 'childrenCount',
  ContentDownloaded: 'contentDownloaded',
  Created: 'created',
  Creator: 'creator',
  HasStack: 'hasStack',
  Label: 'label',
  MarkedForOffline: 'markedForOffline',
  Parent: 'parent',
  Stack: 'stack',
  Updated: 'updated',
} as const;
export type NotebookFilterField = (typeof NotebookFilterField)[keyof typeof NotebookFilterField];

export const NotebookInvite_Privilege = {
  Edit: 'EDIT',
  Manage: 'MANAGE',
  Read: 'READ',
} as const;
export type NotebookInvite_Privilege = (typeof NotebookInvite_Privilege)[keyof typeof NotebookInvite_Privilege];

/**
 * `spaceOrders` needs fields that notes, notebooks, spaces and the directory all have.
 * Intersecting this set with the other three leaves 'created', 'label' and 'updated', so a field
 * such as 'childrenCount' can't be entered there.
 */
export const NotebookSortField = {
  ChildrenCount: 'childrenCount',
  ContentDownloaded: 'contentDownloaded',
  Created: 'created',
  Creator: 'creator',
  HasStack: 'hasStack',
  Label: 'label',
  MarkedForOffline: 'markedForOffline',
  Parent: 'parent',
  Stack: 'stack',
  Updated: 'updated',
} as const;
export type NotebookSortField = (typeof NotebookSortField)[keyof typeof NotebookSortField];

/**
 * Has no 'created', although `StackedNotebookSortField` does. The order by date of creation in
 * `notebookOrders` therefore fits that set and not this one.
 */
export const NotebooksOrderBy = {
  Label: 'label',
  Updated: 'updated',
} as const;
export type NotebooksOrderBy = (typeof NotebooksOrderBy)[keyof typeof NotebooksOrderBy];

export const NotesInParentOrderBy = {
  Created: 'created',
  Label: 'label',
  Updated: 'updated',
} as const;
export type NotesInParentOrderBy = (typeof NotesInParentOrderBy)[keyof typeof NotesInParentOrderBy];

/**
 * 'deleted' isn't among these. The trash order `DateDeleted` in `sortOrders.ts` uses
 * `NoteSortField.Deleted`, whose value this type doesn't accept.
 */
export const NotesInTrashOrderBy = {
  Created: 'created',
  Label: 'label',
  Updated: 'updated',
} as const;
export type NotesInTrashOrderBy = (typeof NotesInTrashOrderBy)[keyof typeof NotesInTrashOrderBy];

/**
 * The same three strings as for notes in a parent and in the trash, so these three types can
 * replace each other, while `NoteSortField` is wider than all of them.
 */
export const NotesNotInTrashOrderBy = {
  Created: 'created',
  Label: 'label',
  Updated: 'updated',
} as const;
export type NotesNotInTrashOrderBy = (typeof NotesNotInTrashOrderBy)[keyof typeof NotesNotInTrashOrderBy];

/**
 * Times relative to an event, with no member for "off": `CalendarSettings` leaves the property out
 * for that. The minutes are words and not numbers, so 'TEN_BEFORE' has to be mapped before
 * anything is calculated with it.
 */
export const NotificationOptions = {
  AtEnd: 'AT_END',
  AtStart: 'AT_START',
  FiveAfter: 'FIVE_AFTER',
  FiveBefore: 'FIVE_BEFORE',
  TenBefore: 'TEN_BEFORE',
  ThirtyBefore: 'THIRTY_BEFORE',
} as const;
export type NotificationOptions = (typeof NotificationOptions)[keyof typeof NotificationOptions];

/**
 * The same three strings as `ServiceProvider`, so values pass between the two types freely.
 */
export const OAuthProvider = {
  Apple: 'APPLE',
  Facebook: 'FACEBOOK',
  Google: 'GOOGLE',
} as const;
export type OAuthProvider = (typeof OAuthProvider)[keyof typeof OAuthProvider];

/**
 * Two of the four fields, 'isRootProfile' and 'isSameBusiness', are named as yes-or-no questions;
 * 'label' and 'username' are separate fields.
 */
export const ProfileFilterField = {
  IsRootProfile: 'isRootProfile',
  IsSameBusiness: 'isSameBusiness',
  Label: 'label',
  Username: 'username',
} as const;
export type ProfileFilterField = (typeof ProfileFilterField)[keyof typeof ProfileFilterField];

export const ProfileSortField = {
  IsRootProfile: 'isRootProfile',
  IsSameBusiness: 'isSameBusiness',
  Label: 'label',
  Username: 'username',
} as const;
export type ProfileSortField = (typeof ProfileSortField)[keyof typeof ProfileSortField];

/**
 * Upper case, unlike `ReminderStatus`, where the corresponding string is 'active'. Comparing a
 * status of one with a member of the other gives false.
 */
export const ProfileStatus = {
  Active: 'ACTIVE',
  Inactive: 'INACTIVE',
} as const;
export type ProfileStatus = (typeof ProfileStatus)[keyof typeof ProfileStatus];

/**
 * The count that `promotions.ts` works with has the same name in the sort fields below, and it is
 * the single field of promotions in either set.
 */
export const PromotionFilterField = {
  ShownCount: 'shownCount',
} as const;
export type PromotionFilterField = (typeof PromotionFilterField)[keyof typeof PromotionFilterField];

export const PromotionSortField = {
  ShownCount: 'shownCount',
} as const;
export type PromotionSortField = (typeof PromotionSortField)[keyof typeof PromotionSortField];

export const PublishedNotebooksFilterField = {
  Description: 'description',
  Label: 'label',
} as const;
export type PublishedNotebooksFilterField = (typeof PublishedNotebooksFilterField)[keyof typeof PublishedNotebooksFilterField];

/**
 * Sorting and filtering differ here: 'label' is in both, 'description' can just be filtered by,
 * and 'accessStatus', 'created' and 'updated' can just be sorted by. The two types don't fit each
 * other.
 */
export const PublishedNotebooksSortField = {
  AccessStatus: 'accessStatus',
  Created: 'created',
  Label: 'label',
  Updated: 'updated',
} as const;
export type PublishedNotebooksSortField = (typeof PublishedNotebooksSortField)[keyof typeof PublishedNotebooksSortField];

/**
 * 'relative_to_due' sets reminders apart from the due dates of tasks, whose sets have the other
 * two strings. A task's option fits here, but a reminder's option must be narrowed before it is
 * used for a task.
 */
export const ReminderCreate_ReminderDateUIOption = {
  DateOnly: 'date_only',
  DateTime: 'date_time',
  RelativeToDue: 'relative_to_due',
} as const;
export type ReminderCreate_ReminderDateUIOption = (typeof ReminderCreate_ReminderDateUIOption)[keyof typeof ReminderCreate_ReminderDateUIOption];

/**
 * The date is 'reminderDate' for a reminder, but 'reminderTime' among the fields of a note. The
 * names are close enough to be confused, and the compiler rejects the swap.
 */
export const ReminderFilterField = {
  ReminderDate: 'reminderDate',
  Source: 'source',
  Updated: 'updated',
} as const;
export type ReminderFilterField = (typeof ReminderFilterField)[keyof typeof ReminderFilterField];

export const ReminderReminderDateUIOption = {
  DateOnly: 'date_only',
  DateTime: 'date_time',
  RelativeToDue: 'relative_to_due',
} as const;
export type ReminderReminderDateUIOption = (typeof ReminderReminderDateUIOption)[keyof typeof ReminderReminderDateUIOption];

/**
 * Not what the list of reminders is sorted by: `reminderOrders` uses `NoteSortField`, and its
 * orders by title and by date of creation have no field in this set.
 */
export const ReminderSortField = {
  ReminderDate: 'reminderDate',
  Source: 'source',
  Updated: 'updated',
} as const;
export type ReminderSortField = (typeof ReminderSortField)[keyof typeof ReminderSortField];

export const ReminderStatus = {
  Active: 'active',
  Muted: 'muted',
} as const;
export type ReminderStatus = (typeof ReminderStatus)[keyof typeof ReminderStatus];

/**
 * Equal to the sets for creating and for reading a reminder, so an option that was read can be
 * sent back as it is.
 */
export const ReminderUpdate_ReminderDateUIOption = {
  DateOnly: 'date_only',
  DateTime: 'date_time',
  RelativeToDue: 'relative_to_due',
} as const;
export type ReminderUpdate_ReminderDateUIOption = (typeof ReminderUpdate_ReminderDateUIOption)[keyof typeof ReminderUpdate_ReminderDateUIOption];

export const SavedSearchFilterField = {
  Label: 'label',
} as const;
export type SavedSearchFilterField = (typeof SavedSearchFilterField)[keyof typeof SavedSearchFilterField];

/**
 * A saved search can be sorted by its label alone. Stacks, templates and the task settings of a
 * user have the same single field, so all these types are the literal 'label'.
 */
export const SavedSearchSortField = {
  Label: 'label',
} as const;
export type SavedSearchSortField = (typeof SavedSearchSortField)[keyof typeof SavedSearchSortField];

export const ScheduledNotificationScheduledNotificationType = {
  TaskReminder: 'TaskReminder',
} as const;
export type ScheduledNotificationScheduledNotificationType = (typeof ScheduledNotificationScheduledNotificationType)[keyof typeof ScheduledNotificationScheduledNotificationType];

/**
 * Results of different kinds share one set, so code that branches on it should expect kinds beyond
 * notes: 'HISTORY' and 'TEXT' stand beside 'NOTEBOOK' and 'TAG'.
 */
export const SearchExResultType = {
  Author: 'AUTHOR',
  Contains: 'CONTAINS',
  History: 'HISTORY',
  Message: 'MESSAGE',
  Note: 'NOTE',
  Notebook: 'NOTEBOOK',
  Stack: 'STACK',
  Tag: 'TAG',
  Text: 'TEXT',
  Workspace: 'WORKSPACE',
} as const;
export type SearchExResultType = (typeof SearchExResultType)[keyof typeof SearchExResultType];

/**
 * There is no order by date of deletion, so `noteOrders.DateDeleted` has null for its search.
 * `searchResultsSortType` turns that into 'RELEVANCE': key 3 gives 'RELEVANCE', key 2 gives
 * 'TITLE'. The strings are upper case, so a `NoteSortField` such as 'updated' doesn't fit.
 */
export const SearchExSortOrder = {
  Created: 'CREATED',
  Relevance: 'RELEVANCE',
  Title: 'TITLE',
  Updated: 'UPDATED',
} as const;
export type SearchExSortOrder = (typeof SearchExSortOrder)[keyof typeof SearchExSortOrder];

export const SearchExTextField = {
  All: 'ALL',
  Name: 'NAME',
} as const;
export type SearchExTextField = (typeof SearchExTextField)[keyof typeof SearchExTextField];

export const ServiceProvider = {
  Apple: 'APPLE',
  Facebook: 'FACEBOOK',
  Google: 'GOOGLE',
} as const;
export type ServiceProvider = (typeof ServiceProvider)[keyof typeof ServiceProvider];

/**
 * Has nothing for who shared an item, whereas `sharedOrders` offers that as an order of its own.
 * That table has no field column, so its keys can't be turned into this set by a lookup alone.
 */
export const SharedWithMeField = {
  Created: 'created',
  Label: 'label',
} as const;
export type SharedWithMeField = (typeof SharedWithMeField)[keyof typeof SharedWithMeField];

export const ShortcutFilterField = {
  Label: 'label',
  SortOrder: 'sortOrder',
  Source: 'source',
} as const;
export type ShortcutFilterField = (typeof ShortcutFilterField)[keyof typeof ShortcutFilterField];

/**
 * 'sortOrder' is a field of the shortcut here, not a direction: whether the list ascends is said
 * by `IndexOrderType`.
 */
export const ShortcutSortField = {
  Label: 'label',
  SortOrder: 'sortOrder',
  Source: 'source',
} as const;
export type ShortcutSortField = (typeof ShortcutSortField)[keyof typeof ShortcutSortField];

/**
 * The case is mixed: 'Legacy' but 'ZIR'. The 'LEGACY' of `LoginInfoZirMigrationState` isn't equal
 * to the member here.
 */
export const SignInMethodEnum = {
  Legacy: 'Legacy',
  Zir: 'ZIR',
} as const;
export type SignInMethodEnum = (typeof SignInMethodEnum)[keyof typeof SignInMethodEnum];

export const StackFilterField = {
  Label: 'label',
} as const;
export type StackFilterField = (typeof StackFilterField)[keyof typeof StackFilterField];

export const StackSortField = {
  Label: 'label',
} as const;
export type StackSortField = (typeof StackSortField)[keyof typeof StackSortField];

/**
 * `notebookOrders` uses all three: key 1 is 'label', 2 is 'updated' and 4 is 'created'. Its
 * entries are checked against this type, so a field that isn't here is refused when compiling.
 */
export const StackedNotebookSortField = {
  Created: 'created',
  Label: 'label',
  Updated: 'updated',
} as const;
export type StackedNotebookSortField = (typeof StackedNotebookSortField)[keyof typeof StackedNotebookSortField];

/**
 * Three outcomes, so a check for `Whole` isn't the opposite of a check for `Partial`: `Later`
 * remains.
 */
export const StorageNoticeRescued = {
  Later: 'later',
  Partial: 'partial',
  Whole: 'whole',
} as const;
export type StorageNoticeRescued = (typeof StorageNoticeRescued)[keyof typeof StorageNoticeRescued];

export const SupportedPlacement = {
  Banner: 'BANNER',
  Card: 'CARD',
  Fullscreen: 'FULLSCREEN',
} as const;
export type SupportedPlacement = (typeof SupportedPlacement)[keyof typeof SupportedPlacement];

/**
 * `None` is the string 'NONE' and therefore truthy. To learn whether a sync is running, compare
 * with it instead of testing for a value.
 */
export const SyncProgressTypeEnum = {
  DbMigration: 'DB_MIGRATION',
  ImmediateNoteSync: 'IMMEDIATE_NOTE_SYNC',
  IncrementalSync: 'INCREMENTAL_SYNC',
  InitialDownsync: 'INITIAL_DOWNSYNC',
  None: 'NONE',
  Reindexing: 'REINDEXING',
} as const;
export type SyncProgressTypeEnum = (typeof SyncProgressTypeEnum)[keyof typeof SyncProgressTypeEnum];

export const TagFilterField = {
  Label: 'label',
  Parent: 'parent',
  RefsCount: 'refsCount',
  SyncContext: 'syncContext',
} as const;
export type TagFilterField = (typeof TagFilterField)[keyof typeof TagFilterField];

/**
 * 'refsCount' can't be filtered by, though the hierarchy can be sorted by it below. 'rootID' ends
 * in two capitals, which a guess from the other names would miss.
 */
export const TagHierarchyFilterField = {
  IsBusiness: 'isBusiness',
  IsPersonal: 'isPersonal',
  IsShared: 'isShared',
  Label: 'label',
  RootID: 'rootID',
} as const;
export type TagHierarchyFilterField = (typeof TagHierarchyFilterField)[keyof typeof TagHierarchyFilterField];

/**
 * The same strings as `TagsOrderBy`. The list of tags in `tagOrders` doesn't take its order from
 * either: by count it subtracts `refsCount` in the interface, so 2 and 5 give -3 and the tag with
 * 2 comes first.
 */
export const TagHierarchySortField = {
  Label: 'label',
  RefsCount: 'refsCount',
} as const;
export type TagHierarchySortField = (typeof TagHierarchySortField)[keyof typeof TagHierarchySortField];

export const TagSortField = {
  Label: 'label',
  Parent: 'parent',
  RefsCount: 'refsCount',
  SyncContext: 'syncContext',
} as const;
export type TagSortField = (typeof TagSortField)[keyof typeof TagSortField];

export const TagsOrderBy = {
  Label: 'label',
  RefsCount: 'refsCount',
} as const;
export type TagsOrderBy = (typeof TagsOrderBy)[keyof typeof TagsOrderBy];

/**
 * One of four sets with the same two strings, for creating, updating and reading tasks. A value
 * passes between them unchanged.
 */
export const TaskCreateSchemaDueDateUIOption = {
  DateOnly: 'date_only',
  DateTime: 'date_time',
} as const;
export type TaskCreateSchemaDueDateUIOption = (typeof TaskCreateSchemaDueDateUIOption)[keyof typeof TaskCreateSchemaDueDateUIOption];

export const TaskCreate_DueDateUIOption = {
  DateOnly: 'date_only',
  DateTime: 'date_time',
} as const;
export type TaskCreate_DueDateUIOption = (typeof TaskCreate_DueDateUIOption)[keyof typeof TaskCreate_DueDateUIOption];

export const TaskDueDateUIOption = {
  DateOnly: 'date_only',
  DateTime: 'date_time',
} as const;
export type TaskDueDateUIOption = (typeof TaskDueDateUIOption)[keyof typeof TaskDueDateUIOption];

/**
 * `Status` and `IsNoteInTrash` are separate fields, so filtering for open tasks says nothing about
 * whether their note is in the trash.
 */
export const TaskFilterField = {
  Creator: 'creator',
  DueDate: 'dueDate',
  Flag: 'flag',
  InNote: 'inNote',
  IsNoteInTrash: 'isNoteInTrash',
  Label: 'label',
  Parent: 'parent',
  SortWeight: 'sortWeight',
  Status: 'status',
  TaskGroupNoteLevelID: 'taskGroupNoteLevelID',
} as const;
export type TaskFilterField = (typeof TaskFilterField)[keyof typeof TaskFilterField];

export const TaskSortField = {
  Creator: 'creator',
  DueDate: 'dueDate',
  Flag: 'flag',
  InNote: 'inNote',
  IsNoteInTrash: 'isNoteInTrash',
  Label: 'label',
  Parent: 'parent',
  SortWeight: 'sortWeight',
  Status: 'status',
  TaskGroupNoteLevelID: 'taskGroupNoteLevelID',
} as const;
export type TaskSortField = (typeof TaskSortField)[keyof typeof TaskSortField];

/**
 * Lower case, as opposed to most states in this module. `TaskUpdate_Status` has the same strings,
 * so the status of a task can be sent back as read.
 */
export const TaskStatus = {
  Completed: 'completed',
  Open: 'open',
} as const;
export type TaskStatus = (typeof TaskStatus)[keyof typeof TaskStatus];

export const TaskUpdate_DueDateUIOption = {
  DateOnly: 'date_only',
  DateTime: 'date_time',
} as const;
export type TaskUpdate_DueDateUIOption = (typeof TaskUpdate_DueDateUIOption)[keyof typeof TaskUpdate_DueDateUIOption];

export const TaskUpdate_Status = {
  Completed: 'completed',
  Open: 'open',
} as const;
export type TaskUpdate_Status = (typeof TaskUpdate_Status)[keyof typeof TaskUpdate_Status];

export const TaskUserSettingsFilterField = {
  Label: 'label',
} as const;
export type TaskUserSettingsFilterField = (typeof TaskUserSettingsFilterField)[keyof typeof TaskUserSettingsFilterField];

export const TaskUserSettingsSortField = {
  Label: 'label',
} as const;
export type TaskUserSettingsSortField = (typeof TaskUserSettingsSortField)[keyof typeof TaskUserSettingsSortField];

export const TemplateFilterField = {
  Label: 'label',
} as const;
export type TemplateFilterField = (typeof TemplateFilterField)[keyof typeof TemplateFilterField];

export const TemplateSortField = {
  Label: 'label',
} as const;
export type TemplateSortField = (typeof TemplateSortField)[keyof typeof TemplateSortField];

export const ThreadFilterField = {
  LastMessageSentAt: 'lastMessageSentAt',
  Participants: 'participants',
} as const;
export type ThreadFilterField = (typeof ThreadFilterField)[keyof typeof ThreadFilterField];

export const ThreadSortField = {
  LastMessageSentAt: 'lastMessageSentAt',
  Participants: 'participants',
} as const;
export type ThreadSortField = (typeof ThreadSortField)[keyof typeof ThreadSortField];

/**
 * Both strings are also in `UserPrivilege`, so a role in the business fits that type too, and the
 * compiler won't object if the two are mixed up. `UserBusinessUserRole` is the same set again.
 */
export const UserAccountingBusinessRole = {
  Admin: 'ADMIN',
  Normal: 'NORMAL',
} as const;
export type UserAccountingBusinessRole = (typeof UserAccountingBusinessRole)[keyof typeof UserAccountingBusinessRole];

/**
 * A choice of two strings, not a boolean: 'DO_NOT_SEND' is truthy.
 * `UserSetReminderSetting_Setting` accepts the same strings for changing it.
 */
export const UserAttributesReminderEmail = {
  DoNotSend: 'DO_NOT_SEND',
  SendDailyEmail: 'SEND_DAILY_EMAIL',
} as const;
export type UserAttributesReminderEmail = (typeof UserAttributesReminderEmail)[keyof typeof UserAttributesReminderEmail];

export const UserBusinessUserRole = {
  Admin: 'ADMIN',
  Normal: 'NORMAL',
} as const;
export type UserBusinessUserRole = (typeof UserBusinessUserRole)[keyof typeof UserBusinessUserRole];

/**
 * 'PREMIUM' is a privilege here and a service level in `UserServiceLevel`. Both compare equal as
 * strings, so check which property a value came from before using it to decide on a plan.
 */
export const UserPrivilege = {
  Admin: 'ADMIN',
  Manager: 'MANAGER',
  Normal: 'NORMAL',
  Premium: 'PREMIUM',
  Support: 'SUPPORT',
  Vip: 'VIP',
} as const;
export type UserPrivilege = (typeof UserPrivilege)[keyof typeof UserPrivilege];

export const UserServiceLevel = {
  Basic: 'BASIC',
  Business: 'BUSINESS',
  Plus: 'PLUS',
  Premium: 'PREMIUM',
} as const;
export type UserServiceLevel = (typeof UserServiceLevel)[keyof typeof UserServiceLevel];

export const UserSetReminderSetting_Setting = {
  DoNotSend: 'DO_NOT_SEND',
  SendDailyEmail: 'SEND_DAILY_EMAIL',
} as const;
export type UserSetReminderSetting_Setting = (typeof UserSetReminderSetting_Setting)[keyof typeof UserSetReminderSetting_Setting];

export const WidgetBoardType = {
  Home: 'Home',
} as const;
export type WidgetBoardType = (typeof WidgetBoardType)[keyof typeof WidgetBoardType];

/**
 * The value 'content_hash' has an underscore while the key doesn't; the name of the field can't be
 * derived from the key by changing its first letter.
 */
export const WidgetContentConflictFilterField = {
  ContentHash: 'content_hash',
  Parent: 'parent',
  Updated: 'updated',
} as const;
export type WidgetContentConflictFilterField = (typeof WidgetContentConflictFilterField)[keyof typeof WidgetContentConflictFilterField];

export const WidgetContentConflictSortField = {
  ContentHash: 'content_hash',
  Parent: 'parent',
  Updated: 'updated',
} as const;
export type WidgetContentConflictSortField = (typeof WidgetContentConflictSortField)[keyof typeof WidgetContentConflictSortField];

/**
 * The weights for desktop and mobile are two fields, 'desktop_sortWeight' and 'mobile_sortWeight',
 * so a widget can have a different place on each. Their values mix an underscore with inner
 * capitals.
 */
export const WidgetFilterField = {
  ContentProvider: 'contentProvider',
  Created: 'created',
  DesktopSortWeight: 'desktop_sortWeight',
  IsEnabled: 'isEnabled',
  IsSupportedV2: 'isSupportedV2',
  MobileSortWeight: 'mobile_sortWeight',
  Parent: 'parent',
  SelectedTab: 'selectedTab',
  WidgetType: 'widgetType',
} as const;
export type WidgetFilterField = (typeof WidgetFilterField)[keyof typeof WidgetFilterField];

export const WidgetSelectedTab = {
  Audio: 'Audio',
  Documents: 'Documents',
  Emails: 'Emails',
  Images: 'Images',
  Recent: 'Recent',
  Suggested: 'Suggested',
  WebClips: 'WebClips',
} as const;
export type WidgetSelectedTab = (typeof WidgetSelectedTab)[keyof typeof WidgetSelectedTab];

/**
 * Same strings as `WidgetSelectedTab`, so the tab that was read can be selected again without
 * conversion.
 */
export const WidgetSetSelectedTab_TabToSelect = {
  Audio: 'Audio',
  Documents: 'Documents',
  Emails: 'Emails',
  Images: 'Images',
  Recent: 'Recent',
  Suggested: 'Suggested',
  WebClips: 'WebClips',
} as const;
export type WidgetSetSelectedTab_TabToSelect = (typeof WidgetSetSelectedTab_TabToSelect)[keyof typeof WidgetSetSelectedTab_TabToSelect];

export const WidgetSortField = {
  ContentProvider: 'contentProvider',
  Created: 'created',
  DesktopSortWeight: 'desktop_sortWeight',
  IsEnabled: 'isEnabled',
  IsSupportedV2: 'isSupportedV2',
  MobileSortWeight: 'mobile_sortWeight',
  Parent: 'parent',
  SelectedTab: 'selectedTab',
  WidgetType: 'widgetType',
} as const;
export type WidgetSortField = (typeof WidgetSortField)[keyof typeof WidgetSortField];

/**
 * Kinds of widgets, not tabs: no string here is also in `WidgetSelectedTab`, which keeps the two
 * from being swapped unnoticed.
 */
export const WidgetWidgetType = {
  Calendar: 'Calendar',
  Clipped: 'Clipped',
  Notebooks: 'Notebooks',
  Notes: 'Notes',
  OnboardingChecklist: 'OnboardingChecklist',
  Pinned: 'Pinned',
  ScratchPad: 'ScratchPad',
  Shortcuts: 'Shortcuts',
  Tags: 'Tags',
  Tasks: 'Tasks',
} as const;
export type WidgetWidgetType = (typeof WidgetWidgetType)[keyof typeof WidgetWidgetType];

/**
 * Small letters, as in `ClientTypeEnum`; the 'Desktop' that `BoardCreateHome_Platform` takes isn't
 * accepted here.
 */
export const WidgetsInBoardPlatform = {
  Desktop: 'desktop',
  Mobile: 'mobile',
} as const;
export type WidgetsInBoardPlatform = (typeof WidgetsInBoardPlatform)[keyof typeof WidgetsInBoardPlatform];

/**
 * How a space stands to the user, not its type, though 'DISCOVERABLE' and 'OPEN' are in both sets.
 * 'MEMBER' and 'PENDING' are missing among the types, and 'INVITE_ONLY' is missing here.
 */
export const WorkspaceAccessStatusEnum = {
  Discoverable: 'DISCOVERABLE',
  Member: 'MEMBER',
  Open: 'OPEN',
  Pending: 'PENDING',
} as const;
export type WorkspaceAccessStatusEnum = (typeof WorkspaceAccessStatusEnum)[keyof typeof WorkspaceAccessStatusEnum];

export const WorkspaceCreate_DefaultRole = {
  Edit: 'EDIT',
  Manage: 'MANAGE',
  Read: 'READ',
} as const;
export type WorkspaceCreate_DefaultRole = (typeof WorkspaceCreate_DefaultRole)[keyof typeof WorkspaceCreate_DefaultRole];

/**
 * Equal to `WorkspaceUpdate_Type` and `WorkspaceWorkspaceType`, so the type of a space can be
 * read, kept and written with the same value.
 */
export const WorkspaceCreate_Type = {
  Discoverable: 'DISCOVERABLE',
  InviteOnly: 'INVITE_ONLY',
  Open: 'OPEN',
} as const;
export type WorkspaceCreate_Type = (typeof WorkspaceCreate_Type)[keyof typeof WorkspaceCreate_Type];

export const WorkspaceDefaultRole = {
  Edit: 'EDIT',
  Manage: 'MANAGE',
  Read: 'READ',
} as const;
export type WorkspaceDefaultRole = (typeof WorkspaceDefaultRole)[keyof typeof WorkspaceDefaultRole];

/**
 * The same three fields as `WorkspaceSortField`. That lets `workspaceDirectorySortType` be the
 * very function that sorts the list of spaces; a field missing from either set would drop out of
 * what `spaceOrders` may use.
 */
export const WorkspaceDirectorySortField = {
  Created: 'created',
  Label: 'label',
  Updated: 'updated',
} as const;
export type WorkspaceDirectorySortField = (typeof WorkspaceDirectorySortField)[keyof typeof WorkspaceDirectorySortField];

export const WorkspaceFilterField = {
  Created: 'created',
  Label: 'label',
  Updated: 'updated',
} as const;
export type WorkspaceFilterField = (typeof WorkspaceFilterField)[keyof typeof WorkspaceFilterField];

export const WorkspaceInvite_Privilege = {
  Edit: 'EDIT',
  Manage: 'MANAGE',
  Read: 'READ',
} as const;
export type WorkspaceInvite_Privilege = (typeof WorkspaceInvite_Privilege)[keyof typeof WorkspaceInvite_Privilege];

/**
 * `layoutStyle` has the same two strings, so what is read there can be set here.
 */
export const WorkspaceSetLayoutStyle_LayoutStyle = {
  Board: 'BOARD',
  List: 'LIST',
} as const;
export type WorkspaceSetLayoutStyle_LayoutStyle = (typeof WorkspaceSetLayoutStyle_LayoutStyle)[keyof typeof WorkspaceSetLayoutStyle_LayoutStyle];

export const WorkspaceSortField = {
  Created: 'created',
  Label: 'label',
  Updated: 'updated',
} as const;
export type WorkspaceSortField = (typeof WorkspaceSortField)[keyof typeof WorkspaceSortField];

export const WorkspaceUpdate_DefaultRole = {
  Edit: 'EDIT',
  Manage: 'MANAGE',
  Read: 'READ',
} as const;
export type WorkspaceUpdate_DefaultRole = (typeof WorkspaceUpdate_DefaultRole)[keyof typeof WorkspaceUpdate_DefaultRole];

export const WorkspaceUpdate_Type = {
  Discoverable: 'DISCOVERABLE',
  InviteOnly: 'INVITE_ONLY',
  Open: 'OPEN',
} as const;
export type WorkspaceUpdate_Type = (typeof WorkspaceUpdate_Type)[keyof typeof WorkspaceUpdate_Type];

export const WorkspaceWorkspaceType = {
  Discoverable: 'DISCOVERABLE',
  InviteOnly: 'INVITE_ONLY',
  Open: 'OPEN',
} as const;
export type WorkspaceWorkspaceType = (typeof WorkspaceWorkspaceType)[keyof typeof WorkspaceWorkspaceType];

/**
 * A part of `WorkspaceAccessStatusEnum`: these values fit there, but 'DISCOVERABLE' and 'PENDING'
 * have to be ruled out before a status fits here. The name begins with a small letter, so a local
 * variable called the same hides the constant.
 */
export const accessStatus = {
  Member: 'MEMBER',
  Open: 'OPEN',
} as const;
export type accessStatus = (typeof accessStatus)[keyof typeof accessStatus];

export const layoutStyle = {
  Board: 'BOARD',
  List: 'LIST',
} as const;
export type layoutStyle = (typeof layoutStyle)[keyof typeof layoutStyle];

/**
 * Notebook privileges in words of their own. 'READ_NOTEBOOK' isn't the 'READ' of
 * `MembershipPrivilege`, and the alphabetical order gives no ranking, so converting between the
 * two sets needs an explicit table.
 */
export const privilegeLevel = {
  FullAccess: 'FULL_ACCESS',
  Group: 'GROUP',
  ModifyNotebookPlusActivity: 'MODIFY_NOTEBOOK_PLUS_ACTIVITY',
  ReadNotebook: 'READ_NOTEBOOK',
  ReadNotebookPlusActivity: 'READ_NOTEBOOK_PLUS_ACTIVITY',
} as const;
export type privilegeLevel = (typeof privilegeLevel)[keyof typeof privilegeLevel];
