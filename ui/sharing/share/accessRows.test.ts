/*
 * Runs `accessRows` and `isLastManager` on small made-up memberships. Two builders make people and
 * memberships, and `shown` flattens each row to a string, so that one comparison covers order,
 * chosen right and marks.
 */
import { expect, test } from 'vitest';
import { accessRows, isLastManager, type Person } from './accessRows';
import type { Membership } from './documents';

const person = (id: string): Person => ({ id, label: id, photoUrl: null, email: null });
/**
 * Accepted unless `more` says otherwise, as `more` is spread last.
 */
const member = (id: string, privilege: Membership['privilege'], more: Partial<Membership> = {}) =>
  ({
    id: `m-${id}`,
    privilege,
    hasAccepted: true,
    recipientIsMe: false,
    recipient: person(id),
    ...more,
  }) as Membership;
const shown = (rows: ReturnType<typeof accessRows>) =>
  rows.map(({ recipient, membership, isMe, isInherited }) =>
    [recipient.id, membership?.privilege ?? 'owner', isMe && 'me', isInherited && 'inherited']
      .filter(Boolean)
      .join(' '),
  );

// Tom's inherited EDIT beats his direct READ, while Hanne's direct MANAGE outlasts an inherited
// READ. The two invitations come last, and the nameless one sorts before Ann because its name is
// the empty string.
test('everybody who has access is there once, with the right that counts', () => {
  const rows = accessRows({
    owner: person('Zoe'),
    myID: 'Zoe',
    memberships: [
      member('Ann', 'READ', { hasAccepted: false }),
      member('Tom', 'READ'),
      member('Hanne', 'MANAGE'),
      member('New', 'EDIT', { recipient: null as never, hasAccepted: false }),
    ],
    // A notebook that is shared gives access to its notes.
    inherited: [
      member('Tom', 'EDIT'),
      member('Hanne', 'READ'),
      member('Priya', 'READ'),
      member('Zoe', 'MANAGE'),
    ],
  });
  expect(shown(rows)).toEqual([
    'Zoe owner me',
    'Hanne MANAGE',
    'Priya READ inherited',
    'Tom EDIT inherited',
    'm-New EDIT',
    'Ann READ',
  ]);
});

// `null` means that Ann is alone.
test.each([
  ['MANAGE', 'EDIT', true],
  ['MANAGE', 'MANAGE', false],
  ['EDIT', 'EDIT', false],
  ['MANAGE', null, false],
] as const)('the others need one who may %s, beside one who may %s: %s', (one, other, isLast) => {
  const members = [member('Ann', one), ...(other ? [member('Ben', other)] : [])];
  expect(isLastManager(members[0]!, members)).toBe(isLast);
});
