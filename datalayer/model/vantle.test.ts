/*
 * Checks the conversions between entity numbers and node types in both directions, and the filter
 * built from them.
 */
import { expect, test } from 'vitest';
import * as Vantle from './vantle';

const { EntityType } = Vantle.ClientVantleTypes;

test('entity numbers and node types lead to each other, and only for what the client keeps', () => {
  const kept = Object.values(EntityType).filter((n) => Vantle.convertVantleTypeToNodeType(n) !== null);
  // A round trip must give back the same number, which fails if two numbers share a node type.
  expect(kept.map((n) => Vantle.convertNodeTypeToVantleType(Vantle.convertVantleTypeToNodeType(n)!))).toEqual(
    kept,
  );
  expect(Vantle.convertVantleTypeToNodeType(EntityType.MUTATION_TRACKER)).toBeNull();
  // 0 is a type, not a missing value.
  expect(Vantle.entityTypeAsNodeType(Vantle, EntityType.NOTE, 'Tag')).toBe('Note');
  expect(Vantle.entityTypeAsNodeType(Vantle, null, 'Tag')).toBe('Tag');
  expect(Vantle.entityTypeAsNodeType(Vantle, undefined)).toBeNull();
});

// Null means no filter at all, while an empty list is still sent as one. Promotion has no number
// and is left out.
test.each([
  [null, ''],
  [[], '&entityFilter=[]'],
  [['Task', 'Promotion', 'Note'], '&entityFilter=[15,0]'],
])('the entity filter of %o', (types, filter) => {
  expect(Vantle.nodeTypeArrayToEntityFilterParam({ di: Vantle }, types)).toBe(filter);
});
