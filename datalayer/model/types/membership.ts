/*
 * Defines who has access to a workspace, notebook or note, and how strong that access is.
 * Privileges are ranked by their place in one list, which serves the schema as well as the
 * comparison of two privileges. The index configuration lists memberships for the current user,
 * for one parent, or for both together, by reusing one order and one filter.
 */
import { names } from '../../../core/names';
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

/** From the lowest to the highest. */
export const MembershipPrivilege = names('READ', 'EDIT', 'MANAGE');
export type MembershipPrivilege = keyof typeof MembershipPrivilege;
/**
 * The position is the rank: READ is 0, EDIT is 1, MANAGE is 2. A new privilege must be inserted at
 * its proper strength, not just appended. The type is widened to string so that indexOf accepts
 * unchecked input.
 */
const ORDER: readonly string[] = Object.values(MembershipPrivilege);

/**
 * Compares by rank: for READ and MANAGE the ranks are 0 and 2, so MANAGE is returned. The order of
 * the arguments doesn't matter.
 */
export function highestPrivilege(first: string, second: string): MembershipPrivilege {
  const a = ORDER.indexOf(first);
  const b = ORDER.indexOf(second);
  // indexOf gives -1 for an unknown name. Without this check such a name would rank below READ,
  // and two unknown names would be returned as if they were a privilege.
  if (a < 0 || b < 0) throw new Error('Unknown privilege');
  // The cast holds because both strings were found in the list. On a tie both are the same string.
  return (a >= b ? first : second) as MembershipPrivilege;
}

export const MembershipRecipientType = names('USER', 'IDENTITY', 'EMAIL', 'BUSINESS');
export type MembershipRecipientType = keyof typeof MembershipRecipientType;
export const MembershipRecipientTypeSchema = Object.values(MembershipRecipientType);

/**
 * Used for sharer, owner and recipient. Unlike the people of an invitation, these are required.
 */
const person = { constraint: EdgeConstraint.REQUIRED, type: EdgeType.LINK, to: CoreEntityTypes.Profile };
/**
 * The parent may be of three types, and each keeps its links under the same port, "memberships".
 */
export const membershipTypeDef = {
  name: CoreEntityTypes.Membership,
  syncSource: SyncSource.THRIFT,
  schema: {
    privilege: Object.values(MembershipPrivilege),
    recipientType: MembershipRecipientTypeSchema,
    recipientIsMe: 'boolean',
    /** False while an invitation hasn't been accepted yet. */
    hasAccepted: 'boolean',
    created: 'timestamp',
    updated: 'timestamp',
    invitedTime: 'timestamp?',
    acceptedTime: 'timestamp?',
    internal_sharedNotebookID: 'int?',
  },
  edges: {
    parent: {
      constraint: EdgeConstraint.REQUIRED,
      type: EdgeType.MEMBERSHIP,
      from: {
        type: [CoreEntityTypes.Workspace, CoreEntityTypes.Notebook, CoreEntityTypes.Note],
        constraint: EdgeConstraint.MANY,
        denormalize: 'memberships',
      },
    },
    sharer: person,
    owner: person,
    recipient: person,
  },
} as const satisfies NodeTypeDef;

/**
 * Shared by the three queries below; the newest come first unless the caller asks for the label
 * order.
 */
const orderBy = {
  sort: { created: sortKeys('-created'), label: sortKeys('label') },
  defaultValue: 'created',
};
const mine = [{ field: 'recipientIsMe', value: true }];
/**
 * For the user's own memberships, the filter fixes recipientIsMe and the chosen order picks the
 * index: "created" for the newest first, "recipientIsMe" for labels. MembershipsForMeInParent
 * applies both the filter and the parent match.
 */
export const membershipIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(membershipTypeDef, {
  indexResolvers: {
    created: getIndexByResolverForPrimitives(membershipTypeDef, ['NodeFields', 'created']),
    label: getIndexByResolverForPrimitives(membershipTypeDef, ['label']),
    recipientIsMe: getIndexByResolverForPrimitives(membershipTypeDef, ['NodeFields', 'recipientIsMe']),
    parent: getIndexByResolverForEdge(membershipTypeDef, ['edges', 'parent']),
  },
  indexes: {
    label: { index: columns('label') },
    created: { index: columns('=recipientIsMe', '-created') },
    recipientIsMe: { index: columns('=recipientIsMe', 'label') },
  },
  queries: {
    MembershipsForMe: { filter: mine, params: { orderBy }, includeFields: ['label'] },
    MembershipsInParent: {
      traversalName: 'allMemberships',
      params: { orderBy, parent: { match: { field: 'parent' } } },
      includeFields: ['label'],
    },
    MembershipsForMeInParent: {
      traversalName: 'ownMemberships',
      filter: mine,
      params: { orderBy, parent: { match: { field: 'parent' } } },
      includeFields: ['label'],
    },
  },
});
