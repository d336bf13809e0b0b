/** Who of the business gets into a space, as people choose it. The values are the keys of the texts. */
export const DefaultSpacePermissionLevel = {
  PermissionRequestAccess: 'permissionRequestAccess',
  PermissionJoinWithViewAccess: 'permissionJoinWithViewAccess',
  PermissionJoinWithEditAccess: 'permissionJoinWithEditAccess',
  PermissionJoinWithEditAndInviteAccess: 'permissionJoinWithEditAndInviteAccess',
} as const;
export type DefaultSpacePermissionLevel =
  (typeof DefaultSpacePermissionLevel)[keyof typeof DefaultSpacePermissionLevel];
const Level = DefaultSpacePermissionLevel;

/**
 * The level keeps its value while isInDirectory is false, but toService ignores it then.
 */
export interface SpaceAccess {
  isInDirectory: boolean;
  level: DefaultSpacePermissionLevel;
}
type Role = 'READ' | 'EDIT' | 'MANAGE';
interface ServiceAccess {
  type: 'INVITE_ONLY' | 'DISCOVERABLE' | 'OPEN';
  /** Open spaces alone have one. */
  role?: Role;
}

/**
 * PermissionRequestAccess is left out on purpose: having no role is what makes toService choose
 * DISCOVERABLE instead of OPEN.
 */
const roles: Partial<Record<DefaultSpacePermissionLevel, Role>> = {
  [Level.PermissionJoinWithViewAccess]: 'READ',
  [Level.PermissionJoinWithEditAccess]: 'EDIT',
  [Level.PermissionJoinWithEditAndInviteAccess]: 'MANAGE',
};

/**
 * Listed with edit access gives OPEN and EDIT; the same level unlisted gives INVITE_ONLY without a
 * role, so reading it back yields the request level.
 */
export function toService({ isInDirectory, level }: SpaceAccess): ServiceAccess {
  const role = roles[level];
  if (!isInDirectory) return { type: 'INVITE_ONLY' };
  return role ? { type: 'OPEN', role } : { type: 'DISCOVERABLE' };
}
export function fromService(type: string | null, role: string | null): SpaceAccess {
  // The check that a level has a role keeps the request level from matching a missing role.
  // Unknown roles find nothing and become the request level.
  const level = Object.values(Level).find(
    (level) => type === 'OPEN' && roles[level] && roles[level] === role,
  );
  return {
    isInDirectory: type === 'OPEN' || type === 'DISCOVERABLE',
    level: level ?? Level.PermissionRequestAccess,
  };
}
