/*
 * Checks two independent rules of identity. The ids that the generator makes depend on account,
 * entity type and segments alone, which is tested without a graph. The resolver of profile data
 * leads from a linked identity to the person's own profile; for this a test graph is filled, and
 * the resolver gets a context with nothing but a `getNode` that reads from it.
 */
import { expect, test } from 'vitest';
import { DefaultDeterministicIdGenerator as ids } from '../../protocol/deterministicIds';
import type { ResolverContext } from '../contracts/plugins';
import { testGraph } from './mutators/testGraph';
import { ProfileDataResolver } from './profileData';

test('the same account, kind and place give the same id, anything else another one', () => {
  const widget = (userID: number, ...parts: number[][]) =>
    ids.createId({ entityType: 'Widget', userID, leadingSegments: parts.map((p) => ({ parts: p })) });
  // The last two hold the same numbers, 4, 0, 0, 0, and differ only in how these are grouped into
  // segments. So the grouping must count for the id, too.
  const made = [
    widget(7),
    widget(8),
    widget(7, [4, 0]),
    widget(7, [4, 0], [0, 0]),
    widget(7, [4], [0], [0], [0]),
  ];
  expect(new Set(made).size).toBe(made.length);
  expect(widget(7, [4, 0], [0, 0])).toBe(made[3]);
  expect(made.every((id) => ids.isDeterministicId(id))).toBe(true);
  for (const other of ['det-99-7', 'det-13', '7f1c2c1e-1d1f-4c57-9d2f-0d6a5a3f3f0e', ''])
    expect(ids.isDeterministicId(other)).toBe(false);
  expect(() => ids.createId({ entityType: 'Stack', userID: 7 })).toThrow('no deterministic ids');
});

test('an identity answers with the person it belongs to', async () => {
  const g = await testGraph();
  const person = await g.put('Profile', 'person', { label: 'Ada' });
  await g.put('Profile', 'mail', {}, [{ from: [person, 'relatedIdentities', 'parent'] }]);
  const db = { getNode: (_context: unknown, ref: typeof person) => g.get('Profile', ref.id) };
  const context = { db } as unknown as ResolverContext;
  const shown = async (value: unknown) => (await ProfileDataResolver(context, value))?.id ?? null;
  await expect(shown(await g.get('Profile', 'mail'))).resolves.toBe('person');
  await expect(shown(await g.get('Profile', 'person'))).resolves.toBe('person');
  // A bare reference gives null, although its node exists.
  await expect(shown(person)).resolves.toBeNull();
  await expect(ProfileDataResolver({ db: null } as ResolverContext, null)).rejects.toThrow('No signed-in');
});
