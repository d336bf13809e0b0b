/*
 * Checks that the form's access choices survive the way to the service's values and back, and
 * which information is dropped on purpose.
 */
import { expect, test } from 'vitest';
import { fromService, DefaultSpacePermissionLevel as Level, toService } from './access';

test.each([
  [true, Level.PermissionRequestAccess, 'DISCOVERABLE', undefined],
  [true, Level.PermissionJoinWithViewAccess, 'OPEN', 'READ'],
  [true, Level.PermissionJoinWithEditAccess, 'OPEN', 'EDIT'],
  [true, Level.PermissionJoinWithEditAndInviteAccess, 'OPEN', 'MANAGE'],
  [false, Level.PermissionRequestAccess, 'INVITE_ONLY', undefined],
])('in the directory: %s, %s: the service keeps it as %s %s', (isInDirectory, level, type, role) => {
  // toEqual takes an undefined role for a missing one, so one table serves spaces with and without
  // a role.
  expect(toService({ isInDirectory, level })).toEqual({ type, role });
  expect(fromService(type, role ?? null)).toEqual({ isInDirectory, level });
});

test('a space that only invited people see has no role, whatever was chosen before', () => {
  const level = Level.PermissionJoinWithEditAccess;
  expect(toService({ isInDirectory: false, level })).toEqual({ type: 'INVITE_ONLY' });
  // An open space without a role matches no level and falls back to asking for access.
  expect(fromService('OPEN', null)).toEqual({ isInDirectory: true, level: Level.PermissionRequestAccess });
});
