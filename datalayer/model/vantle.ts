/**
 * The codes of Vantle, the service's real-time stream, and what they mean in the graph. The numbers are sent over the
 * network. Some names exist elsewhere with other values, so import this file as a namespace.
 */
import { safeStringify } from '../../core/json';
import { names } from '../../core/names';
import { ClientVantleTypes } from '../../protocol/vantle';
import { WorkspaceType } from './types/containers';
import { MembershipPrivilege, MembershipRecipientType } from './types/membership';

export { WorkspaceLayoutStyle, WorkspaceType } from './types/containers';
export { ClientVantleTypes };

// ---------------------------------------------------------------------------------------------- entities

export const AgentType = { PUBLIC: 0, IDENTITY: 1, USER: 2, BUSINESS: 3, FAMILY: 4 } as const;
export const AssociationConstraint = { OPTIONAL: 0, REQUIRED: 1, MULTI: 2 } as const;
export const AssociationType = { ANCESTRY: 0, LINK: 1, VIEW: 2 } as const;
export const MembershipType = { INVITATION: 0, SHARE: 1 } as const;
export const TraversalDir = { DOWN: 0, UP: 1 } as const;
export const BoardMimeType = { Jpeg: 'image/jpeg', Png: 'image/png', Webp: 'image/webp' } as const;
export const BoardType = names('Home');
/**
 * These keys are spelled like node types, such as Note. The numbers that the conversions below
 * work with come from ClientVantleTypes.EntityType, whose keys look like NOTE.
 */
export const EntityType = names(
  'Attachment',
  'Board',
  'Note',
  'Notebook',
  'PinnedContent',
  'SavedSearch',
  'Shortcut',
  'Stack',
  'Tag',
  'Widget',
  'WidgetContentConflict',
  'Workspace',
);
export const MembershipRole = names(
  'NULL',
  'VIEWER',
  'COMMENTER',
  'EDITOR',
  'EDITOR_SHARER',
  'ADMIN',
  'OWNER',
  'ACTIVITY_VIEWER',
);
export const ShortcutTargetType = names('Workspace', 'Notebook', 'Note', 'Stack', 'Tag', 'SavedSearch');
export const WidgetSelectedTab = names(
  'WebClips',
  'Audio',
  'Emails',
  'Images',
  'Documents',
  'Recent',
  'Suggested',
);
export const WidgetType = names(
  'Tags',
  'Shortcuts',
  'Pinned',
  'OnboardingChecklist',
  'ScratchPad',
  'Notes',
  'Notebooks',
  'Clipped',
  'Calendar',
  'Tasks',
);

// ---------------------------------------------------------------------------------------------- in the graph

export const VantleWorkspaceTypeMap = {
  INVITE_ONLY: WorkspaceType.INVITE_ONLY,
  DISCOVERABLE: WorkspaceType.DISCOVERABLE,
  OPEN: WorkspaceType.OPEN,
} as const;

/**
 * AgentType and EntityType get other names here because this module already exports its own
 * constants under those names.
 */
const { Role, AgentType: ClientAgentType, EntityType: E } = ClientVantleTypes;
/**
 * Folds eight roles into three privileges, so a role can't be recovered from its privilege.
 * Commenters can only read, and the right to share isn't kept apart from editing. A number that
 * isn't in the table gives undefined.
 */
export const VantlePrivilegeMap: Readonly<Record<number, MembershipPrivilege>> = {
  [Role.NULL]: MembershipPrivilege.READ,
  [Role.VIEWER]: MembershipPrivilege.READ,
  [Role.COMMENTER]: MembershipPrivilege.READ,
  [Role.ACTIVITY_VIEWER]: MembershipPrivilege.READ,
  [Role.EDITOR]: MembershipPrivilege.EDIT,
  [Role.EDITOR_SHARER]: MembershipPrivilege.EDIT,
  [Role.ADMIN]: MembershipPrivilege.MANAGE,
  [Role.OWNER]: MembershipPrivilege.MANAGE,
};
/** The public isn't a recipient. */
export const VantleAgentToRecipientMap: Readonly<Record<number, MembershipRecipientType>> = {
  [ClientAgentType.USER]: MembershipRecipientType.USER,
  [ClientAgentType.IDENTITY]: MembershipRecipientType.IDENTITY,
  [ClientAgentType.BUSINESS]: MembershipRecipientType.BUSINESS,
};

/**
 * The id becomes a string because the Agent schema in validateEntity.ts asks for one: 7 gives the
 * id '7'.
 */
export const agentFromUserID = (userID: number) => ({ id: String(userID), type: ClientAgentType.USER });

export const TEMPLATE = 'Template';
/** The types of entities that the client keeps as nodes. */
const nodeTypes: Readonly<Record<number, string>> = {
  [E.NOTE]: 'Note',
  [E.NOTEBOOK]: 'Notebook',
  [E.WORKSPACE]: 'Workspace',
  [E.ATTACHMENT]: 'Attachment',
  [E.TAG]: 'Tag',
  [E.SAVED_SEARCH]: 'SavedSearch',
  [E.SHORTCUT]: 'Shortcut',
  [E.BOARD]: 'Board',
  [E.WIDGET]: 'Widget',
  [E.NOTE_CONTENT_INFO]: 'NoteContentInfo',
  [E.TASK]: 'Task',
  [E.REMINDER]: 'Reminder',
  [E.TASK_USER_SETTINGS]: 'TaskUserSettings',
  [E.WIDGET_CONTENT_CONFLICT]: 'WidgetContentConflict',
  [E.SCHEDULED_NOTIFICATION]: 'ScheduledNotification',
  [E.TEMPLATE]: TEMPLATE,
};
/**
 * The reverse of nodeTypes, built from it so that the two can't disagree. Object keys come back as
 * strings, hence Number: the entry ['0', 'Note'] becomes ['Note', 0]. Each node type may appear
 * only once above, or just one of its numbers would survive here.
 */
const entityNumbers = new Map(Object.entries(nodeTypes).map(([number, type]) => [type, Number(number)]));
/**
 * Gives null for an entity that the client doesn't keep as a node, such as MUTATION_TRACKER.
 */
export const convertVantleTypeToNodeType = (entityType: number): string | null =>
  nodeTypes[entityType] ?? null;
/**
 * Note has the number 0, so callers must compare the result with null and not test whether it is
 * truthy.
 */
export const convertNodeTypeToVantleType = (nodeType: string): number | null =>
  entityNumbers.get(nodeType) ?? null;

/**
 * This module, imported as a namespace, fits the interface itself, which is how the tests pass it
 * in.
 */
export interface VantleTypeConverter {
  convertVantleTypeToNodeType(entityType: number): string | null;
  convertNodeTypeToVantleType(nodeType: string): number | null;
}

/**
 * The fallback stands in for a missing entity type only. A number that is present but unknown
 * gives null, even if there is a fallback.
 */
export function entityTypeAsNodeType(
  converter: Pick<VantleTypeConverter, 'convertVantleTypeToNodeType'>,
  entityType: number | null | undefined,
  fallback?: string | null,
): string | null {
  // The loose comparison catches null and undefined but lets 0 through, which is the number of
  // Note.
  return entityType == null ? (fallback ?? null) : converter.convertVantleTypeToNodeType(entityType);
}

/** The part of the stream's address that names the wanted node types. */
export function nodeTypeArrayToEntityFilterParam(
  owner: { di: Pick<VantleTypeConverter, 'convertNodeTypeToVantleType'> },
  types: readonly string[] | null,
): string {
  // Null asks for no filter, so nothing is added to the address. An empty list goes on and gives
  // '&entityFilter=[]'.
  if (types === null) return '';
  // A type without a number becomes an empty array, which flatMap drops: Task, Promotion and Note
  // give [15, 0]. Only null or undefined is replaced, so the 0 of Note stays.
  const numbers = types.flatMap((type) => owner.di.convertNodeTypeToVantleType(type) ?? []);
  return `&entityFilter=${safeStringify(numbers)}`;
}
