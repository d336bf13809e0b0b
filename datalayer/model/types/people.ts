/*
 * Describes messages, threads and profiles as node types of the graph, and how they are indexed
 * and queried. The index configuration of a type takes its definition as input, and its resolvers
 * name paths into that definition, so a renamed schema field needs its paths changed too. A
 * message hangs on its thread through an ancestry edge, and a thread points to its participants,
 * which are profiles.
 */
import { names } from '../../../core/names';
import { QDRS_MESSAGE_BODY_LEN_MAX } from '../../../protocol/service/limits';
import { CoreEntityTypes } from '../../contracts/constants';
import {
  EdgeConstraint,
  EdgeType,
  type NodeIndexConfig,
  type NodeTypeDef,
  SyncSource,
} from '../../contracts/graph';
import {
  buildNodeIndexConfiguration,
  columns,
  getIndexByResolverForEdge,
  getIndexByResolverForPrimitives,
  sortKeys,
} from '../indexing';

/** The longest message body, in UTF-16 units, including the wrapper. */
export const WORKCHAT_MESSAGE_BODY_LEN_MAX = QDRS_MESSAGE_BODY_LEN_MAX;
/**
 * Both parts count towards the body limit. They are 5 and 6 characters long, so messageTypeDef
 * allows a label of at most WORKCHAT_MESSAGE_BODY_LEN_MAX - 11.
 */
export const MESSAGE_WRAPPER = ['<msg>', '</msg>'] as const;

/**
 * A message can't do without its thread, while its links to notes and notebooks may be many or
 * none. The label must have at least one character, so an empty message doesn't pass the field
 * validation.
 */
export const messageTypeDef = {
  name: CoreEntityTypes.Message,
  syncSource: SyncSource.THRIFT,
  schema: {
    created: 'timestamp',
    reshareMessage: 'boolean',
    creator: 'ID',
    hasAttachments: 'boolean',
    supportedForWorkChat: 'boolean',
  },
  fieldValidation: {
    label: {
      min: 1,
      max: WORKCHAT_MESSAGE_BODY_LEN_MAX - MESSAGE_WRAPPER.join('').length,
      debugName: 'message',
    },
  },
  edges: {
    thread: {
      constraint: EdgeConstraint.REQUIRED,
      type: EdgeType.ANCESTRY,
      from: { type: CoreEntityTypes.Thread, constraint: EdgeConstraint.MANY, denormalize: 'messages' },
    },
    notes: { constraint: EdgeConstraint.MANY, type: EdgeType.LINK, to: CoreEntityTypes.Note },
    notebooks: { constraint: EdgeConstraint.MANY, type: EdgeType.LINK, to: CoreEntityTypes.Notebook },
  },
} as const satisfies NodeTypeDef;
/**
 * Shared by the condition of the thread index and the filter of MessagesInThread, so that the
 * index holds the messages the query asks for. If the two differed, the index would no longer fit
 * the query.
 */
const shown = [{ field: 'supportedForWorkChat', value: true, ignoreForFiltering: true }];
/**
 * The index has the thread first and then the time in descending order, just as MessagesInThread
 * matches one thread and sorts by '-created'. Change the columns and the sort together.
 */
export const messageIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(messageTypeDef, {
  indexResolvers: {
    thread: getIndexByResolverForEdge(messageTypeDef, ['edges', 'thread']),
    created: getIndexByResolverForPrimitives(messageTypeDef, ['NodeFields', 'created']),
    supportedForWorkChat: getIndexByResolverForPrimitives(messageTypeDef, [
      'NodeFields',
      'supportedForWorkChat',
    ]),
  },
  indexes: { thread: { index: columns('=thread', '-created'), indexCondition: shown } },
  queries: {
    MessagesInThread: {
      traversalName: 'childMessages',
      filter: shown,
      sort: sortKeys('-created'),
      params: { thread: { match: { field: 'thread' } } },
    },
  },
});

export const threadTypeDef = {
  name: CoreEntityTypes.Thread,
  syncSource: SyncSource.THRIFT,
  schema: {
    snippet: 'string',
    lastMessageSentAt: 'timestamp',
    groupThread: 'boolean',
    maxMessageID: 'ID?',
    maxReadMessageID: 'ID?',
    maxDeletedMessageID: 'ID?',
    internal_participantsID: 'string',
    internal_maxReadMessageID: 'ID?',
    internal_maxMessageID: 'ID?',
  },
  edges: {
    participants: { constraint: EdgeConstraint.MANY, type: EdgeType.VIEW, to: CoreEntityTypes.Profile },
  },
} as const satisfies NodeTypeDef;
/**
 * The participants resolver reads the string internal_participantsID, not the edge of the same
 * name, so ThreadsWithParticipants finds a thread by that string.
 */
export const threadIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(threadTypeDef, {
  indexResolvers: {
    lastMessageSentAt: getIndexByResolverForPrimitives(threadTypeDef, ['NodeFields', 'lastMessageSentAt']),
    participants: getIndexByResolverForPrimitives(threadTypeDef, ['NodeFields', 'internal_participantsID']),
  },
  queries: {
    Threads: { sort: sortKeys('-lastMessageSentAt') },
    ThreadsWithParticipants: {
      internalOnly: true,
      params: { participants: { match: { field: 'participants' } } },
    },
  },
});

export const PROFILE_SOURCE = { User: 'USR', Identity: 'IDN', Contact: 'CON' } as const;
/**
 * Made of the values, so it is 'USR' | 'IDN' | 'CON' and not the keys. The schema declares
 * internal_source as a plain string and doesn't enforce these codes.
 */
export type PROFILE_SOURCE = (typeof PROFILE_SOURCE)[keyof typeof PROFILE_SOURCE];
export const ProfileStatusEnum = names('ACTIVE', 'INACTIVE');
/**
 * Made of the keys, while the schema below takes the values. The two agree only as long as each
 * key equals its value.
 */
export type ProfileStatusEnum = keyof typeof ProfileStatusEnum;
export const ProfileStatusSchema = Object.values(ProfileStatusEnum);

/**
 * A profile may have one parent, which is itself a profile and lists its children under
 * relatedIdentities. In status, the '?' is an entry of its own after the allowed values, not a
 * suffix as in 'timestamp?'.
 */
export const profileTypeDef = {
  name: CoreEntityTypes.Profile,
  syncSource: SyncSource.THRIFT,
  schema: {
    email: 'string',
    photoLastUpdated: 'timestamp?',
    photoUrl: 'url',
    name: 'string',
    username: 'string',
    rootID: 'ID',
    isSameBusiness: 'boolean',
    isBlocked: 'boolean?',
    isConnected: 'boolean',
    internal_source: 'string',
    internal_userId: 'number?',
    status: [...ProfileStatusSchema, '?'],
  },
  edges: {
    parent: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.LINK,
      from: {
        type: CoreEntityTypes.Profile,
        constraint: EdgeConstraint.MANY,
        denormalize: 'relatedIdentities',
      },
    },
  },
} as const satisfies NodeTypeDef;
export const profileIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(profileTypeDef, {
  indexResolvers: {
    label: getIndexByResolverForPrimitives(profileTypeDef, ['label']),
    username: getIndexByResolverForPrimitives(profileTypeDef, ['NodeFields', 'username'], true),
    isSameBusiness: getIndexByResolverForPrimitives(profileTypeDef, ['NodeFields', 'isSameBusiness']),
    isRootProfile: {
      schemaType: 'boolean',
      graphqlPath: 'isRootProfile',
      // Computed, since the schema has no such field. A profile with id 'a' and rootID 'a' gives
      // [true], one with rootID 'b' gives [false], and the Profiles query asks for the first kind.
      resolver: (node) => [node.NodeFields.rootID === node.id],
    },
  },
  queries: {
    Profiles: {
      filter: [{ field: 'isRootProfile', value: true, ignoreForFiltering: true }],
      sort: sortKeys('label', 'username'),
      includeFields: ['isSameBusiness'],
    },
  },
});
