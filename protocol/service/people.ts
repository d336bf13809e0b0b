/*
 * Describes people as the service knows them: contacts, identities, accounts with their limits and
 * settings, and members of a business. Contact is nested in Identity, and User gathers the
 * attribute, accounting, business and limit records, so those must be defined above it. The tables
 * notes.ts, search.ts and sharing.ts import from here, and nothing here imports them back, which
 * keeps the modules free of a loading cycle. Roles, states and levels travel as plain i32 values,
 * and the constants between the tables give names to such numbers.
 */
import { define, list, type Struct, struct } from '../thrift/types';

/**
 * The expiry stands beside the binary permit, so a client can read it without decoding the permit.
 */
export const Contact = define({
  name: [1, 'string'],
  id: [2, 'string'],
  type: [3, 'i32'],
  photoUrl: [4, 'string'],
  photoLastUpdated: [5, 'i64'],
  messagingPermit: [6, 'binary'],
  messagingPermitExpires: [7, 'i64'],
});
/**
 * An identity has an i64 id of its own, apart from the i32 userId. The sharing calls use both
 * kinds of key, so passing one for the other addresses the wrong person or nobody.
 */
export const Identity = define({
  id: [1, 'i64'],
  contact: [2, struct(Contact)],
  userId: [3, 'i32'],
  deactivated: [4, 'bool'],
  sameBusiness: [5, 'bool'],
  blocked: [6, 'bool'],
  userConnected: [7, 'bool'],
  eventId: [8, 'i64'],
});
/**
 * There is room for the identifier as text and as an i64, so a reader has to look at type before
 * picking one of the two.
 */
export const UserIdentity = define({
  type: [1, 'i32'],
  stringIdentifier: [2, 'string'],
  longIdentifier: [3, 'i64'],
  knownUserId: [4, 'i32'],
});
export type TContact = Struct<typeof Contact>;
export type TIdentity = Struct<typeof Identity>;
export type TUserIdentity = Struct<typeof UserIdentity>;

/**
 * EMAIL is 4 here but 2 in TUserIdentityType, so the type of a contact can't be copied into a
 * UserIdentity unchanged.
 */
export const TContactType = { QUILLDEX: 1, SMS: 2, FACEBOOK: 3, EMAIL: 4, TWITTER: 5, LINKEDIN: 6 } as const;
export const IdentityForAdmin = define({
  identity: [1, struct(Identity)],
  state: [2, 'i32'],
  stateChanged: [3, 'i64'],
});
/**
 * Active and expired each come in two values. A test for ACTIVE alone (1) passes over
 * ACTIVE_OPTOUT (2).
 */
export const TIdentityState = {
  ACTIVE: 1,
  ACTIVE_OPTOUT: 2,
  EXPIRED: 3,
  EXPIRED_OPTOUT: 4,
  CONTACT_DISASSOCIATED: 5,
  CONTACT_TRANSFER: 6,
} as const;
export const TUserIdentityType = { QUILLDEX_USERID: 1, EMAIL: 2, IDENTITYID: 3 } as const;

export const UserAttributes = define({
  defaultLocationName: [1, 'string'],
  defaultLatitude: [2, 'double'],
  defaultLongitude: [3, 'double'],
  preactivation: [4, 'bool'],
  viewedPromotions: [5, list('string')],
  incomingEmailAddress: [6, 'string'],
  recentMailedAddresses: [7, list('string')],
  comments: [9, 'string'],
  dateAgreedToTermsOfService: [11, 'i64'],
  maxReferrals: [12, 'i32'],
  referralCount: [13, 'i32'],
  refererCode: [14, 'string'],
  sentEmailDate: [15, 'i64'],
  sentEmailCount: [16, 'i32'],
  dailyEmailLimit: [17, 'i32'],
  emailOptOutDate: [18, 'i64'],
  partnerEmailOptInDate: [19, 'i64'],
  preferredLanguage: [20, 'string'],
  preferredCountry: [21, 'string'],
  clipFullPage: [22, 'bool'],
  twitterUserName: [23, 'string'],
  twitterId: [24, 'string'],
  groupName: [25, 'string'],
  recognitionLanguage: [26, 'string'],
  referralProof: [28, 'string'],
  businessAddress: [30, 'string'],
  useEmailAutoFiling: [33, 'bool'],
  reminderEmailConfig: [34, 'i32'],
  emailAddressLastConfirmed: [35, 'i64'],
  passwordUpdated: [36, 'i64'],
  salesforcePushEnabled: [37, 'bool'],
  shouldLogClientEvent: [38, 'bool'],
  optOutMachineLearning: [39, 'bool'],
  associationsDataSource: [40, 'i32'],
  sharingDataSource: [41, 'i32'],
});
export const BusinessUserAttributes = define({
  title: [1, 'string'],
  location: [2, 'string'],
  department: [3, 'string'],
  mobilePhone: [4, 'string'],
  linkedInProfileUrl: [5, 'string'],
  workPhone: [6, 'string'],
  companyStartDate: [7, 'i64'],
});
/**
 * Roles and statuses are lists, so one request can name several: roles [1, 2] covers both values
 * of TBusinessUserRole.
 */
export const BusinessUserFilter = define({
  roles: [1, list('i32')],
  createdBefore: [2, 'i64'],
  statuses: [3, list('i32')],
});
export const UserProfileInfoRequest = define({
  includeUserProfilePhotoLastUpdated: [1, 'bool'],
});
/**
 * The business id, name and role appear again in BusinessUserInfo under the numbers 1 to 3, and
 * User nests both records. Code that changes one copy has to think of the other.
 */
export const Accounting = define({
  uploadLimit: [1, 'i64'],
  uploadLimitEnd: [2, 'i64'],
  uploadLimitNextMonth: [3, 'i64'],
  updated: [14, 'i64'],
  businessId: [20, 'i32'],
  businessName: [21, 'string'],
  businessRole: [22, 'i32'],
});
export const BusinessUserInfo = define({
  businessId: [1, 'i32'],
  businessName: [2, 'string'],
  role: [3, 'i32'],
  email: [4, 'string'],
  updated: [5, 'i64'],
  vaultUserId: [6, 'i32'],
});
export const AccountLimits = define({
  userMailLimitDaily: [1, 'i32'],
  noteSizeMax: [2, 'i64'],
  resourceSizeMax: [3, 'i64'],
  userLinkedNotebookMax: [4, 'i32'],
  uploadLimit: [5, 'i64'],
  userNoteCountMax: [6, 'i32'],
  userNotebookCountMax: [7, 'i32'],
  userTagCountMax: [8, 'i32'],
  noteTagCountMax: [9, 'i32'],
  userSavedSearchesMax: [10, 'i32'],
  noteResourceCountMax: [11, 'i32'],
  userDeviceLimit: [12, 'i32'],
  userAdvertisedDeviceLimit: [13, 'i32'],
  userWorkspaceCountMax: [14, 'i32'],
});
export const User = define({
  id: [1, 'i32'],
  username: [2, 'string'],
  email: [3, 'string'],
  name: [4, 'string'],
  timezone: [6, 'string'],
  privilege: [7, 'i32'],
  created: [9, 'i64'],
  updated: [10, 'i64'],
  deleted: [11, 'i64'],
  active: [13, 'bool'],
  shardId: [14, 'string'],
  attributes: [15, struct(UserAttributes)],
  accounting: [16, struct(Accounting)],
  businessUserInfo: [18, struct(BusinessUserInfo)],
  photoUrl: [19, 'string'],
  photoLastUpdated: [20, 'i64'],
  serviceLevel: [21, 'i32'],
  accountLimits: [22, struct(AccountLimits)],
  retrievedInFacadeContext: [25, 'bool'],
});
/**
 * Name is 2 and username is 4, the reverse of User. Both are strings, so decoding a profile with
 * the User table would swap them without a type error.
 */
export const UserProfile = define({
  id: [1, 'i32'],
  name: [2, 'string'],
  email: [3, 'string'],
  username: [4, 'string'],
  attributes: [5, struct(BusinessUserAttributes)],
  joined: [6, 'i64'],
  photoLastUpdated: [7, 'i64'],
  photoUrl: [8, 'string'],
  role: [9, 'i32'],
  status: [10, 'i32'],
});
export const BusinessInvitation = define({
  businessId: [1, 'i32'],
  email: [2, 'string'],
  role: [3, 'i32'],
  status: [4, 'i32'],
  requesterId: [5, 'i32'],
  fromWorkChat: [6, 'bool'],
  created: [7, 'i64'],
  mostRecentReminder: [8, 'i64'],
});
export const LinkedAccount = define({
  inAccountUserId: [1, 'i32'],
  shardId: [2, 'string'],
  guid: [3, 'string'],
  updateSequenceNum: [4, 'i32'],
  noteStoreUrl: [5, 'string'],
  webApiUrlPrefix: [6, 'string'],
});
export const UserRestrictions = define({ noteAndNotebookSharesAllowance: [1, 'i32'] });
export const UserDataSources = define({
  associationsSource: [1, 'i32'],
  sharingSource: [2, 'i32'],
});
export type TUser = Struct<typeof User>;
export type TUserProfile = Struct<typeof UserProfile>;
export type TAccountLimits = Struct<typeof AccountLimits>;

/**
 * Higher numbers stand for higher levels by name, with gaps between them: 2, 4 and 6 have no name.
 * TServiceLevel is a separate scale that shares PREMIUM = 3 but uses 4 for BUSINESS.
 */
export const TPrivilegeLevel = { NORMAL: 1, PREMIUM: 3, VIP: 5, MANAGER: 7, SUPPORT: 8, ADMIN: 9 } as const;
export const TServiceLevel = { BASIC: 1, PLUS: 2, PREMIUM: 3, BUSINESS: 4 } as const;
/**
 * The order runs against TPrivilegeLevel: 1 is ADMIN here and NORMAL there. Mixing up the two
 * fields would turn an ordinary user into an administrator.
 */
export const TBusinessUserRole = { ADMIN: 1, NORMAL: 2 } as const;
export const TBusinessUserStatus = { ACTIVE: 1, DEACTIVATED: 2 } as const;
/**
 * APPROVED is 0 and fails a truth test, just as an absent status does.
 */
export const TBusinessInvitationStatus = { APPROVED: 0, REQUESTED: 1, REDEEMED: 2 } as const;
export const TAssociationsDataSource = { NOTESTORE: 1, ASSOCIATION_SERVICE: 2 } as const;
export const TSharingDataSource = { NOTESTORE: 1, AUTHORIZATION_SERVICE: 2 } as const;
export const TFeatureVersion = {
  GNOME_AWARE: 1,
  PRE_SPACY: 2,
  SPACY: 3,
  VELLORA_THRIFT: 4,
  TASKS: 5,
} as const;
export const TReminderEmailConfig = { DO_NOT_SEND: 1, SEND_DAILY_EMAIL: 2 } as const;
/**
 * GOOGLE is 0, so a check like "if (serviceProvider)" would treat a Google credential as one
 * without a provider.
 */
export const TServiceProvider = { GOOGLE: 0, FACEBOOK: 1, APPLE: 2 } as const;

export const OpenIdCredential = define({ tokenPayload: [1, 'string'], serviceProvider: [2, 'i32'] });
export type TOpenIdCredential = Struct<typeof OpenIdCredential>;
