/*
 * Declares the node types that describe the account itself: its limits and usage, beta features,
 * invitations, promotions and a few loose settings. Each type is a constant checked with
 * "satisfies", which keeps its literal names and values available to the type system. Types that
 * are listed in some order also get an index configuration, built from the same definition while
 * the module loads, so the definition must come first. The limit and count tables serve twice, as
 * the schema of one node and as the source of the key types that tie each counted node type to its
 * limit.
 */
import type { FieldType } from '../../../core/fieldTypes';
import { MILLIS_IN_ONE_HOUR } from '../../../core/time';
import type { TAccountLimits } from '../../../protocol/service';
import { type CoreEntityType, CoreEntityTypes } from '../../contracts/constants';
import {
  EdgeConstraint,
  EdgeType,
  type NodeIndexConfig,
  type NodeTypeDef,
  SyncSource,
} from '../../contracts/graph';
import { buildNodeIndexConfiguration, columns, getIndexByResolverForPrimitives, sortKeys } from '../indexing';

/** How much the account may hold, by the names of the service. */
export const accountLimits = {
  userMailLimitDaily: 'int',
  noteSizeMax: 'number',
  resourceSizeMax: 'number',
  userLinkedNotebookMax: 'int',
  uploadLimit: 'number',
  userNoteCountMax: 'int',
  userNotebookCountMax: 'int',
  userTagCountMax: 'int',
  noteTagCountMax: 'int',
  userSavedSearchesMax: 'int',
  noteResourceCountMax: 'int',
  userDeviceLimit: 'int',
  userAdvertisedDeviceLimit: 'int',
  userWorkspaceCountMax: 'int',
} as const satisfies Record<keyof TAccountLimits, FieldType>;
/** How much of that is used. */
export const accountCounts = {
  userNoteCount: 'int',
  userNotebookCount: 'int',
  userLinkedNotebookCount: 'int',
  userTagCount: 'int',
  userSavedSearchesCount: 'int',
  userDeviceCount: 'int',
  userWorkspaceCount: 'int',
  userUploadedAmount: 'number',
  userNoteAndNotebookSharesSentCount: 'int',
} as const;
/**
 * The table above must have exactly the keys of TAccountLimits, so a limit added to the service
 * type fails to compile until it is listed there, and this union then follows.
 */
export type AccountLimit = keyof typeof accountLimits;
/**
 * The counts are not checked against a service type. This union only guards the pairs below: a
 * misspelled count name in countedTypes does not compile.
 */
export type AccountCount = keyof typeof accountCounts;
/** The types whose nodes are counted, each with its count and its limit. */
export const countedTypes = {
  Note: ['userNoteCount', 'userNoteCountMax'],
  Notebook: ['userNotebookCount', 'userNotebookCountMax'],
  Tag: ['userTagCount', 'userTagCountMax'],
  SavedSearch: ['userSavedSearchesCount', 'userSavedSearchesMax'],
  Workspace: ['userWorkspaceCount', 'userWorkspaceCountMax'],
} as const satisfies Partial<Record<CoreEntityType, readonly [AccountCount, AccountLimit]>>;

/**
 * Limits and Counts are nested groups, so a cached field names its dependency by path, as in
 * "Counts.userNoteAndNotebookSharesSentCount". Renaming a group or a count means changing that
 * string too. The allowance is tied to the number of shares sent and times out after an hour; its
 * flags accept a stale value only where refilling fails.
 */
export const accountLimitsTypeDef = {
  name: CoreEntityTypes.AccountLimits,
  syncSource: SyncSource.THRIFT,
  schema: { Limits: accountLimits, Counts: accountCounts },
  cache: {
    noteAndNotebookSharesAllowance: {
      type: 'number',
      allowStale: false,
      allowStaleOnFillFailure: true,
      dependentFields: ['Counts.userNoteAndNotebookSharesSentCount'],
      cacheTimeout: MILLIS_IN_ONE_HOUR,
    },
  },
} as const satisfies NodeTypeDef;

export const betaFeatureTypeDef = {
  name: CoreEntityTypes.BetaFeature,
  syncSource: SyncSource.THRIFT,
  schema: { betaFeatureKey: 'number', isAvailable: 'boolean' },
} as const satisfies NodeTypeDef;
/**
 * The names in sortKeys refer to entries of indexResolvers, so a field must have a resolver here
 * before a query can sort by it. Equal keys are ordered by isAvailable.
 */
export const betaFeatureIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(betaFeatureTypeDef, {
  indexResolvers: {
    betaFeatureKey: getIndexByResolverForPrimitives(betaFeatureTypeDef, ['NodeFields', 'betaFeatureKey']),
    isAvailable: getIndexByResolverForPrimitives(betaFeatureTypeDef, ['NodeFields', 'isAvailable']),
  },
  queries: { BetaFeatures: { sort: sortKeys('betaFeatureKey', 'isAvailable') } },
});

/**
 * Both edges of an invitation use this one object, so a change here applies to sharer and owner
 * alike.
 */
const person = { constraint: EdgeConstraint.OPTIONAL, type: EdgeType.LINK, to: CoreEntityTypes.Profile };
/**
 * A field given as a list may hold one of the listed values, and a type that ends in "?" may have
 * no value. Here created and isAccepted may be absent, while the other attachment fields are
 * expected.
 */
export const invitationTypeDef = {
  name: CoreEntityTypes.Invitation,
  syncSource: SyncSource.THRIFT,
  schema: {
    created: 'timestamp?',
    snippet: 'string',
    invitationType: ['UNKNOWN', 'NOTE', 'NOTEBOOK'],
    internal_attachment: {
      guid: 'string',
      shardId: 'string',
      type: 'string',
      title: 'string',
      snippet: 'string',
      noteStoreUrl: 'string',
      userId: 'number',
      webApiUrlPrefix: 'string',
      isAccepted: 'boolean?',
    },
  },
  edges: { sharer: person, owner: person },
} as const satisfies NodeTypeDef;
/**
 * The caller picks the order by name, "created" or "label", and gets the newest first if none is
 * given. Each order has a one-column index with the same key and direction, so a new order should
 * come with its own index.
 */
export const invitationIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(invitationTypeDef, {
  indexResolvers: {
    created: getIndexByResolverForPrimitives(invitationTypeDef, ['NodeFields', 'created']),
    label: getIndexByResolverForPrimitives(invitationTypeDef, ['label']),
  },
  indexes: { created: { index: columns('-created') }, label: { index: columns('label') } },
  queries: {
    InvitationsForMe: {
      params: {
        orderBy: {
          sort: { created: sortKeys('-created'), label: sortKeys('label') },
          defaultValue: 'created',
        },
      },
    },
  },
});

/**
 * The value is kept as a single string, so the schema checks nothing inside it.
 */
export const cadenzoPropsTypeDef = {
  name: CoreEntityTypes.CadenzoProps,
  syncSource: SyncSource.THRIFT,
  schema: { jsonValue: 'string' },
} as const satisfies NodeTypeDef;

export const promotionTypeDef = {
  name: CoreEntityTypes.Promotion,
  syncSource: SyncSource.THRIFT,
  schema: { optedOut: 'boolean', shownCount: 'number', timeLastShown: 'timestamp' },
} as const satisfies NodeTypeDef;
/**
 * The promotions shown least often come first. The query sets no filter, so those with optedOut
 * set are in the result as well.
 */
export const promotionIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(promotionTypeDef, {
  indexResolvers: {
    shownCount: getIndexByResolverForPrimitives(promotionTypeDef, ['NodeFields', 'shownCount']),
  },
  queries: { Promotions: { sort: sortKeys('shownCount') } },
});

/** The service's preference lists by name, all in one node. */
export const preferencesTypeDef = {
  name: CoreEntityTypes.Preferences,
  syncSource: SyncSource.THRIFT,
  schema: { preferences: 'unknown' },
} as const satisfies NodeTypeDef;
