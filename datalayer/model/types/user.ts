/*
 * Describes the user as a node type of the graph, together with the sets of values that some of
 * its fields may take. Each set is a constant with a type of the same name made from its keys, and
 * the schema takes the values of the constant, so a value added to a set is allowed in the schema
 * as well. Two small helpers build the edges.
 */
import { names } from '../../../core/names';
import { CoreEntityTypes } from '../../contracts/constants';
import { EdgeConstraint, EdgeType, type NodeTypeDef, SyncSource } from '../../contracts/graph';

export const PrivilegeLevel = names('NORMAL', 'PREMIUM', 'VIP', 'MANAGER', 'SUPPORT', 'ADMIN');
export type PrivilegeLevel = keyof typeof PrivilegeLevel;
export const PrivilegeLevelSchema = Object.values(PrivilegeLevel);
/**
 * PREMIUM is also a privilege level, and the two sets are independent: a user has one value from
 * each.
 */
export const ServiceLevel = names('BASIC', 'PLUS', 'PREMIUM', 'BUSINESS');
export type ServiceLevel = keyof typeof ServiceLevel;
export const ServiceLevelSchema = Object.values(ServiceLevel);
export const BusinessUserRole = names('ADMIN', 'NORMAL');
export type BusinessUserRole = keyof typeof BusinessUserRole;
/**
 * Used twice in userTypeDef, for businessUserRole and for Accounting.businessRole, so a change
 * here affects both.
 */
export const BusinesUserRoleSchema = Object.values(BusinessUserRole);
export const UserReminderEmailConfig = names('DO_NOT_SEND', 'SEND_DAILY_EMAIL');
export type UserReminderEmailConfig = keyof typeof UserReminderEmailConfig;

const own = (type: string) => ({ constraint: EdgeConstraint.OPTIONAL, type: EdgeType.ANCESTRY, to: type });
/**
 * Both notebook edges lead to the same type, so each passes its own name for the way back. With
 * one name for both, a notebook couldn't tell which edge leads to it.
 */
const notebook = (denormalize: string) => ({
  constraint: EdgeConstraint.OPTIONAL,
  type: EdgeType.LINK,
  to: { type: CoreEntityTypes.Notebook, constraint: EdgeConstraint.OPTIONAL, denormalize },
});

/**
 * The showChoiceScreen value is declared under cache and not in the schema; it has a default of
 * false and may be stale.
 */
export const userTypeDef = {
  name: CoreEntityTypes.User,
  syncSource: SyncSource.THRIFT,
  schema: {
    internal_userID: 'number',
    isVaultUser: 'boolean',
    username: 'string',
    email: 'string',
    name: 'string?',
    timezone: 'string?',
    privilege: PrivilegeLevelSchema,
    serviceLevel: ServiceLevelSchema,
    created: 'timestamp',
    updated: 'timestamp',
    deleted: 'timestamp?',
    active: 'boolean',
    photoUrl: 'url',
    photoLastUpdated: 'timestamp?',
    businessUserRole: BusinesUserRoleSchema,
    businessName: 'string?',
    Accounting: {
      uploadLimit: 'number?',
      uploadLimitEnd: 'number?',
      uploadLimitNextMonth: 'number?',
      updated: 'number?',
      businessId: 'number?',
      businessName: 'string?',
      businessRole: BusinesUserRoleSchema,
    },
    Attributes: {
      preferredLanguage: 'string?',
      emailAddressLastConfirmed: 'timestamp?',
      passwordUpdated: 'timestamp?',
      incomingEmailAddress: 'string?',
      reminderEmail: Object.values(UserReminderEmailConfig),
    },
    canEmptyTrash: 'boolean',
  },
  cache: { showChoiceScreen: { type: 'boolean', allowStale: true, defaultValue: false } },
  edges: {
    accountLimits: own(CoreEntityTypes.AccountLimits),
    cadenzoProps: own(CoreEntityTypes.CadenzoProps),
    profile: own(CoreEntityTypes.Profile),
    defaultNotebook: notebook('userForDefaultNotebook'),
    userNotebook: notebook('userForUserNotebook'),
  },
} as const satisfies NodeTypeDef;
